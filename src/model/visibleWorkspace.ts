import { mapInnerLists } from "./blocks/blockWalk.ts";
import { withEntries } from "./changedEntries.ts";
import { databasesIn, withoutRowContents } from "./databaseIndex.ts";
import { mapShared } from "./mapShared.ts";
import { changedPageIds, copyPageMap, isSameOutside, type PageMap } from "./pageMap.ts";
import { isPasswordLocked } from "./pageRules.ts";
import type { Block, DatabaseBlock, Page, Row, TrashEntry, Workspace } from "./records.ts";

/*
 * What somebody other than the person at the screen may read: search, graphs, add-ons. It is for reading only.
 * Nothing of it is ever stored, and a change begins with the real records: what is missing here would be lost.
 */

type Views<Thing extends object> = WeakMap<Thing, Thing>;

/** What was made of a record before: as records never change, only edited ones are gone through again. */
function once<Thing extends object>(views: Views<Thing>, thing: Thing, make: (thing: Thing) => Thing): Thing {
  const known = views.get(thing);
  if (known) return known;
  const view = make(thing);
  views.set(thing, view);
  return view;
}

const rowViews: Views<Row> = new WeakMap();
const databaseViews: Views<DatabaseBlock> = new WeakMap();

/** The cells of a row are no secret, its page is. */
function visibleRow(row: Row): Row {
  if (!row.passwordLocked && !row.blocks) return row;
  return once(rowViews, row, () => {
    if (row.passwordLocked) {
      const { blocks: _text, comments: _said, cover: _cover, coverPosition: _place, ...rest } = row;
      return rest;
    }
    const blocks = visibleBlocks(row.blocks ?? []);
    return blocks === row.blocks ? row : { ...row, blocks };
  });
}

const visibleBlocks = (blocks: Block[]): Block[] =>
  mapShared(blocks, (block) => {
    if (block.type !== "database") return mapInnerLists(block, visibleBlocks);
    return once(databaseViews, block, () => {
      const rows = mapShared(block.rows, visibleRow);
      return rows === block.rows ? block : { ...block, rows };
    });
  });

const openPages: Views<Page> = new WeakMap();
const withheldPages: Views<Page> = new WeakMap();
const withheld = new WeakSet<Page>();

/** Whether a page of the view needs the notes password: its name and place are there, its text is not. */
export const isWithheld = (page: Page): boolean => withheld.has(page);

const fieldsOutside = [
  ...(["id", "parentId", "title", "icon", "sortOrder", "createdAt", "updatedAt"] as const),
  ...(["template", "dailyDate", "locked", "passwordLocked"] as const),
] satisfies (keyof Page)[];

/** Databases stay, so that relations and rollups elsewhere find them, but tell no more than how many rows they have. */
function withhold(page: Page): Page {
  const fields = fieldsOutside.flatMap((field) => (field in page ? [[field, page[field]]] : []));
  const closed: Page = {
    ...Object.fromEntries(fields),
    blocks: databasesIn(page.blocks).map(withoutRowContents),
  };
  withheld.add(closed);
  return closed;
}

function openPage(page: Page): Page {
  if (databasesIn(page.blocks).length === 0) return page;
  const blocks = visibleBlocks(page.blocks);
  return blocks === page.blocks ? page : { ...page, blocks };
}

const visiblePage = (page: Page, isLocked: boolean): Page =>
  isLocked ? once(withheldPages, page, withhold) : once(openPages, page, openPage);

function visiblePages(pages: PageMap): PageMap {
  let visible = pages;
  for (const id in pages) {
    const page = pages[id] as Page;
    const view = visiblePage(page, isPasswordLocked(pages, page));
    if (view === page) continue;
    if (visible === pages) visible = copyPageMap(pages);
    visible[id] = view;
  }
  return visible;
}

/** The latest answer: after a letter in one page only that one is looked at. */
let latest: { pages: PageMap; visible: PageMap } | undefined;

function latestPages(workspace: Workspace): PageMap {
  const { pages } = workspace;
  if (latest?.pages === pages) return latest.visible;
  const [editedId = "", ...others] = latest ? changedPageIds(latest.pages, pages) : [];
  const before = latest?.pages[editedId];
  const edited = others.length > 0 ? undefined : pages[editedId];
  let visible: PageMap;
  if (latest && before && edited && isSameOutside(before, edited)) {
    const view = visiblePage(edited, isWithheld(latest.visible[edited.id] as Page));
    const isWhole = latest.visible === latest.pages && view === edited;
    visible = isWhole ? pages : withEntries(latest.visible, [[view.id, view]]);
  } else visible = visiblePages(pages);
  latest = { pages, visible };
  return visible;
}

const trashViews: Views<TrashEntry> = new WeakMap();

/** What went into the trash from behind the notes password kept its lock. */
function visibleEntry(entry: TrashEntry): TrashEntry {
  const pages = Object.fromEntries([entry.page, ...entry.descendants].map((page) => [page.id, page]));
  const visible = visiblePages(pages);
  if (visible === pages) return entry;
  const viewOf = (page: Page) => visible[page.id] as Page;
  return { ...entry, page: viewOf(entry.page), descendants: entry.descendants.map(viewOf) };
}

/** Undo keeps the workspaces of many steps alive, and these views must not live as long. */
const workspaceViews = new WeakMap<Workspace, WeakRef<Workspace>>();

/**
 * The workspace without what stands behind the notes password. Of a page there its name, icon, place and locks are
 * left, and its databases without what is in their rows; a row there keeps its cells and loses its page. What hides
 * nothing is the same object as in the workspace, and unchanged objects are the same from one state to the next.
 */
export function visibleWorkspace(workspace: Workspace, isUnlocked: boolean): Workspace {
  if (isUnlocked) return workspace;
  const known = workspaceViews.get(workspace)?.deref();
  if (known) return known;
  const pages = latestPages(workspace);
  const trash = mapShared(workspace.trash, (entry) => once(trashViews, entry, visibleEntry));
  const hidesNothing = pages === workspace.pages && trash === workspace.trash;
  const visible = hidesNothing ? workspace : { ...workspace, pages, trash };
  const view = new WeakRef(visible);
  workspaceViews.set(workspace, view);
  // Asked about the view itself, it answers the same.
  workspaceViews.set(visible, view);
  return visible;
}
