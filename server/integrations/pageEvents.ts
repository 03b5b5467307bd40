import type { WebhookEvent } from "../../src/api/contract/integrations.ts";
import { mapInnerLists } from "../../src/model/blocks/blockWalk.ts";
import { withoutMemories } from "../../src/model/blocks/memories.ts";
import { databasesIn, titleText } from "../../src/model/databaseIndex.ts";
import { areSameAsText } from "../../src/model/lockedText.ts";
import { deepEqual } from "../../src/model/merge/deepEqual.ts";
import type { Block, DatabaseBlock, Page, Row } from "../../src/model/records.ts";

/** What happened to a page, or to a row on it. */
export type PageEvent = Pick<WebhookEvent, "type" | "row">;

interface FoundRow {
  database: DatabaseBlock;
  row: Row;
}

const rowsOf = (page: Page | null): Map<string, FoundRow> =>
  new Map(
    databasesIn(page?.blocks ?? []).flatMap((database) =>
      database.rows.map((row): [string, FoundRow] => [`${database.id}/${row.id}`, { database, row }]),
    ),
  );

const withoutRows = (blocks: Block[]): Block[] =>
  blocks.map((block) =>
    block.type === "database"
      ? { ...block, rows: [], nextRowNumber: undefined }
      : mapInnerLists(block, withoutRows),
  );

/** The page itself: its rows have events of their own, and what was studied is no text. */
const alone = (page: Page) => ({
  ...page,
  updatedAt: 0,
  blocks: withoutRows(withoutMemories(page.blocks)),
});

/** A row as people read it; databases on its page have rows of their own. */
function isSameRow(one: Row, other: Row): boolean {
  const { blocks, updatedAt: _at, updatedBy: _by, ...rest } = one;
  const { blocks: otherBlocks, updatedAt: _otherAt, updatedBy: _otherBy, ...otherRest } = other;
  return deepEqual(rest, otherRest) && areSameAsText(blocks, otherBlocks);
}

const rowEvent = (type: PageEvent["type"], { database, row }: FoundRow): PageEvent => ({
  type,
  row: { id: row.id, databaseId: database.id, title: titleText(database, row) },
});

/** What became of a page between two states; null stands for one that is not there, or in the trash. */
export function* pageEvents(before: Page | null, after: Page | null): Generator<undefined, PageEvent[]> {
  const events: PageEvent[] = [];
  if (!before && after) events.push({ type: "page.created" });
  else if (before && !after) events.push({ type: "page.deleted" });
  else if (before && after && !deepEqual(alone(before), alone(after))) events.push({ type: "page.updated" });
  yield;
  const was = rowsOf(before);
  for (const [key, found] of rowsOf(after)) {
    const former = was.get(key);
    was.delete(key);
    if (!former) events.push(rowEvent("row.created", found));
    else if (!isSameRow(former.row, found.row)) events.push(rowEvent("row.updated", found));
    yield;
  }
  for (const gone of was.values()) events.push(rowEvent("row.deleted", gone));
  return events;
}
