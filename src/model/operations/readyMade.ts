/*
 * Fills a workspace from ready-made kinds, either as new pages or poured into a page that exists.
 * In the second case the kind's main page is never added: it only lends its blocks, and its title
 * and icon where the page has none.
 */
import { withPage } from "../pageMap.ts";
import type { Page, Workspace } from "../records.ts";
import { createFromTemplate } from "../starter/templates.ts";
import { changePage } from "./changePages.ts";
import { addPages } from "./pages.ts";

/** Adds the pages of a ready-made kind. */
export function addFromKind(
  workspace: Workspace,
  kind: string,
  parentId: string | null,
): [Workspace, Page[]] {
  const pages = createFromTemplate(kind, parentId);
  return [addPages(workspace, pages), pages];
}

/** Starts an existing page from a ready-made kind; the kind's further pages become its sub-pages. */
export function startPageFrom(
  workspace: Workspace,
  pageId: string,
  kind: string,
  now = Date.now(),
): Workspace {
  const page = workspace.pages[pageId];
  const [main, ...others] = page && kind !== "page" ? createFromTemplate(kind, page.parentId) : [];
  if (!main) return workspace;
  const fill = (current: Page): Page => ({
    ...current,
    title: current.title.trim() ? current.title : main.title,
    icon: current.icon || main.icon,
    blocks: main.blocks,
  });
  // Pages below the discarded main page would lose their parent, so they are hung below the
  // existing page instead.
  const below = others.map((other) => (other.parentId === main.id ? { ...other, parentId: pageId } : other));
  return changePage(below.reduce(withPage, workspace), pageId, fill, now)[0];
}
