import { deepEqual } from "../../model/merge/deepEqual.ts";
import { isPasswordLocked } from "../../model/pageRules.ts";
import type { Page } from "../../model/records.ts";
import { savePageVersion } from "./pageVersions.ts";

/** The least time between two versions of one page. */
const historySnapshotInterval = 300_000;

export function sameVersionContent(a: Page, b: Page): boolean {
  return a.title === b.title && a.icon === b.icon && deepEqual(a.blocks, b.blocks);
}

/** Knows the pages of one scope as they were last looked at, and keeps versions of those that changed. */
export class PageHistoryWatcher {
  readonly #scope: string;
  readonly #seen: Map<string, Page>;
  readonly #storedAt = new Map<string, number>();

  /** The pages as they are found on opening: these are remembered, not stored. */
  constructor(scope: string, pages: Record<string, Page>) {
    this.#scope = scope;
    this.#seen = new Map(Object.entries(pages));
  }

  check(pages: Record<string, Page>, now = Date.now()): void {
    for (const page of Object.values(pages)) {
      const before = this.#seen.get(page.id);
      if (before === page) continue;
      if (before && !sameVersionContent(before, page) && !isPasswordLocked(pages, page)) {
        const storedAt = this.#storedAt.get(page.id);
        // The older state stays remembered, so that a later check finds the change again.
        if (storedAt !== undefined && now - storedAt < historySnapshotInterval) continue;
        if (storedAt === undefined) this.#store(before, before.updatedAt);
        this.#store(page, now);
        this.#storedAt.set(page.id, now);
      }
      this.#seen.set(page.id, page);
    }
  }

  #store(page: Page, at: Page["updatedAt"]): void {
    savePageVersion(this.#scope, page, Number(at)).catch((error: unknown) => {
      console.error("Could not keep a page version", error);
    });
  }
}
