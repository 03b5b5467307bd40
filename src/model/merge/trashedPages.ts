import { withEntries } from "../changedEntries.ts";
import type { PageMap } from "../pageMap.ts";
import type { Page, Time, TrashEntry } from "../records.ts";
import { isPlainObject } from "./deepEqual.ts";

/*
 * On the device the trash is a list of entries, each with a page and what went along. For everybody else each of these
 * pages stays a document of its own, which says itself how it was thrown away.
 */

/** How a page went into the trash. */
export interface Trashed {
  at: Time;
  /** Its place among the top-level pages until then. */
  rootIndex: number;
  /** The page that took it along. */
  with?: string;
}

/** A page as a document, live or in the trash. */
export type DocumentPage = Page & { trashed?: Trashed };

/** What the seal of a page holds that is gone for good: without the notes key nobody can say so. */
export interface GonePage {
  id: string;
  trashed: { gone: true };
}

/** Of several states of a page those in which it lives. */
export const livePages = (...states: (DocumentPage | null)[]): (Page | null)[] =>
  states.map((page) => (page?.trashed ? null : page));

export const isGone = (page: unknown): boolean =>
  isPlainObject(page) && isPlainObject(page.trashed) && page.trashed.gone === true;

/** A page as it stands in the trash, or as it lives. The same object as long as nothing changes. */
export function withTrashed(page: DocumentPage, trashed: unknown): DocumentPage {
  if (!isPlainObject(trashed)) {
    if (page.trashed === undefined) return page;
    const { trashed: _, ...live } = page;
    return live;
  }
  const { at, rootIndex, with: root } = trashed;
  const isSound =
    Number.isFinite(at) && Number.isFinite(rootIndex) && (root === undefined || typeof root === "string");
  if (isSound && (page.trashed as unknown) === trashed) return page;
  const number = (value: unknown) => (Number.isFinite(value) ? (value as number) : 0);
  const sound = { at: number(at), rootIndex: number(rootIndex) };
  return { ...page, trashed: typeof root === "string" ? { ...sound, with: root } : sound };
}

/** Documents keep their identity, so that comparing finds only real changes. */
const knownDocuments = new WeakMap<TrashEntry, readonly DocumentPage[]>();
const knownPages = new WeakMap<DocumentPage, Page>();
const knownTrashes = new WeakMap<readonly TrashEntry[], ReadonlyMap<string, DocumentPage>>();

function documentsOf(entry: TrashEntry): readonly DocumentPage[] {
  const known = knownDocuments.get(entry);
  if (known) return known;
  const { page, descendants, trashedAt: at, rootIndex } = entry;
  const documents = [page, ...descendants].map((one) => {
    const document = { ...one, trashed: { at, rootIndex, ...(one !== page && { with: page.id }) } };
    knownPages.set(document, one);
    return document;
  });
  knownDocuments.set(entry, documents);
  return documents;
}

/** The pages of a trash as documents, by their ids. Of two copies the one thrown away last counts. */
export function documentsIn(trash: readonly TrashEntry[]): ReadonlyMap<string, DocumentPage> {
  const known = knownTrashes.get(trash);
  if (known) return known;
  const documents = new Map<string, DocumentPage>();
  for (const entry of trash) {
    for (const document of documentsOf(entry))
      if (!documents.has(document.id)) documents.set(document.id, document);
  }
  knownTrashes.set(trash, documents);
  return documents;
}

function pageOf(document: DocumentPage): Page {
  const page = knownPages.get(document) ?? withTrashed(document, undefined);
  knownPages.set(document, page);
  return page;
}

/** The entry to which a document belongs, by the id of its page. */
function rootOf(document: DocumentPage, documents: ReadonlyMap<string, DocumentPage>): string {
  const seen = new Set<string>();
  let root = document;
  for (let next = document; !seen.has(next.id); ) {
    seen.add(next.id);
    root = next;
    next = documents.get(next.trashed?.with ?? "") ?? next;
  }
  return root.id;
}

