import { createBlock } from "../kinds/textKinds.ts";
import { copyPageMap } from "../pageMap.ts";
import { healPageLinks } from "../pageRules.ts";
import type { Page, Workspace } from "../records.ts";
import { isUntouchedStarterPage, starterParts } from "../starter/starterPages.ts";
import { deepEqual } from "./deepEqual.ts";
import { joinMemories } from "./mergeMemory.ts";
import { mergePage } from "./mergePages.ts";
import { rejoinTrashedPages, type WorkspaceLoad } from "./mergeWorkspaces.ts";

const isNewer = (page: Page, other: Page) => (page.updatedAt ?? 0) > (other.updatedAt ?? 0);

/** What is left of a page without the blocks that it was made with. */
function withoutBlocksOf(page: Page, made: Page): Page {
  const blocks = page.blocks.filter((block) => !made.blocks.includes(block));
  return { ...page, blocks: blocks.length > 0 ? blocks : [createBlock("paragraph", "")] };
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
  /** Pages that the cloud lacks, or has in its trash, as they were before somebody wrote in them here. */
  const added = new Map<string, Page | null>();

  for (const page of Object.values(device.pages)) {
    const there = cloud.pages[page.id];
    const made = starter.get(page.id);
    const base = known.get(page.id) ?? made;
    if (there && deepEqual(page, there)) continue;
    if (base ? deepEqual(page, base) : deleted.has(page.id)) continue;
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
  return {
    ...device,
    pages: healPageLinks(joined.pages, new Set(added.keys())),
    rootPageIds,
    trash: [...joined.trash, ...trash],
  };
}
