import { splitLinks } from "../../../api/links.ts";
import { mergeText } from "../../../model/merge/mergeText.ts";
import type { PageMap } from "../../../model/pageMap.ts";
import type { TextBlock } from "../../../model/records.ts";
import type { MarkId } from "../../../model/text/inlineMarks.ts";
import {
  clearInlineMarks,
  type MarkedSelection,
  splitMarkedText,
  toggleInlineMark,
} from "../../../model/text/markedText.ts";
import type { TextBlockProps } from "../../contract.ts";
import { carryOffset } from "../../list/joinTexts.ts";
import { getSelectionOffsets, setSelectionOffsets, textOffsetTo } from "../caret.ts";
import { type CompositionStart, composedEdit, editText, type TextEdit } from "../inline/editText.ts";
import { hasStructure, offsetOutsideMarker } from "../inline/hiddenSpans.ts";
import { renderInlineContent } from "../inline/renderInline.ts";
import { type MenuTrigger, readMenuTrigger } from "../menus/menuTrigger.ts";
import { type BrowserEdit, readBrowserEdit } from "./browserEdits.ts";

/** A stretch of the text that keeps its place while the text around it changes. */
export interface TextPlace {
  start: number;
  end: number;
}

/** An open inline menu: what was typed, where it stands in the text and on the screen. */
export interface OpenTrigger extends MenuTrigger {
  place: TextPlace;
  box: DOMRect;
}

export interface SurfaceProps extends TextBlockProps {
  onMenu(trigger: OpenTrigger | null): void;
}

const holdsLinks = (text: string) => /\S[.@:]\S/.test(text) && splitLinks(text).some((run) => run.href);

