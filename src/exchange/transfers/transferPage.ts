import { cloneBlocks } from "../../model/blocks/cloneBlock.ts";
import { type FileAttachment, listAttachments } from "../../model/fileCells.ts";
import { newId } from "../../model/ids.ts";
import { withoutNamesLeftBehind } from "../../model/lockedNames.ts";
import { isFileRef } from "../../model/media/mediaRefs.ts";
import { collectPageMedia } from "../../model/media/mediaWalk.ts";
import type { PageMap } from "../../model/pageMap.ts";
import { keepPasswordLock, withDescendants } from "../../model/pageTree.ts";
import type { MediaRef, Page, Time } from "../../model/records.ts";
import { personalWorkspaceId } from "../../platform/openedWorkspace.ts";
import { type FilePlaces, readAttachment } from "../../store/files/fileAttachments.ts";
import type { WorkspaceStore } from "../../store/workspace/workspaceStore.ts";
import type { ShowToast } from "../../ui/Notice.tsx";
import { ArrivalPacking } from "./arrivals.ts";

/** The open workspace, as far as a page leaves from it. */
export interface Departure {
  userId: string;
  workspaceId: string;
  store: WorkspaceStore;
  places: FilePlaces;
  showToast: ShowToast;
  trashPage(pageId: string): void;
  switchTo(workspaceId: string): void;
}

/** The pages as they leave, the main one first: with everything below it, or as a copy of it alone. */
function leavingPages(pages: PageMap, pageId: string, isCopy: boolean, now: Time): Page[] {
  const [page, ...below] = withDescendants(pages, pageId);
  if (!page) return [];
  const main = { ...keepPasswordLock(pages, page, {}, page), parentId: null, updatedAt: now };
  if (!isCopy) return [main, ...below];
  const id = newId("page");
  return [{ ...main, id, blocks: cloneBlocks(page.blocks, { from: pageId, to: id }), createdAt: now }];
}

/** Says to the person why a page stays where it is. */
class StaysHere extends Error {}

async function packFiles(
  pages: readonly Page[],
  { places, showToast }: Departure,
  packing: ArrivalPacking,
  result: string,
): Promise<void> {
  const { cloud } = places;
  if (!cloud) return;
  const pack = async (what: string, refs: readonly MediaRef[], read: (ref: MediaRef) => Promise<Blob>) => {
    for (const ref of refs) {
      const blob = await read(ref).catch(() => {
        const why = `Some ${what} could not be fetched, so the page was not ${result}.`;
        throw new StaysHere(`${why} Try again when online.`);
      });
      await packing.addFile(ref, blob);
    }
  };

  const pictures = new Set(pages.flatMap((page) => collectPageMedia(page, isFileRef)));
  if (pictures.size > 0)
    showToast(pictures.size === 1 ? "Preparing 1 picture…" : `Preparing ${pictures.size} pictures…`);
  await pack("pictures", [...pictures], (ref) => cloud.blob(ref));

  const files = new Map<MediaRef, FileAttachment>();
  for (const file of listAttachments(pages))
    if (isFileRef(file.ref) && !pictures.has(file.ref)) files.set(file.ref, file);
  if (files.size > 0) showToast(files.size === 1 ? "Preparing 1 file…" : `Preparing ${files.size} files…`);
  await pack("attached files", [...files.keys()], (ref) =>
    readAttachment(places, files.get(ref) as FileAttachment),
  );
}

/**
 * Moves a page with everything below it into another workspace, or copies the page alone, and opens that
 * workspace. Everything is on this device before the page goes to the trash here: until then nothing has
 * changed, and from then on the other workspace can take it in whenever it opens.
 */
export async function transferPage(
  pageId: string,
  targetId: string,
  isCopy: boolean,
  departure: Departure,
  now = Date.now(),
): Promise<void> {
  const { userId, workspaceId, store, showToast } = departure;
  const livingPage = () => store.workspace?.pages[pageId];
  const { workspace } = store;
  if (!workspace) return;
  const leaving = leavingPages(workspace.pages, pageId, isCopy, now);
  const pages = targetId === personalWorkspaceId ? leaving : withoutNamesLeftBehind(leaving, workspace);
  const [main] = pages;
  if (!main) return;
  const result = isCopy ? "copied" : "moved";
  let packing: ArrivalPacking | undefined;
  try {
    // Nobody could follow the page: workspaces on the server do not open without a connection.
    if (targetId !== personalWorkspaceId && !navigator.onLine)
      throw new StaysHere(`You are offline, so the page was not ${result}. Try again when online.`);
    packing = new ArrivalPacking({
      userId,
      from: workspaceId,
      to: targetId,
      kind: isCopy ? "copy" : "move",
      pageId: main.id,
      title: main.title,
    });
    await packFiles(pages, departure, packing, result);
    await packing.addPages(pages);
    if (!livingPage()) throw new StaysHere(`The page was not ${result}, because it is no longer here.`);
    packing.send();
    if (!isCopy) {
      departure.trashPage(pageId);
      // A workspace that was left meanwhile takes no changes any more.
      if (livingPage()) throw new StaysHere("The page was not moved, because you left its workspace.");
    }
  } catch (error) {
    await packing?.giveUp();
    const otherwise = `This device has no room for the page, so it was not ${result}.`;
    showToast(error instanceof StaysHere ? error.message : otherwise, "error");
    return;
  }
  await store.saveNow();
  // Somebody may have taken it back out of the trash.
  if (!isCopy && livingPage()) await packing.giveUp();
  else departure.switchTo(targetId);
}
