import { indexDatabases } from "../../model/databaseIndex.ts";
import type { PageMap } from "../../model/pageMap.ts";
import { pageWordCount, rowWordCount } from "../../model/wordCount.ts";

/** What somebody writes in: a page, or a row in its place. */
export interface WritingPlace {
  pageId: string;
  rowId?: string;
}

/**
 * The words of a page or row, counted from its record as the page menu does it: folding a toggle away or the
 * words on a button change nothing, and only blocks that changed are counted anew.
 */
function wordsIn(pages: PageMap, { pageId, rowId }: WritingPlace): number {
  const page = pages[pageId];
  if (!rowId) return page ? pageWordCount(page) : 0;
  for (const { block } of indexDatabases(pages).values()) {
    const row = [block.rows, block.templates ?? []].flat().find(({ id }) => id === rowId);
    if (row) return rowWordCount(row);
  }
  return 0;
}

const isSamePlace = (a: WritingPlace, b: WritingPlace) => a.pageId === b.pageId && a.rowId === b.rowId;

export interface WordFigures {
  words: number;
  /** Written in this visit to Zen, on all its pages. */
  added: number;
}

/** Counts the words of one visit to Zen, from page to page. */
export class WrittenWords {
  #place: WritingPlace;
  #baseline: number;
  /** Written on the pages before. */
  #carried = 0;

  constructor(pages: PageMap, place: WritingPlace) {
    this.#place = place;
    this.#baseline = wordsIn(pages, place);
  }

  count(pages: PageMap, place: WritingPlace): WordFigures {
    if (!isSamePlace(place, this.#place)) {
      this.#carried += this.#written(pages);
      this.#place = place;
      this.#baseline = wordsIn(pages, place);
    }
    return { words: wordsIn(pages, place), added: this.#carried + this.#written(pages) };
  }

  #written = (pages: PageMap) => Math.max(0, wordsIn(pages, this.#place) - this.#baseline);
}
