import type { AddonViewKeys } from "../../seams/slots.ts";
import { keepLocalEntry, readLocalJson } from "../../store/device/localEntries.ts";

/** A view of an add-on as the rail and the palette offer it. */
export interface AddonViewEntry extends AddonViewKeys {
  keywords?: string;
  iconUrl?: string;
}

const storageKey = "norvi-addon-views";

/** The views that were offered here last: they have their places before the add-ons run. */
export function rememberedViews(): AddonViewEntry[] {
  const views = readLocalJson(storageKey);
  return Array.isArray(views) ? views.filter((view) => typeof view?.key === "string") : [];
}

export function rememberViews(views: readonly AddonViewEntry[]): void {
  const entries = views.map(({ key, title, keys, keywords, iconUrl }) => ({
    key,
    title,
    keys,
    keywords,
    iconUrl,
  }));
  keepLocalEntry(storageKey, JSON.stringify(entries));
}
