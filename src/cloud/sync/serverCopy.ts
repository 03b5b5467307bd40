import type { Id } from "../../api/contract/records.ts";
import { soundTrash } from "../../model/blocks/foreignBlocks.ts";
import { deepEqual } from "../../model/merge/deepEqual.ts";
import { mergePage, mergeWorkspaceMeta, type WorkspaceMeta } from "../../model/merge/mergePages.ts";
import { rejoinTrashedPages, type SyncDraft } from "../../model/merge/mergeWorkspaces.ts";
import { copyPageMap, type PageMap } from "../../model/pageMap.ts";
import { healPageLinks } from "../../model/pageRules.ts";
import type { Page, Workspace } from "../../model/records.ts";
import type { SavedSyncState } from "../../store/syncContract.ts";
import { keepEqualParts } from "../../store/workspace/keepEqualParts.ts";

/** A document of the server, opened; a deleted page has no content. */
export type ServerDocument =
  | { kind: "page"; id: Id; version: number; page: Page | null }
  | { kind: "meta"; id: "meta"; version: number; meta: WorkspaceMeta };

/** Something that the server does not have yet, with the version it was made from. */
export type PendingChange =
  | { kind: "page"; id: Id; baseVersion: number; page: Page | null }
  | { kind: "meta"; id: "meta"; baseVersion: number; meta: WorkspaceMeta };

/** Pages and the meta document have names of their own, whatever a page may be called. */
export const documentKey = ({ kind, id }: { kind: "page" | "meta"; id: Id }) =>
  kind === "meta" ? "meta" : `page/${id}`;

function metaOf({ rootPageIds, trash }: Workspace): WorkspaceMeta {
  return { rootPageIds, trash: trash ?? [] };
}

/** Lists as they came, without what is no page or names none. */
export function normalizeMeta(data: unknown): WorkspaceMeta {
  const { rootPageIds, trash } = (data ?? {}) as Partial<WorkspaceMeta>;
  return {
    rootPageIds: Array.isArray(rootPageIds) ? textsOf(rootPageIds) : [],
    trash: soundTrash(trash),
  };
}

const isText = (id: unknown): boolean => typeof id === "string";
const textsOf = (ids: string[]) => (ids.every(isText) ? ids : ids.filter(isText));

interface KnownPage {
  version: number;
  /** Null when it was deleted there. */
  page: Page | null;
}

/**
 * What this device knows of the documents on the server. The difference to the open workspace is what
 * must be sent; what arrives is merged against it.
 */
export class ServerCopy {
  #pages = new Map<Id, KnownPage>();
  #meta: { version: number; data: WorkspaceMeta } = { version: 0, data: { rootPageIds: [], trash: [] } };
  /** Documents that must be sent although nothing changed, because they are still readable there. */
  readonly mustSeal = new Set<string>();
  /** Versions that a push must reach to replace a document which was ignored. */
  readonly #floors = new Map<string, number>();
  /** Changes whose answer was lost: the server may hold them. */
  readonly #unanswered = new Map<string, Page | WorkspaceMeta | null>();
  /**
   * Pages that were deleted, or won against a deletion, as they were before. A trashed copy is merged
   * against these when its page lives after all.
   */
  readonly #bases = new Map<Id, Page | null>();
  /** Pages that won against a deletion: their parents may have lost the link to them. */
  #unhealed: Id[] = [];
  revision = 0;

  restore({ pages, meta }: Pick<SavedSyncState, "pages" | "meta">, workspace: Workspace): void {
    this.#meta = { version: meta.version, data: normalizeMeta(meta.data) };
    for (const [id, version, page] of pages) {
      const open = workspace.pages[id];
      this.#pages.set(id, { version, page: open && page && deepEqual(open, page) ? open : page });
    }
  }

