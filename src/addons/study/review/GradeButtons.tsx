/*
 * Offers the grades of `reviewGrades` for the card on show and passes the chosen one to `onGrade`.
 * The times are worked out from the card's state, the retention of its space and its exam cap.
 * They are matched to the grades by index, so both lists must keep the same order.
 */
import { retentionOf } from "../cards/spaceData.ts";
import type { ReviewItem } from "../schedule/reviewQueue.ts";
import {
  examCap,
  type Grade,
  intervalLabel,
  intervalPreviews,
  reviewGrades,
} from "../schedule/scheduleCard.ts";

interface GradeButtonsProps {
  item: ReviewItem;
  onGrade(grade: Grade): void;
}

/** The four grades, each with the time after which the card would come back. */
export function GradeButtons({ item, onGrade }: GradeButtonsProps) {
  // One moment serves both the cap and the previews, so that they agree.
  const now = Date.now();
  const { data } = item.space;
  const previews = intervalPreviews(item.state, now, retentionOf(data), examCap(data, now));
  return (
    <div className="study-grades">
      {reviewGrades.map(({ grade, label }, at) => (
        <button
          key={grade}
          type="button"
          aria-keyshortcuts={`${grade}`}
          // The Space key gives it.
          className={grade === 3 ? "study-next" : undefined}
          onClick={() => onGrade(grade)}
        >
          <span>{label}</span>
          <small>{intervalLabel(previews[at] ?? 0)}</small>
          <kbd>{grade}</kbd>
        </button>
      ))}
    </div>
  );
}
