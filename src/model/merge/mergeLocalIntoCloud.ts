import { createBlock } from "../kinds/textKinds.ts";
import { moveToTrash } from "../operations/trash.ts";
import { copyPageMap } from "../pageMap.ts";
import { healPageLinks } from "../pageRules.ts";
import type { Page, TrashEntry, Workspace } from "../records.ts";
import { isUntouchedStarterPage, starterParts } from "../starter/starterPages.ts";
import { deepEqual } from "./deepEqual.ts";
import { joinMemories } from "./mergeMemory.ts";
import { mergePage } from "./mergePages.ts";
import type { WorkspaceLoad } from "./mergeWorkspaces.ts";

const isNewer = (page: Page, other: Page) => (page.updatedAt ?? 0) > (other.updatedAt ?? 0);

/** What is left of a page without the blocks that it was made with. */
function withoutBlocksOf(page: Page, made: Page): Page {
  const blocks = page.blocks.filter((block) => !made.blocks.includes(block));
  return { ...page, blocks: blocks.length > 0 ? blocks : [createBlock("paragraph", "")] };
}

/**
 * Pages that live although somebody put them into the trash, because an edit won against the deletion:
 * their entries go, and their sub-pages are back with them. `bases` holds such pages as they were before
 * both sides changed them; what was written before the deletion, and stands only in the trashed copy,
 * joins those.
 */
function rejoinTrashedPages(
  pages: Record<string, Page>,
  trash: TrashEntry[],
  bases: ReadonlyMap<string, Page | null>,
): Pick<Workspace, "pages" | "trash"> {
  let joined = pages;
  const put = (page: Page) => {
    if (joined === pages) joined = copyPageMap(pages);
    joined[page.id] = page;
  };
  const isBack = ({ page }: TrashEntry) => joined[page.id] !== undefined;
  for (const entry of trash) {
    for (const copy of [entry.page, ...entry.descendants]) {
      const live = joined[copy.id];
      if (live && bases.has(copy.id)) {
        const merged = mergePage(bases.get(copy.id) ?? undefined, live, copy);
        if (!deepEqual(merged, live)) put(merged);
      } else if (!live && isBack(entry)) {
        // Nothing else would keep them.
        put(copy);
      }
    }
  }
  return { pages: joined, trash: trash.some(isBack) ? trash.filter((entry) => !isBack(entry)) : trash };
}

/**
 * Joins this device's notes with the person's cloud copy when the two meet for the first time: adds what
 * the person changed here. `known` are pages as this device last saw them in an earlier copy.
 */
export function mergeLocalIntoCloud(
  device: Workspace,
  cloud: WorkspaceLoad,
  known: ReadonlyMap<string, Page | null> = new Map(),
): Workspace {
  const deleted = new Set(cloud.deleted);
  // The first device brings the starter pages along. They have the same ids everywhere.
  const isFirst = Object.keys(cloud.pages).length === 0;
  const starter = isFirst ? new Map<string, Page>() : starterParts(device);
  const pages = copyPageMap(cloud.pages);
  /** Pages that an earlier copy had and this one lacks, without a word about them. */
  const lost: Page[] = [];
  /** Pages that the cloud lacks, or has in its trash, as they were before somebody wrote in them here. */
  const added = new Map<string, Page | null>();

  for (const page of Object.values(device.pages)) {
    const there = cloud.pages[page.id];
    const made = starter.get(page.id);
    // A copy without any page tells nothing about those of an earlier one.
    const base = (isFirst ? null : known.get(page.id)) ?? made;
    if (there && deepEqual(page, there)) continue;
    if (base ? deepEqual(page, base) : deleted.has(page.id)) {
      if (!there && !made && !deleted.has(page.id)) lost.push(page);
      continue;
    }
    if (made && isUntouchedStarterPage(device, page)) continue;
    if (!there) {
      pages[page.id] = made ? withoutBlocksOf(page, made) : page;
      added.set(page.id, base ?? null);
    } else if (base) pages[page.id] = mergePage(base, there, page);
    else if (isNewer(page, there)) pages[page.id] = mergePage(undefined, page, there);
    else pages[page.id] = joinMemories(there, page);
  }

  const joined = rejoinTrashedPages(pages, cloud.trash, added);
  const trashedThere = new Set(cloud.trash.map((entry) => entry.page.id));
  const trash = (device.trash ?? []).filter(
    ({ page }) =>
      !joined.pages[page.id] && !trashedThere.has(page.id) && !isUntouchedStarterPage(device, page),
  );
  const rootPageIds = [...new Set([...cloud.rootPageIds, ...device.rootPageIds])].filter(
    (id) => joined.pages[id]?.parentId === null,
  );
  const merged = {
    ...device,
    pages: healPageLinks(joined.pages, new Set(added.keys())),
    rootPageIds,
    trash: [...joined.trash, ...trash],
  };
  return throwAway(merged, lost);
}

/** Puts pages that stand nowhere into the trash, each with its sub-pages among them. */
function throwAway(workspace: Workspace, lost: readonly Page[]): Workspace {
  if (lost.length === 0) return workspace;
  const ids = new Set(lost.map((page) => page.id));
  const pages = Object.fromEntries(lost.map((page) => [page.id, page]));
  const alone = lost
    .filter(({ parentId }) => parentId === null || !ids.has(parentId))
    .reduce((now, page) => moveToTrash(now, page.id), { ...workspace, pages });
  return { ...workspace, trash: alone.trash };
}
