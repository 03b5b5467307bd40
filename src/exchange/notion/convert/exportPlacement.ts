import { localize } from "../../../i18n/localize.ts";
import type {
  Block,
  DatabaseBlock,
  FileBlock,
  ImageBlock,
  MediaRef,
  Page,
  PageLinkBlock,
} from "../../../model/records.ts";
import type { ImportOptions, ImportResult } from "../importTypes.ts";
import { buildDatabase } from "./databases/buildDatabase.ts";
import { type ExportDatabases, findDatabases } from "./databases/exportDatabases.ts";
import { type LinkedRow, type PossibleRelation, resolveRelation } from "./databases/relations.ts";
import type { ExportFiles, PageFile } from "./exportFiles.ts";
import type { ImportContext, ImportIdKind } from "./importContext.ts";
import { StoredMedia } from "./media.ts";
import { databasePath, notionIdOf } from "./notionPaths.ts";
import { convertNotionPage, type PropertyTexts } from "./page/pageFile.ts";
import { FolderOwners, findPageTree } from "./pageTree.ts";

/**
 * Gives every page, row, database and file of an export one place: where the first link to it stands, else where its
 * folder belongs. The lists of blocks are filled until it is done.
 */
export class ExportPlacement implements ImportContext {
  readonly #startedAt = Date.now();
  #lastId = 0;
  readonly #files: ExportFiles;
  readonly #found: ExportDatabases;
  readonly #owners: FolderOwners;
  readonly #media: StoredMedia;
  readonly #missing = new Set<string>();

  /** The ids of pages, and of rows that have a page. */
  readonly #ids = new Map<PageFile, string>();
  readonly #byNotionId = new Map<string, PageFile>();
  /** What stands on the pages, and on the rows of databases that have their place. */
  readonly #content = new Map<PageFile, Block[]>();
  readonly #pages: Record<string, Page> = {};

  readonly #databases = new Map<string, DatabaseBlock>();
  readonly #relations: PossibleRelation[] = [];
  readonly #linkedRows = new Map<string, LinkedRow>();
  /** Rows whose pages are still to be read: these may bring further databases, with rows of their own. */
  readonly #unreadRows: { page: PageFile; properties: PropertyTexts }[] = [];

  constructor(files: ExportFiles) {
    this.#files = files;
    this.#found = findDatabases(files);
    this.#owners = new FolderOwners(files.pages);
    this.#media = new StoredMedia(files, (kind) => this.newImportId(kind));
  }