/** The trash with other documents in it; null takes one out. Entries in which nothing changes stay the same. */
function changeTrash(trash: TrashEntry[], changes: ReadonlyMap<string, DocumentPage | null>): TrashEntry[] {
  if (changes.size === 0) return trash;
  const documents = new Map(documentsIn(trash));
  for (const [id, document] of changes) {
    if (document) documents.set(id, document);
    else documents.delete(id);
  }
  const groups = new Map<string, DocumentPage[]>();
  for (const document of documents.values()) {
    const root = rootOf(document, documents);
    const group = groups.get(root);
    if (!group) groups.set(root, [document]);
    else if (document.id === root) group.unshift(document);
    else group.push(document);
  }
  const before = new Map(trash.map((entry) => [entry.page.id, entry]));
  const entries = Array.from(groups, ([id, group]) => {
    const old = before.get(id);
    const known = old && documentsOf(old);
    const isSame = known?.length === group.length && group.every((document, at) => document === known[at]);
    return old && isSame ? old : entryOf(group as [DocumentPage, ...DocumentPage[]]);
  });
  // The latest first, and on every device alike.
  entries.sort((a, b) => b.trashedAt - a.trashedAt || (a.page.id < b.page.id ? -1 : 1));
  const isSame = entries.length === trash.length && entries.every((entry, at) => entry === trash[at]);
  return isSame ? trash : entries;
}

function entryOf(documents: [DocumentPage, ...DocumentPage[]]): TrashEntry {
  const [page, ...descendants] = documents;
  const { at = 0, rootIndex = 0 } = page.trashed ?? {};
  const entry = { page: pageOf(page), descendants: descendants.map(pageOf), rootIndex, trashedAt: at };
  knownDocuments.set(entry, documents);
  return entry;
}

/** Pages and their trash while they change one by one, each live, in the trash, or gone. */
export class ChangingPages {
  #pages: PageMap;
  /** What changed in them since. */
  readonly #changed = new Map<string, Page | undefined>();
  readonly #trash: TrashEntry[];
  readonly #trashed = new Map<string, DocumentPage | null>();

  constructor(pages: PageMap, trash: TrashEntry[]) {
    this.#pages = pages;
    this.#trash = trash;
  }

  get pages(): PageMap {
    if (this.#changed.size > 0) this.pages = withEntries(this.#pages, this.#changed);
    return this.#pages;
  }
  set pages(pages: PageMap) {
    this.#pages = pages;
    this.#changed.clear();
  }

  #live(id: string): Page | undefined {
    return this.#changed.has(id) ? this.#changed.get(id) : this.#pages[id];
  }

  get(id: string): DocumentPage | null {
    const trashed = this.#trashed.has(id) ? this.#trashed.get(id) : documentsIn(this.#trash).get(id);
    return this.#live(id) ?? trashed ?? null;
  }

  put(id: string, page: DocumentPage | null): void {
    const before = this.get(id);
    if (page === before) return;
    if (before?.trashed || page?.trashed) this.#trashed.set(id, page?.trashed ? page : null);
    const live = page?.trashed ? null : page;
    if (live || this.#live(id)) this.#changed.set(id, live ?? undefined);
  }

  /**
   * Takes out of the trash what lives, and brings back what went along with a page that lives again: somebody wrote in
   * that one, or restored it, while others were still throwing its sub-pages away.
   */
  rejoinFamilies(): void {
    const documents = documentsIn(this.trash);
    for (const document of documents.values()) {
      const { id } = document;
      if (this.#live(id)) this.#trashed.set(id, null);
      else if (this.#hasLiveRoot(document, documents)) this.put(id, pageOf(document));
    }
  }

  #hasLiveRoot(document: DocumentPage, documents: ReadonlyMap<string, DocumentPage>): boolean {
    const seen = new Set<string>();
    for (let at: DocumentPage | undefined = document; at && !seen.has(at.id); ) {
      seen.add(at.id);
      const root: string | undefined = at.trashed?.with;
      if (root === undefined) return false;
      if (this.#live(root)) return true;
      at = documents.get(root);
    }
    return false;
  }

  get trash(): TrashEntry[] {
    return changeTrash(this.#trash, this.#trashed);
  }
}
