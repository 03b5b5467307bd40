import { findDatabaseBlock, updateDatabaseBlock } from "../../../model/blocks/databases.ts";
import { findRefusal } from "../../../model/changeGate.ts";
import { type DatabaseIndex, databasesIn, indexDatabases } from "../../../model/databaseIndex.ts";
import { deepEqual } from "../../../model/merge/deepEqual.ts";
import { changePages, type PageChange } from "../../../model/operations/changePages.ts";
import type { DatabaseEdits } from "../../../model/operations/databases.ts";
import { addPages } from "../../../model/operations/pages.ts";
import { findPage } from "../../../model/pageMap.ts";
import type { Column, DatabaseBlock, Page, Workspace } from "../../../model/records.ts";
import { BuildError, type ToolContext, type ToolOutcome } from "../tool.ts";
import { quoteSnippet, sameName } from "../toolRecords.ts";
import { databasesOnPage } from "./databasesOnPage.ts";

/** What one cell of a relation is to link to. The rows that it names may still have to be made. */
export interface PendingLink {
  databaseId: string;
  rowId: string;
  columnId: string;
  /** Titles as a model wrote them: a list, or a text separated by commas. */
  titles: unknown;
  /** Whether these take the place of all links that were there, as soon as one of them is found. */
  isWhole?: boolean;
}

/** A name that a model wrote, which may be no text at all. */
const nameText = (value: unknown): string =>
  typeof value === "object" || value === undefined ? "" : String(value);

const mostListed = 15;

/**
 * The notes in the middle of one call of a tool. It finds databases and properties by what models call them, and
 * refuses with a `BuildError` that names what there is instead. The workspace it was given stays as it is; `finish`
 * makes the new one, in which every changed page is stored once.
 */
export class WorkspaceBuilder {
  /** The databases made in this call, by the keys that the plan gave them. */
  readonly keys = new Map<string, string>();
  readonly pending: PendingLink[] = [];
  /** Titles that no row had, each with the database where it was looked for. */
  readonly unmatched: string[] = [];
  /** Titles of further rows where a relation takes one only, each with the property. */
  readonly surplus: string[] = [];
  /** Values that did not fit their property and were left out, each with the property. */
  readonly unfit: string[] = [];
  /** Lines for relations that were there alone and that a new one took as its other side. */
  readonly joined: string[] = [];
  /** The formulas made or changed in this call. */
  readonly formulaIds = new Set<string>();
  /** The properties that were there before and changed, as summaries name them. */
  readonly changed: string[] = [];
  readonly counts = {
    databases: 0,
    relations: 0,
    rollups: 0,
    formulas: 0,
    rows: 0,
    views: 0,
    modules: 0,
  };

  /** The databases as this call has left them so far, for the functions that change several. They go by ids alone. */
  readonly edits: DatabaseEdits = {
    get: (id) => findDatabaseBlock(this.pageOf(id)?.blocks ?? [], id) ?? undefined,
    update: (id, change) => {
      const page = this.pageOf(id);
      const blocks = page && updateDatabaseBlock(page.blocks, id, change);
      if (blocks && blocks !== page.blocks) this.#touched.set(page.id, { ...page, blocks });
    },
  };

  /** The pages that this call has made or changed so far. */
  readonly #touched = new Map<string, Page>();
  readonly #index: DatabaseIndex;
  /** Where the databases stand that were made in this call. */
  readonly #newHomes = new Map<string, string>();

  constructor(
    readonly workspace: Workspace,
    readonly context: ToolContext,
  ) {
    this.#index = indexDatabases(workspace.pages);
  }

