import { documentSealLabel } from "../../api/contract/limits.ts";
import type { Change, Doc, Id } from "../../api/contract/records.ts";
import { decryptJson, encryptJson } from "../../api/sealing.ts";
import { soundPage } from "../../model/blocks/foreignBlocks.ts";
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
    const opened = await Promise.all(
      docs.map(async (doc): Promise<ServerDocument | null> => {
        const sealed = sealedText(doc);
        if (sealed === null) return this.#takeReadable(doc, isStrict);
        if (!this.#key) throw new Error("This workspace is encrypted and is not unlocked");
        try {
          const label = documentSealLabel(this.#teamId, doc.kind, doc.id);
          return asDocument(doc, await decryptJson(this.#key, sealed, label));
        } catch (error) {
          console.error("A sealed document could not be opened", doc.kind, doc.id, error);
          damaged.push(doc);
          return null;
        }
      }),
    );
    return { documents: opened.filter((document) => document !== null), damaged };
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

  /** The form in which a change travels. */
  async seal(change: PendingChange): Promise<Change> {
    if (!this.#key || (change.kind === "page" && !change.page)) return change;
    const { kind, id, baseVersion } = change;
    const content = change.kind === "meta" ? change.meta : change.page;
    const enc = await encryptJson(this.#key, content, documentSealLabel(this.#teamId, kind, id));
    return kind === "meta"
      ? { kind, id, baseVersion, meta: { rootPageIds: [], trash: [], enc } }
      : { kind, id, baseVersion, page: { id, parentId: null, title: "", blocks: [], enc } };
  }
}

function asDocument({ kind, id, version, deleted, pushes }: Doc, data: unknown): ServerDocument {
  if (kind === "meta") return { kind, id: "meta", version, meta: normalizeMeta(data), pushes };
  return { kind, id, version, page: deleted || !data ? null : soundPage(id, data), pushes };
}
