import type { Page, Workspace } from "../../model/records.ts";

/** A workspace of a single page, for what works on workspaces. */
export function onePageWorkspace(page: Page, name = ""): Workspace {
  return {
    version: 3,
    name,
    pages: { [page.id]: page },
    rootPageIds: [page.id],
    trash: [],
    favorites: [],
    recents: [],
    settings: { theme: "system", sidebarWidth: 272 },
  };
}
