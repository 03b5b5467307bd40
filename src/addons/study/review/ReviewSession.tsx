/*
 * Runs a review from its first card to the end screen. `begin` supplies the items, and `useReview`
 * holds the place among them and the stage of the present card. Buttons, keys and the parts drawn
 * here all act through that one object, so a key and its button do the same. Once there is no item
 * at the present place, `ReviewEnd` takes over.
 */
import { type CSSProperties, useRef } from "react";
import { Button } from "../../../ui/Button.tsx";
import { useLayer } from "../../../ui/layers.ts";
import type { AddonContext } from "../../api/addonApi.ts";
import { useSnapshot } from "../../api/useSnapshot.ts";
import type { ReviewItem } from "../schedule/reviewQueue.ts";
import { screenPeriod } from "../screenPeriod.ts";
import { GradeButtons } from "./GradeButtons.tsx";
import { itemsToReview, type SpacePlace } from "./openReview.ts";
import { ReviewCard } from "./ReviewCard.tsx";
import { ReviewEnd } from "./ReviewEnd.tsx";
import { ReviewHead } from "./ReviewHead.tsx";
import type { ReviewKey } from "./reviewKeys.ts";
import { SkipButton } from "./SkipButton.tsx";
import { useReview } from "./useReview.ts";
import { useReviewKeys } from "./useReviewKeys.ts";
import "./review.css";

interface ReviewSessionProps {
  context: AddonContext;
  /** The space to review; all of them when nothing is said. */
  only?: SpacePlace;
  /** The cards, where they are known already. */
  initial?: readonly ReviewItem[] | undefined;
  /** After a focus time: new cards are tested at once, and Escape ends it. */
  recall?: boolean;
  onDone(): void;
}

/** One card after the other, until none is left. It needs no mouse. */
export function ReviewSession({ context, only, initial, recall = false, onDone }: ReviewSessionProps) {
  // Cards that were handed in win over the queue, even when their list is empty. Without a
  // snapshot there is nothing to build a queue from, and the review starts with no cards.
  const begin = () => {
    const snapshot = context.workspace.get();
    return initial ?? (snapshot ? itemsToReview(snapshot, Date.now(), only) : []);
  };
  const snapshot = useSnapshot(context, screenPeriod);
  const review = useReview(context, snapshot, begin, recall);
  const { item, hook, isLearning, isRevealed, items, at } = review;
  const openNote = () => item && context.navigate(item.card.pageId, { blockId: item.card.blockId });
  // A hint needs a hook, and must not be on show already, be it by the item itself or because it
  // was asked for.
  const canHint = hook !== undefined && !item?.hint && !review.isHintShown;

  useLayer(onDone, recall);
  const section = useRef<HTMLElement>(null);
  // The result tells whether the review took the key.
  useReviewKeys(section, (key: ReviewKey) => {
    // While a hook is written, the keys belong to its text. Learning counts too, as its editor is
    // open all the time.
    if (!item || isLearning || review.isHookOpen) return false;
    if (key === "note") {
      // A recall does not lead away to the note, just as it shows Skip in the place of that
      // button.
      if (!recall) openNote();
      return !recall;
    }
    // The same key shows the hint before the answer and opens the hook's editor after it. It
    // counts as taken even where there is no hint to show.
    if (key === "hook") {
      if (isRevealed) review.openHook(true);
      else if (canHint) review.showHint();
      return true;
    }
    // Before the answer, a grade key is left alone, so that no card is graded unseen.
    if (!isRevealed) {
      const isPress = key === "next" || key === "reveal";
      if (isPress) review.reveal();
      return isPress;
    }
    // `next` thus reveals at the first press and gives grade 3 at the second. `reveal` has nothing
    // more to do but is still taken, and any other key that gets here is itself the grade.
    if (key !== "reveal") review.grade(key === "next" ? 3 : key);
    return true;
  });

  // `key={at}` makes a fresh `ReviewCard` for each place, so that a hook half typed for one card
  // does not turn up at the next. With 4 items and `at` at 1, the progress is 0.25 and 3 are left,
  // the present one included.
  return (
    <section ref={section} className="study-review" aria-label="Review">
      {item ? (
        <>
          <div className="study-progress" style={{ "--part": at / items.length } as CSSProperties} />
          <ReviewHead snapshot={snapshot} item={item} left={items.length - at} recall={recall} />
          <div className="study-heard" aria-live="polite">
            <ReviewCard key={at} context={context} review={{ ...review, item }} />
          </div>
          <footer className="study-foot">
            {isRevealed && <GradeButtons item={item} onGrade={review.grade} />}
            {!isRevealed && !isLearning && (
              <>
                {canHint && (
                  <Button variant="quiet" onClick={review.showHint}>
                    Hint <kbd className="study-key">H</kbd>
                  </Button>
                )}
                <Button className="study-next" onClick={review.reveal}>
                  Show answer <kbd className="study-key">Space</kbd>
                </Button>
              </>
            )}
          </footer>
          <div className="study-leave">
            {recall ? (
              <SkipButton onSkip={onDone} />
            ) : (
              <Button variant="quiet" onClick={openNote}>
                Open in note <kbd className="study-key">O</kbd>
              </Button>
            )}
          </div>
        </>
      ) : (
        <ReviewEnd review={review} recall={recall} onDone={onDone} />
      )}
    </section>
  );
}
