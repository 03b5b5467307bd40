import type { Page, Workspace } from "../records.ts";

/** Ids that the starter pages have in every workspace. */
const starterPageIds = [
  "page_home",
  "page_quick",
  "page_projects",
  "page_product",
  "page_reading",
  "page_archive",
] as const;

/** Whether a page still stands as the starter made it, the sub-pages of its projects included. */
export function isUntouchedStarterPage(workspace: Workspace, page: Page): boolean {
  if (page.updatedAt !== page.createdAt) return false;
  if (starterPageIds.some((id) => id === page.id)) return true;
  return page.parentId === "page_projects" && workspace.pages.page_projects?.createdAt === page.createdAt;
}
