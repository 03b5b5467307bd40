import { updateDatabaseBlock } from "../blocks/databases.ts";
import { pageOfDatabase } from "../databaseIndex.ts";
import type { DatabaseBlock, Time, Workspace } from "../records.ts";
import { changePageBlocks, type PageChange } from "./changePages.ts";

/** Changes a database wherever it stands. */
export function updateDatabase(
  workspace: Workspace,
  databaseId: string,
  change: (database: DatabaseBlock) => DatabaseBlock,
  now?: Time,
): PageChange {
  const page = pageOfDatabase(workspace.pages, databaseId);
  return changePageBlocks(
    workspace,
    page?.id ?? "",
    (blocks) => updateDatabaseBlock(blocks, databaseId, change),
    now,
  );
}
