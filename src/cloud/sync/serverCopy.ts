import type { Doc, Id, PushOrigin } from "../../api/contract/records.ts";
import { soundTrash } from "../../model/blocks/foreignBlocks.ts";
import { deepEqual } from "../../model/merge/deepEqual.ts";
import type { WorkspaceMeta } from "../../model/merge/mergePages.ts";
import type { SyncDraft, WorkspaceLoad } from "../../model/merge/mergeWorkspaces.ts";
import type { MovedBlocks } from "../../model/merge/movedAcrossPages.ts";
import type { PairedRelations } from "../../model/merge/pairedRelations.ts";
import { copyPageMap, type PageMap } from "../../model/pageMap.ts";
import { healPageLinks } from "../../model/pageRules.ts";
import type { Page, Workspace } from "../../model/records.ts";
import { fetchedMerging, merging } from "../../store/merging.ts";
import type { SavedKnowledge, SavedSyncState } from "../../store/syncContract.ts";
import { keepEqualParts } from "../../store/workspace/keepEqualParts.ts";
import { draftContent, OwnPushes, tracesWithContent } from "./ownPushes.ts";

/** A document of the server, opened; a deleted page has no content. */
export type ServerDocument = (
  | { kind: "page"; id: Id; version: number; page: Page | null; isPatched?: boolean }
  | { kind: "meta"; id: "meta"; version: number; meta: WorkspaceMeta }
) &
  Pick<Doc, "pushes"> & { sealEnd?: string };

/** Something that the server does not have yet, with the version it was made from. */
export type PendingChange =
  | { kind: "page"; id: Id; baseVersion: number; page: Page | null }
  | { kind: "meta"; id: "meta"; baseVersion: number; meta: WorkspaceMeta };

/** Pages and the meta document have names of their own, whatever a page may be called. */
export const documentKey = ({ kind, id }: { kind: "page" | "meta"; id: Id }) =>
  kind === "meta" ? "meta" : `page/${id}`;

const pageIdOf = (key: string): Id => key.slice("page/".length);

function draftKey(draft: SyncDraft): string {
  if ("meta" in draft) return "meta";
  return `page/${"page" in draft ? draft.page.id : draft.deleted}`;
}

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
  /** How its sealed text ends, to which the next patch is bound. */
  sealEnd: string | undefined;
  /** The revision in which this became known. */
  revision: number;
}

/**
 * What this device knows of the documents on the server. The difference to the open workspace is what
 * must be sent; what arrives is merged against it. The code for that comes late: fetch `merging` before
 * `integrate` and `replay`.
 */
export class ServerCopy {
  #pages = new Map<Id, KnownPage>();
  #meta = { version: 0, data: { rootPageIds: [], trash: [] } as WorkspaceMeta, revision: 0 };
  /** Documents that must be sent although nothing changed, because they are still readable there. */
  readonly mustSeal = new Set<string>();
  /** Versions that a push must reach to replace a document which was ignored. */
  readonly #floors = new Map<string, number>();
  readonly #own = new OwnPushes();
  /** The pushes that the documents of a first load name. */
  readonly #loadedPushes = new Map<string, Doc["pushes"]>();
  /**
   * Pages that were deleted, or won against a deletion, as they were before. A trashed copy is merged
   * against these when its page lives after all.
   */
  readonly #bases = new Map<Id, Page | null>();
  /** Pages that won against a deletion: their parents may have lost the link to them. */
  #unhealed: Id[] = [];
  /** What goes on between pages that were merged; present since the first of them. */
  #between: { moved: MovedBlocks; paired: PairedRelations } | undefined;
  /** Pages that others changed since the last pull was complete. */
  readonly #arrived = new Set<Id>();
  /** Grows with everything that becomes known. */
  revision = 0;

