import { updateDatabaseBlock } from "./blocks/databases.ts";
import { databasesIn } from "./databaseIndex.ts";
import { mapShared } from "./mapShared.ts";
import { copyPageMap, type PageMap } from "./pageMap.ts";
import { keepPasswordLock } from "./pageTree.ts";
import type { Page, Row } from "./records.ts";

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
