import { carryOffset } from "../../../model/merge/carryOffset.ts";
import type { MarkId } from "../../../model/text/inlineMarks.ts";
import { clearInlineMarks, toggleInlineMark } from "../../../model/text/markedText.ts";
import { sendEvent } from "../../../platform/windowEvents.ts";
import { merging } from "../../../store/merging.ts";
import { offsetBehindTyped, setSelectionOffsets, textOffsetTo } from "../caret.ts";
import { type CompositionStart, composedEdit, unannouncedEdit } from "../inline/browserText.ts";
import { editText, keepCaret, oneWordOf, type TextEdit, type TypingState } from "../inline/editText.ts";
import {
  endsMark,
  hasStructure,
  isAtTextEnd,
  isAtTextStart,
  marksForTyping,
  offsetForMarks,
  typingOffset,
} from "../inline/hiddenSpans.ts";
import { type BrowserEdit, readBrowserEdit } from "./browserEdits.ts";
import { subpageOf } from "./subpageOf.ts";
import type { TextPlace, TextSurface } from "./TextSurface.ts";

/** What stands right behind a word. */
const takesSpace = /^[\s.,;:!?)…،؛؟]/;

/** The text of a surface without its hidden markers, and the caret in it, or -1. */
function readShownText(surface: Element): { shown: string; caret: number } {
  const walker = document.createTreeWalker(surface, NodeFilter.SHOW_TEXT, (node) =>
    node.parentElement?.className === "md-marker" ? NodeFilter.FILTER_REJECT : NodeFilter.FILTER_ACCEPT,
  );
  const selection = document.getSelection();
  let shown = "";
  let caret = -1;
  while (walker.nextNode()) {
    if (walker.currentNode === selection?.focusNode) caret = shown.length + selection.focusOffset;
    shown += walker.currentNode.nodeValue;
  }
  return { shown, caret };
}

/** Whether the caret stands where only one run of text could take what is typed. */
function isWithinRun(surface: Element): boolean {
  const selection = document.getSelection();
  const node = selection?.anchorNode;
  if (!selection?.isCollapsed || !(node instanceof Text)) return false;
  const { anchorOffset } = selection;
  const isHidden = node.parentElement?.matches(".md-marker, .chip-token");
  return !isHidden && anchorOffset > 0 && (anchorOffset < node.length || node === surface.lastChild);
}

/**
 * How edits reach the text of a surface.
 *
 * Within a run of characters the browser types by itself. Beside markers, mentions and links it would
 * choose a side that nobody expects: there an edit is taken from it, made in the stored text, and shown.
 * Input methods cannot be stopped: they write freely, and what they wrote is put in its place when they
 * have finished.
 */
export class Typing {
  readonly #surface: TextSurface;
  /** Marks that the next characters take, as long as the caret stays behind what was typed last. */
  #marks: ReadonlySet<MarkId> | undefined;
  #typed: TextPlace | null = null;
  /** A word that was marked by a caret in front of it, and the text before that. */
  #markedWord: { text: string; at: number; before: string; beforeAt: number } | null = null;
  /** Where the caret stands behind a space that nobody typed, and the text with it. */
  #givenSpace: { text: string; at: number } | null = null;
  #composition: CompositionStart | null = null;
  /** What others made of the text while an input method was composing in it. */
  #awaited: { base: string; remote: string } | null = null;
  #isLeftToBrowser = false;

  constructor(surface: TextSurface) {
    this.#surface = surface;
  }

  get isComposing(): boolean {
    return this.#composition !== null;
  }

  /** The space in front of the caret came with a mention: a space or a sign typed next takes its place. */
  offerSpace(): void {
    const { text } = this.#surface;
    this.#givenSpace = { text, at: this.#surface.selection().start };
  }

  /** Types a text over the selection, or over a stretch that the browser named. */
  type(piece: string, selected: TextPlace = this.#surface.selection()): void {
    const { text } = this.#surface;
    const place = this.#withGivenSpace(piece, selected);
    // What replaces something looks like that, and what begins a text like its first word.
    const state = piece && place.start !== place.end ? {} : this.#stateAt(place.end);
    const first = place.end === 0 && !state.marks ? typingOffset(text, 0) : null;
    const edit = this.#typedBeforeWord(piece, place);
    this.#take(edit ?? editText(text, first ?? place.start, first ?? place.end, piece, state));
  }

