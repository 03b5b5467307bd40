import { findPage } from "../../model/pageMap.ts";
import type { Page, Workspace } from "../../model/records.ts";
import { isWithheld, visibleWorkspace } from "../../model/visibleWorkspace.ts";
import type { PageTitles } from "../markdown/kinds/markdownKind.ts";

/** What tools may read: pages behind the notes password do not exist for them, their titles neither. */
export interface ReadableNotes {
  /** With those pages still in it, emptied. */
  workspace: Workspace;
  pages: readonly Page[];
  find(pageId: string): Page | undefined;
  titles: PageTitles;
}

export function readableNotes(workspace: Workspace): ReadableNotes {
  const visible = visibleWorkspace(workspace, false);
  const find = (id: string) => {
    const page = findPage(visible.pages, id);
    return page && !isWithheld(page) ? page : undefined;
  };
  return {
    workspace: visible,
    pages: Object.values(visible.pages).filter((page) => !isWithheld(page)),
    find,
    titles: { get: (id) => find(id)?.title },
  };
}
