import { documentSealLabel, endOfSeal, patchSealLabel } from "../../api/contract/limits.ts";
import type { Change, Doc, Id, PagePatch } from "../../api/contract/records.ts";
import { encryptLongJson } from "../../api/packing/sealPacked.ts";
import { openSealedDocument, patchPage } from "../../api/sealedDocuments.ts";
import { decryptJson, encryptJson } from "../../api/sealing.ts";
import { soundPage } from "../../model/blocks/foreignBlocks.ts";
import { isPlainObject } from "../../model/merge/deepEqual.ts";
import { type Patch, PatchMisfit } from "../../model/merge/patch.ts";
import { type DocumentPage, type GonePage, isGone, withTrashed } from "../../model/merge/trashedPages.ts";
import type { SyncPerson } from "../../store/syncContract.ts";
import { isKnownSealed, isSealing, markSealed, markSealing } from "./sealMarks.ts";
import {
  documentKey,
  normalizeMeta,
  type PendingChange,
  type ServerCopy,
  type ServerDocument,
} from "./serverCopy.ts";

export interface OpenedDocuments {
  documents: ServerDocument[];
  /** Those whose seal does not open with the notes key. */
  damaged: Doc[];
  /** Some came as patches for what is not known here: they must be fetched whole. */
  lacksWhole: boolean;
  /** Pages of private notes that the server calls deleted without a seal that says so. */
  lost: Id[];
}

const sealedText = ({ data }: Doc): string | null =>
  data && "enc" in data && typeof data.enc === "string" ? data.enc : null;

/**
 * Seals and opens the documents of one workspace. Once a private workspace is sealed, readable documents
 * are not taken any more: only somebody without the key can have put them there.
 */
export class DocumentSeals {
  readonly #teamId: Id;
  readonly #key: CryptoKey | null;
  readonly #copy: ServerCopy;
  readonly #askToTake: SyncPerson["askToTake"];
  readonly #begun = new WeakMap<Doc, Promise<ServerDocument>>();
  #hasSeenSealed = false;

  constructor(teamId: Id, key: CryptoKey | null, copy: ServerCopy, askToTake: SyncPerson["askToTake"]) {
    this.#teamId = teamId;
    this.#key = key;
    this.#copy = copy;
    this.#askToTake = askToTake;
  }

