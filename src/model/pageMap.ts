import { copyEntries, mayDiffer, withEntries } from "./changedEntries.ts";
import type { Page, Workspace } from "./records.ts";

export type PageMap = Record<string, Page>;

/** The page under an id that somebody wrote, which may be no page's: "constructor" names none. */
export function findPage(pages: PageMap | undefined, id: string): Page | undefined {
  return pages && Object.hasOwn(pages, id) ? pages[id] : undefined;
}

/** A copy of the map of pages, to be changed in place. `withEntries` makes one that knows what differs. */
export const copyPageMap = (pages: PageMap): PageMap => copyEntries(pages);

/** The ids of the pages in which two maps differ, those that only one of them has included. */
export function changedPageIds(before: PageMap, after: PageMap): string[] {
  const known = mayDiffer(before, after);
  if (known) return known.filter((id) => before[id] !== after[id]);
  const ids: string[] = [];
  for (const id in after) if (after[id] !== before[id]) ids.push(id);
  for (const id in before) if (!after[id]) ids.push(id);
  return ids;
}

/** The pages of a workspace: a map, and those that were put into it since. */
interface Edits {
  map: PageMap;
  put: ReadonlyMap<string, Page>;
}

const nothingPut: Edits["put"] = new Map();
/** Of workspaces whose pages nobody has asked for yet. */
const unmade = new WeakMap<Workspace, Edits>();
const editsOf = (workspace: Workspace): Edits =>
  unmade.get(workspace) ?? { map: workspace.pages, put: nothingPut };

/** Whether the map of the pages is there without having to be made. */
export const arePagesMade = (workspace: Workspace): boolean => !unmade.has(workspace);

/**
 * The workspace with a page put in or replaced; the same one when nothing changes. The map of its pages is made when
 * somebody asks for it: with thousands of them that takes longer than all else that a letter needs.
 */
export function withPage(workspace: Workspace, page: Page): Workspace {
  if (pageIn(workspace, page.id) === page) return workspace;
  const { map, put } = editsOf(workspace);
  const next = {} as Workspace;
  for (const part in workspace) {
    if (part !== "pages") Object.assign(next, { [part]: workspace[part as keyof Workspace] });
  }
  let pages: PageMap | undefined;
  const make = () => {
    const edits = editsOf(next);
    pages = withEntries(edits.map, edits.put);
    unmade.delete(next);
    return pages;
  };
  Object.defineProperty(next, "pages", { enumerable: true, get: () => pages ?? make() });
  unmade.set(next, { map, put: new Map(put).set(page.id, page) });
  return next;
}

/** The page of a workspace under an id, without a need for the map of all pages. */
export function pageIn(workspace: Workspace, id: string): Page | undefined {
  const { map, put } = editsOf(workspace);
  return put.get(id) ?? findPage(map, id);
}

/** Whether two workspaces have the very same pages. */
export function hasSamePages(a: Workspace, b: Workspace): boolean {
  const [one, other] = [editsOf(a), editsOf(b)];
  return one.map === other.map && one.put === other.put;
}

/** The ids of the pages in which two workspaces differ, those that only one of them has included. */
export function changedPages(before: Workspace, after: Workspace): string[] {
  const [one, other] = [editsOf(before), editsOf(after)];
  const ids = new Set([...changedPageIds(one.map, other.map), ...one.put.keys(), ...other.put.keys()]);
  return [...ids].filter((id) => pageIn(before, id) !== pageIn(after, id));
}

const contentFields = new Set<string>(["blocks", "updatedAt", "comments"] satisfies (keyof Page)[]);

/** Whether two states of a page differ at most in what is written in it, and not in its name, place or look. */
export function isSameOutside(a: Page, b: Page): boolean {
  for (const field in { ...a, ...b }) {
    if (!contentFields.has(field) && a[field as keyof Page] !== b[field as keyof Page]) return false;
  }
  return true;
}

/** Maps that said the same as an earlier one: an editor is drawn more than once for each edit. */
const knownSame = new WeakMap<PageMap, PageMap>();

/** Whether two maps of pages differ at most in what is written in the pages. */
export function areSamePages(kept: PageMap | undefined, pages: PageMap | undefined): boolean {
  if (!kept || !pages) return false;
  if (kept === pages || knownSame.get(pages) === kept) return true;
  const isSame = changedPageIds(kept, pages).every((id) => {
    const [before, after] = [kept[id], pages[id]];
    return before !== undefined && after !== undefined && isSameOutside(before, after);
  });
  if (isSame) knownSame.set(pages, kept);
  return isSame;
}
