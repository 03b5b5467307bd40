import type { Workspace } from "../../model/records.ts";
import { fetchedMerging } from "../merging.ts";

const kept = ["version", "name", "favorites", "recents", "settings"] as const;

/** Brings another page's save into a workspace; whatever only that page changed since `base` is taken. */
export function mergeSaved(current: Workspace, base: Workspace, incoming: Workspace): Workspace {
  const merged = { ...fetchedMerging().rebaseWorkspace(current, base, incoming) };
  for (const key of kept) {
    if (current[key] === base[key]) Object.assign(merged, { [key]: incoming[key] });
  }
  return merged;
}