  #knowPage(id: Id, version: number, page: Page | null, sealEnd?: string): void {
    this.#pages.set(id, { version, page, sealEnd, revision: ++this.revision });
  }

  #knowMeta(version: number, data: WorkspaceMeta): void {
    this.#meta = { version, data, revision: ++this.revision };
  }

  /** Takes over what was known at an earlier start; revisions count from the whole of it on. */
  restore({ later, ...whole }: SavedSyncState, workspace: Workspace): void {
    this.#learn(whole, workspace);
    this.revision = 0;
    for (const known of this.#pages.values()) known.revision = 0;
    this.#meta.revision = 0;
    if (later) this.#learn(later, workspace);
    for (const [key, traces] of (later ?? whole).traces ?? []) this.#own.remember(key, traces);
  }

  #learn({ pages, meta }: SavedKnowledge, workspace: Workspace): void {
    for (const [id, version, page, sealEnd] of pages) {
      const open = workspace.pages[id];
      this.#knowPage(id, version, open && page && deepEqual(open, page) ? open : page, sealEnd);
    }
    if (meta) this.#knowMeta(meta.version, normalizeMeta(meta.data));
  }

  /** What is known, or became known after a revision, and what only this device knows of its changes. */
  export(workspace: Workspace, after = -1): Omit<SavedKnowledge, "cursor"> {
    const news = [...this.#pages].filter(([, { revision }]) => revision > after);
    const { revision, ...meta } = this.#meta;
    return {
      pages: news.map(([id, { version, page, sealEnd }]) =>
        sealEnd ? [id, version, page, sealEnd] : [id, version, page],
      ),
      ...(revision > after && { meta }),
      traces: this.drafts(workspace).map((draft) => [draftKey(draft), tracesWithContent(draft)]),
    };
  }

  /** Takes documents of a first load as they are, and answers the live pages. */
  async fill(
    documents: readonly ServerDocument[],
  ): Promise<{ pages: PageMap; deleted: Id[] } & WorkspaceMeta> {
    const pages: PageMap = {};
    for (const document of documents) {
      this.#loadedPushes.set(documentKey(document), document.pushes);
      if (document.kind === "meta") {
        this.#knowMeta(document.version, document.meta);
      } else {
        const { id, version, page, sealEnd } = document;
        this.#knowPage(id, version, page, sealEnd);
        if (page) pages[id] = page;
        else delete pages[id];
      }
    }
    const deleted = [...this.#pages].filter(([, { page }]) => !page).map(([id]) => id);
    const { rootPageIds, trash } = this.#meta.data;
    const joined = trash.some(({ page }) => pages[page.id])
      ? (await merging.fetch()).rejoinTrashedPages(pages, trash, this.#bases)
      : { pages, trash };
    const order = withUnplacedPages({ rootPageIds, trash: joined.trash }, joined.pages);
    return { ...joined, deleted, rootPageIds: order };
  }

  /** Replays changes that an earlier start kept onto what was just loaded. */
  replay<Load extends WorkspaceLoad>(load: Load, drafts: readonly SyncDraft[]): Load {
    const unsent = drafts.flatMap((draft) => {
      const key = draftKey(draft);
      this.#own.remember(key, tracesWithContent(draft));
      const shared = this.#own.shared(key, this.#loadedPushes.get(key));
      if (!shared) return draft;
      this.#own.forget(key);
      // It did arrive, and others may have gone on from there.
      return deepEqual(shared.content, draftContent(draft))
        ? []
        : ({ ...draft, base: shared.content } as SyncDraft);
    });
    return fetchedMerging().applyDrafts(load, unsent);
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

  /** A page as the server holds it. */
  known(id: Id): Readonly<KnownPage> | undefined {
    return this.#pages.get(id);
  }

  /** What an open workspace holds that the server may not have, or may have without anybody knowing. */
  drafts(workspace: Workspace): SyncDraft[] {
    const keys = new Set(Array.from(this.changes(workspace), documentKey));
    for (const key of this.#own.unanswered()) keys.add(key);
    return Array.from(keys, (key): SyncDraft => {
      const traces = this.#own.tracesOf(key, this.#versionOf(key));
      if (key === "meta") return { meta: metaOf(workspace), base: this.#meta.data, traces };
      const id = pageIdOf(key);
      const [page, base] = [workspace.pages[id], this.#pages.get(id)?.page ?? null];
      return page ? { page, base, traces } : { deleted: id, base, traces };
    });
  }

  #versionOf(key: string): number {
    return (key === "meta" ? this.#meta.version : this.#pages.get(pageIdOf(key))?.version) ?? 0;
  }

  /** To be told before changes are sent. Answers by what the server names this push. */
  beginPush(changes: readonly PendingChange[]): PushOrigin {
    return this.#own.begin(
      changes.map((change) => {
        const key = documentKey(change);
        const content = change.kind === "meta" ? change.meta : change.page;
        return { key, version: this.#versionOf(key), content };
      }),
    );
  }

  /** The server refused a change of the last push. */
  withdraw(change: PendingChange): void {
    this.#own.withdraw(documentKey(change));
  }

  /** The server took a change. */
  accept(change: PendingChange, version: number, sealEnd?: string): void {
    const key = documentKey(change);
    this.mustSeal.delete(key);
    this.#own.forget(key);
    if (change.kind === "meta") {
      if (version > this.#meta.version) this.#knowMeta(version, change.meta);
      return;
    }
    const known = this.#pages.get(change.id);
    if (!change.page && known?.page) this.#bases.set(change.id, known.page);
    // The server answers 0 when it never had the page that was deleted.
    if (version === 0 || version > (known?.version ?? 0)) {
      this.#knowPage(change.id, version, change.page, sealEnd);
    }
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
      if (document.kind === "meta") {
        meta = this.#mergeMeta(meta, document);
        continue;
      }
      const { id } = document;
      const copy = pages[id] ? undefined : findTrashed(workspace, id);
      const page = this.#mergePage(pages[id] ?? null, document, copy, refused);
      this.#arrived.add(id);
      if (page === (pages[id] ?? null)) continue;
      if (pages === workspace.pages) pages = copyPageMap(pages);
      if (page) pages[id] = page;
      else delete pages[id];
    }
    return withContent(workspace, pages, meta);
  }

  /** What a document of the server and the open workspace both came from. */
  #takeBase<Content>({ pushes, ...document }: ServerDocument, known: Content): Content {
    const key = documentKey(document);
    const shared = this.#own.shared(key, pushes);
    this.#own.forget(key);
    return shared ? (shared.content as Content) : known;
  }

  #mergeMeta(current: WorkspaceMeta, document: Extract<ServerDocument, { kind: "meta" }>): WorkspaceMeta {
    const { version, meta: arrived } = document;
    const base = this.#takeBase(document, this.#meta.data);
    // Equal lists keep their identity, so that nothing is drawn or sent anew.
    const remote = keepEqualParts(current, arrived);
    this.#knowMeta(version, remote);
    if (remote === current) return current;
    if (deepEqual(current, base)) return remote;
    return fetchedMerging().mergeWorkspaceMeta(base, current, remote);
  }

  #mergePage(
    local: Page | null,
    document: Extract<ServerDocument, { kind: "page" }>,
    trashed: Page | undefined,
    refused: boolean,
  ): Page | null {
    const { id, version, page: arrived, sealEnd, isPatched } = document;
    const base = this.#takeBase(document, this.#pages.get(id)?.page ?? null);
    // A patched page consists of known parts already, which must not change.
    const remote = arrived && !isPatched ? keepEqualParts(local ?? base, arrived) : arrived;
    let merged = remote === local ? local : this.#decide(base, local, remote, id, refused);
    const { MovedBlocks, PairedRelations, mergePage } = fetchedMerging();
    this.#between ??= { moved: new MovedBlocks(), paired: new PairedRelations() };
    this.#between.moved.note(base, local, remote, merged);
    this.#between.paired.note(base, local, remote, merged);
    const before = this.#bases.get(id);
    // The page lives after all: what was written here before it was deleted belongs to it.
    if (merged && !local && trashed && before) merged = mergePage(before, trashed, merged);
    // What equals the server's page counts as sent, although it may be an object of this device.
    const isSent = merged === remote || (merged && remote && deepEqual(merged, remote));
    this.#knowPage(id, version, isSent ? merged : remote, sealEnd);
    return merged;
  }

  #decide(base: Page | null, local: Page | null, remote: Page | null, id: Id, refused: boolean): Page | null {
    if (local === base || deepEqual(local, base)) return remote;
    if (remote === base) return local;
    if (local && remote) return fetchedMerging().mergePage(base ?? undefined, local, remote);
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
   * a place, edits follow blocks that moved to other pages, and both sides of relations come in step. Before
   * that, the rest of a deletion or of a move may still be on its way.
   */
  settle(workspace: Workspace): Workspace {
    const before = workspace.trash ?? [];
    const { moved, paired } = this.#between ?? {};
    const followed =
      moved && paired ? paired.follow(moved.follow(workspace.pages, this.#arrived)) : workspace.pages;
    this.#arrived.clear();
    const { pages: joined, trash } = fetchedMerging().rejoinTrashedPages(followed, before, this.#bases);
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
