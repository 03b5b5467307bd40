/*
 * Turns the end of a focus session into stored minutes and, if it was completed, a quick recall.
 * The pages of the session are walked first, to gather their spaces and the cards in the blocks
 * worked on. Pages outside a space are skipped, and if none is left, nothing is stored or opened.
 */
import type { FocusSessionSummary } from "../../../seams/focusSession.ts";
import type { AddonContext } from "../../api/addonApi.ts";
import { spaceCards } from "../cards/spaceCards.ts";
import { changeSpace, withDay } from "../cards/spaceChanges.ts";
import { statesById } from "../cards/spaceData.ts";
import { type StudySpaceRef, spaceOfPage, studySpaces } from "../cards/studySpaces.ts";
import type { ReviewItem } from "../schedule/reviewQueue.ts";
import { dayKey } from "../schedule/studyDays.ts";
import { openRecallLayer } from "./recallLayer.tsx";

export { closeRecallLayer } from "./recallLayer.tsx";

const recallCardLimit = 3;

/** In any order, each as likely as the others. */
function shuffled<Item>(items: readonly Item[]): Item[] {
  // A copy, so the caller's list keeps its order. `other` may equal `at`; without that chance of
  // staying put, the orders would not be equally likely.
  const order = [...items];
  for (let at = order.length - 1; at > 0; at--) {
    const other = Math.floor(Math.random() * (at + 1));
    [order[at], order[other]] = [order[other] as Item, order[at] as Item];
  }
  return order;
}

/** Counts a focus time in each space that it was spent in, then asks for what was worked on there. */
export function handleFocusEnd(context: AddonContext, summary: FocusSessionSummary): void {
  const snapshot = context.workspace.get();
  if (!snapshot) return;
  const { workspace, notesUnlocked } = snapshot;
  const spaces = studySpaces(workspace);
  // Each page is looked up in the one `spaces` list, so two pages of a space meet in one entry and
  // its minutes are added once.
  const met = new Set<StudySpaceRef>();
  const items: ReviewItem[] = [];
  const pageIds: string[] = [];
  for (const [pageId, blockIds] of Object.entries(summary.pages)) {
    const space = spaceOfPage(workspace, pageId, spaces);
    if (!space) continue;
    pageIds.push(pageId);
    met.add(space);
    const states = statesById(space.data.cards);
    for (const card of spaceCards(workspace, space.pageId, notesUnlocked)) {
      if (card.pageId !== pageId || !blockIds.includes(card.blockId)) continue;
      const state = states.get(card.id);
      // A card without a state has not been studied yet and still counts.
      if (!state?.suspended) items.push({ card, space, ...(state && { state }) });
    }
  }
  const today = dayKey(Date.now());
  for (const space of met)
    changeSpace(context, space, (data) => withDay(data, today, { min: summary.minutes }));
  // Minutes count for a session that was broken off too, but only a completed one asks. With no
  // cards, the layer falls back to free recall of the pages.
  if (summary.completed && pageIds.length > 0)
    openRecallLayer(context, shuffled(items).slice(0, recallCardLimit), pageIds);
}
