import type { Page, Workspace } from "./records.ts";

export type PageMap = Record<string, Page>;

/** A copy of the map of pages. Key by key, since spreading thousands of pages takes twice as long. */
export function copyPageMap(pages: PageMap): PageMap {
  const copy: PageMap = {};
  for (const id in pages) copy[id] = pages[id] as Page;
  return copy;
}

/** The workspace with a page put in or replaced; the same one when nothing changes. */
export function withPage(workspace: Workspace, page: Page): Workspace {
  if (workspace.pages[page.id] === page) return workspace;
  const pages = copyPageMap(workspace.pages);
  pages[page.id] = page;
  return { ...workspace, pages };
}
