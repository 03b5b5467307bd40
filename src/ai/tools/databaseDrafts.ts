import { updateDatabaseBlock } from "../../model/blocks/databases.ts";
import { type DatabaseEntry, type DatabaseIndex, indexDatabases } from "../../model/databaseIndex.ts";
import { changePages, type PageChange } from "../../model/operations/changePages.ts";
import type { DatabaseEdits } from "../../model/operations/databases.ts";
import type { DatabaseBlock, Page, Time, Workspace } from "../../model/records.ts";

/**
 * The databases that one call of a tool changes. They go back into their pages once, at the end: putting each edit
 * there would search and copy all pages for every row.
 */
export class DatabaseDrafts implements DatabaseEdits {
  readonly #workspace: Workspace;
  readonly #index: DatabaseIndex;
  readonly #drafts = new Map<string, DatabaseBlock>();

  constructor(workspace: Workspace) {
    this.#workspace = workspace;
    this.#index = indexDatabases(workspace.pages);
  }

  /** Where a database stands, unless that needs the notes password: for tools it does not exist then. */
  find(databaseId: string): DatabaseEntry | undefined {
    const entry = this.#index.get(databaseId);
    return entry?.isLocked ? undefined : entry;
  }

  get(databaseId: string): DatabaseBlock | undefined {
    return this.#drafts.get(databaseId) ?? this.#index.get(databaseId)?.block;
  }

  update(databaseId: string, change: (database: DatabaseBlock) => DatabaseBlock): void {
    const database = this.get(databaseId);
    if (database) this.#drafts.set(databaseId, change(database));
  }

  commit(now: Time): PageChange {
    const changed = new Map<string, Page>();
    // In the order of the index, where a database comes before those on the pages of its rows.
    for (const [id, { pageId, block }] of this.#index) {
      const draft = this.#drafts.get(id);
      const page = changed.get(pageId) ?? this.#workspace.pages[pageId];
      if (!draft || draft === block || !page) continue;
      changed.set(pageId, { ...page, blocks: updateDatabaseBlock(page.blocks, id, () => draft) });
    }
    return changed.size > 0
      ? changePages(this.#workspace, [...changed.values()], now)
      : [this.#workspace, []];
  }
}