  /** Runs it in steps of a page each. */
  *run({ rootTitle, cover }: ImportOptions): Generator<void, ImportResult> {
    const { rowPages, strays } = this.#found;
    const pages = [...this.#files.pages.values()].filter((page) => !rowPages.has(page));
    const ordinary = new Set(pages.filter((page) => !strays.has(page)));
    for (const page of [...ordinary, ...strays]) this.#register(page, "page");
    for (const page of rowPages) this.#register(page, "row");
    for (const page of pages) this.#content.set(page, []);

    const { parents, top } = findPageTree(this.#files.pages, ordinary, this.#owners);
    const home = top.length === 1 ? top[0] : undefined;
    const rootPageId = home ? this.#idOf(home) : this.newImportId("page");
    const rootBlocks = (home && this.#content.get(home)) ?? top.map((page) => this.#linkTo(page));
    if (!home) {
      const title = rootTitle ?? localize("Notion import");
      this.#addPage({ id: rootPageId, parentId: null, title, icon: "📥", blocks: rootBlocks }, cover?.());
    }
    for (const page of [...ordinary, ...strays]) {
      const parent = parents.get(page);
      const blocks = this.#content.get(page) ?? [];
      const parentId = page === home ? null : parent ? this.#idOf(parent) : rootPageId;
      const title = (page === home && rootTitle) || page.title;
      const art = strays.has(page) ? undefined : cover?.();
      this.#addPage({ id: this.#idOf(page), parentId, title, icon: "📄", blocks }, art);
    }

    for (const page of [...ordinary, ...strays]) {
      append(this.#content.get(page) ?? [], convertNotionPage(page.path, null, this));
      yield;
      yield* this.#readRows();
    }
    yield* this.#placeDatabases(rootBlocks);
    for (const page of strays) rootBlocks.push(this.#linkTo(page));
    this.#media.placeRest((path, block) => (this.#contentAround(path) ?? rootBlocks).push(block));
    this.#resolveRelations();

    const databases = [...this.#databases.values()];
    return {
      pages: this.#pages,
      rootPageId,
      databases: databases.length,
      records: databases.reduce((sum, { rows }) => sum + rows.length, 0),
      ...this.#media.placed,
      missing: [...this.#missing],
      unplaced: Array.from(strays, ({ name }) => name),
    };
  }

  #register(page: PageFile, kind: "page" | "row"): void {
    this.#ids.set(page, this.newImportId(kind));
    if (!this.#byNotionId.has(page.id)) this.#byNotionId.set(page.id, page);
  }

  #idOf(page: PageFile): string {
    return this.#ids.get(page) ?? "";
  }

  #addPage(page: Omit<Page, "createdAt" | "updatedAt">, cover?: MediaRef): void {
    const times = { createdAt: this.#startedAt, updatedAt: this.#startedAt };
    this.#pages[page.id] = { ...page, ...(cover && { cover }), ...times };
  }

  #linkTo(page: PageFile): PageLinkBlock {
    return { id: this.newImportId("page-link"), type: "page", pageId: this.#idOf(page) };
  }

  /** Reads the pages of rows, and of the rows in databases that come up meanwhile. */
  *#readRows(): Generator<void, void> {
    for (let next = this.#unreadRows.shift(); next; next = this.#unreadRows.shift()) {
      append(this.#content.get(next.page) ?? [], convertNotionPage(next.page.path, next.properties, this));
      yield;
    }
  }

  /** What stands on the page or row that a file's folder belongs to. */
  #contentAround(path: string): Block[] | undefined {
    for (const owner of this.#owners.around(path)) {
      const content = this.#content.get(owner);
      if (content) return content;
    }
    return undefined;
  }

  /** Places the databases that no page has linked, outer folders first: one can lie within the row of another. */
  *#placeDatabases(rootBlocks: Block[]): Generator<void, void> {
    const depthOf = (path: string) => path.split("/").length;
    const paths = [...this.#found.databases.keys()].sort((a, b) => depthOf(a) - depthOf(b));
    for (const path of paths) {
      const database = this.databaseBlockFor(path);
      if (database) (this.#contentAround(path) ?? rootBlocks).push(database);
      yield* this.#readRows();
    }
  }

  #resolveRelations(): void {
    const context = {
      rows: this.#linkedRows,
      titleOf: (id: string) => this.#linkedRows.get(id)?.title ?? this.#byNotionId.get(id)?.title,
      noteMissing: (target: string) => this.noteMissing(target),
    };
    for (const relation of this.#relations) resolveRelation(relation, context);
  }

  newImportId(kind: ImportIdKind): string {
    this.#lastId++;
    return `${kind}_notion_${this.#startedAt.toString(36)}_${this.#lastId.toString(36)}`;
  }

  pageText(path: string): string {
    return this.#files.pages.get(path)?.text ?? "";
  }

  /** The page or row that a link leads to. The id in its target counts only where the path leads to no file. */
  #linkedPage(path: string | null, target: string): PageFile | undefined {
    if (path !== null && this.#files.present.has(path)) return this.#files.pages.get(path);
    return this.#byNotionId.get(notionIdOf(target) ?? "");
  }

  pageIdForLink(path: string | null, target: string): string | undefined {
    const page = this.#linkedPage(path, target);
    return page && !this.#found.rowPages.has(page) ? this.#ids.get(page) : undefined;
  }

  rowIdForLink(path: string | null, target: string): string | undefined {
    const page = this.#linkedPage(path, target);
    return page && this.#found.rowPages.has(page) ? this.#ids.get(page) : undefined;
  }

  pageTitleOf(pageId: string): string {
    return this.#pages[pageId]?.title ?? "";
  }

  databaseBlockFor(path: string): DatabaseBlock | null {
    const found = this.#found.databases.get(databasePath(path));
    if (!found || this.#databases.has(found.path)) return null;
    const { block, pages, relations } = buildDatabase(found, (page) => this.#idOf(page), this);
    this.#databases.set(found.path, block);
    this.#relations.push(...relations);
    const titleId = block.columns[0]?.id ?? "";
    for (const { row, page } of pages) {
      row.blocks = [];
      this.#content.set(page, row.blocks);
      this.#unreadRows.push({ page, properties: found.table.properties });
      this.#linkedRows.set(page.id, {
        rowId: row.id,
        databaseId: block.id,
        title: String(row.cells[titleId]),
      });
    }
    return block;
  }

  pictureBlockFor(path: string, label: string): ImageBlock | null {
    return this.#media.pictureBlock(path, label);
  }

  fileBlockFor(path: string): FileBlock | null {
    return this.#media.fileBlock(path);
  }

  wasInDownload(path: string): boolean {
    return this.#files.present.has(path);
  }

  noteMissing(target: string): void {
    this.#missing.add(target);
  }
}

/** Adds to a list that may be longer than a call takes arguments. */
function append(blocks: Block[], more: readonly Block[]): void {
  for (const block of more) blocks.push(block);
}
