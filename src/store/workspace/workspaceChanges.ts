import { hasSameSignature } from "../../model/blocks/signature.ts";
import { isSameOutside, replacedPage } from "../../model/pageMap.ts";
import type { Page, Workspace } from "../../model/records.ts";

/** Whether anything that the person wrote or arranged differs: such a change is a step of undo. */
export function isDocumentChange(a: Workspace, b: Workspace): boolean {
  return (
    a.pages !== b.pages || a.rootPageIds !== b.rootPageIds || a.favorites !== b.favorites || a.name !== b.name
  );
}

/** Whether anything that everybody in the workspace shares differs: viewers cannot make such a change. */
export function isPageTreeChange(a: Workspace, b: Workspace): boolean {
  return (
    a.pages !== b.pages ||
    a.rootPageIds !== b.rootPageIds ||
    (a.trash !== b.trash && (a.trash ?? []).length + (b.trash ?? []).length > 0)
  );
}

/** Whether somebody wrote in one page and changed nothing else. False as well when that takes long to tell. */
export function isWriting(a: Workspace, b: Workspace): boolean {
  const id = replacedPage(a.pages, b.pages);
  const [before, after] = [a.pages[id ?? ""], b.pages[id ?? ""]];
  const isSameAround = (Object.keys(b) as (keyof Workspace)[]).every(
    (part) => part === "pages" || a[part] === b[part],
  );
  return isSameAround && before !== undefined && isSameOutside(before, after as Page);
}

/** Whether only texts and values of one page differ, as after a letter or a change of a cell. */
export function isTextEdit(a: Workspace, b: Workspace): boolean {
  const id = replacedPage(a.pages, b.pages) ?? "";
  const [before, after] = [a.pages[id], b.pages[id]];
  return before !== undefined && after !== undefined && hasSameSignature(before, after);
}
