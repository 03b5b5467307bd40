import type { Doc, Id, PushOrigin } from "../../api/contract/records.ts";
import { soundTrash } from "../../model/blocks/foreignBlocks.ts";
import { deepEqual } from "../../model/merge/deepEqual.ts";
import { escapedPages, notePlace, type PlaceChanges } from "../../model/merge/escapedPages.ts";
import type { WorkspaceMeta } from "../../model/merge/mergePages.ts";
import type { SyncDraft, WorkspaceLoad } from "../../model/merge/mergeWorkspaces.ts";
import type { MovedBlocks } from "../../model/merge/movedAcrossPages.ts";
import type { PairedRelations } from "../../model/merge/pairedRelations.ts";
import { ChangingPages, type DocumentPage, documentsIn, livePages } from "../../model/merge/trashedPages.ts";
import { changedPages, type PageMap, pageIn } from "../../model/pageMap.ts";
import { healPageLinks } from "../../model/pageRules.ts";
import type { Page, TrashEntry, Workspace } from "../../model/records.ts";
import { fetchedMerging } from "../../store/merging.ts";
import type { SavedKnowledge, SavedSyncState } from "../../store/syncContract.ts";
import { keepEqualParts } from "../../store/workspace/keepEqualParts.ts";
import { draftContent, OwnPushes, tracesWithContent } from "./ownPushes.ts";

/** A document of the server, opened; a page that is gone for good has no content. */
export type ServerDocument = (
  | { kind: "page"; id: Id; version: number; page: DocumentPage | null; isPatched?: boolean }
  | { kind: "meta"; id: "meta"; version: number; meta: WorkspaceMeta }
) &
  Pick<Doc, "pushes"> & { sealEnd?: string; sealCount?: number };

/** Something that the server does not have yet, with the version it was made from. */
export type PendingChange = (
  | { kind: "page"; id: Id; page: DocumentPage | null }
  | { kind: "meta"; id: "meta"; meta: WorkspaceMeta }
) & {
  baseVersion: number;
  /** Which seal of the document this will be, where documents are sealed. */
  sealCount: number;
};

/** Pages and the meta document have names of their own, whatever a page may be called. */
export const documentKey = ({ kind, id }: { kind: "page" | "meta"; id: Id }) =>
  kind === "meta" ? "meta" : `page/${id}`;

const pageIdOf = (key: string): Id => key.slice("page/".length);

function draftKey(draft: SyncDraft): string {
  if ("meta" in draft) return "meta";
  return `page/${"page" in draft ? draft.page.id : draft.deleted}`;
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
  /** Null when it is gone for good. */
  page: DocumentPage | null;
  /** How its sealed text ends, to which the next patch is bound. */
  sealEnd: string | undefined;
  /** Which seal that is; 0 when it does not say. */
  sealCount: number;
  /** The revision in which this became known. */
  revision: number;
}

/**
 * What this device knows of the documents on the server: the base of every merge. The difference to the open
 * workspace is what must be sent; what arrives is merged against it. The code for that comes late: fetch
 * `merging` before `integrate` and `replay`.
 */
export class ServerCopy {
  #pages = new Map<Id, KnownPage>();
  #meta = { version: 0, data: { rootPageIds: [], trash: [] } as WorkspaceMeta, sealCount: 0, revision: 0 };
  /** Documents that must be sent although nothing changed, because they are still readable there. */
  readonly mustSeal = new Set<string>();
  /** Versions that a push must reach to replace a document which was ignored. */
  readonly #floors = new Map<string, number>();
  readonly #own = new OwnPushes();
  /** The pushes that the documents of a first load name. */
  readonly #loadedPushes = new Map<string, Doc["pushes"]>();
  /**
   * Pages of the trash that stand in the meta document alone, as all did at first: they must be sent, so that it
   * can go on without them.
   */
  readonly #onlyInMeta = new Set<Id>();
  /** Pages that won against a deletion: their parents may have lost the link to them. */
  #unhealed: Id[] = [];
  /** What goes on between pages that were merged; present since the first of them. */
  #between: { moved: MovedBlocks; paired: PairedRelations } | undefined;
  /** What this device and others did to places and locks of pages since they were in step. */
  readonly #places = { here: new Map() as PlaceChanges, there: new Map() as PlaceChanges };
  /** Pages that others changed since the last pull was complete. */
  readonly #arrived = new Set<Id>();
  /** While everything is fetched anew from a server that was restored: what it has not shown yet. */
  #unconfirmed: Set<string> | null = null;
  /** The workspace in which changes were looked for last, and the pages that may differ in it from the server's. */
  #compared: Workspace | undefined;
  readonly #uncompared = new Set<Id>();
  /** Grows with everything that becomes known. */
  revision = 0;

