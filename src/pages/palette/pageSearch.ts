import { localize } from "../../i18n/localize.ts";
import { blockSearchEntries, type SearchEntry } from "../../model/blocks/plainText.ts";
import type { PageMap } from "../../model/pageMap.ts";
import { ancestorsOf } from "../../model/pageTree.ts";
import type { Page, Workspace } from "../../model/records.ts";
import { findFoldedMatches, foldedText } from "../../model/searchFolding.ts";
import { isWithheld, visibleWorkspace } from "../../model/visibleWorkspace.ts";

/** A page that fits a query; with a block when the words stand in its text. */
export interface PageHit {
  page: Page;
  blockId?: string;
  /** The words around the hit, or the pages above; empty for a top-level page. */
  subtitle: string;
}

const shown = 10;
const around = 44;

/** The text of an entry around a hit. */
export function paletteSnippet(text: string, position: number, length: number): string {
  const start = Math.max(0, position - around);
  const end = Math.min(text.length, position + length + around);
  return `${start > 0 ? "…" : ""}${text.slice(start, end).trim()}${end < text.length ? "…" : ""}`;
}

const titleOf = (page: Page) => page.title || localize("Untitled");

/** The titles of the pages above, from the top down. */
function pagePath(pages: PageMap, page: Page): string {
  return ancestorsOf(pages, page.id).map(titleOf).reverse().join(" / ");
}

interface FoldedEntry extends SearchEntry {
  folded: string;
}
const knownEntries = new WeakMap<Page["blocks"], FoldedEntry[]>();

/** What is searched: never what stands behind the notes password, not even while the notes are open. */
export const searchedPages = (workspace: Workspace): PageMap => visibleWorkspace(workspace, false).pages;

/** The texts of a page among the searched ones. */
export function pageSearchEntries(page: Page): FoldedEntry[] {
  if (isWithheld(page)) return [];
  const known = knownEntries.get(page.blocks);
  if (known) return known;
  const entries = blockSearchEntries(page.blocks).map((entry) => ({
    ...entry,
    folded: foldedText(entry.text),
  }));
  knownEntries.set(page.blocks, entries);
  return entries;
}

type Match = { page: Page; rank: number; entry?: FoldedEntry };

function matchPage(page: Page, query: string): Match | null {
  if (!query) return { page, rank: 0 };
  const at = foldedText(titleOf(page)).indexOf(query);
  if (at !== -1) return { page, rank: at === 0 ? 0 : 1 };
  const entry = pageSearchEntries(page).find(({ folded }) => folded.includes(query));
  return entry ? { page, rank: 2, entry } : null;
}

/**
 * The best pages for a query: those named so first, then those that hold the words; newest first.
 * Accents and the spellings that readers of Arabic treat as one make no difference.
 */
export function searchPages(workspace: Workspace, query: string): PageHit[] {
  const wanted = foldedText(query.trim());
  if (!wanted && query.trim()) return [];
  const pages = searchedPages(workspace);
  const matches: Match[] = [];
  for (const id in pages) {
    const page = pages[id];
    const match = page && !page.template && matchPage(page, wanted);
    if (match) matches.push(match);
  }
  matches.sort((a, b) => a.rank - b.rank || b.page.updatedAt - a.page.updatedAt);
  return matches.slice(0, shown).map(({ page, entry }) => {
    if (!entry) return { page, subtitle: pagePath(pages, page) };
    const [start, end] = findFoldedMatches(entry.text, query, 1)[0] ?? [0, 0];
    const subtitle = paletteSnippet(entry.text, start, end - start);
    return { page, blockId: entry.blockId, subtitle };
  });
}
