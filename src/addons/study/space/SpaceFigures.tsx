/*
 * Shows the figures of a space and then its heatmap. The card counts and the recall come ready
 * from the queue, while the streak, the focus minutes and the heatmap are worked out from the same
 * stored days and the same `now`.
 */
import type { StudySpaceData } from "../cards/spaceData.ts";
import type { ReviewQueue } from "../schedule/reviewQueue.ts";
import { studyStreak, weekFocusMinutes } from "../schedule/studyFigures.ts";
import { StudyHeatmap } from "./StudyHeatmap.tsx";

interface SpaceFiguresProps {
  data: StudySpaceData;
  queue: ReviewQueue;
  now: number;
}

export function SpaceFigures({ data: { days }, queue, now }: SpaceFiguresProps) {
  const { total, fresh, recall } = queue;
  const streak = studyStreak(days, now);
  // `recall` is a share, so 0.876 reads "88%"; null becomes a dash, which keeps it apart from a
  // real 0%.
  const figures: [string, string][] = [
    [`${total}`, total === 1 ? "card" : "cards"],
    [`${fresh}`, "new today"],
    [recall === null ? "–" : `${Math.round(recall * 100)}%`, "you'd recall now"],
    [`${streak}`, streak === 1 ? "day streak" : "days streak"],
    [`${weekFocusMinutes(days, now)}`, "min focus this week"],
  ];
  return (
    <div className="study-figures">
      {figures.map(([figure, caption], at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: they never change places
        <div key={at}>
          <b>{figure}</b>
          <span>{caption}</span>
        </div>
      ))}
      <StudyHeatmap days={days} now={now} />
    </div>
  );
}
