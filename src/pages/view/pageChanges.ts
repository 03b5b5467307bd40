import type { Page } from "../../model/records.ts";
import { patchRecord } from "./patchRecord.ts";

/**
 * Reports the changes of the page on screen. Each is made over its newest record, whenever it arrives:
 * an upload ends long after the view that began it was drawn.
 */
export class PageChanges {
  #page: Page | undefined;
  #report: (page: Page) => void = () => {};

  /** Takes the page as the view now shows it. */
  follow(page: Page, report: (page: Page) => void): void {
    this.#page = page;
    this.#report = report;
  }

  readonly patch = (fields: Partial<Page>): void => {
    if (!this.#page) return;
    // Two changes can come before the next drawing; the second must hold the first.
    this.#page = patchRecord(this.#page, fields);
    this.#report(this.#page);
  };
}
