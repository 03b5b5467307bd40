import type { StudyCard } from "../cards/noteCards.ts";
import type { CardState } from "../cards/spaceData.ts";
import type { StudySpaceRef } from "../cards/studySpaces.ts";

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
