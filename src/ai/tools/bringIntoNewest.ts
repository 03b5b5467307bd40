import { nextRowNumberOf } from "../../database/engine/rows/newRow.ts";
import { innerLists } from "../../model/blocks/blockWalk.ts";
import { findDatabaseBlock, updateDatabaseBlock } from "../../model/blocks/databases.ts";
import { databasesIn, rowTitle } from "../../model/databaseIndex.ts";
import { rebaseWorkspace } from "../../model/merge/rebase.ts";
import { restoreFromTrash } from "../../model/operations/trash.ts";
import { changedPageIds, findPage, withPage } from "../../model/pageMap.ts";
import { healPageLinks } from "../../model/pageRules.ts";
import type { Block, DatabaseBlock, Page, Row, Workspace } from "../../model/records.ts";
import type { AppliedChange } from "./appliedChange.ts";
import { blockName, ownText } from "./edit/findBlockByLine.ts";
import { BuildError } from "./tool.ts";
import { quoteSnippet } from "./toolRecords.ts";

const quotedTitle = ({ title }: Page) => quoteSnippet(title || "Untitled");

/** A page without its home would be found nowhere, and what was written into a deleted page would go with it. */
function refuseLostPages({ before, after }: AppliedChange, newest: Workspace, ids: readonly string[]): void {
  for (const id of ids) {
    const [was, next] = [before.pages[id], after.pages[id]];
    const home = next && (was ?? findPage(before.pages, next.parentId ?? ""));
    if (home && !findPage(newest.pages, home.id))
      throw new BuildError(`${quotedTitle(home)} was deleted meanwhile, so nothing was changed.`);
  }
}

/** Pages that the change threw away stay when somebody wrote in them, or below them, meanwhile. */
function keepWrittenPages({ before, after }: AppliedChange, newest: Workspace, merged: Workspace) {
  const known = new Set(before.trash);
  const written = after.trash.filter(
    (entry) =>
      !known.has(entry) &&
      [entry.page, ...entry.descendants].some(
        ({ id }) => newest.pages[id] && newest.pages[id] !== before.pages[id],
      ),
  );
  if (written.length === 0) return { workspace: merged, kept: [] };
  const restored = written.reduce((current, { page }) => restoreFromTrash(current, page.id), merged);
  const pages = healPageLinks(restored.pages, new Set(written.map(({ page }) => page.id)));
  return { workspace: { ...restored, pages }, kept: written.map(({ page }) => page.title || "Untitled") };
}

/** Names of blocks and rows, the outermost of each, that the change took away and somebody wrote in meanwhile. */
function namesOfKept(blocks: readonly Block[], isKept: (id: string) => boolean | undefined): string[] {
  const nameIfKept = (item: Block | Row, name: () => string, inside: readonly Block[][]) => {
    const kept = isKept(item.id);
    if (kept === undefined) return inside.flatMap((list) => namesOfKept(list, isKept));
    return kept ? [name() || "Untitled"] : [];
  };
  return blocks.flatMap((block) => {
    const rows = block.type === "database" ? block.rows : [];
    const inside = block.type === "database" ? [] : innerLists(block);
    return [
      ...nameIfKept(block, () => ownText(block) || blockName(block) || block.type, inside),
      ...rows.flatMap((row) =>
        nameIfKept(row, () => rowTitle(block as DatabaseBlock, row), row.blocks ? [row.blocks] : []),
      ),
    ];
  });
}

function idsIn(blocks: readonly Block[], ids = new Set<string>()): Set<string> {
  for (const block of blocks) {
    ids.add(block.id);
    if (block.type === "database") for (const { id } of block.rows) ids.add(id);
    for (const list of innerLists(block)) idsIn(list, ids);
  }
  return ids;
}

/** No two rows have one number: those that the change added come after what others added meanwhile. */
function renumberRows(merged: Page, newest: Page): Page {
  const blocks = databasesIn(merged.blocks).reduce((current, { id, rows }) => {
    const theirs = findDatabaseBlock(newest.blocks, id);
    if (!theirs || theirs.rows === rows) return current;
    const [known, taken] = [new Set<string>(), new Set<number>()];
    for (const row of theirs.rows) {
      known.add(row.id);
      if (row.number !== undefined) taken.add(row.number);
    }
    if (!rows.some((row) => !known.has(row.id) && taken.has(row.number ?? 0))) return current;
    let number = nextRowNumberOf(theirs);
    return updateDatabaseBlock(current, id, (database) => ({
      ...database,
      rows: database.rows.map((row) => (known.has(row.id) ? row : { ...row, number: number++ })),
      nextRowNumber: number,
    }));
  }, merged.blocks);
  return blocks === merged.blocks ? merged : { ...merged, blocks };
}

/**
 * Brings what a tool made of an earlier workspace into the newest one: the run itself, so that the ids in its answer
 * hold. What anybody wrote meanwhile stays, and lines for the answer name what therefore was not deleted. It refuses
 * with a `BuildError` when a page is gone that the change needs.
 */
export function bringIntoNewest(
  change: AppliedChange,
  newest: Workspace,
): [workspace: Workspace, lines: string[]] {
  const { before, after } = change;
  if (newest === before) return [after, []];
  const ids = changedPageIds(before.pages, after.pages);
  refuseLostPages(change, newest, ids);
  const rebased = keepWrittenPages(change, newest, rebaseWorkspace(newest, before, after));
  const { kept } = rebased;
  let { workspace } = rebased;
  for (const id of ids) {
    const [was, next, theirs, merged] = [before, after, newest, workspace].map(({ pages }) => pages[id]);
    if (!was || !next || !theirs || !merged || theirs === was) continue;
    const [wanted, found] = [idsIn(next.blocks), idsIn(merged.blocks)];
    kept.push(...namesOfKept(was.blocks, (item) => (wanted.has(item) ? undefined : found.has(item))));
    workspace = withPage(workspace, renumberRows(merged, theirs));
  }
  if (kept.length === 0) return [workspace, []];
  return [
    workspace,
    [`Not deleted, as somebody changed it meanwhile: ${kept.map((name) => quoteSnippet(name)).join(", ")}`],
  ];
}
