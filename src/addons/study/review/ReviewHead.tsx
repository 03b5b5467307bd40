import { MapPin } from "lucide-react";
import { findPage } from "../../../model/pageMap.ts";
import type { AddonContext } from "../../api/addonApi.ts";
import { useSnapshot } from "../../api/useSnapshot.ts";
import type { ReviewItem } from "../schedule/reviewQueue.ts";
import { examCap } from "../schedule/scheduleCard.ts";
import { screenPeriod } from "../screenPeriod.ts";

interface ReviewHeadProps {
  context: AddonContext;
  item: ReviewItem;
  /** How many cards are still to come, with the present one. */
  left: number;
  recall: boolean;
}

/** Where the card comes from, and how far the review is. */
export function ReviewHead({ context, item, left, recall }: ReviewHeadProps) {
  const snapshot = useSnapshot(context, screenPeriod);
  const { card, space, spot } = item;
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
