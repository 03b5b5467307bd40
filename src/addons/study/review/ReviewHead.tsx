/*
 * Names the space of a card, and its note where that is another page. Beside them stands one of
 * three things: the words for a recall, the spot of a walk, or the number of cards left, with exam
 * mode named while `examCap` gives a cap. A recall comes before a spot, and a spot before the
 * count.
 */
import { MapPin } from "lucide-react";
import { findPage } from "../../../model/pageMap.ts";
import type { WorkspaceSnapshot } from "../../api/addonApi.ts";
import type { ReviewItem } from "../schedule/reviewQueue.ts";
import { examCap } from "../schedule/scheduleCard.ts";

interface ReviewHeadProps {
  snapshot: WorkspaceSnapshot | null;
  item: ReviewItem;
  /** How many cards are still to come, with the present one. */
  left: number;
  recall: boolean;
}

/** Where the card comes from, and how far the review is. */
export function ReviewHead({ snapshot, item, left, recall }: ReviewHeadProps) {
  const { card, space, spot } = item;
  // A card on the page of the space itself gets no note, or the same page would be named twice.
  // Without a snapshot, or when the page is not found, the space stands alone too.
  const note =
    card.pageId === space.pageId ? undefined : findPage(snapshot?.workspace.pages ?? {}, card.pageId);
  return (
    <header className="study-review-head">
      <span>
        <span dir="auto" data-empty-title="">
          {space.title}
        </span>
        {note && (
          <>
            {" › "}
            <span dir="auto" data-empty-title="">
              {note.title || "Untitled"}
            </span>
          </>
        )}
      </span>
      {recall ? (
        <span>Quick recall before your break</span>
      ) : spot ? (
        <span className="study-spot">
          <MapPin size={14} aria-hidden="true" />
          <span dir="auto">{spot}</span>
        </span>
      ) : (
        <span>{examCap(space.data, Date.now()) ? `Exam mode · ${left} left` : `${left} left`}</span>
      )}
    </header>
  );
}