  isFullySealed(): boolean {
    return isKnownSealed(this.#teamId);
  }

  /** To be told when everything was loaded, and after every push. */
  markSealed(): void {
    if (this.#key && this.#copy.mustSeal.size === 0) markSealed(this.#teamId);
  }

  /** Opens everything the server holds. A workspace without any seal is one to be sealed now. */
  openAll(docs: Doc[]): Promise<OpenedDocuments> {
    const isReadable = docs.some((doc) => doc.data) && !docs.some(sealedText);
    if (this.#key && isReadable && !this.isFullySealed()) markSealing(this.#teamId);
    return this.open(docs);
  }

  /** Opens what is sealed while more is on its way. */
  begin(docs: Doc[]): void {
    for (const doc of docs) {
      const sealed = sealedText(doc);
      if (!this.#key || sealed === null) continue;
      const opening = this.#openSealed(this.#key, doc, sealed);
      opening.catch(() => {});
      this.#begun.set(doc, opening);
    }
  }

  async open(docs: Doc[]): Promise<OpenedDocuments> {
    if (this.#key && docs.some(sealedText)) this.#hasSeenSealed = true;
    const isStrict =
      this.#key !== null && (this.isFullySealed() || (this.#hasSeenSealed && !isSealing(this.#teamId)));
    const isReadableTaken = !isStrict && (await this.#mayTakeReadable(docs));
    const damaged: Doc[] = [];
    const lost: Id[] = [];
    let lacksWhole = false;
    const opened = await Promise.all(
      docs.map(async (doc): Promise<ServerDocument | null> => {
        if (doc.patches) {
          const patched = await this.#joinPatches(doc, doc.patches);
          lacksWhole ||= patched === null;
          return patched;
        }
        const sealed = sealedText(doc);
        if (this.#key && !doc.data) return this.#refuseDeletion(doc, lost);
        if (sealed === null) return this.#takeReadable(doc, isReadableTaken);
        if (!this.#key) throw new Error("This workspace is encrypted and is not unlocked");
        try {
          const document = await (this.#begun.get(doc) ?? this.#openSealed(this.#key, doc, sealed));
          return this.#copy.isReplayed(document) ? this.#refuseReplay(document) : document;
        } catch (error) {
          console.error("A sealed document could not be opened", doc.kind, doc.id, error);
          damaged.push(doc);
          return null;
        }
      }),
    );
    return { documents: opened.filter((document) => document !== null), damaged, lacksWhole, lost };
  }

  /** Only copies from before encryption hold readable pages, and only the person knows whether there was one. */
  async #mayTakeReadable(docs: readonly Doc[]): Promise<boolean> {
    if (!this.#key) return true;
    const titles = docs
      .filter((doc) => doc.data && sealedText(doc) === null)
      .flatMap(({ kind, id, data }) =>
        kind === "page" ? soundPage(id, data).title : normalizeMeta(data).trash.map(({ page }) => page.title),
      );
    return titles.length === 0 || this.#askToTake(titles);
  }

  /** Whoever lacks the key can call anything deleted. What this device knows goes to the server once more. */
  #refuseDeletion(doc: Doc, lost: Id[]): ServerDocument | null {
    const key = documentKey(doc);
    // As deletions were told before pages in the trash were documents: the sealed order of the pages names them.
    if (this.#copy.isTrashedInMeta(doc.id)) return asDocument(doc, null);
    this.#copy.raiseFloor(key, doc.version);
    const known = doc.kind === "page" && this.#copy.known(doc.id)?.page;
    if (doc.kind === "meta" || known) this.#copy.mustSeal.add(key);
    if (known && !known.trashed) lost.push(doc.id);
    return null;
  }

  /** What this device knows is newer, whatever the server calls it, and goes there once more. */
  #refuseReplay(document: ServerDocument): null {
    const key = documentKey(document);
    console.warn("Ignored an old seal that the server calls new", key);
    this.#copy.raiseFloor(key, document.version);
    this.#copy.mustSeal.add(key);
    return null;
  }

  async #openSealed(key: CryptoKey, doc: Doc, sealed: string): Promise<ServerDocument> {
    const { data, ...seal } = await openSealedDocument(key, this.#teamId, doc, sealed);
    // Whoever lacks the key can call anything deleted: only the seal itself says that a page is.
    const deleted = isPlainObject(data) && data.trashed !== undefined;
    return { ...asDocument({ ...doc, deleted }, data), ...seal };
  }

  async #openPatch(patch: PagePatch, id: Id, before: string | undefined): Promise<Patch> {
    const isFitting = this.#key ? typeof patch === "string" && before : typeof patch !== "string";
    if (!isFitting) throw new PatchMisfit();
    if (!this.#key || typeof patch !== "string") return patch as Patch;
    return (await decryptJson(this.#key, patch, patchSealLabel(this.#teamId, id, before as string))) as Patch;
  }

  /** The page that patches make of the known one; null when they were made for another. */
  async #joinPatches(doc: Doc, patches: NonNullable<Doc["patches"]>): Promise<ServerDocument | null> {
    const known = this.#copy.known(doc.id);
    const news = patches.filter(([version]) => version > (known?.version ?? 0));
    if (!known?.page || (news[0] && news[0][0] > known.version + 1)) return null;
    let { sealEnd } = known;
    try {
      let { page } = known;
      for (const [, patch] of news) {
        page = patchPage(doc.id, page, await this.#openPatch(patch, doc.id, sealEnd));
        if (typeof patch === "string") sealEnd = endOfSeal(patch);
      }
      const { id, version, pushes } = doc;
      const deleted = this.#key ? page.trashed !== undefined : doc.deleted;
      page = inState(page, deleted);
      const sealCount = known.sealCount && known.sealCount + news.length;
      return { kind: "page", id, version, page, pushes, sealEnd, sealCount, isPatched: true };
    } catch (error) {
      console.warn("Changes of a page do not fit; it is fetched whole", doc.id, error);
      return null;
    }
  }

  #takeReadable(doc: Doc, isTaken: boolean): ServerDocument | null {
    if (this.#key) {
      const key = documentKey(doc);
      if (!isTaken) {
        console.warn("Ignored a readable document in an encrypted workspace", doc.kind, doc.id);
        this.#copy.raiseFloor(key, doc.version);
        this.#copy.mustSeal.delete(key);
        return null;
      }
      this.#copy.mustSeal.add(key);
    }
    return asDocument(doc, doc.data);
  }

  /** The form in which a change travels: whole, or as the patch that makes it. */
  async seal(change: PendingChange, patch: Patch | null = null): Promise<Change> {
    const { id, baseVersion, sealCount } = change;
    if (change.kind === "meta") {
      if (!this.#key) return { kind: "meta", id: "meta", baseVersion, meta: change.meta };
      const enc = await this.#sealDocument(this.#key, change, change.meta);
      return { kind: "meta", id: "meta", baseVersion, meta: { rootPageIds: [], trash: [], enc } };
    }
    const start = { kind: "page", id, baseVersion } as const;
    const { page } = change;
    const end = page && !page.trashed ? {} : ({ deleted: true } as const);
    if (!this.#key) return patch ? { ...start, patch, ...end } : { ...start, page, ...end };
    const before = this.#copy.known(id)?.sealEnd;
    // A seal that does not count yet is replaced by one that does.
    if (patch && before && sealCount > 1) {
      const sealed = await encryptJson(this.#key, patch, patchSealLabel(this.#teamId, id, before));
      return { ...start, patch: sealed, ...end };
    }
    const gone: GonePage = { id, trashed: { gone: true } };
    const enc = await this.#sealDocument(this.#key, change, page ?? gone);
    return { ...start, page: { id, parentId: null, title: "", blocks: [], enc }, ...end };
  }

  #sealDocument(key: CryptoKey, { kind, id, sealCount }: PendingChange, content: object): Promise<string> {
    return encryptLongJson(key, { ...content, sealCount }, documentSealLabel(this.#teamId, kind, id));
  }
}

/** A page in the trash says how it got there; one that does not know it went there alone. */
const inState = (page: DocumentPage, deleted: boolean): DocumentPage =>
  withTrashed(page, deleted ? (page.trashed ?? {}) : undefined);

function asDocument({ kind, id, version, deleted, pushes }: Doc, data: unknown): ServerDocument {
  if (kind === "meta") return { kind, id: "meta", version, meta: normalizeMeta(data), pushes };
  const page = !data || isGone(data) ? null : inState(soundPage(id, data), deleted);
  return { kind, id, version, page, pushes };
}
