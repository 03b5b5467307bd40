import { indexDatabases } from "../../model/databaseIndex.ts";
import type { PageMap } from "../../model/pageMap.ts";
import type { OutboxEntry } from "./centreState.ts";

/** What a mention or an assignment leaves in the workspace; other notices leave nothing. */
function traceOf({ kind, key, userIds }: OutboxEntry): string | undefined {
  if (kind === "assign") return userIds[0];
  // The key of a mention ends with what tells it from all others.
  return key.startsWith("mention:") ? key.split(":").at(-1) : undefined;
}

export const leavesTrace = (entry: OutboxEntry): boolean => Boolean(traceOf(entry));

/** Whether a mention or an assignment is gone again from where it was made. */
export function isTakenBack(pages: PageMap, entry: OutboxEntry): boolean {
  const trace = traceOf(entry);
  if (!trace) return false;
  const { kind, pageId, blockId = "", rowId } = entry;
  // A row may be shown on another page than its own.
  const row =
    rowId &&
    indexDatabases(pages)
      .get(blockId)
      ?.block.rows.find(({ id }) => id === rowId);
  const place = rowId ? row && (kind === "assign" ? row.cells : row) : pages[pageId]?.blocks;
  return !place || !JSON.stringify(place).includes(trace);
}
