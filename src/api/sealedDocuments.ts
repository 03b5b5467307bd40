import { soundPage } from "../model/blocks/foreignBlocks.ts";
import { isPlainObject } from "../model/merge/deepEqual.ts";
import { applyPatch, type Patch } from "../model/merge/patch.ts";
import type { DocumentPage } from "../model/merge/trashedPages.ts";
import { documentSealLabel, endOfSeal, patchSealLabel } from "./contract/limits.ts";
import type { Doc, Id } from "./contract/records.ts";
import { decryptJson } from "./sealing.ts";

/** Whoever made a patch knew the page in its sound form. */
export const patchPage = (id: Id, page: DocumentPage, patch: Patch): DocumentPage =>
  soundPage(id, applyPatch(page, patch));

export interface OpenedDocument {
  data: unknown;
  /** How the seal ends, to which the next patch is bound. */
  sealEnd: string;
  /** Which seal of the document this is: every one counts the one that it replaces. 0 for those of before. */
  sealCount: number;
}

/**
 * Opens a sealed document: the whole, and behind it what changed since. Rejects when the key is not the one. Whoever
 * opens what strangers sealed bounds what `open` unpacks.
 */
export async function openSealedDocument(
  key: CryptoKey,
  teamId: Id,
  { kind, id }: Pick<Doc, "kind" | "id">,
  sealed: string,
  open: typeof decryptJson = decryptJson,
): Promise<OpenedDocument> {
  const [whole, ...patches] = sealed.split(".") as [string, ...string[]];
  let data = await open(key, whole, documentSealLabel(teamId, kind, id));
  let before = whole;
  let sealCount = 0;
  if (isPlainObject(data) && typeof data.sealCount === "number") {
    sealCount = data.sealCount + patches.length;
    delete data.sealCount;
  }
  for (const sealedPatch of patches) {
    const patch = await open(key, sealedPatch, patchSealLabel(teamId, id, before));
    data = patchPage(id, soundPage(id, data), patch as Patch);
    before = sealedPatch;
  }
  return { data, sealEnd: endOfSeal(before), sealCount };
}
