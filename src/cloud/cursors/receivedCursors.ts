/*
 * Collects cursor events into a map from user id to latest anchor, for one open page at a time.
 * Events are checked field by field before they enter the state, and a second effect removes
 * people who have left the page. The result is empty while no page is open.
 */
import { useEffect, useState } from "react";
import type { Presence } from "../../api/contract/records.ts";
import { followEvent } from "../../platform/windowEvents.ts";
import type { CursorAnchor } from "../../store/syncContract.ts";

export type CursorsByUser = ReadonlyMap<string, CursorAnchor>;

const noCursors: CursorsByUser = new Map();

const textOrNull = (value: unknown) => (typeof value === "string" ? value : null);

/** The anchor in a cursor event for the open page; null for anything else. */
function readCursorEvent(detail: unknown, pageId: string): { userId: string; anchor: CursorAnchor } | null {
  const event = (detail ?? {}) as Record<string, unknown>;
  if (event.pageId !== pageId || typeof event.userId !== "string") return null;
  // A field of the wrong type becomes null, or 0 for the offset, so one bad field does not discard
  // the event.
  const anchor = {
    blockId: textOrNull(event.blockId),
    offset: typeof event.offset === "number" ? event.offset : 0,
    rowId: textOrNull(event.rowId),
    colId: textOrNull(event.colId),
    viewId: textOrNull(event.viewId),
    part: textOrNull(event.part),
  };
  return { userId: event.userId, anchor };
}

/** Where the people on the open page were last seen. */
export function useReceivedCursors(pageId: string | null, people: readonly Presence[]): CursorsByUser {
  // The page is stored with its cursors, so that those of the previous page are hidden in the very
  // render that switches pages, before an effect runs.
  const [received, setReceived] = useState({ pageId, cursors: noCursors });

  useEffect(() => {
    if (!pageId) return;
    return followEvent("norvi:cursor", (detail) => {
      const cursor = readCursorEvent(detail, pageId);
      if (!cursor) return;
      setReceived((before) => {
        const cursors = new Map(before.pageId === pageId ? before.cursors : []);
        return { pageId, cursors: cursors.set(cursor.userId, cursor.anchor) };
      });
    });
  }, [pageId]);

  // Someone who comes back to the page later starts without their old place.
  const present = people.filter((person) => pageId && person.pageIds.includes(pageId));
  // A sorted text stays equal when the list is rebuilt or reordered, so the effect runs only when
  // the set of people changes.
  const presentIds = JSON.stringify(present.map((person) => person.userId).sort());
  useEffect(() => {
    const ids = new Set(JSON.parse(presentIds) as string[]);
    setReceived((before) => {
      const stay = [...before.cursors].filter(([userId]) => ids.has(userId));
      // Returning the same object spares a needless render.
      return stay.length === before.cursors.size ? before : { ...before, cursors: new Map(stay) };
    });
  }, [presentIds]);

  return received.pageId === pageId ? received.cursors : noCursors;
}
