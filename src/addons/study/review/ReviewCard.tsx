/*
 * Draws one card in the stage that its review has reached: the question alone, the answer
 * revealed, or a new card being learned with its answer and the hook editor. It keeps no stage of
 * its own: what it shows comes from `review`, and clicks and edits go back through the functions
 * of that object.
 */
import { Plus } from "lucide-react";
import { useLayoutEffect, useRef } from "react";
import type { AddonContext } from "../../api/addonApi.ts";
import type { ReviewItem } from "../schedule/reviewQueue.ts";
import { CardImages } from "./CardImages.tsx";
import { CardText } from "./CardText.tsx";
import { HookEditor } from "./HookEditor.tsx";
import { HookView } from "./HookView.tsx";
import { isNewCard } from "./reviewSteps.ts";
import type { RunningReview } from "./useReview.ts";

interface ReviewCardProps {
  context: AddonContext;
  review: RunningReview & { item: ReviewItem };
}

/** The question, its answer once that is shown, and the hook. */
export function ReviewCard({ context, review }: ReviewCardProps) {
  const { item, hook, isLearning, isRevealed, isHookOpen } = review;
  const { card, space } = item;
  const { palaces } = space.data;
  // A card being learned shows its answer without being revealed. What belongs to a revealed card,
  // such as editing its hook, asks for `isRevealed` alone.
  const isShown = isRevealed || isLearning;
  // Only a `qa` card gets a block for its answer. A `cloze` card changes its front for its back in
  // the same paragraph, with the gaps marked.
  const isAnswered = isShown && card.kind === "qa";
  const asHint = !isShown && (item.hint || review.isHintShown);
  // What had the focus before must not take the keys; and where the card has it, arrow keys move a long answer.
  const frame = useRef<HTMLDivElement>(null);
  // Runs after every render, as there is no dependency list: a render can take away the element
  // that had the focus, such as the hook's text field. A focus anywhere inside the review is left
  // alone, so that typing goes on undisturbed.
  useLayoutEffect(() => {
    const isInReview = frame.current?.closest(".study-review")?.contains(document.activeElement);
    if (!isInReview) frame.current?.focus({ preventScroll: true });
  });
  // The click reveals only while the answer is hidden. Afterwards, clicks on the buttons and the
  // editor inside would bubble up to it.
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the keys of the review do the same
    <div ref={frame} className="study-card" tabIndex={-1} onClick={isShown ? undefined : review.reveal}>
      {isNewCard(item) && <p className="study-new">{isLearning ? "New · learn it first" : "New"}</p>}
      <p className="study-front" dir="auto">
        <CardText segments={isShown && card.kind === "cloze" ? card.back : card.front} revealed={isShown} />
      </p>
      {isAnswered && (
        <div className="study-back">
          {card.back.length > 0 && (
            <p dir="auto">
              <CardText segments={card.back} revealed />
            </p>
          )}
          {card.images && <CardImages context={context} sources={card.images} />}
        </div>
      )}
      {hook && asHint && <HookView hook={hook} palaces={palaces} hint />}
      {isRevealed && !isHookOpen && hook && (
        <HookView hook={hook} palaces={palaces} onEdit={() => review.openHook(true)} />
      )}
      {isRevealed && !isHookOpen && !hook && (
        <button type="button" className="study-add-hook" onClick={() => review.openHook(true)}>
          <Plus size={14} aria-hidden="true" />
          Add a hook <kbd className="study-key">H</kbd>
        </button>
      )}
      {isLearning && (
        <HookEditor
          palaces={palaces}
          encoding
          onDone={(next, isTestedLater) => review.learn(next, !isTestedLater)}
        />
      )}
      {isRevealed && isHookOpen && (
        <HookEditor
          initial={hook}
          palaces={palaces}
          onDone={review.saveHook}
          onCancel={() => review.openHook(false)}
        />
      )}
    </div>
  );
}
