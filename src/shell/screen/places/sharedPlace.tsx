import { findSharedEntry } from "../../../exchange/sharing/sharedList.ts";
import { localize } from "../../../i18n/localize.ts";
import { lazyPart } from "../../../ui/lazyPart.tsx";
import type { SharedPlace } from "./place.ts";
import type { PlaceKind } from "./placeKind.ts";

const OpenSharedPage = lazyPart(() => import("./OpenSharedPage.tsx").then((file) => file.OpenSharedPage));

/** Pages that other workspaces share with the person. */
export const sharedPlace: PlaceKind<SharedPlace> = {
  face(place) {
    const entry = findSharedEntry(place);
    return { title: entry?.title || localize("Untitled"), icon: entry?.icon ?? "" };
  },
  Screen: OpenSharedPage,
  isInFront: false,
  railMark: () => undefined,
};
