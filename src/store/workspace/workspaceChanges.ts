import { holdersIn, innerLists, mapInnerLists } from "../../model/blocks/blockWalk.ts";
import { hasSameSignature } from "../../model/blocks/signature.ts";
import { deepEqual } from "../../model/merge/deepEqual.ts";
import { changedPages, hasSamePages, isSameOutside, pageIn } from "../../model/pageMap.ts";
import type { Block, Page, Workspace } from "../../model/records.ts";

/** Whether anything that the person wrote or arranged differs: such a change is a step of undo. */
export function isDocumentChange(a: Workspace, b: Workspace): boolean {
  return (
    !hasSamePages(a, b) || a.rootPageIds !== b.rootPageIds || a.favorites !== b.favorites || a.name !== b.name
  );
}

/** Whether two states hold the same work, however they came about. */
export function isSameDocument(a: Workspace, b: Workspace): boolean {
  const isSamePage = (id: string) => {
    const [one, other] = [pageIn(a, id), pageIn(b, id)];
    return one && other && deepEqual({ ...one, updatedAt: 0 }, { ...other, updatedAt: 0 });
  };
  const parts = ["name", "rootPageIds", "favorites", "trash"] as const;
  return parts.every((part) => deepEqual(a[part], b[part])) && changedPages(a, b).every(isSamePage);
}

/** Whether anything that everybody in the workspace shares differs: viewers cannot make such a change. */
export function isPageTreeChange(a: Workspace, b: Workspace): boolean {
  return (
    !hasSamePages(a, b) ||
    a.rootPageIds !== b.rootPageIds ||
    (a.trash !== b.trash && (a.trash ?? []).length + (b.trash ?? []).length > 0)
  );
}

/** The page in which two states differ, before and after; nothing when there are several. */
function replacement(a: Workspace, b: Workspace): [before?: Page, after?: Page] {
  const [id, ...others] = changedPages(a, b);
  return id === undefined || others.length > 0 ? [] : [pageIn(a, id), pageIn(b, id)];
}

/** Whether somebody wrote in one page and changed nothing else. */
export function isWriting(a: Workspace, b: Workspace): boolean {
  const [before, after] = replacement(a, b);
  const isSameAround = (Object.keys(b) as (keyof Workspace)[]).every(
    (part) => part === "pages" || a[part] === b[part],
  );
  return isSameAround && before !== undefined && after !== undefined && isSameOutside(before, after);
}

/** Whether only texts and values of one page differ, as after a letter or a change of a cell. */
export function isTextEdit(a: Workspace, b: Workspace): boolean {
  const [before, after] = replacement(a, b);
  return before !== undefined && after !== undefined && hasSameSignature(before, after);
}

/** Whether somebody locked or unlocked a page. Undo leaves locks as they are. */
export function isLockChange(a: Workspace, b: Workspace): boolean {
  const [before, after] = replacement(a, b);
  return before !== undefined && after !== undefined && (before.locked === true) !== (after.locked === true);
}

/**
 * Whether only the pictures differ that add-ons draw of their blocks. They follow a change a moment later and are
 * no steps of their own: undoing one would show an older state than there is.
 */
export function isNewPreview(a: Workspace, b: Workspace): boolean {
  const [before, after] = replacement(a, b);
  return (
    before !== undefined &&
    after !== undefined &&
    isSameOutside(before, after) &&
    before.comments === after.comments &&
    areSameButPreviews(before.blocks, after.blocks)
  );
}

function areSameButPreviews(a: readonly Block[], b: readonly Block[]): boolean {
  if (a === b) return true;
  return a.length === b.length && a.every((block, at) => isSameButPreview(block, b[at] as Block));
}

function isSameButPreview(a: Block, b: Block): boolean {
  if (a === b) return true;
  // Looking through the rows of databases would take long.
  if (a.type !== b.type || holdersIn(a)?.inPlace === false) return false;
  const [one, other] = [innerLists(a), innerLists(b)];
  return (
    deepEqual(aloneWithoutPreview(a), aloneWithoutPreview(b)) &&
    one.length === other.length &&
    one.every((list, at) => areSameButPreviews(list, other[at] as Block[]))
  );
}

const aloneWithoutPreview = (block: Block) => ({ ...mapInnerLists(block, () => []), preview: undefined });
