import { rowTitle } from "../../model/databaseIndex.ts";
import type { Page, Row, Time, Workspace } from "../../model/records.ts";
import type { PageTitles } from "../markdown/kinds/markdownKind.ts";
import { printedWeight, printInSteps } from "../markdown/printInSteps.ts";
import { databasesOnPage } from "../tools/build/databasesOnPage.ts";
import { readableNotes } from "./readableNotes.ts";

const mostResults = 20;
/** Pages with hundreds of thousands of lines are found by their titles alone. */
const heaviest = 64 * 1024 * 1024;

/** A page, or a row of a database, in which a text occurs. */
export interface FoundNotes {
  id: string;
  title: string;
  updatedAt: Time;
  /** The page itself, or the one that holds the row. */
  page: Page;
}

export const isFoundRow = ({ id, page }: FoundNotes): boolean => id !== page.id;

interface PrintedText {
  text: string;
  /** The titles of other pages in it, which may change without the page. */
  linked: ReadonlyMap<string, string | undefined>;
}

const printedTexts = new WeakMap<Page | Row, PrintedText>();

/**
 * What is written on a page, or on that of a row, in small letters. It is kept with the record, so that a search
 * prints only what was edited since the last.
 */
function* searchText(record: Page | Row, titles: PageTitles): Generator<undefined, string> {
  const known = printedTexts.get(record);
  if (known && [...known.linked].every(([id, title]) => titles.get(id) === title)) return known.text;
  const linked = new Map<string, string | undefined>();
  const noted: PageTitles = {
    get(id) {
      linked.set(id, titles.get(id));
      return linked.get(id);
    },
  };
  const isPrinted = printedWeight(record.blocks) < heaviest;
  const text = isPrinted ? (yield* printInSteps(record.blocks, noted)).toLowerCase() : "";
  printedTexts.set(record, { text, linked });
  return text;
}

/**
 * Searches page by page, so that a server with many pages can let others have their turns meanwhile. It finds the
 * pages first, the latest edited ahead, and then rows, by their titles and what is written on their pages. An empty
 * text finds the latest pages.
 */
export function* searchInSteps(workspace: Workspace, query: string): Generator<undefined, FoundNotes[]> {
  const { pages, titles } = readableNotes(workspace);
  yield;
  const wanted = query.trim().toLowerCase();
  function* holds(record: Page | Row, title: string): Generator<undefined, boolean> {
    if (title.toLowerCase().includes(wanted)) return true;
    return record.blocks !== undefined && (yield* searchText(record, titles)).includes(wanted);
  }
  const latest = pages.toSorted((a, b) => b.updatedAt - a.updatedAt);
  const found: FoundNotes[] = [];
  for (const page of latest) {
    yield;
    if (yield* holds(page, page.title))
      found.push({ id: page.id, title: page.title, updatedAt: page.updatedAt, page });
    if (found.length === mostResults) return found;
  }
  if (!wanted) return found;
  for (const page of latest) {
    for (const database of databasesOnPage(page)) {
      for (const row of database.rows) {
        yield;
        const title = rowTitle(database, row);
        if (row.passwordLocked || !(yield* holds(row, title))) continue;
        found.push({ id: row.id, title, updatedAt: row.updatedAt ?? page.updatedAt, page });
        if (found.length === mostResults) return found;
      }
    }
  }
  return found;
}

/** The same in one go, where nobody else waits. */
export function searchPages(workspace: Workspace, query: string): FoundNotes[] {
  const steps = searchInSteps(workspace, query);
  for (;;) {
    const step = steps.next();
    if (step.done) return step.value;
  }
}
