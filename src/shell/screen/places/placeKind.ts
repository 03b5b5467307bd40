import type { ComponentType } from "react";
import type { PageMap } from "../../../model/pageMap.ts";
import type { FrontPlace, Place } from "./place.ts";

export interface PlaceProps<Kind extends Place> {
  place: Kind;
  /** The element in the title bar that takes the toolbar of a page. */
  toolbarSlot: HTMLElement | null;
  /** Leads back to the page behind it, or from a page of another workspace to the own ones. */
  onClose(): void;
}

/** What tabs and the title of the window call a place, in the language of the interface or as people wrote it. */
export interface PlaceFace {
  title: string;
  icon: string;
}

/** All that the screen needs to know of one kind of place. */
export interface PlaceKind<Kind extends Place> {
  /** Nothing when the place is no longer there. */
  face(place: Kind, pages: PageMap): PlaceFace | undefined;
  Screen: ComponentType<PlaceProps<Kind>>;
  /**
   * Whether it stands in front of the page of its tab: that page comes back when it closes, and with "Back".
   * Anything else takes the place of the page before, and is part of the way back itself.
   */
  isInFront: Kind extends FrontPlace ? true : false;
  /** What the rail marks: a page by its id (only Home stands there), a view by its key, or nothing. */
  railMark(place: Kind): string | undefined;
}
