import type { Workspace } from "../../../model/records.ts";
import type { StudyCard } from "../cards/noteCards.ts";
import { spaceCards } from "../cards/spaceCards.ts";
import { type CardState, newPerDayOf, statesById } from "../cards/spaceData.ts";
import type { StudySpaceRef } from "../cards/studySpaces.ts";
import { recallChance } from "./scheduleCard.ts";
import { studyDay } from "./studyDays.ts";

/** A card in a review. */
export interface ReviewItem {
  card: StudyCard;
  /** Missing for a new card. */
  state?: CardState;
  /** With its data as it was when the review began. */
  space: StudySpaceRef;
  /** The person has learned the new card in this review: now it is tested. */
  encoded?: boolean;
  /** It comes back after "Again": its hook shows before the answer. */
  hint?: boolean;
  /** Where a walk through a palace stands, such as "Front door · 1/4". */
  spot?: string;
}

/** What a space has to review now. */
export interface ReviewQueue {
  /** All cards in its notes. */
  total: number;
  /** Learned cards that are due. */
  due: number;
  /** New cards that are offered now. */
  fresh: number;
  learned: number;
  /** The mean chance that a learned card would be remembered now; null without any. */
  recall: number | null;
  /** The due cards, then the new ones. */
  queue: ReviewItem[];
}

/** The cards of a space that are due, and as many new ones as are left for today. */
export function buildReviewQueue(
  workspace: Workspace,
  space: StudySpaceRef,
  now: number,
  unlocked = false,
): ReviewQueue {
  const { data, pageId } = space;
  const states = statesById(data.cards);
  const cards = spaceCards(workspace, pageId, unlocked);
  const due: (ReviewItem & { state: CardState })[] = [];
  const fresh: ReviewItem[] = [];
  let [learned, recall] = [0, 0];
  for (const card of cards) {
    const state = states.get(card.id);
    if (state?.suspended) continue;
    if (!state || state.reps === 0) {
      fresh.push({ card, space });
      continue;
    }
    learned++;
    recall += recallChance(state, now);
    if (state.due <= now) due.push({ card, state, space });
  }
  due.sort((a, b) => a.state.due - b.state.due);
  const leftToday = newPerDayOf(data) - studyDay(data.days, now).fresh;
  const offered = fresh.slice(0, Math.max(0, leftToday));
  return {
    total: cards.length,
    due: due.length,
    fresh: offered.length,
    learned,
    recall: learned > 0 ? recall / learned : null,
    queue: [...due, ...offered],
  };
}

/** Several spaces in one review: a card of each in turn. */
export function interleaveQueues<Item>(queues: readonly (readonly Item[])[]): Item[] {
  const longest = Math.max(0, ...queues.map(({ length }) => length));
  return Array.from({ length: longest }, (_, at) =>
    queues.flatMap((queue) => queue.slice(at, at + 1)),
  ).flat();
}

/** About how many minutes so many cards take. */
export const reviewEstimate = (cards: number): number => Math.max(1, Math.round((cards * 8) / 60));
