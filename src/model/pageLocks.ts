import { updateDatabaseBlock } from "./blocks/databases.ts";
import { databasesIn, titleText } from "./databaseIndex.ts";
import { mapShared } from "./mapShared.ts";
import { deepEqual } from "./merge/deepEqual.ts";
import { copyPageMap, type PageMap } from "./pageMap.ts";
import { keepPasswordLock } from "./pageTree.ts";
import type { Block, Page, Row, Workspace } from "./records.ts";

/*
 * Locks are no edits: going back to an earlier state must neither open what somebody locked nor change its text.
 */

function keepLocks<Item extends Page | Row>(was: Item | undefined, item: Item): Item {
  const isSame = (lock: "locked" | "passwordLocked") => (was?.[lock] === true) === (item[lock] === true);
  if (!was || (isSame("locked") && isSame("passwordLocked"))) return item;
  return { ...item, locked: was.locked, passwordLocked: was.passwordLocked };
}

const rowsOn = (page: Page): Map<string, Row> =>
  new Map(databasesIn(page.blocks).flatMap(({ rows }) => rows.map((row) => [row.id, row])));

function keepRowLocks(was: Page, page: Page): Page {
  if (was.blocks === page.blocks) return page;
  const rows = rowsOn(was);
  const blocks = databasesIn(page.blocks).reduce(
    (current, { id }) =>
      updateDatabaseBlock(current, id, (database) => {
        const locked = mapShared(database.rows, (row) => keepLocks(rows.get(row.id), row));
        return locked === database.rows ? database : { ...database, rows: locked };
      }),
    page.blocks,
  );
  return blocks === page.blocks ? page : { ...page, blocks };
}

/**
 * The pages of `after` with the locks of `before`. No page is opened without the notes password, neither by its
 * own lock nor by moving it out of a locked one.
 */
export function withLocksOf(before: PageMap, after: PageMap): PageMap {
  let kept = after;
  const put = (page: Page) => {
    if (kept[page.id] === page) return;
    if (kept === after) kept = copyPageMap(after);
    kept[page.id] = page;
  };
  const changed = Object.values(after).flatMap((page) => {
    const was = before[page.id];
    return was && was !== page ? [{ was, page }] : [];
  });
  for (const { was, page } of changed) put(keepLocks(was, keepRowLocks(was, page)));
  for (const { was, page } of changed) {
    if (was.parentId !== page.parentId) put(keepPasswordLock(before, was, kept, kept[page.id] ?? page));
  }
  return kept;
}

/** Rows have locks of their own: on a locked page, too, people write in them and give them properties. */
const withoutRows = (blocks: Block[] = []): Block[] =>
  databasesIn(blocks).reduce(
    (rest, { id }) =>
      updateDatabaseBlock(rest, id, ({ templates: _made, nextRowNumber: _next, ...database }) => ({
        ...database,
        columns: [],
        rows: [],
      })),
    blocks,
  );

/**
 * Whether what is locked has the same text in another state. The values of a row are no text of its page: they
 * change with the properties of its database, too.
 */
function hasSameText(was: Page | Row, item: Page | Row | undefined): boolean {
  if (was === item || !item) return was === item;
  // Since it was locked, only the rows on it can have changed.
  const textOf = ({ title, blocks }: Partial<Page & Row>) => [
    title,
    item.locked ? withoutRows(blocks) : blocks,
  ];
  return deepEqual(textOf(was), textOf(item));
}

/** The title of a locked page or row whose text another state would change; null when there is none. */
export function findLockedChange(before: Workspace, after: Workspace): string | null {
  const isInTrash = (id: string) =>
    after.trash.some(({ page, descendants }) => [page, ...descendants].some((one) => one.id === id));
  for (const was of Object.values(before.pages)) {
    const page = after.pages[was.id];
    if (was === page) continue;
    if (was.locked && !hasSameText(was, page) && !isInTrash(was.id)) return was.title;
    const databases = new Map(databasesIn(page?.blocks ?? []).map((one) => [one.id, one]));
    for (const database of databasesIn(was.blocks)) {
      const rows = databases.get(database.id)?.rows;
      const stateOf = (row: Row) => rows?.find(({ id }) => id === row.id);
      const found = rows && database.rows.find((row) => row.locked && !hasSameText(row, stateOf(row)));
      if (found) return titleText(database, found);
    }
  }
  return null;
}
