import { localize } from "../../../i18n/localize.ts";
import { slots } from "../../../seams/slots.ts";
import { lazyPart } from "../../../ui/lazyPart.tsx";
import type { ViewPlace } from "./place.ts";
import type { PlaceKind, PlaceProps } from "./placeKind.ts";

const AddonViewHost = lazyPart(() =>
  import("../../../addons/frames/AddonViewHost.tsx").then((file) => file.AddonViewHost),
);

/** Views of add-ons. */
export const viewPlace: PlaceKind<ViewPlace> = {
  face({ key }) {
    const view = slots.addonViews.value?.().find((one) => one.key === key);
    return { title: localize(view?.title ?? "View"), icon: "" };
  },
  Screen: ({ place, toolbarSlot, onClose }: PlaceProps<ViewPlace>) => (
    <AddonViewHost viewKey={place.key} params={place.params} toolbarSlot={toolbarSlot} onClose={onClose} />
  ),
  isInFront: true,
  railMark: ({ key }) => key,
};
