import { changedPageIds, changedPages, type PageMap, pageIn } from "../../model/pageMap.ts";
import { isPasswordLocked } from "../../model/pageRules.ts";
import type { Page, Workspace } from "../../model/records.ts";
import { findLockedRows, withoutLockedRows } from "./lockedRows.ts";
import { losesHalf, losesMemory } from "./lostWords.ts";
import { savePageVersion } from "./pageVersions.ts";
import { sameVersionContent } from "./sameVersion.ts";

/** The least time between two versions of one page. */
const historySnapshotInterval = 300_000;

/** Knows the pages of one scope as they were last looked at, and keeps versions of those that changed. */
export class PageHistoryWatcher {
  readonly #scope: string;
  /** Pages as they were remembered since; nothing for those whose earlier states nobody may see. */
  readonly #seen = new Map<string, Page | undefined>();
  /** All others, as they were on opening. */
  readonly #found: PageMap;
  readonly #storedAt = new Map<string, number>();
  /** The pages at the last look, and which of them were not remembered as they were then. */
  #last: PageMap;
  readonly #pending = new Set<string>();
  /** The pages that the person has changed since the start. */
  readonly #changed = new Set<string>();

  /** The pages as they are found on opening: these are remembered, not stored. */
  constructor(scope: string, pages: Record<string, Page>) {
    this.#scope = scope;
    this.#found = pages;
    this.#last = pages;
    for (const id in pages) {
      if (!isPasswordLocked(pages, pages[id] as Page)) continue;
      this.#seen.set(id, undefined);
      this.#pending.add(id);
    }
  }

  #before(id: string): Page | undefined {
    return this.#seen.has(id) ? this.#seen.get(id) : this.#found[id];
  }

  /** Answers after how long to look again: some changes come too soon after the last version of their page. */
  check(pages: Record<string, Page>, now = Date.now()): number | undefined {
    const waits: number[] = [];
    for (const id of changedPageIds(this.#last, pages)) this.#pending.add(id);
    this.#last = pages;
    for (const id of [...this.#pending]) {
      const page = pages[id];
      const before = this.#before(id);
      if (!page || before === page) {
        this.#pending.delete(id);
        continue;
      }
      if (isPasswordLocked(pages, page)) {
        // What is written behind the notes password is no earlier state of the page once it is open again.
        this.#seen.set(page.id, undefined);
        this.#storedAt.delete(page.id);
        continue;
      }
      if (before && hasNewContent(before, page)) {
        const storedAt = this.#storedAt.get(page.id);
        // Whatever the clock was set to meanwhile.
        const wait = storedAt === undefined ? 0 : historySnapshotInterval - Math.abs(now - storedAt);
        if (wait > 0) {
          // The older state stays remembered, so that a later check finds the change again.
          waits.push(wait);
          continue;
        }
        if (storedAt === undefined) this.#storeBefore(before, page);
        this.#store(page, now);
        this.#storedAt.set(page.id, now);
      }
      this.#seen.set(page.id, page);
      this.#pending.delete(id);
    }
    return waits.length > 0 ? Math.min(...waits) : undefined;
  }

  /**
   * Keeps at once what the person could not get back after a reload: the state of a page before their first
   * change to it, what one step took most of, and what an add-on remembered in a block that is gone.
   */
  keepBeforeOwnStep(before: Workspace, now: Workspace): void {
    for (const id of changedPages(before, now)) {
      const [old, page] = [pageIn(before, id), pageIn(now, id)];
      const isFirst = !this.#changed.has(id);
      if (!old) this.#changed.add(id);
      if (!old || !page) continue;
      const isMemoryLost = losesMemory(old.blocks, page.blocks);
      const isKept = isFirst ? hasNewContent(old, page) : losesHalf(old.blocks, page.blocks);
      if (!isKept && !isMemoryLost) continue;
      if (isPasswordLocked(before.pages, old) || isPasswordLocked(now.pages, page)) continue;
      this.#changed.add(id);
      this.#storeBefore(old, page, !isMemoryLost);
    }
  }

  #storeBefore(old: Page, page: Page, mayBeKnown = true): void {
    this.#store(withoutRowsLockedIn(page, old), old.updatedAt, mayBeKnown);
  }

  #store(page: Page, at: Page["updatedAt"], mayBeKnown = false): void {
    savePageVersion(this.#scope, page, Number(at), mayBeKnown).catch((error: unknown) => {
      console.error("Could not keep a page version", error);
    });
  }
}

/** An earlier state without what has been locked since. */
const withoutRowsLockedIn = (page: Page, before: Page): Page => ({
  ...before,
  blocks: withoutLockedRows(before.blocks, findLockedRows(page.blocks)),
});

const hasNewContent = (before: Page, page: Page): boolean =>
  !sameVersionContent(withoutRowsLockedIn(page, before), { ...page, blocks: withoutLockedRows(page.blocks) });
