import { carryOffset, shiftOffset } from "../../../model/merge/carryOffset.ts";
import type { PageMap } from "../../../model/pageMap.ts";
import type { TextBlock } from "../../../model/records.ts";
import { splitLinks } from "../../../model/text/links.ts";
import { splitMarkedText } from "../../../model/text/markedText.ts";
import { getSelectionOffsets, setSelectionOffsets } from "../caret.ts";
import { rememberSelection } from "../caretMemory.ts";
import { hasStructure, offsetOutsideMarker } from "../inline/hiddenSpans.ts";
import { renderInlineContent } from "../inline/renderInline.ts";
import { type OpenTrigger, TriggerWatch } from "../menus/TriggerWatch.ts";
import type { TextBlockProps } from "../textBlockProps.ts";
import { rescueCaret } from "./rescueCaret.ts";
import { Typing } from "./Typing.ts";

/** A stretch of the text that keeps its place while the text around it changes. */
export interface TextPlace {
  start: number;
  end: number;
}

interface SurfaceProps extends TextBlockProps {
  onMenu(trigger: OpenTrigger | null): void;
}

/** What may change the text. Keys come first, but some keyboards tell only of edits. */
const changingEvents = ["keydown", "beforeinput", "paste", "cut"];

const holdsLinks = (text: string) => /\S[.@:]\S/.test(text) && splitLinks(text).some((run) => run.href);