/** The titles and icons that the mentions of pages in a text show. */
function pageLooks(text: string, pages: PageMap | undefined): string {
  if (!pages || !text.includes("@[page:")) return "";
  return Array.from(text.matchAll(/@\[page:([\w.:-]+)/g), ([, id = ""]) => {
    const page = pages[id];
    return page ? `${page.title}\n${page.icon}` : "-";
  }).join("\n\n");
}

/** The text of a surface without its hidden markers. */
function readShownText(surface: Element): string {
  const walker = document.createTreeWalker(surface, NodeFilter.SHOW_TEXT, (node) =>
    node.parentElement?.className === "md-marker" ? NodeFilter.FILTER_REJECT : NodeFilter.FILTER_ACCEPT,
  );
  let text = "";
  while (walker.nextNode()) text += walker.currentNode.nodeValue;
  return text;
}

/**
 * The editable text of one block. React draws its element once and never looks inside; what it shows is
 * kept here, so that a keystroke changes no more than the browser itself changes.
 *
 * A text without marks and mentions is one text node in which the browser types. In any other, edits
 * are taken from the browser, made in the stored text and shown again. Input methods cannot be
 * stopped: they write freely, and what they wrote is put in its place when they have finished.
 */
export class TextSurface {
  /** What the element shows; its text nodes, joined. */
  text = "";
  menu: OpenTrigger | null = null;
  /** The keys of an open menu; true when it took the key. */
  menuKeys: ((key: string) => boolean) | null = null;
  #element: HTMLElement | null = null;
  #props: SurfaceProps | null = null;
  /** One text node, perhaps with the line break that closes a text. */
  #isPlain = true;
  #isDrawn = false;
  #hasLetters = true;
  /** The block took over what was typed: the text shown is out of date. */
  #isUsedUp = false;
  #pageLooks = "";
  #carried: { marks: ReadonlySet<MarkId>; at: number } | null = null;
  #composition: (CompositionStart & { awaited?: { base: string; remote: string } }) | null = null;
  #dismissed: TextPlace | null = null;
  readonly #places = new Set<TextPlace>();

  get props(): SurfaceProps {
    if (!this.#props) throw new Error("The surface has not been drawn yet");
    return this.#props;
  }
  get element(): HTMLElement {
    if (!this.#element) throw new Error("The surface has left the screen");
    return this.#element;
  }
  get isOnScreen(): boolean {
    return this.#element !== null;
  }
  get isFocused(): boolean {
    return this.#element !== null && this.#element === document.activeElement;
  }

  readonly attach = (element: HTMLElement | null): void => {
    this.#element?.removeEventListener("beforeinput", this.#beforeInput);
    this.#element = element;
    element?.addEventListener("beforeinput", this.#beforeInput);
  };

  /** Takes what React was given, and shows it where it differs from what stands there. */
  draw(props: SurfaceProps): void {
    this.#props = props;
    const { content } = props.block;
    const looks = pageLooks(content, props.pages);
    const isSameLook = looks === this.#pageLooks;
    this.#pageLooks = looks;
    if (this.#composition) {
      const { awaited } = this.#composition;
      const known = awaited ? mergeText(awaited.base, this.text, awaited.remote) : this.text;
      if (content !== known) this.#composition.awaited = { base: this.text, remote: content };
      return;
    }
    this.#isUsedUp = false;
    if (this.#isDrawn && content === this.text && isSameLook) return;
    if (!this.#isDrawn) this.#followDirection();
    this.#isDrawn = true;
    this.#showFromOutside(content);
  }

  selection(): { start: number; end: number } {
    return getSelectionOffsets(this.element);
  }

  select(start: number, end = start): void {
    this.element.focus();
    setSelectionOffsets(this.element, start, end);
  }

  /** Follows a stretch of the text through all changes until it is released. */
  follow(start: number, end: number): TextPlace {
    const place = { start, end };
    this.#places.add(place);
    return place;
  }
  release(place: TextPlace): void {
    this.#places.delete(place);
  }

  /** Types a text over the selection, or over a stretch that the browser named. */
  type(piece: string, range: TextPlace = this.selection()): void {
    const { start, end } = range;
    const carried = start === end && this.#carried?.at === start ? this.#carried.marks : undefined;
    this.#takeEdit(editText(this.text, start, end, piece, carried));
  }

  /** Shows a new text with a selection in it, and hands it up. */
  change(text: string, start: number, end = start): void {
    this.#show(text);
    setSelectionOffsets(this.element, start, end);
    this.#handUp();
  }

  /** Changes the text from beside it: the caret, when it stands in here, keeps its place. */
  replace(text: string): void {
    this.#showFromOutside(text);
    this.#handUp();
  }

  changeMarks(result: MarkedSelection | null): void {
    if (result) this.change(result.text, result.start, result.end);
  }

  /** With nothing to mark at the caret, what is typed next takes the mark or loses it. */
  toggleMark(mark: MarkId): void {
    const { start, end } = this.selection();
    const result = toggleInlineMark(this.text, start, end, mark);
    if (result || start !== end) {
      this.changeMarks(result);
      return;
    }
    const marks = new Set(this.#carried?.at === start ? this.#carried.marks : []);
    if (!marks.delete(mark)) marks.add(mark);
    this.#carried = { marks, at: start };
  }

  clearMarks(): void {
    const { start, end } = this.selection();
    this.changeMarks(clearInlineMarks(this.text, start, end));
  }

  /** The texts before and after the selection, each with its marks. */
  split({ start, end }: TextPlace = this.selection()): [before: string, after: string] {
    if (!hasStructure(this.text)) return [this.text.slice(0, start), this.text.slice(end)];
    return splitMarkedText(this.text, start, end);
  }

  enter(): void {
    const [before, after] = this.split();
    this.closeMenu();
    this.props.onEnter(before, after);
  }

  /** Closes the inline menu; one that was dismissed stays closed for what opened it. */
  closeMenu(isDismissed = false): void {
    const { menu } = this;
    if (!menu) return;
    if (isDismissed) this.#dismissed = menu.place;
    else this.release(menu.place);
    this.menu = null;
    this.props.onMenu(null);
  }

  /** What the browser typed by itself. */
  readonly onInput = (): void => {
    const { element } = this;
    if (this.#composition) {
      this.#setText(element.textContent ?? "");
      this.#report();
    } else if (this.#isPlain && !element.firstElementChild?.matches(":not(br)")) {
      this.#takePlainText(element.textContent ?? "");
    } else {
      // A change that nobody announced, as some extensions and keyboards make them.
      const { start, end } = this.selection();
      this.#takeEdit(composedEdit({ text: this.text, start, end }, readShownText(element)));
    }
  };

  readonly onCompositionStart = (): void => {
    const { start, end } = this.selection();
    const carried = this.#carried?.at === start ? this.#carried.marks : undefined;
    this.#composition = { text: this.text, start, end, carried };
  };

  readonly onCompositionEnd = (): void => {
    const begun = this.#composition;
    this.#composition = null;
    if (!begun) return;
    const typed = this.element.textContent ?? "";
    const edit: TextEdit =
      begun.carried || !this.#isPlain
        ? composedEdit(begun, readShownText(this.element))
        : { text: typed, caret: this.selection().start };
    const { awaited } = begun;
    if (awaited) {
      const merged = mergeText(awaited.base, edit.text, awaited.remote);
      edit.caret = carryOffset(edit.text, merged, edit.caret);
      edit.text = merged;
    }
    if (this.#isPlain && edit.text === typed) this.#takePlainText(typed);
    else this.#takeEdit(edit);
  };

  readonly onBlur = (): void => {
    this.#carried = null;
    if (!this.#element?.isConnected || this.#isUsedUp) return;
    if (this.text !== this.props.block.content) this.#handUp();
    if (this.#isPlain && holdsLinks(this.text)) this.#render();
  };

  readonly #beforeInput = (event: InputEvent): void => {
    if (this.#composition || event.isComposing) return;
    const edit = readBrowserEdit(event, this.#isPlain && !this.#carried);
    if (!edit) return;
    event.preventDefault();
    this.#carryOut(edit, event);
  };

  #carryOut(edit: BrowserEdit, event: InputEvent): void {
    switch (edit.kind) {
      case "enter":
        this.enter();
        return;
      case "mark":
        this.toggleMark(edit.mark);
        return;
      case "undo":
        window.dispatchEvent(new CustomEvent("norvi:undo"));
        return;
      case "none":
        return;
      case "type": {
        const selection = this.selection();
        const isNamed = edit.isAtTarget || (edit.text === "" && selection.start === selection.end);
        this.type(edit.text, (isNamed && this.#targetOf(event)) || selection);
      }
    }
  }

  /** The stretch that the browser would change. */
  #targetOf(event: InputEvent): TextPlace | null {
    const [range] = event.getTargetRanges();
    if (
      !range ||
      !this.element.contains(range.startContainer) ||
      !this.element.contains(range.endContainer)
    ) {
      return null;
    }
    return {
      start: textOffsetTo(this.element, range.startContainer, range.startOffset),
      end: textOffsetTo(this.element, range.endContainer, range.endOffset),
    };
  }

  #takePlainText(text: string): void {
    const { element } = this;
    this.#setText(text);
    if (text === "") element.replaceChildren();
    else if (hasStructure(text)) {
      const { start, end } = this.selection();
      this.#render();
      setSelectionOffsets(element, offsetOutsideMarker(text, start), offsetOutsideMarker(text, end));
    } else if (
      text.endsWith("\n") !== (element.lastChild?.nodeName === "BR") ||
      element.childNodes.length > 2
    ) {
      const { start, end } = this.selection();
      this.#render();
      setSelectionOffsets(element, start, end);
    }
    this.#report();
  }

  #takeEdit(edit: TextEdit): void {
    this.#show(edit.text);
    setSelectionOffsets(this.element, edit.caret, edit.caret);
    this.#carried = edit.carried ? { marks: edit.carried, at: edit.caret } : null;
    this.#report();
  }

  #showFromOutside(content: string): void {
    const isEdited = this.isFocused;
    const selection = document.getSelection();
    const isBackward = isEdited && selection?.direction === "backward";
    const { start, end } = isEdited ? this.selection() : { start: 0, end: 0 };
    const old = this.text;
    this.#show(content);
    if (!isEdited) return;
    const [from, to] = [carryOffset(old, content, start), carryOffset(old, content, end)];
    setSelectionOffsets(
      this.element,
      offsetOutsideMarker(content, from),
      offsetOutsideMarker(content, to),
      isBackward,
    );
  }

  #setText(text: string): void {
    if (text === this.text) return;
    for (const place of this.#places) {
      place.start = carryOffset(this.text, text, place.start);
      place.end = carryOffset(this.text, text, place.end);
    }
    this.text = text;
    this.#followDirection();
  }

  /** A text without letters has no direction of its own and takes that of the page. */
  #followDirection(): void {
    const hasLetters = /\p{L}/u.test(this.text);
    if (hasLetters === this.#hasLetters) return;
    this.#hasLetters = hasLetters;
    this.element.toggleAttribute("data-undirected", !hasLetters);
  }

  #show(text: string): void {
    this.#setText(text);
    this.#render();
  }

  #render(): void {
    const { text, element } = this;
    const linksAddresses = !this.isFocused && holdsLinks(text);
    this.#isPlain = !linksAddresses && !hasStructure(text);
    const isFresh = element.firstChild === null;
    if (this.#isPlain && isFresh && !text.endsWith("\n")) element.append(text);
    else renderInlineContent(element, text, linksAddresses, this.props.pages);
  }

  /** Tells what was typed: shortcuts and menus first, then the new text, then the inline menus. */
  #report(): void {
    const { props, text } = this;
    const isComposing = this.#composition !== null;
    // Half-composed text means nothing yet, but an open menu follows it: phones compose every word.
    if ((!isComposing || props.slashOpen) && props.onInputContent(text)) {
      this.#isUsedUp = true;
      this.closeMenu();
      return;
    }
    this.#handUp();
    if (!isComposing || this.menu) this.#lookForTrigger();
  }

  #handUp(): void {
    const { block, onChange } = this.props;
    const awaited = this.#composition?.awaited;
    const content = awaited ? mergeText(awaited.base, this.text, awaited.remote) : this.text;
    onChange({ ...block, content } as TextBlock);
  }

  #lookForTrigger(): void {
    if (!this.menu && !this.#dismissed && !/[@+]|\[\[/.test(this.text)) return;
    const { start, end } = this.selection();
    const found = start === end ? readMenuTrigger(this.text.slice(0, start)) : null;
    if (!found) {
      if (this.#dismissed) this.release(this.#dismissed);
      this.#dismissed = null;
      this.closeMenu();
      return;
    }
    if (this.#dismissed?.start === found.start) return;
    if (this.menu) this.release(this.menu.place);
    const range = document.getSelection()?.getRangeAt(0).getBoundingClientRect();
    const box = range && (range.left !== 0 || range.top !== 0) ? range : this.element.getBoundingClientRect();
    this.menu = { ...found, place: this.follow(found.start, start), box };
    this.props.onMenu(this.menu);
  }
}
