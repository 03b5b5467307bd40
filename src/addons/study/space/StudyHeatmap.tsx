/*
 * Draws one small element for each cell that heatmapCells works out from the stored days, and
 * presents them to screen readers as a single image.
 */
import type { StudySpaceData } from "../cards/spaceData.ts";
import { heatmapCells } from "../schedule/studyFigures.ts";

/** Fifteen weeks of study, a column for each. */
export function StudyHeatmap({ days, now }: { days: StudySpaceData["days"]; now: number }) {
  return (
    <div className="study-days" role="img" aria-label="Study days">
      {heatmapCells(days, now).map(({ date, level, tooltip }) => (
        <i key={date} data-level={level} data-tip={tooltip} />
      ))}
    </div>
  );
}
