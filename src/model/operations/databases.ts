import { mapInnerLists } from "../blocks/blockWalk.ts";
import { findDatabaseBlock, updateDatabaseBlock } from "../blocks/databases.ts";
import { pageOfDatabase } from "../databaseIndex.ts";
import { mapShared } from "../mapShared.ts";
import type { Block, DatabaseBlock, Page, Time, Workspace } from "../records.ts";
import { changePageBlocks, changePages, type PageChange } from "./changePages.ts";

type DatabaseChange = (database: DatabaseBlock) => DatabaseBlock;
type BlockChange = (block: Block) => Block;

/** The databases of the workspace in the middle of an edit that changes several of them. */
export interface DatabaseEdits {
  /** As the edit has left it so far. */
  get(databaseId: string): DatabaseBlock | undefined;
  update(databaseId: string, change: DatabaseChange): void;
  /** Changes what shows a database elsewhere, on any page; one without its workspace knows of nothing there. */
  updateReaders?(change: BlockChange): void;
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

function updateReaders(workspace: Workspace, change: BlockChange, now?: Time): PageChange {
  const changeBlocks = (blocks: Block[]): Block[] =>
    mapShared(blocks, (block) => mapInnerLists(change(block), changeBlocks));
  const changed = Object.values(workspace.pages).flatMap((page) => {
    const blocks = changeBlocks(page.blocks);
    return blocks === page.blocks ? [] : [{ ...page, blocks }];
  });
  return changed.length > 0 ? changePages(workspace, changed, now) : [workspace, []];
}

/** Changes several databases together, as the two sides of a relation are. */
export function updateDatabases(
  workspace: Workspace,
  edit: (databases: DatabaseEdits) => void,
  now?: Time,
): PageChange {
  let current = workspace;
  const trashed: Page[] = [];
  const apply = ([next, gone]: PageChange) => {
    current = next;
    trashed.push(...gone);
  };
  edit({
    get: (id) => findDatabaseBlock(pageOfDatabase(current.pages, id)?.blocks ?? [], id) ?? undefined,
    update: (id, change) => apply(updateDatabase(current, id, change, now)),
    updateReaders: (change) => apply(updateReaders(current, change, now)),
  });
  return [current, trashed];
}