/** The titles and icons that the mentions of pages in a text show. */
function pageLooks(text: string, pages: PageMap | undefined): string {
  if (!pages || !text.includes("@[page:")) return "";
  return Array.from(text.matchAll(/@\[page:([\w.:-]+)/g), ([, id = ""]) => {
    const page = pages[id];
    return page ? `${page.title}\n${page.icon}` : "-";
  }).join("\n\n");
}

const surfaces = new WeakMap<Element, TextSurface>();

/** The surface that has the focus. */
export function focusedSurface(): TextSurface | undefined {
  return document.activeElement ? surfaces.get(document.activeElement) : undefined;
}

/**
 * The editable text of one block. React draws its element once and never looks inside; what it shows is
 * kept here, so that a keystroke changes no more than the browser itself changes. How edits reach the
 * text is the matter of `typing`.
 */
export class TextSurface {
  /** What the element shows; its text nodes, joined. */
  text = "";
  /** One text node, perhaps with the line break that closes a text: here the browser types by itself. */
  isPlain = true;
  /** The keys of an open menu; true when it took the key. */
  menuKeys: ((key: string) => boolean) | null = null;
  readonly typing = new Typing(this);
  readonly triggers = new TriggerWatch(this);
  #element: HTMLElement | null = null;
  #props: SurfaceProps | null = null;
  #isDrawn = false;
  /** The block took over what was typed: the text shown is out of date. */
  #isUsedUp = false;
  #hasLetters = true;
  #pageLooks = "";
  readonly #places = new Set<TextPlace>();
  #left: (TextPlace & { isBackward: boolean }) | null = null;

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
    for (const name of changingEvents) this.#element?.removeEventListener(name, this.#beforeChange, true);
    this.#element?.removeEventListener("beforeinput", this.typing.onBeforeInput);
    this.#element?.removeEventListener("focus", this.#onFocus);
    if (!element && this.#element && this.isFocused) rescueCaret(this.#element);
    this.#element = element;
    if (element) surfaces.set(element, this);
    for (const name of changingEvents) element?.addEventListener(name, this.#beforeChange, true);
    element?.addEventListener("beforeinput", this.typing.onBeforeInput);
    element?.addEventListener("focus", this.#onFocus);
  };

  /** Undo will lead back to here. */
  readonly #beforeChange = (): void => {
    const { start, end } = this.selection();
    rememberSelection(this.props.block, start, end);
  };

  /** Back from a menu or a dialog, the selection is where it was; a press then moves it. */
  readonly #onFocus = (): void => {
    if (!this.#left) return;
    const { start, end, isBackward } = this.#left;
    this.release(this.#left);
    this.#left = null;
    setSelectionOffsets(this.element, start, end, isBackward);
  };

  /** Takes what React was given, and shows it where it differs from what stands there. */
  draw(props: SurfaceProps): void {
    const { content } = props.block;
    // When others split this line, the caret is looked for where it stood before.
    if (content !== this.text && this.isFocused) this.#beforeChange();
    this.#props = props;
    const looks = pageLooks(content, props.pages);
    const isSameLook = looks === this.#pageLooks;
    this.#pageLooks = looks;
    if (this.typing.isComposing) {
      this.typing.awaitChange(content);
      return;
    }
    this.#isUsedUp = false;
    if (this.#isDrawn && content === this.text && isSameLook) return;
    this.#isDrawn = true;
    this.#showFromOutside(content);
    this.#followDirection();
  }

  selection(): TextPlace {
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

  /** Shows a new text with a selection in it, and hands it up. */
  change(text: string, start: number, end = start): void {
    this.show(text);
    setSelectionOffsets(this.element, start, end);
    this.#handUp();
  }

  /** Changes the text from beside it: the caret, when it stands in here, keeps its place. */
  replace(text: string): void {
    this.#showFromOutside(text);
    this.#handUp();
  }

  /** The texts before and after the selection, each with its marks. */
  split({ start, end }: TextPlace = this.selection()): [before: string, after: string] {
    if (!hasStructure(this.text)) return [this.text.slice(0, start), this.text.slice(end)];
    return splitMarkedText(this.text, start, end);
  }

  enter(): void {
    const [before, after] = this.split();
    this.triggers.close();
    this.props.onEnter(before, after);
  }

  readonly onBlur = (): void => {
    this.typing.forgetMarks();
    if (!this.#element?.isConnected || this.#isUsedUp) return;
    this.#rememberSelection();
    if (this.text !== this.props.block.content) this.#handUp();
    if (this.isPlain && holdsLinks(this.text)) this.render();
  };

  /** Browsers forget what was selected in a text that loses the focus. */
  #rememberSelection(): void {
    const selection = document.getSelection();
    if (!selection?.anchorNode || !this.element.contains(selection.anchorNode)) return;
    if (this.#left) this.release(this.#left);
    const { start, end } = this.selection();
    this.#left = { start, end, isBackward: selection.direction === "backward" };
    this.#places.add(this.#left);
  }

  /** Remembers a text that the element shows already; `carry` tells where its offsets have moved. */
  adopt(text: string, carry = shiftOffset): void {
    if (text === this.text) return;
    for (const place of this.#places) {
      place.start = carry(this.text, text, place.start);
      place.end = carry(this.text, text, place.end);
    }
    this.text = text;
    this.#followDirection();
  }

  show(text: string, carry = shiftOffset): void {
    this.adopt(text, carry);
    this.render();
  }

  /** Brings the element up to the text; false when it showed everything already. */
  render(): boolean {
    const { text, element } = this;
    const linksAddresses = !this.isFocused && holdsLinks(text);
    this.isPlain = !linksAddresses && !hasStructure(text);
    if (!this.isPlain || element.firstChild || text.endsWith("\n")) {
      return renderInlineContent(element, text, linksAddresses, this.props.pages);
    }
    element.append(text);
    return true;
  }

  selectOutsideMarkers({ start, end }: TextPlace, isBackward = false): void {
    const { text, element } = this;
    setSelectionOffsets(
      element,
      offsetOutsideMarker(text, start),
      offsetOutsideMarker(text, end),
      isBackward,
    );
  }

  /** Tells what was typed: shortcuts and menus first, then the new text, then the inline menus. */
  report(): void {
    const { props, text } = this;
    const { isComposing } = this.typing;
    // Half-composed text means nothing yet, but an open menu follows it: phones compose every word.
    if ((!isComposing || props.slashOpen) && props.onInputContent(text)) {
      this.#isUsedUp = true;
      this.triggers.close();
      return;
    }
    this.#handUp();
    if (!isComposing || this.triggers.open) this.triggers.detectMenuTrigger();
  }

  #showFromOutside(content: string): void {
    const isEdited = this.isFocused;
    const isBackward = isEdited && document.getSelection()?.direction === "backward";
    const { start, end } = isEdited ? this.selection() : { start: 0, end: 0 };
    const old = this.text;
    this.show(content, carryOffset);
    if (!isEdited) return;
    const place = { start: carryOffset(old, content, start), end: carryOffset(old, content, end) };
    this.selectOutsideMarkers(place, isBackward);
  }

  /** A text without letters has no direction of its own and takes that of the page. */
  #followDirection(): void {
    const hasLetters = /\p{L}/u.test(this.text);
    if (hasLetters === this.#hasLetters) return;
    this.#hasLetters = hasLetters;
    this.element.toggleAttribute("data-undirected", !hasLetters);
  }

  #handUp(): void {
    const { block, onChange } = this.props;
    onChange({ ...block, content: this.typing.withAwaitedChange(this.text) } as TextBlock);
  }
}