  /** What tells nothing of its seal leaves the count as it was. */
  #knowPage(id: Id, version: number, page: DocumentPage | null, sealEnd?: string, sealCount?: number): void {
    const count = sealCount ?? this.#pages.get(id)?.sealCount ?? 0;
    this.#pages.set(id, { version, page, sealEnd, sealCount: count, revision: ++this.revision });
    this.#uncompared.add(id);
  }

  #knowMeta(version: number, data: WorkspaceMeta, sealCount = this.#meta.sealCount): void {
    this.#meta = { version, data, sealCount, revision: ++this.revision };
  }

  /** The pages of the trash for which the server has nothing but the meta document. */
  *#pagesInMeta(): Generator<DocumentPage> {
    for (const [id, page] of documentsIn(this.#meta.data.trash)) if (!this.#pages.get(id)?.page) yield page;
  }

  /** Counts them as documents that are known already. */
  #adoptFromMeta(workspace?: Workspace): void {
    for (const page of this.#pagesInMeta()) {
      const { id } = page;
      const open = workspace && stateOf(workspace, id);
      this.#knowPage(id, this.#pages.get(id)?.version ?? 0, open && deepEqual(open, page) ? open : page);
      this.#onlyInMeta.add(id);
    }
  }

  /** The order of the top-level pages, with what cannot leave the meta document yet. */
  #metaOf({ rootPageIds }: Workspace): WorkspaceMeta {
    const { trash } = this.#meta.data;
    const isLeft = (id: Id) => this.#onlyInMeta.has(id);
    const left = trash.filter(({ page, descendants }) => [page, ...descendants].some(({ id }) => isLeft(id)));
    return { rootPageIds, trash: left.length < trash.length ? left : trash };
  }

  /** Takes over what was known at an earlier start; revisions count from the whole of it on. */
  restore({ later, ...whole }: SavedSyncState, workspace: Workspace): void {
    this.#learn(whole, workspace);
    this.revision = 0;
    for (const known of this.#pages.values()) known.revision = 0;
    this.#meta.revision = 0;
    if (later) this.#learn(later, workspace);
    this.#adoptFromMeta(workspace);
    for (const [key, traces] of (later ?? whole).traces ?? []) this.#own.remember(key, traces);
  }

  #learn({ pages, meta }: SavedKnowledge, workspace: Workspace): void {
    for (const [id, version, page, ...seal] of pages) {
      const open = stateOf(workspace, id);
      this.#knowPage(id, version, open && page && deepEqual(open, page) ? open : page, ...seal);
    }
    if (meta) this.#knowMeta(meta.version, normalizeMeta(meta.data), meta.sealCount);
  }

  /** What is known, or became known after a revision, and what only this device knows of its changes. */
  export(workspace: Workspace, after = -1): Omit<SavedKnowledge, "cursor"> {
    const news = [...this.#pages].filter(([, { revision }]) => revision > after);
    const { revision, ...meta } = this.#meta;
    return {
      pages: news.map(([id, { version, page, sealEnd, sealCount }]) => {
        if (sealEnd) return [id, version, page, sealEnd, sealCount];
        return [id, version, this.#onlyInMeta.has(id) ? null : page];
      }),
      ...(revision > after && { meta }),
      traces: this.drafts(workspace).map((draft) => [draftKey(draft), tracesWithContent(draft)]),
    };
  }

  /** Takes documents of a first load as they are, and answers what they hold. */
  fill(documents: readonly ServerDocument[]): { pages: PageMap; deleted: Id[] } & WorkspaceMeta {
    for (const document of documents) {
      this.#loadedPushes.set(documentKey(document), document.pushes);
      const { version, sealEnd, sealCount } = document;
      if (document.kind === "meta") this.#knowMeta(version, document.meta, sealCount);
      else this.#knowPage(document.id, version, document.page, sealEnd, sealCount);
    }
    this.#adoptFromMeta();
    const known = new ChangingPages({}, noTrash);
    for (const [id, { page }] of this.#pages) known.put(id, page);
    const { pages } = known;
    const deleted = [...this.#pages.keys()].filter((id) => !pages[id]);
    known.rejoinFamilies();
    const rootPageIds = withUnplacedPages(this.#meta.data.rootPageIds, pages);
    return { pages, deleted, trash: known.trash, rootPageIds };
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

  /** Although it did not change. Thousands of pages are asked about after a letter, and hardly one must. */
  #mustSend(id: Id): boolean {
    const isReadable = this.mustSeal.size > 0 && this.mustSeal.has(`page/${id}`);
    return isReadable || this.#onlyInMeta.has(id);
  }

  #isSent(page: DocumentPage): boolean {
    return this.#pages.get(page.id)?.page === page && !this.#mustSend(page.id);
  }

  #isMetaSent(workspace: Workspace): boolean {
    const { rootPageIds, trash } = this.#meta.data;
    const current = this.#metaOf(workspace);
    return (
      !this.mustSeal.has("meta") &&
      trash === current.trash &&
      (rootPageIds === current.rootPageIds || deepEqual(rootPageIds, current.rootPageIds))
    );
  }

  /** Notes which pages may differ from the server's now: after a letter nobody compares thousands of others. */
  #noteChanges(workspace: Workspace): void {
    const last = this.#compared;
    const ids = last
      ? [...changedPages(last, workspace), ...changedInTrash(last, workspace)]
      : [...Object.keys(workspace.pages), ...documentsIn(workspace.trash ?? noTrash).keys()];
    for (const id of ids) this.#uncompared.add(id);
    for (const key of this.mustSeal) if (key !== "meta") this.#uncompared.add(pageIdOf(key));
    this.#compared = workspace;
  }

  /** What differs from the server: changed pages, live and in the trash, then their order, then what is gone. */
  *changes(workspace: Workspace): Generator<PendingChange> {
    this.#noteChanges(workspace);
    const [live, trashed, gone]: [PendingChange[], PendingChange[], PendingChange[]] = [[], [], []];
    for (const id of this.#uncompared) {
      const page = stateOf(workspace, id);
      const known = this.#pages.get(id);
      if (page ? this.#isSent(page) : !known?.page && !this.#mustSend(id)) {
        this.#uncompared.delete(id);
        continue;
      }
      const { version, sealCount = 0 } = known ?? {};
      const baseVersion = this.#baseVersion(`page/${id}`, version);
      const state = !page ? gone : page.trashed ? trashed : live;
      state.push({ kind: "page", id, baseVersion, sealCount: sealCount + 1, page });
    }
    yield* live;
    yield* trashed;
    if (!this.#isMetaSent(workspace)) {
      const { version, sealCount } = this.#meta;
      const baseVersion = this.#baseVersion("meta", version);
      yield {
        kind: "meta",
        id: "meta",
        baseVersion,
        sealCount: sealCount + 1,
        meta: this.#metaOf(workspace),
      };
    }
    yield* gone;
  }

  /** Leaves out pages that only look changed, such as one that was edited and turned back. */
  withoutEqual(changes: PendingChange[]): PendingChange[] {
    return changes.filter((change) => {
      if (change.kind === "meta" || !change.page) return true;
      if (this.#mustSend(change.id)) return true;
      const known = this.#pages.get(change.id);
      if (!known?.page || !deepEqual(known.page, change.page)) return true;
      known.page = change.page;
      return false;
    });
  }

  /** Whether the meta document has a page in its trash, as all pages there were at first. */
  isTrashedInMeta(id: Id): boolean {
    return documentsIn(this.#meta.data.trash).has(id);
  }

  /** A page as the server holds it. */
  known(id: Id): Readonly<KnownPage> | undefined {
    return this.#pages.get(id);
  }

  /** What an open workspace holds that the server may not have, or may have without anybody knowing. */
  drafts(workspace: Workspace): SyncDraft[] {
    const keys = new Set<string>();
    for (const change of this.changes(workspace)) {
      // What only has to be sent in another form is safe where it is.
      const isKnown = change.kind === "page" && change.page === this.#pages.get(change.id)?.page;
      if (!isKnown) keys.add(documentKey(change));
    }
    for (const key of this.#own.unanswered()) keys.add(key);
    return Array.from(keys, (key): SyncDraft => {
      const traces = this.#own.tracesOf(key, this.#versionOf(key));
      if (key === "meta") return { meta: this.#metaOf(workspace), base: this.#meta.data, traces };
      const id = pageIdOf(key);
      const [page, base] = [stateOf(workspace, id), this.#pages.get(id)?.page ?? null];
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
    this.#unconfirmed?.delete(key);
    this.#own.forget(key);
    if (change.kind === "meta") {
      if (version > this.#meta.version) this.#knowMeta(version, change.meta, change.sealCount);
      return;
    }
    const known = this.#pages.get(change.id);
    notePlace(this.#places.here, known?.page, change.page);
    this.#onlyInMeta.delete(change.id);
    // For a page that was gone already, the server answers the version it has, or 0.
    if (version === 0 || version >= (known?.version ?? 0)) {
      this.#knowPage(change.id, version, change.page, sealEnd, change.sealCount);
    }
  }

  /** The server was brought back from a backup: what arrives now may be older than what is known, or missing. */
  beginRestore(): void {
    this.#unconfirmed = new Set(Array.from(this.#pages.keys(), (id) => `page/${id}`));
    this.#unconfirmed.add("meta");
  }

  /** What a restored server did not show is unknown to it, and goes out once more. */
  #endRestore(): void {
    for (const key of this.#unconfirmed ?? []) {
      if (key === "meta") this.#knowMeta(0, { rootPageIds: [], trash: [] });
      else this.#knowPage(pageIdOf(key), 0, null);
    }
    this.#unconfirmed = null;
  }

  isNews(document: ServerDocument): boolean {
    if (this.#unconfirmed?.has(documentKey(document))) return true;
    return document.version > (this.#knownOf(document)?.version ?? 0);
  }

  #knownOf = (document: ServerDocument) =>
    document.kind === "meta" ? this.#meta : this.#pages.get(document.id);

  /** Whether the server passes a seal off as new that was replaced long ago, without naming a backup. */
  isReplayed(document: ServerDocument): boolean {
    const known = this.#knownOf(document);
    if (!known?.sealCount || (document.sealCount ?? 0) > known.sealCount) return false;
    return document.version > known.version && !this.#unconfirmed?.has(documentKey(document));
  }

  /** Merges what the server holds into a workspace; the same workspace when it changes nothing. */
  integrate(workspace: Workspace, documents: readonly ServerDocument[]): Workspace {
    const { pages, trash = noTrash } = workspace;
    const changing = new ChangingPages(pages, trash);
    let { rootPageIds } = workspace;
    const take = (document: Extract<ServerDocument, { kind: "page" }>) => {
      this.#arrived.add(document.id);
      changing.put(document.id, this.#mergePage(changing.get(document.id), document));
    };
    for (const document of documents) {
      if (!this.isNews(document)) continue;
      if (document.kind === "page") {
        take(document);
        continue;
      }
      const stoodThere = [...this.#onlyInMeta];
      rootPageIds = this.#mergeOrder(rootPageIds, document);
      const standThere = Array.from(this.#pagesInMeta(), ({ id }) => id);
      for (const id of new Set([...stoodThere, ...standThere])) {
        take({ kind: "page", id, version: this.#pages.get(id)?.version ?? 0, page: null });
      }
    }
    return withContent(workspace, changing, rootPageIds);
  }

  /** What a document of the server and the open workspace both came from. */
  #takeBase<Content>({ pushes, ...document }: ServerDocument, known: Content): Content {
    const key = documentKey(document);
    const shared = this.#own.shared(key, pushes);
    this.#own.forget(key);
    return shared ? (shared.content as Content) : known;
  }

  #mergeOrder(current: Id[], document: Extract<ServerDocument, { kind: "meta" }>): Id[] {
    const { version, sealCount, meta: arrived } = document;
    const base = this.#takeBase(document, this.#meta.data).rootPageIds;
    // An equal list keeps its identity, so that nothing is drawn or sent anew.
    const remote = keepEqualParts(current, arrived.rootPageIds);
    this.#knowMeta(version, { ...arrived, rootPageIds: remote }, sealCount);
    if (this.#unconfirmed?.delete("meta")) {
      // The order of a backup tells only of pages that this device does not know.
      const news = remote.filter((id) => !this.#pages.has(id) && !current.includes(id));
      return news.length > 0 ? [...current, ...news] : current;
    }
    if (remote === current) return current;
    if (deepEqual(current, base)) return remote;
    return fetchedMerging().mergeIdList(base, current, remote);
  }

  #mergePage(
    local: DocumentPage | null,
    document: Extract<ServerDocument, { kind: "page" }>,
  ): DocumentPage | null {
    const { id, version, sealCount, isPatched } = document;
    // The seal of a page that is gone says nothing of the one in the meta document: no patch can build on it.
    const sealEnd = document.page ? document.sealEnd : undefined;
    // Before it was a document of its own, a page in the trash stood in the meta document.
    const inMeta = document.page ? undefined : documentsIn(this.#meta.data.trash).get(id);
    if (inMeta) this.#onlyInMeta.add(id);
    else this.#onlyInMeta.delete(id);
    const arrived = document.page ?? inMeta ?? null;
    const known = this.#pages.get(id)?.page ?? null;
    const base = this.#takeBase(document, known);
    // A patched page consists of known parts already.
    const remote = arrived && !isPatched ? keepEqualParts(local ?? base, arrived) : arrived;
    const { MovedBlocks, PairedRelations, mergeDocument, joinRestored } = fetchedMerging();
    if (this.#unconfirmed?.delete(documentKey(document))) {
      const joined = joinRestored(known, local, remote);
      const there = joined && remote && deepEqual(joined, remote) ? joined : remote;
      this.#knowPage(id, version, there, sealEnd, sealCount);
      return joined;
    }
    notePlace(this.#places.there, base, remote);
    const merged = remote === local ? local : mergeDocument(base, local, remote);
    this.#between ??= { moved: new MovedBlocks(), paired: new PairedRelations() };
    const [before, here, there, now] = livePages(base, local, remote, merged);
    this.#between.moved.note(before, here, there, now);
    this.#between.paired.note(before, here, there, now);
    // An edit won against a deletion.
    if (before && now && !(here && there)) this.#unhealed.push(id);
    // What equals the server's page counts as sent, although it may be an object of this device.
    const isSent = merged === remote || (merged && remote && deepEqual(merged, remote));
    this.#knowPage(id, version, isSent ? merged : remote, sealEnd, sealCount);
    return merged;
  }

  /**
   * Once everything was pulled: sub-pages follow a page that lives although somebody threw it away, pages get a place,
   * edits follow blocks that moved to other pages, and both sides of relations come in step. Before that, the rest of
   * a deletion or of a move may still be on its way.
   */
  settle(workspace: Workspace): Workspace {
    this.#endRestore();
    const { moved, paired } = this.#between ?? {};
    const followed =
      moved && paired ? paired.follow(moved.follow(workspace.pages, this.#arrived)) : workspace.pages;
    this.#arrived.clear();
    const changing = new ChangingPages(followed, workspace.trash ?? noTrash);
    changing.rejoinFamilies();
    const back = new Set(this.#unhealed.filter((id) => changing.pages[id]));
    this.#unhealed = [];
    if (back.size > 0) changing.pages = healPageLinks(changing.pages, back);
    this.#keepLocks(workspace, changing);
    return withContent(workspace, changing, withUnplacedPages(workspace.rootPageIds, changing.pages));
  }

  /** No page gets out from behind the notes password because somebody moved it while another locked its parent. */
  #keepLocks(workspace: Workspace, changing: ChangingPages): void {
    const { here, there } = this.#places;
    if (there.size === 0) return;
    this.#noteChanges(workspace);
    for (const id of this.#uncompared) notePlace(here, this.#pages.get(id)?.page, changing.get(id));
    for (const page of [...escapedPages(changing.pages, (id) => changing.get(id), here, there)])
      changing.put(page.id, { ...page, passwordLocked: true });
  }

  /** All that others did before the last push from here is known. */
  beInStep(): void {
    this.#places.here.clear();
    this.#places.there.clear();
  }
}

const noTrash: TrashEntry[] = [];
type Documents = ReturnType<typeof documentsIn>;

/** A page as it is here: live, in the trash, or gone. */
const stateOf = (workspace: Workspace, id: Id): DocumentPage | null =>
  pageIn(workspace, id) ?? documentsIn(workspace.trash ?? noTrash).get(id) ?? null;

function changedInTrash(before: Workspace, after: Workspace): Id[] {
  const [was, is] = [before, after].map(({ trash }) => documentsIn(trash ?? noTrash)) as [
    Documents,
    Documents,
  ];
  if (was === is) return [];
  return [...was.keys(), ...is.keys()].filter((id) => was.get(id) !== is.get(id));
}

/** The order with every top-level page that stands nowhere at its end, the oldest first. */
function withUnplacedPages(rootPageIds: string[], pages: PageMap): string[] {
  const placed = new Set(rootPageIds);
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

function withContent(workspace: Workspace, { pages, trash }: ChangingPages, rootPageIds: Id[]): Workspace {
  const isSame =
    pages === workspace.pages &&
    rootPageIds === workspace.rootPageIds &&
    trash === (workspace.trash ?? noTrash);
  return isSame ? workspace : { ...workspace, pages, rootPageIds, trash };
}
