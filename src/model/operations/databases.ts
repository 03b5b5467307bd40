import { findDatabaseBlock, updateDatabaseBlock } from "../blocks/databases.ts";
import { pageOfDatabase } from "../databaseIndex.ts";
import type { DatabaseBlock, Page, Time, Workspace } from "../records.ts";
import { changePageBlocks, type PageChange } from "./changePages.ts";

type DatabaseChange = (database: DatabaseBlock) => DatabaseBlock;

/** The databases of the workspace in the middle of an edit that changes several of them. */
export interface DatabaseEdits {
  /** As the edit has left it so far. */
  get(databaseId: string): DatabaseBlock | undefined;
  update(databaseId: string, change: DatabaseChange): void;
}

/** Changes a database wherever it stands. */
export function updateDatabase(
  workspace: Workspace,
  databaseId: string,
  change: DatabaseChange,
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

/** Changes several databases together, as the two sides of a relation are. */
export function updateDatabases(
  workspace: Workspace,
  edit: (databases: DatabaseEdits) => void,
  now?: Time,
): PageChange {
  let current = workspace;
  const trashed: Page[] = [];
  edit({
    get: (id) => findDatabaseBlock(pageOfDatabase(current.pages, id)?.blocks ?? [], id) ?? undefined,
    update: (id, change) => {
      const [next, gone] = updateDatabase(current, id, change, now);
      current = next;
      trashed.push(...gone);
    },
  });
  return [current, trashed];
}
