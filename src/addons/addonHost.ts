/* What slots of earlier rooms ask of the add-on host, in one piece: it is fetched after the first screen. */
export { addonEntries } from "./host/addonEntries.tsx";
export { listAddonViews, listGalleryModules, notifyFocusEnd } from "./host/addonState.ts";
