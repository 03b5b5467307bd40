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
 * Seals changes and chooses those that go into the next request. Whatever is cut off between two
 * requests, each page must be found on the server, live or in the trash: so the order of pages and the
 * trash wait until every page is there, and deletions never go before the trash that keeps them.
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

  const meta = rest.find((change) => change.kind === "meta");
  if (meta && chosen.every(isPage)) return { send: chosen, unsendable: refused };
  // A page that lives while it stands in the trash is taken out again by whoever sees it: pages go with
  // their entries, however many there are. Their sub-pages may follow.
  const entries = new Set(meta?.meta.trash.map(({ page }) => page.id));
  const [first, later] = [true, false].map((isFirst) =>
    deletions.filter(({ id }) => entries.has(id) === isFirst),
  ) as [PendingChange[], PendingChange[]];
  const room = most - chosen.length - first.length;
  if (room < 0 && chosen.some(isPage)) return { send: chosen.filter(isPage), unsendable: refused };
  const sealedDeletions = await Promise.all([...first, ...later.slice(0, Math.max(0, room))].map(sealOne));
  return { send: [...chosen, ...sealedDeletions], unsendable: refused };
}
