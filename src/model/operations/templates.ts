import { localize } from "../../i18n/localize.ts";
import { cloneBlocks } from "../blocks/cloneBlock.ts";
import { createPageRecord } from "../constructors.ts";
import { newId } from "../ids.ts";
import { createBlock } from "../kinds/textKinds.ts";
import { lookOf, rowLookOf, withoutLook } from "../pageLook.ts";
import { withPage } from "../pageMap.ts";
import type { Page, Row, Workspace } from "../records.ts";
import { changePages } from "./changePages.ts";
import { updateDatabase } from "./databases.ts";
import { addPages, newPage } from "./pages.ts";
import { withRecent } from "./recents.ts";

/** Templates stand outside the page tree: they have no parent and are no top-level pages. */
export function createTemplate(workspace: Workspace): [Workspace, Page] {
  const template: Page = { ...createPageRecord("", "", null, [createBlock()]), template: true };
  return [withPage(workspace, template), template];
}

/** A page as a template: its content and look, without what belongs to the one page. */
function asTemplate(page: Page, now: number): Page {
  const { comments, dailyDate, sortOrder, locked, passwordLocked, templateUsedAt, ...rest } = page;
  const id = newId("page");
  return {
    ...structuredClone(rest),
    id,
    parentId: null,
    template: true,
    blocks: cloneBlocks(page.blocks, { from: page.id, to: id }),
    createdAt: now,
    updatedAt: now,
  };
}

export function saveAsTemplate(
  workspace: Workspace,
  pageId: string,
  now = Date.now(),
): [Workspace, Page | null] {
  const page = workspace.pages[pageId];
  if (!page) return [workspace, null];
  const template = asTemplate(page, now);
  return [withPage(workspace, template), template];
}

/** Takes in a template that somebody shared. */
export function addSharedTemplate(workspace: Workspace, shared: Page, now = Date.now()): [Workspace, Page] {
  const template = asTemplate(shared, now);
  return [withPage(workspace, template), template];
}

/** Fills a page from a template, or starts a new one; a title and icon that the page has stay. */
export function applyTemplate(
  workspace: Workspace,
  templateId: string,
  targetId?: string,
  now = Date.now(),
): [Workspace, Page | null] {
  const template = workspace.pages[templateId];
  const target = targetId === undefined ? newPage() : workspace.pages[targetId];
  if (!template?.template || !target) return [workspace, null];
  const page: Page = {
    ...withoutLook(target),
    ...lookOf(template),
    title: target.title.trim() ? target.title : template.title,
    icon: target.icon || template.icon,
    blocks: cloneBlocks(template.blocks, { from: template.id, to: target.id }),
  };
  // Whoever uses a template does not change it.
  const used = withPage(workspace, { ...template, templateUsedAt: now });
  if (targetId === undefined) return [addPages(used, [page]), page];
  return [withRecent(changePages(used, [page], now)[0], page.id), page];
}

/** Makes a template page the start of new rows of a database. */
export function useTemplateForRows(
  workspace: Workspace,
  templateId: string,
  databaseId: string,
  now = Date.now(),
): Workspace {
  const page = workspace.pages[templateId];
  if (!page) return workspace;
  const template: Row = {
    id: newId("row"),
    cells: {},
    templateName: page.title || localize("Untitled"),
    ...(page.icon && { icon: page.icon }),
    ...rowLookOf(page),
    blocks: cloneBlocks(page.blocks),
    createdAt: now,
    updatedAt: now,
  };
  return updateDatabase(
    workspace,
    databaseId,
    (database) => ({
      ...database,
      templates: [...(database.templates ?? []), template],
      defaultTemplateId: template.id,
    }),
    now,
  )[0];
}
