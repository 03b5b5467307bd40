import type { WorkspaceSnapshot } from "../../api/addonApi.ts";
import { studySpaces } from "../cards/studySpaces.ts";
import { palaceWalk } from "../schedule/palaceWalk.ts";
import { buildReviewQueue, interleaveQueues, type ReviewItem } from "../schedule/reviewQueue.ts";

/** Where a study space stands. */
export interface SpacePlace {
  page: string;
  block: string;
}

/** What is to review now, in one space or in all. */
export function itemsToReview(
  { workspace, notesUnlocked }: WorkspaceSnapshot,
  now: number,
  only?: SpacePlace,
): ReviewItem[] {
  const spaces = studySpaces(workspace).filter(({ pageId }) => !only || pageId === only.page);
  return interleaveQueues(
    spaces.map((space) => buildReviewQueue(workspace, space, now, notesUnlocked).queue),
  );
}

/** The cards along a palace; undefined when its space is gone. */
export function itemsOfWalk(
  { workspace, notesUnlocked }: WorkspaceSnapshot,
  block: string,
  palace: string,
): ReviewItem[] | undefined {
  const space = studySpaces(workspace).find(({ blockId }) => blockId === block);
  return space && palaceWalk(workspace, space, palace, notesUnlocked);
}
