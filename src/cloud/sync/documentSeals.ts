import { documentSealLabel, endOfSeal, patchSealLabel } from "../../api/contract/limits.ts";
import type { Change, Doc, Id, PagePatch } from "../../api/contract/records.ts";
import { decryptJson, encryptJson } from "../../api/sealing.ts";
import { soundPage } from "../../model/blocks/foreignBlocks.ts";
import { applyPatch, type Patch, PatchMisfit } from "../../model/merge/patch.ts";
import type { Page } from "../../model/records.ts";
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
  #hasSeenSealed = false;

  constructor(teamId: Id, key: CryptoKey | null, copy: ServerCopy) {
    this.#teamId = teamId;
    this.#key = key;
    this.#copy = copy;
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
    const isReadable = docs.some((doc) => !doc.deleted && doc.data) && !docs.some(sealedText);
    if (this.#key && isReadable && !this.isFullySealed()) markSealing(this.#teamId);
    return this.open(docs);
  }

  async open(docs: Doc[]): Promise<OpenedDocuments> {
    if (this.#key && docs.some(sealedText)) this.#hasSeenSealed = true;
    const isStrict =
      this.#key !== null && (this.isFullySealed() || (this.#hasSeenSealed && !isSealing(this.#teamId)));
    const damaged: Doc[] = [];
    let lacksWhole = false;
    const opened = await Promise.all(
      docs.map(async (doc): Promise<ServerDocument | null> => {
        if (doc.patches) {
          const patched = await this.#joinPatches(doc, doc.patches);
          lacksWhole ||= patched === null;
          return patched;
        }
        const sealed = sealedText(doc);
        if (sealed === null) return this.#takeReadable(doc, isStrict);
        if (!this.#key) throw new Error("This workspace is encrypted and is not unlocked");
        try {
          return await this.#openSealed(this.#key, doc, sealed);
        } catch (error) {
          console.error("A sealed document could not be opened", doc.kind, doc.id, error);
          damaged.push(doc);
          return null;
        }
      }),
    );
    return { documents: opened.filter((document) => document !== null), damaged, lacksWhole };
  }

  async #openSealed(key: CryptoKey, doc: Doc, sealed: string): Promise<ServerDocument> {
    const [whole, ...patches] = sealed.split(".") as [string, ...string[]];
    let data = await decryptJson(key, whole, documentSealLabel(this.#teamId, doc.kind, doc.id));
    let before = whole;
    for (const patch of patches) {
      data = patchPage(doc.id, soundPage(doc.id, data), await this.#openPatch(patch, doc.id, before));
      before = patch;
    }
    return { ...asDocument(doc, data), sealEnd: endOfSeal(before) };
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
      return { kind: "page", id, version, page, pushes, sealEnd, isPatched: true };
    } catch (error) {
      console.warn("Changes of a page do not fit; it is fetched whole", doc.id, error);
      return null;
    }
  }

  #takeReadable(doc: Doc, isStrict: boolean): ServerDocument | null {
    if (!doc.deleted && doc.data && this.#key) {
      const key = documentKey(doc);
      if (isStrict) {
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
    if (change.kind === "page" && !change.page) return change;
    const { kind, id, baseVersion } = change;
    if (!this.#key) return patch ? { kind: "page", id, baseVersion, patch } : change;
    const before = this.#copy.known(id)?.sealEnd;
    if (patch && before) {
      const sealed = await encryptJson(this.#key, patch, patchSealLabel(this.#teamId, id, before));
      return { kind: "page", id, baseVersion, patch: sealed };
    }
    const content = change.kind === "meta" ? change.meta : change.page;
    const enc = await encryptJson(this.#key, content, documentSealLabel(this.#teamId, kind, id));
    return kind === "meta"
      ? { kind, id, baseVersion, meta: { rootPageIds: [], trash: [], enc } }
      : { kind, id, baseVersion, page: { id, parentId: null, title: "", blocks: [], enc } };
  }
}

/** Whoever made a patch knew the page in its sound form. */
const patchPage = (id: Id, page: Page, patch: Patch) => soundPage(id, applyPatch(page, patch));

function asDocument({ kind, id, version, deleted, pushes }: Doc, data: unknown): ServerDocument {
  if (kind === "meta") return { kind, id: "meta", version, meta: normalizeMeta(data), pushes };
  return { kind, id, version, page: deleted || !data ? null : soundPage(id, data), pushes };
}
