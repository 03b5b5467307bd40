import { endOfSeal, pushBudget, pushChanges } from "../../api/contract/limits.ts";
import type { Change } from "../../api/contract/records.ts";
import { isStorable } from "../../model/storable.ts";
import { batchChanges } from "./batchChanges.ts";
import type { PendingChange } from "./serverCopy.ts";

export interface SealedChange {
  change: PendingChange;
  /** The JSON text of its sealed form: that of a large page takes too long to make it twice. */
  text: string;
  /** How a sealed page ends, for the patch that follows. */
  sealEnd?: string;
}

export interface PushBatch {
  send: SealedChange[];
  /** Too large, or holding something that no text can say. */
  unsendable: PendingChange[];
}

const isDeletion = (change: PendingChange) => change.kind === "page" && !change.page;

function sealEndOf(change: Change): string | undefined {
  if (change.kind === "meta") return undefined;
  const sealed = "patch" in change ? change.patch : change.page && "enc" in change.page && change.page.enc;
  return typeof sealed === "string" ? endOfSeal(sealed) : undefined;
}

/**
 * Seals changes and chooses those that go into the next request. Whatever is cut off between two requests, each word
 * must be found on the server: so the order of pages waits until every page is there, live or in the trash, and what
 * is gone for good goes last, since its words may have moved to another page.
 */
export async function choosePushBatch(
  changes: readonly PendingChange[],
  seal: (change: PendingChange) => Promise<Change>,
  { budget = pushBudget, most = pushChanges, othersWait = false } = {},
): Promise<PushBatch> {
  const sized: SealedChange[] = [];
  const sealOne = async (change: PendingChange): Promise<SealedChange> => {
    try {
      const sealed = await seal(change);
      return { change, text: JSON.stringify(sealed), sealEnd: sealEndOf(sealed) };
    } catch (error) {
      if (isStorable(change)) throw error;
      return { change, text: "" };
    }
  };
  const deletions = changes.filter(isDeletion);
  const rest = changes.filter((change) => !isDeletion(change));
  // Sealing far more than fits would be work for nothing.
  for (let sum = 0; sized.length < Math.min(rest.length, most) && sum < 2 * budget; ) {
    const one = await sealOne(rest[sized.length] as PendingChange);
    sized.push(one);
    sum += one.text.length;
  }

  const sizes = sized.map(({ text }) => text.length || Number.POSITIVE_INFINITY);
  const { send, tooLarge } = batchChanges(sizes, undefined, budget);
  const chosen = send.map((index) => sized[index] as SealedChange);
  const refused = tooLarge.map((index) => (sized[index] as SealedChange).change);
  const isPage = ({ change }: SealedChange) => change.kind === "page";
  const pagesWait =
    othersWait ||
    sized.length < rest.length ||
    sized.some((one, index) => isPage(one) && !send.includes(index) && !tooLarge.includes(index));
  if (pagesWait) return { send: chosen.filter(isPage), unsendable: refused };

  const gone = await Promise.all(deletions.slice(0, most - chosen.length).map(sealOne));
  return { send: [...chosen, ...gone], unsendable: refused };
}
