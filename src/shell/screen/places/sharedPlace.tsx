import { findSharedEntry } from "../../../exchange/sharing/sharedList.ts";
import { localize } from "../../../i18n/localize.ts";
import { lazyPart } from "../../../ui/lazyPart.tsx";
import { useScreen } from "../screenContext.ts";
import type { SharedPlace } from "./place.ts";
import type { PlaceKind, PlaceProps } from "./placeKind.ts";

const SharedPageView = lazyPart(() =>
  import("../../../exchange/sharing/SharedPageView.tsx").then((file) => file.SharedPageView),
);

/** Pages that other workspaces share with the person. */
export const sharedPlace: PlaceKind<SharedPlace> = {
  face(place) {
    const entry = findSharedEntry(place);
    return { title: entry?.title || localize("Untitled"), icon: entry?.icon ?? "" };
  },
  Screen: function OpenSharedPlace({ place, ...props }: PlaceProps<SharedPlace>) {
    return <SharedPageView shared={place} historyRef={useScreen().historyRef} {...props} />;
  },
  isInFront: false,
  railMark: () => undefined,
};
