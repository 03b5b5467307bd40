import type { TextPlace, TextSurface } from "../surface/TextSurface.ts";
import { type MenuTrigger, readMenuTrigger } from "./menuTrigger.ts";

/** An open inline menu: what was typed, where it stands in the text and on the screen. */
export interface OpenTrigger extends MenuTrigger {
  place: TextPlace;
  box: DOMRect;
}

/** Opens and closes the inline menu of a text while people type. */
export class TriggerWatch {
  open: OpenTrigger | null = null;
  readonly #surface: TextSurface;
  /** A menu that was closed stays closed for what opened it. */
  #dismissed: TextPlace | null = null;

  constructor(surface: TextSurface) {
    this.#surface = surface;
  }

  close(isDismissed = false): void {
    if (!this.open) return;
    if (isDismissed) this.#dismissed = this.open.place;
    else this.#surface.release(this.open.place);
    this.open = null;
    this.#surface.props.onMenu(null);
  }

  /** Looks at what stands in front of the caret after something was typed. */
  look(): void {
    const surface = this.#surface;
    const { text, element } = surface;
    if (!this.open && !this.#dismissed && !/[@+]|\[\[/.test(text)) return;
    const { start, end } = surface.selection();
    const found = start === end ? readMenuTrigger(text.slice(0, start)) : null;
    if (!found) {
      if (this.#dismissed) surface.release(this.#dismissed);
      this.#dismissed = null;
      this.close();
      return;
    }
    if (this.#dismissed?.start === found.start) return;
    if (this.open) surface.release(this.open.place);
    const range = document.getSelection()?.getRangeAt(0).getBoundingClientRect();
    const box = range && (range.left !== 0 || range.top !== 0) ? range : element.getBoundingClientRect();
    this.open = { ...found, place: surface.follow(found.start, start), box };
    surface.props.onMenu(this.open);
  }
}
