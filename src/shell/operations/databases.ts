import { findDatabaseBlock, updateDatabaseBlock } from "../../model/blocks/databases.ts";
import { withPage } from "../../model/pageMap.ts";
import type { DatabaseBlock, Page, Workspace } from "../../model/records.ts";

/** The page that holds a database, also when it stands on the page of a row. */
export function pageOfDatabase(workspace: Workspace, databaseId: string): Page | undefined {
  return Object.values(workspace.pages).find((page) => findDatabaseBlock(page.blocks, databaseId));
}

/** Changes a database wherever it stands. */
export function updateDatabase(
  workspace: Workspace,
  databaseId: string,
  change: (database: DatabaseBlock) => DatabaseBlock,
  now = Date.now(),
): Workspace {
  const page = pageOfDatabase(workspace, databaseId);
  const blocks = page && updateDatabaseBlock(page.blocks, databaseId, change);
  return page && blocks && blocks !== page.blocks
    ? withPage(workspace, { ...page, blocks, updatedAt: now })
    : workspace;
}
