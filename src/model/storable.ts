import { changedPageIds, copyPageMap } from "./pageMap.ts";
import type { Page, TrashEntry, Workspace } from "./records.ts";

/** Nothing that people make is nested this deep, and whoever reads it would fail. */
const deepest = 1000;

/**
 * Whether a value can be kept on every device and sent to others: JSON has no big numbers and no rings, and the
 * browser's database takes no functions. What is `undefined` is left out.
 */
export const isStorable = (value: unknown): boolean => isPlain(value, []);

/** With each grade of a card this goes through thousands of others. */
function isPlain(value: unknown, around: object[]): boolean {
  if (typeof value !== "object" || value === null) {
    const type = typeof value;
    return type !== "bigint" && type !== "function" && type !== "symbol";
  }
  if (around.length > deepest || around.includes(value)) return false;
  around.push(value);
  const parts: unknown[] = Array.isArray(value) ? value : Object.values(value);
  const isFine = parts.every((part) => isPlain(part, around));
  around.pop();
  return isFine;
}

/**
 * A workspace as far as it can be stored, and the pages that cannot. These stay as they were in the state that was
 * stored before, so that they keep no other page from being saved.
 */
export function storablePart(
  before: Workspace | null,
  workspace: Workspace,
): [storable: Workspace, broken: readonly Page[]] {
  const broken: Page[] = [];
  const stored = before?.pages ?? {};
  const storableForm = (page: Page): Page[] => {
    if (isStorable(page)) return [page];
    broken.push(page);
    return stored[page.id] ? [stored[page.id] as Page] : [];
  };

  const mended: [id: string, page: Page | undefined][] = [];
  for (const id of changedPageIds(stored, workspace.pages)) {
    const page = workspace.pages[id];
    const [form] = page ? storableForm(page) : [];
    if (form !== page) mended.push([id, form]);
  }
  const knownTrash = new Set(before?.trash);
  const trash = workspace.trash.flatMap((entry): TrashEntry[] => {
    if (knownTrash.has(entry)) return [entry];
    const [page] = storableForm(entry.page);
    return page ? [{ ...entry, page, descendants: entry.descendants.flatMap(storableForm) }] : [];
  });
  if (broken.length === 0) return [workspace, broken];
  const pages = copyPageMap(workspace.pages);
  for (const [id, page] of mended) {
    if (page) pages[id] = page;
    else delete pages[id];
  }
  return [{ ...workspace, pages, trash }, broken];
}
