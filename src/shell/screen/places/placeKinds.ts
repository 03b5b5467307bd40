import type { ComponentType } from "react";
import { localize } from "../../../i18n/localize.ts";
import { findPage, type PageMap } from "../../../model/pageMap.ts";
import { createSlot } from "../../../seams/slot.ts";
import { PageArea } from "./PageArea.tsx";
import type { Place, PlaceOf, SharedPlace, ViewPlace } from "./place.ts";

export interface PlaceProps<Kind extends Place> {
  place: Kind;
  /** The element in the title bar that takes the toolbar of a page. */
  toolbarSlot: HTMLElement | null;
  /** Leads back to the page behind a view, or from a shared page to the own ones. */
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
}

/** Kinds whose room is still to come: while a slot is empty, no such place can be opened. */
export const placeSlots = {
  shared: createSlot<PlaceKind<SharedPlace>>("sharedPlace"),
  view: createSlot<PlaceKind<ViewPlace>>("viewPlace"),
};

const placeKinds: { [Kind in Place["kind"]]: () => PlaceKind<PlaceOf<Kind>> | undefined } = {
  page: () => ({
    face: ({ pageId }, pages) => {
      const page = findPage(pages, pageId);
      return page && { title: page.title || localize("Untitled"), icon: page.icon };
    },
    Screen: PageArea,
  }),
  shared: () => placeSlots.shared.value,
  view: () => placeSlots.view.value,
};

export function kindOfPlace<Some extends Place>(place: Some): PlaceKind<Some> | undefined {
  return placeKinds[place.kind]() as PlaceKind<Some> | undefined;
}

/** What to call a place; nothing when it is gone. */
export const faceOf = (place: Place, pages: PageMap) => kindOfPlace(place)?.face(place, pages);
