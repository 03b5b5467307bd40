import { localize } from "../../../i18n/localize.ts";
import { findPage, type PageMap } from "../../../model/pageMap.ts";
import { PageArea } from "./PageArea.tsx";
import type { FrontPlace, Place, PlaceOf } from "./place.ts";
import type { PlaceKind } from "./placeKind.ts";
import { sharedPlace } from "./sharedPlace.tsx";
import { viewPlace } from "./viewPlace.tsx";

const placeKinds: { [Kind in Place["kind"]]: PlaceKind<PlaceOf<Kind>> } = {
  page: {
    face: ({ pageId }, pages) => {
      const page = findPage(pages, pageId);
      return page && { title: page.title || localize("Untitled"), icon: page.icon };
    },
    Screen: PageArea,
    isInFront: false,
    railMark: ({ pageId }) => pageId,
  },
  shared: sharedPlace,
  view: viewPlace,
};

export function kindOfPlace<Some extends Place>(place: Some): PlaceKind<Some> {
  return placeKinds[place.kind] as unknown as PlaceKind<Some>;
}

/** What to call a place; nothing when it is gone. */
export const faceOf = (place: Place, pages: PageMap) => kindOfPlace(place).face(place, pages);

export const isInFront = (place: Place): place is FrontPlace => kindOfPlace(place).isInFront;
