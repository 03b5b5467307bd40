import type { CardHook, CardState } from "../cards/spaceData.ts";
import type { ReviewItem } from "../schedule/reviewQueue.ts";

/** A review as far as it has come. Only its grades and hooks are kept. */
export interface Review {
  /** As they were when it began; what returns in this review stands behind them. */
  items: readonly ReviewItem[];
  /** The place of the present one. */
  at: number;
  hooks: ReadonlyMap<string, CardHook>;
  /** How many grades were given. */
  grades: number;
  isRevealed: boolean;
  /** The person asked for the hook before the answer. */
  isHintShown: boolean;
  isHookOpen: boolean;
  startedAt: number;
}

const newCard = { isRevealed: false, isHintShown: false, isHookOpen: false };

export function beginReview(items: readonly ReviewItem[], now: number): Review {
  const spaces = new Set(items.map(({ space }) => space));
  const hooks = new Map([...spaces].flatMap(({ data }) => Object.entries(data.hooks ?? {})));
  return { items, at: 0, hooks, grades: 0, ...newCard, startedAt: now };
}

/** Goes on to the next card. The present one may come back at the end. */
const goOn = (review: Review, returning?: ReviewItem): Review => ({
  ...review,
  ...newCard,
  at: review.at + 1,
  items: returning ? [...review.items, returning] : review.items,
});

/** Without the present card and those to come that may no longer be shown. */
export const withoutCards = (review: Review, isGone: (item: ReviewItem) => boolean): Review => ({
  ...review,
  ...newCard,
  items: review.items.filter((item, place) => place < review.at || !isGone(item)),
});

/** After a grade. A card that was forgotten comes back with its hook. */
export const graded = (review: Review, item: ReviewItem, state: CardState, isForgotten: boolean): Review => ({
  ...goOn(review, isForgotten ? { ...item, state, encoded: true, hint: true } : undefined),
  grades: review.grades + 1,
});

/** The person has learned a new card: it is tested later in this review, or at once. */
export function learned(review: Review, item: ReviewItem, isTestedNow: boolean): Review {
  const next = { ...item, encoded: true };
  if (!isTestedNow) return goOn(review, next);
  return { ...review, items: review.items.with(review.at, next) };
}

export function withReviewHook(review: Review, cardId: string, hook: CardHook | undefined): Review {
  const hooks = new Map(review.hooks);
  if (hook) hooks.set(cardId, hook);
  else hooks.delete(cardId);
  return { ...review, hooks };
}

export const isNewCard = ({ state }: ReviewItem): boolean => !state || state.reps === 0;

/** Whether the present card is shown with its answer, for the person to find a hook for it. */
export const isToLearn = (item: ReviewItem, hook: CardHook | undefined): boolean =>
  isNewCard(item) && !hook && !item.encoded && item.space.data.encode !== false;
