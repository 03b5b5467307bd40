/*
 * Finds the rows that a build left in databases it created, and later takes them out again.
 * Collecting walks the applied changes in order, keeps the rows that each brought, and checks them
 * against the workspace as it is now. Clearing takes the collected ids with the time the build
 * ended and returns a workspace without those rows.
 */
import { removeRows } from "../../../database/engine/rows/rowEdits.ts";
import { updateDatabaseBlock } from "../../../model/blocks/databases.ts";
import { databasesIn, indexDatabases } from "../../../model/databaseIndex.ts";
import { changePages } from "../../../model/operations/changePages.ts";
import { changedPageIds, findPage, type PageMap } from "../../../model/pageMap.ts";
import type { DatabaseBlock, Row, Workspace } from "../../../model/records.ts";
import type { AppliedChange } from "../../tools/appliedChange.ts";
import type { FirstBuiltRecord } from "./firstBuiltRecord.ts";

type Samples = FirstBuiltRecord["samples"];

const databasesOn = (pages: PageMap, ids: readonly string[]): Map<string, DatabaseBlock> =>
  new Map(
    ids.flatMap((id) =>
      databasesIn(findPage(pages, id)?.blocks ?? []).map((database) => [database.id, database] as const),
    ),
  );

/**
 * The rows that the changes of a build put into databases of its own, as far as nobody wrote over them since. What
 * people added while it was still building is theirs.
 */
export function collectSampleRows(changes: readonly AppliedChange[], now: Workspace): Samples {
  const made = new Map<string, Map<string, Row>>();
  for (const { before, after } of changes) {
    const ids = changedPageIds(before.pages, after.pages);
    const were = databasesOn(before.pages, ids);
    for (const [id, { rows }] of databasesOn(after.pages, ids)) {
      // A database counts as the build's own if the change that first brought it did not find it
      // there before. One made by the first change and filled by the second is in `were` the
      // second time, but `made` already holds it, so its new rows count too.
      const rowsOfBuild = made.get(id) ?? (were.has(id) ? undefined : new Map<string, Row>());
      if (!rowsOfBuild) continue;
      made.set(id, rowsOfBuild);
      // Rows are compared as objects: one that a later change rewrote is stored again, with its
      // newer time.
      const known = new Set(were.get(id)?.rows);
      for (const row of rows) if (!known.has(row)) rowsOfBuild.set(row.id, row);
    }
  }
  const samples: Samples = {};
  const databases = indexDatabases(now.pages);
  for (const [id, rowsOfBuild] of made) {
    const rows = databases.get(id)?.block.rows ?? [];
    const untouched = rows.filter(({ id: rowId, updatedAt }) => {
      const row = rowsOfBuild.get(rowId);
      return row && row.updatedAt === updatedAt;
    });
    if (untouched.length > 0) samples[id] = untouched.map((row) => row.id);
  }
  return samples;
}

/** Deletes the samples of a build; a row that was edited since is no sample any more. */
export function clearSampleRows(
  workspace: Workspace,
  { samples, builtAt }: Pick<FirstBuiltRecord, "samples" | "builtAt">,
): Workspace {
  const databases = indexDatabases(workspace.pages);
  const changed = new Map(
    Object.keys(samples).flatMap((id) => {
      const page = findPage(workspace.pages, databases.get(id)?.pageId ?? "");
      return page ? [[page.id, page] as const] : [];
    }),
  );
  for (const [id, rowIds] of Object.entries(samples)) {
    // Read from `changed`, not from the workspace: with two databases on one page, the second edit
    // must build on the first or it would undo it.
    const page = changed.get(databases.get(id)?.pageId ?? "");
    if (!page) continue;
    const listed = new Set(rowIds);
    const blocks = updateDatabaseBlock(page.blocks, id, (database) => {
      // A row without a time counts as unedited.
      const isSample = (row: Row) => listed.has(row.id) && (row.updatedAt ?? 0) <= builtAt;
      return removeRows(database, new Set(database.rows.filter(isSample).map((row) => row.id)));
    });
    changed.set(page.id, { ...page, blocks });
  }
  const edited = [...changed.values()].filter(({ id, blocks }) => blocks !== workspace.pages[id]?.blocks);
  return edited.length > 0 ? changePages(workspace, edited)[0] : workspace;
}