  #withGivenSpace(piece: string, place: TextPlace): TextPlace {
    const { text, at } = this.#givenSpace ?? {};
    const isBehind = text === this.#surface.text && place.start === at && place.end === at;
    return isBehind && takesSpace.test(piece) ? { start: at - 1, end: at } : place;
  }

  /** Whoever gave a mark in front of a word and types on there meant the new words, not the old one. */
  #typedBeforeWord(piece: string, { start, end }: TextPlace): TextEdit | null {
    const { text } = this.#surface;
    const word = this.#markedWord;
    if (!word || !piece || word.text !== text || start !== end || word.at !== start) return null;
    return editText(word.before, word.beforeAt, word.beforeAt, piece, { marks: marksForTyping(text, start) });
  }

  /** A mark is for the selection, for the word at the caret, or, where somebody is writing, for what follows. */
  toggleMark(mark: MarkId): void {
    const { text } = this.#surface;
    const { start, end } = this.#surface.selection();
    const isCaret = start === end;
    const { marks, typedFrom = start } = this.#stateAt(start);
    const isWriting = marks !== undefined || (typedFrom < start && endsMark(text, start, mark));
    const result =
      isCaret && isWriting ? null : keepCaret(text, start, end, toggleInlineMark(text, start, end, mark));
    if (result) {
      this.#surface.change(result.text, result.start, result.end);
      this.forgetMarks();
      const isInFront = isCaret && /(?:^|\s)$/.test(text.slice(0, start));
      if (isInFront)
        this.#markedWord = { text: result.text, at: result.start, before: text, beforeAt: start };
    } else if (isCaret) {
      const next = new Set(marks ?? marksForTyping(text, start));
      if (!next.delete(mark)) next.add(mark);
      const caret = offsetForMarks(text, start, next);
      setSelectionOffsets(this.#surface.element, caret, caret);
      this.#goOn({ marks: next, typedFrom }, caret);
    }
  }

  clearMarks(): void {
    const { text } = this.#surface;
    const { start, end } = this.#surface.selection();
    const result = keepCaret(text, start, end, clearInlineMarks(text, start, end));
    this.forgetMarks();
    if (result) this.#surface.change(result.text, result.start, result.end);
  }

  forgetMarks(): void {
    this.#goOn({}, 0);
  }

  /** Remembers how typing goes on as long as the caret stays where it is now. */
  #goOn({ marks, typedFrom }: TypingState, caret: number): void {
    if (this.#typed) this.#surface.release(this.#typed);
    this.#marks = marks;
    this.#typed = this.#surface.follow(Math.min(typedFrom ?? caret, caret), caret);
    this.#markedWord = null;
    this.#givenSpace = null;
  }

  #stateAt(caret: number): TypingState {
    if (this.#typed?.end !== caret) return {};
    return { marks: this.#marks, typedFrom: this.#typed.start };
  }

  /** A change by others waits until the input method has finished. */
  awaitChange(content: string): void {
    const { text } = this.#surface;
    if (content !== this.withAwaitedChange(text)) this.#awaited = { base: text, remote: content };
  }
  withAwaitedChange(text: string): string {
    if (!this.#awaited) return text;
    // Before this code is here, nothing that others write reaches the page.
    return merging.part?.mergeText(this.#awaited.base, text, this.#awaited.remote) ?? text;
  }

  readonly onBeforeInput = (event: InputEvent): void => {
    if (this.#composition || event.isComposing) return;
    if (event.inputType === "deleteContentBackward" && this.#isAtStart()) {
      event.preventDefault();
      this.#surface.props.onBackspaceAtStart();
      return;
    }
    if (event.inputType === "deleteContentForward" && this.#isAtEnd()) {
      event.preventDefault();
      this.#surface.props.onDeleteAtEnd();
      return;
    }
    const { isPlain, element, text, props } = this.#surface;
    // Keyboards on the screen report no key for it.
    if (event.data === " " && text === "" && props.onInputContent(" ")) {
      event.preventDefault();
      return;
    }
    const isInRun = !isPlain && event.inputType === "insertText" && isWithinRun(element);
    const isSteered = this.#marks !== undefined || this.#markedWord !== null || this.#givenSpace !== null;
    const edit = readBrowserEdit(event, (isPlain || isInRun) && !isSteered);
    this.#isLeftToBrowser = edit === null;
    if (!edit) return;
    event.preventDefault();
    this.#carryOut(edit, event);
  };

  /** What the browser has typed. */
  readonly onInput = (): void => {
    const surface = this.#surface;
    const { element, text } = surface;
    const isExpected = surface.isPlain ? !element.querySelector(":scope > :not(br)") : this.#isLeftToBrowser;
    this.#isLeftToBrowser = false;
    if (this.#composition) {
      surface.adopt(element.textContent ?? "");
      surface.report();
    } else if (isExpected) this.#adoptTyped();
    else {
      // A change that nobody announced, as commands, extensions and some keyboards make them.
      const { shown, caret } = readShownText(element);
      this.#take(unannouncedEdit(text, shown, caret));
    }
  };

  readonly onCompositionStart = (): void => {
    void merging.fetch().catch(() => {});
    const { start, end } = this.#surface.selection();
    this.#composition = { text: this.#surface.text, start, end, typing: this.#stateAt(end) };
  };

  readonly onCompositionEnd = (): void => {
    const begun = this.#composition;
    this.#composition = null;
    if (!begun) return;
    const { element, isPlain } = this.#surface;
    if (isPlain && !begun.typing.marks && !this.#awaited) {
      this.#adoptTyped(begun);
      return;
    }
    const edit = composedEdit(begun, readShownText(element).shown);
    const text = this.withAwaitedChange(edit.text);
    this.#awaited = null;
    this.#take({ ...edit, text, caret: carryOffset(edit.text, text, edit.caret) });
  };

  #isAtStart(): boolean {
    const { start, end } = this.#surface.selection();
    return start === end && isAtTextStart(this.#surface.text, start);
  }

  #isAtEnd(): boolean {
    const { start, end } = this.#surface.selection();
    return start === end && isAtTextEnd(this.#surface.text, end);
  }

  /** Keyboards on the screen tell of Enter and Backspace only as edits, also while a menu is open. */
  #enter(): void {
    const { props, menuKeys } = this.#surface;
    if (menuKeys?.("Enter")) return;
    const makeSubpage = subpageOf(this.#surface);
    if (makeSubpage) makeSubpage();
    else if (props.slashOpen) props.onSlashCommit();
    else this.#surface.enter();
  }

  /** Takes over a text that the browser has written, and shows marks that it completed. */
  #adoptTyped(begun?: CompositionStart): void {
    const surface = this.#surface;
    const { element } = surface;
    const text = element.textContent ?? "";
    const caret = offsetBehindTyped(element);
    const start = begun?.start ?? caret - (text.length - surface.text.length);
    const { typedFrom = start } = begun?.typing ?? this.#stateAt(start);
    surface.adopt(text);
    this.#goOn({ typedFrom }, caret);
    if (text === "") element.replaceChildren();
    else {
      const closes = text.endsWith("\n") === (element.lastChild?.nodeName === "BR");
      const isShown = surface.isPlain && closes && element.childNodes.length <= 2 && !hasStructure(text);
      if (!isShown && surface.render()) setSelectionOffsets(element, caret, caret);
    }
    surface.report();
  }

  #take(edit: TextEdit): void {
    const surface = this.#surface;
    surface.show(edit.text);
    setSelectionOffsets(surface.element, edit.caret, edit.caret);
    this.#goOn(edit, edit.caret);
    surface.report();
  }

  #carryOut(edit: BrowserEdit, event: InputEvent): void {
    switch (edit.kind) {
      case "enter":
        this.#enter();
        break;
      case "mark":
        this.toggleMark(edit.mark);
        break;
      case "undo":
        sendEvent("norvi:undo");
        break;
      case "type": {
        const selection = this.#surface.selection();
        const isNamed = edit.isAtTarget || (edit.text === "" && selection.start === selection.end);
        this.type(edit.text, (isNamed && this.#targetOf(event)) || selection);
      }
    }
  }

  /** The stretch that the browser would change. */
  #targetOf(event: InputEvent): TextPlace | null {
    const { element } = this.#surface;
    const [range] = event.getTargetRanges();
    if (!range || !element.contains(range.startContainer) || !element.contains(range.endContainer))
      return null;
    const place = {
      start: textOffsetTo(element, range.startContainer, range.startOffset),
      end: textOffsetTo(element, range.endContainer, range.endOffset),
    };
    const isWord = event.inputType.startsWith("deleteWord");
    return isWord ? oneWordOf(this.#surface.text, place, event.inputType === "deleteWordForward") : place;
  }
}
