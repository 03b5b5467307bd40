import type { Page, Workspace } from "../../model/records.ts";
import type { PageTitles } from "../markdown/kinds/markdownKind.ts";
import { printBlockMarkdown } from "../markdown/printBlockMarkdown.ts";
import { readableNotes } from "./readableNotes.ts";

const mostResults = 20;

interface PrintedPage {
  text: string;
  /** The titles of other pages in it, which may change without the page. */
  linked: ReadonlyMap<string, string | undefined>;
}

const printedPages = new WeakMap<Page, PrintedPage>();

/**
 * The title and the text of a page in small letters. It is kept with the record, so that a search prints only what
 * was edited since the last.
 */
function searchText(page: Page, titles: PageTitles): string {
  const known = printedPages.get(page);
  if (known && [...known.linked].every(([id, title]) => titles.get(id) === title)) return known.text;
  const linked = new Map<string, string | undefined>();
  const noted: PageTitles = {
    get(id) {
      linked.set(id, titles.get(id));
      return linked.get(id);
    },
  };
  const text = [page.title, ...printBlockMarkdown(page.blocks, noted)].join("\n").toLowerCase();
  printedPages.set(page, { text, linked });
  return text;
}

/** Searches page by page, so that a server with many pages can let others have their turns meanwhile. */
export function* searchInSteps(workspace: Workspace, query: string): Generator<undefined, Page[]> {
  const { pages, titles } = readableNotes(workspace);
  yield;
  const wanted = query.trim().toLowerCase();
  const found: Page[] = [];
  for (const page of pages.toSorted((a, b) => b.updatedAt - a.updatedAt)) {
    yield;
    if (wanted && !searchText(page, titles).includes(wanted)) continue;
    found.push(page);
    if (found.length === mostResults) break;
  }
  return found;
}

/** The readable pages in which a text occurs, the latest edited first; an empty one finds the latest of all. */
export function searchPages(workspace: Workspace, query: string): Page[] {
  const steps = searchInSteps(workspace, query);
  for (;;) {
    const step = steps.next();
    if (step.done) return step.value;
  }
}
