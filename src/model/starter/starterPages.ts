import type { Block, Page, Workspace } from "../records.ts";
import { createStarterWorkspace } from "./starterWorkspace.ts";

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

/** What differs between two starters: ids, days counted from today, and times of rows that nobody changed. */
const madeAnew = /[a-z][\w-]*_[0-9a-z]+_[0-9a-z]{6}|\d{4}-\d\d-\d\d|"createdAt":(\d+),"updatedAt":\1\b/g;
const textOf = (block: Block) => JSON.stringify(block).replace(madeAnew, "");

/** The starter pages of a workspace as they were made, each with the blocks that still stand there unchanged. */
export function starterParts(workspace: Workspace): Map<string, Page> {
  const made = createStarterWorkspace().pages;
  const projects = Object.values(made).filter((page) => page.parentId === "page_projects");
  const parts = new Map<string, Page>();
  for (const page of Object.values(workspace.pages)) {
    const { id, parentId, title, createdAt } = page;
    const start =
      made[id] ?? projects.find((project) => project.parentId === parentId && project.title === title);
    if (!start) continue;
    const texts = new Set(start.blocks.map(textOf));
    const blocks = page.blocks.filter((block) => texts.has(textOf(block)));
    parts.set(id, { ...start, id, createdAt, updatedAt: createdAt, blocks });
  }
  return parts;
}
