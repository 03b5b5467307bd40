import { localize } from "../../i18n/localize.ts";
import { withLinkedTitles } from "../../model/blocks/linkedTitles.ts";
import { blockSearchEntries, type SearchEntry } from "../../model/blocks/plainText.ts";
import { indexDatabases } from "../../model/databaseIndex.ts";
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
const foldedEntries = new WeakMap<SearchEntry[], FoldedEntry[]>();

/** What is searched: never what stands behind the notes password, not even while the notes are open. */
export const searchedPages = (workspace: Workspace): PageMap => visibleWorkspace(workspace, false).pages;

/** The texts of one of the searched pages. */
export function pageSearchEntries(page: Page, pages: PageMap): FoldedEntry[] {
  if (isWithheld(page)) return [];
  const entries = blockSearchEntries(withLinkedTitles(page.blocks, indexDatabases(pages)));
  const known = foldedEntries.get(entries);
  if (known) return known;
  const folded = entries.map((entry) => ({ ...entry, folded: foldedText(entry.text) }));
  foldedEntries.set(entries, folded);
  return folded;
}

interface Match {
  page: Page;
  rank: number;
  entry?: FoldedEntry;
}

/** A search on its way. What it has found stays where it is: what comes later stands below. */
export interface PageSearch {
  pages: PageMap;
  query: string;
  /** What can match at all, the newest first. */
  candidates: readonly Page[];
  /** Pages that are named so, the best first. */
  named: readonly Match[];
  /** Other pages that hold the words. */
  holding: readonly Match[];
  /** Up to which candidate texts were read. */
  read: number;
}

const byAge = new WeakMap<PageMap, Page[]>();

/** The pages that can be found, the newest first. */
function pagesByAge(pages: PageMap): Page[] {
  const known = byAge.get(pages);
  if (known) return known;
  const found = Object.values(pages).filter((page) => !page.template);
  found.sort((a, b) => b.updatedAt - a.updatedAt);
  byAge.set(pages, found);
  return found;
}

/** A longer query fits only pages that fit the shorter one, or whose texts that one never came to. */
function candidatesAfter({ candidates, named, holding, read }: PageSearch): readonly Page[] {
  if (read === 0) return candidates;
  const found = new Set([...named, ...holding].map(({ page }) => page));
  return candidates.filter((page, index) => index >= read || found.has(page));
}

/** What stands in folded texts; signs that are left out there are found in none. */
const wantedIn = (query: string): string => foldedText(query.trim()) || query.trim();

function matchName(page: Page, wanted: string): Match[] {
  const at = wanted ? foldedText(titleOf(page)).indexOf(wanted) : 0;
  return at === -1 ? [] : [{ page, rank: at === 0 ? 0 : 1 }];
}

/** Looks through the names of pages. `before` is the search for what was typed until now. */
export function beginSearch(workspace: Workspace, query: string, before?: PageSearch): PageSearch {
  const pages = searchedPages(workspace);
  const wanted = wantedIn(query);
  const isLonger = before?.pages === pages && wanted.includes(wantedIn(before.query));
  const candidates = isLonger ? candidatesAfter(before) : pagesByAge(pages);
  const named = candidates.flatMap((page) => matchName(page, wanted)).sort((a, b) => a.rank - b.rank);
  return { pages, query, candidates, named, holding: [], read: 0 };
}

export const isSearchDone = ({ candidates, named, holding, read }: PageSearch): boolean =>
  named.length + holding.length >= shown || read >= candidates.length;

/** Reads the texts of pages until enough are found, or no time is left. */
export function searchOn(search: PageSearch, hasTime: () => boolean = () => true): PageSearch {
  if (isSearchDone(search)) return search;
  const { candidates, named, query } = search;
  const wanted = wantedIn(query);
  const isNamed = new Set(named.map(({ page }) => page));
  const next = { ...search, holding: [...search.holding] };
  while (!isSearchDone(next) && hasTime()) {
    const page = candidates[next.read++] as Page;
    const entry = isNamed.has(page)
      ? undefined
      : pageSearchEntries(page, search.pages).find(({ folded }) => folded.includes(wanted));
    if (entry) next.holding.push({ page, rank: 2, entry });
  }
  return next;
}

/**
 * The best pages for a query: those named so first, then those that hold the words; newest first.
 * Accents and the spellings that readers of Arabic treat as one make no difference.
 */
export function foundPages({ pages, query, named, holding }: PageSearch): PageHit[] {
  return [...named.slice(0, shown), ...holding].slice(0, shown).map(({ page, entry }) => {
    if (!entry) return { page, subtitle: pagePath(pages, page) };
    const [start, end] = findFoldedMatches(entry.text, query, 1)[0] ?? [0, 0];
    const subtitle = paletteSnippet(entry.text, start, end - start);
    return { page, blockId: entry.blockId, subtitle };
  });
}
