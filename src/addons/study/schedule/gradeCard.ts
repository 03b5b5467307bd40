import type { AddonContext } from "../../api/addonApi.ts";
import { changeSpace, withCardState, withDay } from "../cards/spaceChanges.ts";
import { type CardState, retentionOf, type StudySpaceData, stateOf } from "../cards/spaceData.ts";
import type { ReviewItem } from "./reviewQueue.ts";
import { examCap, type Grade, scheduleCard } from "./scheduleCard.ts";
import { dayKey } from "./studyDays.ts";

/** The data of a space with one more grade, and the card's new state. */
export function withGrade(
  data: StudySpaceData,
  cardId: string,
  grade: Grade,
  now: number,
): [StudySpaceData, CardState] {
  const state = stateOf(data.cards, cardId);
  const next = scheduleCard(state, cardId, grade, now, retentionOf(data), examCap(data, now));
  const fresh = state && state.reps > 0 ? 0 : 1;
  return [withDay(withCardState(data, next), dayKey(now), { n: 1, fresh }), next];
}

/**
 * Grades a card and answers its new state; undefined when that may not be written. It builds on the card's newest
 * state, which another device may have brought since the review began.
 */
export function gradeCard(
  context: Pick<AddonContext, "workspace">,
  { card, space }: Pick<ReviewItem, "card" | "space">,
  grade: Grade,
  now: number,
): CardState | undefined {
  let state: CardState | undefined;
  const isWritten = changeSpace(context, space, (data) => {
    const [next, graded] = withGrade(data, card.id, grade, now);
    state = graded;
    return next;
  });
  return isWritten ? state : undefined;
}
