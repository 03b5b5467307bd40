import { findPage, type PageMap } from "../../../model/pageMap.ts";
import { isPasswordLocked } from "../../../model/pageRules.ts";
import type { AddonBlock, Block, Page, Workspace } from "../../../model/records.ts";
import type { WorkspaceSnapshot } from "../../api/addonApi.ts";
import { listsInside } from "./noteBlocks.ts";
import { readOnce } from "./readOnce.ts";
import { readSpaceData, type StudySpaceData } from "./spaceData.ts";

/** A study space as it was found on its page. */
export interface StudySpaceRef {
  pageId: string;
  /** The block that makes the page a space. */
  blockId: string;
  /** "Untitled" when the page has no title. */
  title: string;
  icon: string;
  data: StudySpaceData;
}

const isSpaceBlock = (block: Block): block is AddonBlock =>
  block.type === "addon" && block.addon === "study" && block.kind === "space";

/** The first space block of a list, a block before those inside it. */
const findSpaceBlock = readOnce((blocks: readonly Block[]): AddonBlock | undefined => {
  for (const block of blocks) {
    if (isSpaceBlock(block)) return block;
    for (const list of listsInside(block)) {
      const found = findSpaceBlock(list);
      if (found) return found;
    }
  }
  return undefined;
});

/**
 * The space that a page is. Its first space block alone decides, also when that was never set up. Templates are only
 * the beginnings of spaces.
 */
function spaceOn({ id, title, icon, blocks, template }: Page): StudySpaceRef | undefined {
  const block = template ? undefined : findSpaceBlock(blocks);
  const data = readSpaceData(block?.data);
  return block && data && { pageId: id, blockId: block.id, title: title || "Untitled", icon, data };
}

export const studySpaces = ({ pages }: Workspace): StudySpaceRef[] =>
  Object.values(pages).flatMap((page) => spaceOn(page) ?? []);

/** The space that a page belongs to: its own, or the nearest above it. */
export function spaceOfPage(
  { pages }: Workspace,
  pageId: string,
  spaces?: readonly StudySpaceRef[],
): StudySpaceRef | undefined {
  let page = findPage(pages, pageId);
  // Parents in a ring end the search.
  for (let steps = 0; page && steps < 100; steps++) {
    const { id, parentId } = page;
    const space = spaces ? spaces.find((one) => one.pageId === id) : spaceOn(page);
    if (space) return space;
    page = parentId ? findPage(pages, parentId) : undefined;
  }
  return undefined;
}

const pagesByParent = readOnce((pages: PageMap): ReadonlyMap<string, readonly Page[]> => {
  const children = new Map<string, Page[]>();
  for (const page of Object.values(pages)) {
    if (!page.parentId) continue;
    const siblings = children.get(page.parentId);
    if (siblings) siblings.push(page);
    else children.set(page.parentId, [page]);
  }
  return children;
});

/** Whether a note is still there, and may be read now. */
export function isOpenNote(
  { workspace: { pages }, notesUnlocked }: WorkspaceSnapshot,
  pageId: string,
): boolean {
  const page = findPage(pages, pageId);
  return page !== undefined && (notesUnlocked || !isPasswordLocked(pages, page));
}

/** The notes of a space: its own page, then all below it. Without the notes password some are left out. */
export function spacePages({ pages }: Workspace, spacePageId: string, unlocked = false): Page[] {
  const children = pagesByParent(pages);
  const visited = new Set<string>();
  const notes: Page[] = [];
  const visit = (page: Page) => {
    if (visited.has(page.id)) return;
    visited.add(page.id);
    if (!unlocked && page.passwordLocked) return;
    notes.push(page);
    for (const child of children.get(page.id) ?? []) visit(child);
  };
  const first = findPage(pages, spacePageId);
  if (first && (unlocked || !isPasswordLocked(pages, first))) visit(first);
  return notes;
}