  export(): Pick<SavedSyncState, "pages" | "meta"> {
    return {
      pages: Array.from(this.#pages, ([id, { version, page }]) => [id, version, page]),
      meta: this.#meta,
    };
  }

  /** Takes documents of a first load as they are, and answers the live pages. */
  fill(documents: readonly ServerDocument[]): { pages: PageMap; deleted: Id[] } & WorkspaceMeta {
    const pages: PageMap = {};
    for (const document of documents) {
      if (document.kind === "meta") {
        this.#meta = { version: document.version, data: document.meta };
      } else {
        const { id, version, page } = document;
        this.#pages.set(id, { version, page });
        if (page) pages[id] = page;
        else delete pages[id];
      }
    }
    this.revision++;
    const deleted = [...this.#pages].filter(([, { page }]) => !page).map(([id]) => id);
    const { rootPageIds, trash } = this.#meta.data;
    const joined = rejoinTrashedPages(pages, trash, this.#bases);
    const order = withUnplacedPages({ rootPageIds, trash: joined.trash }, joined.pages);
    return { ...joined, deleted, rootPageIds: order };
  }

  /** A document that was ignored must give way to the next one sent from here. */
  raiseFloor(key: string, version: number): void {
    this.#floors.set(key, Math.max(version, this.#floors.get(key) ?? 0));
  }

  #baseVersion(key: string, version = 0): number {
    return Math.max(version, this.#floors.get(key) ?? 0);
  }

  #isSent(page: Page): boolean {
    return this.#pages.get(page.id)?.page === page && !this.mustSeal.has(`page/${page.id}`);
  }

  #isMetaSent(workspace: Workspace): boolean {
    const { rootPageIds, trash } = this.#meta.data;
    const current = metaOf(workspace);
    return (
      !this.mustSeal.has("meta") &&
      (rootPageIds === current.rootPageIds || deepEqual(rootPageIds, current.rootPageIds)) &&
      (trash === current.trash || deepEqual(trash, current.trash))
    );
  }

  /** What differs from the server: changed pages, then the meta document, then deletions. */
  *changes(workspace: Workspace): Generator<PendingChange> {
    const { pages } = workspace;
    for (const id in pages) {
      const page = pages[id] as Page;
      if (this.#isSent(page)) continue;
      const baseVersion = this.#baseVersion(`page/${id}`, this.#pages.get(id)?.version);
      yield { kind: "page", id, baseVersion, page };
    }
    if (!this.#isMetaSent(workspace)) {
      const baseVersion = this.#baseVersion("meta", this.#meta.version);
      yield { kind: "meta", id: "meta", baseVersion, meta: metaOf(workspace) };
    }
    for (const [id, { version, page }] of this.#pages) {
      if (page && !pages[id]) {
        yield { kind: "page", id, baseVersion: this.#baseVersion(`page/${id}`, version), page: null };
      }
    }
  }

  /** Leaves out pages that only look changed, such as one that was edited and turned back. */
  withoutEqual(changes: PendingChange[]): PendingChange[] {
    return changes.filter((change) => {
      if (change.kind === "meta" || !change.page || this.mustSeal.has(documentKey(change))) return true;
      const known = this.#pages.get(change.id);
      if (!known?.page || !deepEqual(known.page, change.page)) return true;
      known.page = change.page;
      return false;
    });
  }

  drafts(workspace: Workspace): SyncDraft[] {
    return Array.from(this.changes(workspace), (change): SyncDraft => {
      if (change.kind === "meta") return { meta: change.meta, base: this.#meta.data };
      const base = this.#pages.get(change.id)?.page ?? null;
      return change.page ? { page: change.page, base } : { deleted: change.id, base };
    });
  }

  /** The server took a change. */
  accept(change: PendingChange, version: number): void {
    const key = documentKey(change);
    this.mustSeal.delete(key);
    this.#unanswered.delete(key);
    this.revision++;
    if (change.kind === "meta") {
      if (version > this.#meta.version) this.#meta = { version, data: change.meta };
      return;
    }
    const known = this.#pages.get(change.id);
    if (!change.page && known?.page) this.#bases.set(change.id, known.page);
    if (version === 0) {
      this.#pages.delete(change.id);
    } else if (version > (known?.version ?? 0)) {
      this.#pages.set(change.id, { version, page: change.page });
    }
  }

  /** Nobody knows whether the server took a change. */
  noteUnanswered(change: PendingChange): void {
    this.#unanswered.set(documentKey(change), change.kind === "meta" ? change.meta : change.page);
  }

  /** Whether the server's content is exactly what was sent from here in a push without an answer. */
  #isOwn(key: string, content: Page | WorkspaceMeta | null): boolean {
    return this.#unanswered.has(key) && deepEqual(this.#unanswered.get(key), content);
  }

  isNews(document: ServerDocument): boolean {
    const known = document.kind === "meta" ? this.#meta.version : this.#pages.get(document.id)?.version;
    return document.version > (known ?? 0);
  }

  /**
   * Merges what the server holds into a workspace; the same workspace when it changes nothing.
   * `refused` documents came back instead of a change that was sent.
   */
  integrate(workspace: Workspace, documents: readonly ServerDocument[], refused = false): Workspace {
    let { pages } = workspace;
    let meta = metaOf(workspace);
    for (const document of documents) {
      if (!this.isNews(document)) continue;
      this.revision++;
      if (document.kind === "meta") {
        meta = this.#mergeMeta(meta, document.meta, document.version);
        continue;
      }
      const { id } = document;
      const copy = pages[id] ? undefined : findTrashed(workspace, id);
      const page = this.#mergePage(pages[id] ?? null, document, copy, refused);
      if (page === (pages[id] ?? null)) continue;
      if (pages === workspace.pages) pages = copyPageMap(pages);
      if (page) pages[id] = page;
      else delete pages[id];
    }
    return withContent(workspace, pages, meta);
  }

  #mergeMeta(current: WorkspaceMeta, arrived: WorkspaceMeta, version: number): WorkspaceMeta {
    const base = this.#meta.data;
    const isOwn = this.#isOwn("meta", arrived);
    this.#unanswered.delete("meta");
    // Equal lists keep their identity, so that nothing is drawn or sent anew.
    const remote = keepEqualParts(current, arrived);
    this.#meta = { version, data: remote };
    if (isOwn || remote === current) return current;
    if (deepEqual(current, base)) return remote;
    return mergeWorkspaceMeta(base, current, remote);
  }

  #mergePage(
    local: Page | null,
    { id, version, page: arrived }: Extract<ServerDocument, { kind: "page" }>,
    trashed: Page | undefined,
    refused: boolean,
  ): Page | null {
    const key = `page/${id}`;
    const base = this.#pages.get(id)?.page ?? null;
    const isOwn = this.#isOwn(key, arrived);
    this.#unanswered.delete(key);
    const remote = arrived && keepEqualParts(local ?? base, arrived);
    let merged = isOwn || remote === local ? local : this.#decide(base, local, remote, id, refused);
    const before = this.#bases.get(id);
    // The page lives after all: what was written here before it was deleted belongs to it.
    if (merged && !local && trashed && before) merged = mergePage(before, trashed, merged);
    // What equals the server's page counts as sent, although it may be an object of this device.
    const isSent = merged === remote || (merged && remote && deepEqual(merged, remote));
    this.#pages.set(id, { version, page: isSent ? merged : remote });
    return merged;
  }

  #decide(base: Page | null, local: Page | null, remote: Page | null, id: Id, refused: boolean): Page | null {
    if (local === base || deepEqual(local, base)) return remote;
    if (local && remote) return mergePage(base ?? undefined, local, remote);
    // A deletion that was refused is given up even so: the trash that went with it was taken, and by now
    // others may have seen the page live and emptied its place there.
    if (!local && !refused && deepEqual(remote, base)) return null;
    // An edit wins against a deletion, on whichever side it was made.
    this.#bases.set(id, base);
    this.#unhealed.push(id);
    return local ?? remote;
  }

  /**
   * Once everything was pulled: pages that live although somebody deleted them leave the trash and get
   * a place. Before that, the rest of a deletion may still be on its way.
   */
  settle(workspace: Workspace): Workspace {
    const before = workspace.trash ?? [];
    const { pages: joined, trash } = rejoinTrashedPages(workspace.pages, before, this.#bases);
    if (trash !== before) for (const { page } of before) if (joined[page.id]) this.#bases.delete(page.id);
    const back = new Set(this.#unhealed.filter((id) => joined[id]));
    this.#unhealed = [];
    const pages = back.size > 0 ? healPageLinks(joined, back) : joined;
    return withContent(workspace, pages, {
      rootPageIds: withUnplacedPages({ ...workspace, trash }, pages),
      trash,
    });
  }
}

function findTrashed({ trash = [] }: Workspace, id: Id): Page | undefined {
  for (const { page, descendants } of trash) {
    const found = page.id === id ? page : descendants.find((descendant) => descendant.id === id);
    if (found) return found;
  }
  return undefined;
}

/** The order with every top-level page that stands nowhere at its end, the oldest first. */
function withUnplacedPages({ rootPageIds, trash }: WorkspaceMeta, pages: PageMap): string[] {
  const placed = new Set([...rootPageIds, ...trash.map((entry) => entry.page.id)]);
  const unplaced: Page[] = [];
  for (const id in pages) {
    const page = pages[id] as Page;
    if (page.parentId === null && !page.template && !placed.has(id)) unplaced.push(page);
  }
  if (unplaced.length === 0) return rootPageIds;
  // By id where the times are equal: every device must come to the same order.
  unplaced.sort((a, b) => a.createdAt - b.createdAt || (a.id < b.id ? -1 : 1));
  return [...rootPageIds, ...unplaced.map((page) => page.id)];
}

function withContent(workspace: Workspace, pages: PageMap, { rootPageIds, trash }: WorkspaceMeta): Workspace {
  const isSame =
    pages === workspace.pages &&
    rootPageIds === workspace.rootPageIds &&
    trash === (workspace.trash ?? trash);
  return isSame ? workspace : { ...workspace, pages, rootPageIds, trash };
}
