import { updateDatabaseBlock } from "../blocks/databases.ts";
import { pageOfDatabase } from "../databaseIndex.ts";
import { withPage } from "../pageMap.ts";
import type { DatabaseBlock, Workspace } from "../records.ts";

/** Changes a database wherever it stands. */
export function updateDatabase(
  workspace: Workspace,
  databaseId: string,
  change: (database: DatabaseBlock) => DatabaseBlock,
  now = Date.now(),
): Workspace {
  const page = pageOfDatabase(workspace.pages, databaseId);
  const blocks = page && updateDatabaseBlock(page.blocks, databaseId, change);
  return page && blocks && blocks !== page.blocks
    ? withPage(workspace, { ...page, blocks, updatedAt: now })
    : workspace;
}