  #findPage(pageId: string): Page | undefined {
    return this.#touched.get(pageId) ?? findPage(this.workspace.pages, pageId);
  }

  #isNew(page: Page): boolean {
    return !findPage(this.workspace.pages, page.id);
  }

  /** Adds a page that was just made. Of several the first is the one to open; its parent needs a link to it. */
  addPage(page: Page): void {
    this.#touched.set(page.id, page);
    this.#noteHomes(page);
  }

  editPage(pageId: string, change: (page: Page) => Page): void {
    const page = this.#findPage(pageId);
    const changed = page && change(page);
    if (!changed || changed === page) return;
    this.#touched.set(pageId, changed);
    if (changed.blocks !== page.blocks) this.#noteHomes(changed);
  }

  #noteHomes({ id: pageId, blocks }: Page): void {
    for (const { id } of databasesIn(blocks)) if (!this.#index.has(id)) this.#newHomes.set(id, pageId);
  }

  /** Every database on the pages, in their order, without those on the pages of rows. */
  databases(): { database: DatabaseBlock; page: Page }[] {
    const known = Object.values(this.workspace.pages).map((page) => this.#touched.get(page.id) ?? page);
    return [...known, ...this.touchedPages().filter((page) => this.#isNew(page))].flatMap((page) =>
      databasesOnPage(page).map((database) => ({ database, page })),
    );
  }

  /** The page that holds a database, also when it stands on the page of a row. */
  pageOf(databaseId: string): Page | undefined {
    const pageId = this.#newHomes.get(databaseId) ?? this.#index.get(databaseId)?.pageId;
    return pageId === undefined ? undefined : this.#findPage(pageId);
  }

  /**
   * The id of the database that somebody means: by a key of the plan, its id, the id of a page that holds no other,
   * or a title that no other has. What means none comes back as it is.
   */
  dbId(reference: unknown): string {
    const name = nameText(reference);
    const made = this.keys.get(name);
    if (made !== undefined) return made;
    if (this.edits.get(name)) return name;
    const all = this.databases();
    const pageId = name.replace(/^database_/, "page_");
    const onPage = all.filter(({ page }) => page.id === name || page.id === pageId);
    const titled = all.filter(({ database }) => sameName(database.title, name));
    for (const found of [onPage, titled]) if (found.length === 1 && found[0]) return found[0].database.id;
    return name;
  }

  /** The database as it is by now. */
  get(reference: unknown): DatabaseBlock {
    const id = this.dbId(reference);
    const database = this.edits.get(id);
    if (!database) {
      const open = this.databases().filter((one) => !this.#index.get(one.database.id)?.isLocked);
      const listed = open
        .slice(0, mostListed)
        .map((one) => `${one.database.title || "Untitled"} (${one.database.id})`);
      throw new BuildError(
        `There is no database "${nameText(reference)}". Use one of these ids: ${listed.join(", ") || "none"}.`,
      );
    }
    if (this.#index.get(id)?.isLocked)
      throw new BuildError(`"${database.title}" is on a password-locked page.`);
    return database;
  }

  /** Changes a database. Whether it may be touched is for `get` to say. */
  edit(reference: unknown, change: (database: DatabaseBlock) => DatabaseBlock): void {
    const id = this.dbId(reference);
    if (!this.edits.get(id)) throw new BuildError(`There is no database "${nameText(reference)}".`);
    this.edits.update(id, change);
  }

  /** The property that somebody means by a name. */
  column(database: DatabaseBlock, name: unknown): Column {
    const found = database.columns.find((column) => sameName(column.name, nameText(name)));
    if (found) return found;
    const names = database.columns.map((column) => column.name).join(", ");
    throw new BuildError(`"${database.title}" has no property "${nameText(name)}". It has: ${names}.`);
  }

  /** The pages that this call has made or changed so far. */
  touchedPages(): Page[] {
    return [...this.#touched.values()];
  }

  /** The new workspace, and the sub-pages that went to the trash since their links are gone. */
  commit(): PageChange {
    const made = this.touchedPages().filter((page) => this.#isNew(page));
    const changed = this.touchedPages().filter((page) => {
      const before = findPage(this.workspace.pages, page.id);
      return before && !deepEqual(before, page);
    });
    return changePages(addPages(this.workspace, made), changed, this.context.by.now);
  }

  /**
   * Commits, and answers what a tool answers: losses that the call did not ask for are named behind the summary. What
   * the store would refuse is refused here, before anybody is asked to allow it.
   */
  finish(pageId: string, summary: readonly string[]): ToolOutcome {
    const [workspace, trashed] = this.commit();
    const refusal = findRefusal(this.workspace, workspace, { by: "agent" });
    if (refusal) throw new BuildError(refusal.message);
    const losses = trashed.map(({ title }) => `Moves ${quoteSnippet(title || "Untitled")} to the trash`);
    return { workspace, pageId, summary: [...summary, ...losses] };
  }
}
