import { pushBudget } from "../../api/contract/limits.ts";
import type { Change } from "../../api/contract/records.ts";
import { batchChanges } from "./batchChanges.ts";
import type { PendingChange } from "./serverCopy.ts";

export interface SealedChange {
  change: PendingChange;
  sealed: Change;
}

export interface PushBatch {
  send: SealedChange[];
  tooLarge: PendingChange[];
}

const isDeletion = (change: PendingChange) => change.kind === "page" && !change.page;

/**
 * Seals changes and chooses those that go into the next request. Whatever is cut off between two
 * requests, each page must be found on the server, live or in the trash: so the order of pages and the
 * trash wait until every page is there, and deletions go only together with the trash that keeps them.
 */
export async function choosePushBatch(
  changes: readonly PendingChange[],
  seal: (change: PendingChange) => Promise<Change>,
  { budget = pushBudget, othersWait = false } = {},
): Promise<PushBatch> {
  const sized: SealedChange[] = [];
  const sizes: number[] = [];
  const deletions = changes.filter(isDeletion);
  const rest = changes.filter((change) => !isDeletion(change));
  // Sealing far more than fits would be work for nothing.
  for (let sum = 0; sized.length < rest.length && sum < 2 * budget; ) {
    const change = rest[sized.length] as PendingChange;
    const sealed = await seal(change);
    const size = JSON.stringify(sealed).length;
    sized.push({ change, sealed });
    sizes.push(size);
    sum += size;
  }

  const { send, tooLarge } = batchChanges(sizes, undefined, budget);
  const chosen = send.map((index) => sized[index] as SealedChange);
  const refused = tooLarge.map((index) => (sized[index] as SealedChange).change);
  const isPage = ({ change }: SealedChange) => change.kind === "page";
  const pagesWait =
    othersWait ||
    sized.length < rest.length ||
    sized.some((one, index) => isPage(one) && !send.includes(index) && !tooLarge.includes(index));
  if (pagesWait) return { send: chosen.filter(isPage), tooLarge: refused };

  const metaWaits = rest.some((change) => change.kind === "meta") && chosen.every(isPage);
  if (metaWaits) return { send: chosen, tooLarge: refused };
  const sealedDeletions = await Promise.all(
    deletions.map(async (change) => ({ change, sealed: await seal(change) })),
  );
  return { send: [...chosen, ...sealedDeletions], tooLarge: refused };
}
