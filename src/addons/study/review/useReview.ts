/*
 * Holds a running review in React state and joins the pure steps of reviewSteps to the writes into
 * the space. A render looks up the present card and its hook, and drops cards whose note is no
 * longer open. A grade is written first and moves the review only if that succeeded, while a hook
 * enters the state before its write.
 */
import { useState } from "react";
import type { AddonContext, WorkspaceSnapshot } from "../../api/addonApi.ts";
import { changeSpace, withHook } from "../cards/spaceChanges.ts";
import type { CardHook } from "../cards/spaceData.ts";
import { isOpenNote } from "../cards/studySpaces.ts";
import { gradeCard } from "../schedule/gradeCard.ts";
import type { ReviewItem } from "../schedule/reviewQueue.ts";
import type { Grade } from "../schedule/scheduleCard.ts";
import {
  beginReview,
  graded,
  isToLearn,
  learned,
  type Review,
  withoutCards,
  withReviewHook,
} from "./reviewSteps.ts";

export interface RunningReview extends Review {
  /** The present card; undefined at the end. */
  item: ReviewItem | undefined;
  hook: CardHook | undefined;
  /** The card is shown with its answer and a field for a hook. */
  isLearning: boolean;
  reveal(): void;
  showHint(): void;
  openHook(isOpen: boolean): void;
  grade(grade: Grade): void;
  saveHook(hook: CardHook | undefined): void;
  learn(hook: CardHook | undefined, isTestedNow: boolean): void;
}

/** Runs a review, and writes each grade and hook as it is given. */
export function useReview(
  context: AddonContext,
  snapshot: WorkspaceSnapshot | null,
  begin: () => readonly ReviewItem[],
  isRecall: boolean,
): RunningReview {
  // `begin` serves only the first state, so cards that fall due later do not join.
  const [review, setReview] = useState(() => beginReview(begin(), Date.now()));
  const item = review.items[review.at];
  // Without a snapshot no card counts as gone. Setting state while rendering settles, since the
  // cards left from the present place on are open.
  const isGone = ({ card }: ReviewItem) => snapshot !== null && !isOpenNote(snapshot, card.pageId);
  // Its note was deleted, or locked again.
  if (item && isGone(item)) setReview((now) => withoutCards(now, isGone));
  // Taken from the review's own map, because the item's space data dates from the start.
  const hook = item && review.hooks.get(item.card.id);
  const change = (part: Partial<Review>) => setReview((now) => ({ ...now, ...part }));
  const writeHook = ({ card, space }: ReviewItem, next: CardHook | undefined) => {
    setReview((now) => withReviewHook(now, card.id, next));
    changeSpace(context, space, (data) => withHook(data, card.id, next));
  };
  return {
    ...review,
    item,
    hook,
    isLearning: !isRecall && item !== undefined && isToLearn(item, hook),
    reveal: () => change({ isRevealed: true }),
    showHint: () => change({ isHintShown: true }),
    openHook: (isHookOpen) => change({ isHookOpen }),
    // A grade before the answer is shown does nothing. Grade 1 sends the card to the end, 2 to 4
    // leave it behind.
    grade(grade) {
      if (!item || !review.isRevealed) return;
      // Where it may not be written, the card stays.
      const state = gradeCard(context, item, grade, Date.now());
      if (state) setReview((now) => graded(now, item, state, grade === 1));
    },
    saveHook(next) {
      if (item) writeHook(item, next);
      change({ isHookOpen: false });
    },
    // Without a hook nothing is written, so an existing one stays, whereas saveHook would remove
    // it.
    learn(next, isTestedNow) {
      if (!item) return;
      if (next) writeHook(item, next);
      setReview((now) => learned(now, item, isTestedNow));
    },
  };
}
