/*
 * Holds one record per workspace in a map in front of local storage and tells listeners about
 * changes. Reading and following together serve useSyncExternalStore, and changes go through
 * keepFirstBuilt, which updates the map before it calls the listeners, so they read the new value.
 */
import type { FirstBuiltRecord } from "../../../ai/panel/firstBuild/firstBuiltRecord.ts";
import { isPlainObject } from "../../../model/merge/deepEqual.ts";
import { keepLocalEntry, readLocalJson, removeLocalEntry } from "../../../store/device/localEntries.ts";

/* What the first build of each workspace left for the banner over its page. */

const keyOf = (workspaceId: string) => `ruvel.first-built.${workspaceId}`;
const listeners = new Set<() => void>();
/**
 * A missing key means not read yet, null means that there is no record. Storage is thus read once
 * per workspace.
 */
const known = new Map<string, FirstBuiltRecord | null>();

function isRecord(value: unknown): value is FirstBuiltRecord {
  return (
    isPlainObject(value) &&
    typeof value.pageId === "string" &&
    typeof value.prompt === "string" &&
    isPlainObject(value.samples) &&
    Array.isArray(value.suggestions)
  );
}

/** The same object until it changes. */
export function readFirstBuilt(workspaceId: string): FirstBuiltRecord | null {
  // Parsing at every call would give a new object each time, which useSyncExternalStore takes for
  // a change and renders again without end.
  let record = known.get(workspaceId);
  if (record === undefined) {
    const stored = readLocalJson(keyOf(workspaceId));
    record = isRecord(stored) ? stored : null;
    known.set(workspaceId, record);
  }
  return record;
}

/** Null takes the banner away for good. */
export function keepFirstBuilt(workspaceId: string, record: FirstBuiltRecord | null): void {
  known.set(workspaceId, record);
  if (record) keepLocalEntry(keyOf(workspaceId), JSON.stringify(record));
  else removeLocalEntry(keyOf(workspaceId));
  // Goes through a copy, so listeners may come or go while it runs.
  for (const listener of [...listeners]) listener();
}

export function followFirstBuilt(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}
