import type { Workspace } from "../model/records.ts";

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
