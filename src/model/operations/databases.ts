import { mapInnerLists } from "../blocks/blockWalk.ts";
import { findDatabaseBlock, updateDatabaseBlock } from "../blocks/databases.ts";
import { pageOfDatabase } from "../databaseIndex.ts";
import { mapShared } from "../mapShared.ts";
import type { Block, DatabaseBlock, Page, Time, ViewLayout, Workspace } from "../records.ts";
import { changePageBlocks, changePages, type PageChange } from "./changePages.ts";

type DatabaseChange = (database: DatabaseBlock) => DatabaseBlock;
type ViewChange = (layout: ViewLayout) => ViewLayout;

/** The databases of the workspace in the middle of an edit that changes several of them. */
export interface DatabaseEdits {
  /** As the edit has left it so far. */
  get(databaseId: string): DatabaseBlock | undefined;
  update(databaseId: string, change: DatabaseChange): void;
  /** Changes the layout of every linked view of a database; one without its workspace knows of none. */
  updateLinkedViews?(databaseId: string, change: ViewChange): void;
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

function updateLinkedViews(
  workspace: Workspace,
  databaseId: string,
  change: ViewChange,
  now?: Time,
): PageChange {
  const changeBlocks = (blocks: Block[]): Block[] =>
    mapShared(blocks, (block) => {
      if (block.type !== "view") return mapInnerLists(block, changeBlocks);
      const layout = block.databaseId === databaseId ? change(block.layout) : block.layout;
      return layout === block.layout ? block : { ...block, layout };
    });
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
    updateLinkedViews: (id, change) => apply(updateLinkedViews(current, id, change, now)),
  });
  return [current, trashed];
}
