/*
 * Turns the unchecked content of a backup file into a workspace, or null when it does not look
 * like one. Pages are filtered and mended first, because the lists of ids are then checked against
 * them; migration comes next, and links between pages are healed last, on the migrated pages.
 */
import { pageIdPattern } from "../../api/contract/limits.ts";
import { soundPage, soundTrash } from "../../model/blocks/foreignBlocks.ts";
import { type Mend, number, optional, record, text } from "../../model/kinds/shapes.ts";
import { isPlainObject } from "../../model/merge/deepEqual.ts";
import { healPageLinks, parseRowPageId } from "../../model/pageRules.ts";
import type { Page, Workspace, WorkspaceSettings } from "../../model/records.ts";
import { migrateWorkspace } from "../../store/device/workspaceForms.ts";

/**
 * Answers undefined for a value outside the list, so that an unknown theme, for instance, is not
 * carried over.
 */
const oneOf =
  (...values: string[]): Mend =>
  (value) =>
    values.includes(value as string) ? value : undefined;

const mendSettings = record({
  theme: oneOf("system", "light", "dark"),
  pageFont: oneOf("default", "serif", "mono"),
  sidebarWidth: optional(number),
  uiScale: optional(number),
  dailyTemplate: optional(text),
  dailyNotesPageId: optional(text),
});

const textsIn = (list: unknown): string[] =>
  Array.isArray(list) ? list.filter((item) => typeof item === "string") : [];

/**
 * The workspace in a backup, in a form that can be shown whatever the file went through; null when there is none
 * in it. What this version does not know stays as it came.
 */
export function readBackup(file: unknown): Workspace | null {
  if (!isPlainObject(file) || !isPlainObject(file.pages) || !Array.isArray(file.rootPageIds)) return null;
  const given = Object.entries(file.pages).filter(
    ([id, page]) => pageIdPattern.test(id) && isPlainObject(page),
  );
  const isForeign = !given.some(([, page]) => Array.isArray((page as Partial<Page>).blocks));
  // A file with no pages at all passes as an empty workspace. One that has entries, but not a
  // single usable page with a list of blocks, is refused.
  if (isForeign && Object.keys(file.pages).length > 0) return null;
  const pages = Object.fromEntries(given.map(([id, page]) => [id, soundPage(id, page)]));
  // Looks at own keys only, so an id such as "constructor" does not pass as a page.
  const isThere = (id: string) => Object.hasOwn(pages, id);
  // The file is spread first, so that unknown fields stay while the checked ones below replace
  // theirs. With "a" as the only page, root ids "a", "a", "x" become just "a".
  const workspace = migrateWorkspace({
    ...file,
    version: Number.isFinite(file.version) ? (file.version as number) : 1,
    name: typeof file.name === "string" ? file.name : "",
    pages,
    rootPageIds: [...new Set(textsIn(file.rootPageIds).filter(isThere))],
    trash: soundTrash(file.trash),
    favorites: textsIn(file.favorites).filter((id) => isThere(id) || parseRowPageId(id)),
    recents: textsIn(file.recents).filter(isThere),
    settings: mendSettings(file.settings, 0) as WorkspaceSettings,
  } satisfies Workspace);
  return { ...workspace, pages: healPageLinks(workspace.pages) };
}
