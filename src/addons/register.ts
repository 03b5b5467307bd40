import { slots } from "../seams/slots.ts";
import { lazyCode, lazyPart } from "../ui/lazyPart.tsx";
import { rememberedViews } from "./host/rememberedViews.ts";

/** The add-on host. Nothing of it is part of the first screen; the slash menu waits for it soon after. */
const addonHost = lazyCode(() => import("./addonHost.ts"), {
  isForLater: true,
  isUrgent: true,
});

/** Lets pages hold blocks of add-ons, and offers what the add-ons that are on bring. */
export function registerAddons(): void {
  slots.addonBlock.fill(
    lazyPart(() => import("./frames/AddonBlockHost.tsx").then((file) => file.AddonBlockHost)),
  );
  slots.moduleGallery.fill(
    lazyPart(() => import("./gallery/ModuleGallery.tsx").then((file) => file.ModuleGallery)),
  );
  slots.hasModules.fill(() => (addonHost.part?.listGalleryModules().length ?? 0) > 0);
  slots.addonEntries.fill(() => addonHost.part?.addonEntries() ?? []);
  slots.addonViews.fill(() => addonHost.part?.listAddonViews() ?? rememberedViews());
  slots.focusEnd.fill((summary) => addonHost.part?.notifyFocusEnd(summary));
}
