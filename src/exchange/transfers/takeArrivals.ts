import type { Workspace } from "../../model/records.ts";
import type { FilePlaces } from "../../store/files/fileAttachments.ts";
import { merging } from "../../store/merging.ts";
import type { WorkspaceStore } from "../../store/workspace/workspaceStore.ts";
import type { ShowToast } from "../../ui/Notice.tsx";
import { addArrivingPages } from "./addArrivingPages.ts";
import {
  type Arrival,
  dropAbandoned,
  findArrival,
  forgetArrival,
  inArrivalTurn,
  listArrivals,
  noteArrival,
} from "./arrivals.ts";
import { type UnpackedPages, unpackArrival } from "./unpackArrival.ts";

/** The open workspace, as far as pages arrive in it. */
export interface ArrivalPlace {
  userId: string | undefined;
  workspaceId: string;
  store: WorkspaceStore;
  places: FilePlaces;
  /** False once the workspace was left. */
  isOpen(): boolean;
  onArrived(pageId: string): void;
  /** Takes a page that never left out of the trash. */
  onRestore(pageId: string): void;
  showToast: ShowToast;
}

/** Pages that could not be taken in yet, with the reason as a sentence for people. */
export interface ArrivalTrouble {
  arrival: Arrival;
  reason: string;
}

export const titleOf = ({ title }: Pick<Arrival, "title">) => title || "Untitled";

const isThere = ({ workspace }: WorkspaceStore, pageId: string | undefined): boolean =>
  pageId !== undefined &&
  (workspace?.pages[pageId] !== undefined ||
    workspace?.trash.some(({ page }) => page.id === pageId) === true);

/**
 * Adds the pages for good: they left their old workspace, so that undo would lose them. False when the workspace
 * was left while their files were on the way.
 */
function add(arrival: Arrival, { pages, missing }: UnpackedPages, place: ArrivalPlace): boolean {
  const { store, onArrived, showToast, isOpen } = place;
  const arrive = (current: Workspace) => addArrivingPages(current, pages);
  const main = isOpen() ? store.update(arrive, { history: "lasting" }) : undefined;
  if (!main) return false;
  // The window may close before they are saved, or right after: then this tells which it was.
  noteArrival(arrival.id, { addedAs: main.id });
  onArrived(main.id);
  const title = titleOf(main);
  if (missing === 1) showToast(`Moved “${title}” here, but 1 attached file could not be stored`, "error");
  else if (missing > 0)
    showToast(`Moved “${title}” here, but ${missing} attached files could not be stored`, "error");
  else if (main.template) showToast(`Added “${title}” to this workspace's templates`);
  else showToast(`Moved “${title}” here`);
  return true;
}

async function take(arrival: Arrival, place: ArrivalPlace): Promise<void> {
  const { store, showToast } = place;
  if (arrival.kind === "return") {
    place.onRestore(arrival.pageId);
    return forgetArrival(arrival);
  }
  if (!isThere(store, arrival.addedAs)) {
    if (store.status.readOnly) throw new Error("This workspace is read-only right now");
    const unpacked = await unpackArrival(arrival, place.places, (count) =>
      showToast(count === 1 ? "Moving 1 attached file…" : `Moving ${count} attached files…`),
    );
    await merging.fetch();
    if (!add(arrival, unpacked, place)) return;
  }
  if ((await store.saveNow()) === "saved") await forgetArrival(arrival);
}

const arrivalsOf = ({ userId }: ArrivalPlace) =>
  listArrivals().filter((arrival) => arrival.isReady && arrival.userId === userId);

/**
 * Takes in everything that waits for the open workspace, in the order in which it was sent. Answers what keeps
 * the next one out; those behind it wait, too.
 */
export async function takeArrivals(place: ArrivalPlace): Promise<ArrivalTrouble | null> {
  await dropAbandoned();
  const waiting = arrivalsOf(place).filter(({ to }) => to === place.workspaceId);
  if (waiting.length === 0) return null;
  return inArrivalTurn(place.workspaceId, async () => {
    for (const { id } of waiting) {
      // Another window may have taken it in meanwhile.
      const arrival = findArrival(id);
      if (!arrival || !place.isOpen()) continue;
      try {
        await take(arrival, place);
      } catch (error) {
        return { arrival, reason: error instanceof Error ? error.message : "" };
      }
    }
    return null;
  });
}

/**
 * Calls back the pages that were moved away from here, did not arrive yet, and live here again: they must not
 * be in two places. Answers how to stop looking out for them.
 */
export function callBackRestored(place: ArrivalPlace): () => void {
  const moved = () =>
    arrivalsOf(place).filter(({ from, kind }) => kind === "move" && from === place.workspaceId);
  if (moved().length === 0) return () => {};
  const look = () => {
    for (const arrival of moved())
      if (place.store.workspace?.pages[arrival.pageId]) void forgetArrival(arrival);
  };
  look();
  return place.store.subscribe(look);
}
