import type { TextPlace, TextSurface } from "../surface/TextSurface.ts";
import { type MenuTrigger, readMenuTrigger } from "./menuTrigger.ts";

/** An open inline menu: what was typed, where it stands in the text and on the screen. */
export interface OpenTrigger extends MenuTrigger {
  place: TextPlace;
  rect: DOMRect;
}

/** Opens and closes the inline menu of a text while people type. */
export class TriggerWatch {
  open: OpenTrigger | null = null;
  readonly #surface: TextSurface;
  /** A menu that was closed stays closed for what opened it. */
  #dismissedAt: TextPlace | null = null;

  constructor(surface: TextSurface) {
    this.#surface = surface;
  }

  close(isDismissed = false): void {
    if (!this.open) return;
    if (isDismissed) {
      this.#forgetDismissed();
      this.#dismissedAt = this.open.place;
    } else this.#surface.release(this.open.place);
    this.open = null;
    this.#surface.props.onMenu(null);
  }

  #forgetDismissed(): void {
    if (this.#dismissedAt) this.#surface.release(this.#dismissedAt);
    this.#dismissedAt = null;
  }

  /** Looks at what stands in front of the caret after something was typed. */
  detectMenuTrigger(): void {
    const surface = this.#surface;
    const { text, element } = surface;
    if (!this.open && !this.#dismissedAt && !/[@+]|\[\[/.test(text)) return;
    const { start, end } = surface.selection();
    const found = start === end ? readMenuTrigger(text.slice(0, start)) : null;
    if (!found) {
      this.#forgetDismissed();
      this.close();
      return;
    }
    if (this.#dismissedAt?.start === found.start) return;
    if (this.open) surface.release(this.open.place);
    const caret = document.getSelection()?.getRangeAt(0).getBoundingClientRect();
    const rect = caret && (caret.left !== 0 || caret.top !== 0) ? caret : element.getBoundingClientRect();
    this.open = { ...found, place: surface.follow(found.start, start), rect };
    surface.props.onMenu(this.open);
  }
}
