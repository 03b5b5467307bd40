/*
 * Draws groups as a ring with their total in the middle and a list of the same slices beside it.
 * Ring, list and total all come from one call of donutSlices, so what has no share is missing from
 * each of them alike. A slice is a full circle of which only a dash is painted, and its offset
 * moves that dash along the ring.
 */
import type { CSSProperties } from "react";
import { type DonutSlice, donutSlices } from "../../engine/charts/chartShapes.ts";
import { ChartNumber, type ChartProps, GroupName } from "./chartParts.tsx";

/** A circumference of 100, so that a dash is as long as its percentage. */
const ring = { cx: 21, cy: 21, r: 15.915 };

/** The groups as shares of a whole; nothing and less than nothing have none. */
export function DonutChart({ groups, label, format }: ChartProps) {
  // A slice of 25 percent gets a dash of 25 and a gap of 75, which together go round the ring
  // once.
  const { slices, total } = donutSlices(groups);
  // Its length is also handed to the styles, as --letters.
  const totalText = format(total);
  // Each share is rounded by itself: three equal slices read 33% each, which makes 99.
  const tipOf = (slice: DonutSlice) =>
    `${slice.label}: ${format(slice.value)} (${Math.round(slice.percent)}%)`;
  return (
    <div className="donut-chart" role="group" aria-label={label}>
      <div className="donut-ring" translate="no">
        <svg viewBox="0 0 42 42" aria-hidden="true">
          <circle {...ring} className="donut-track" />
          {slices.map((slice) => (
            <circle
              key={slice.key}
              {...ring}
              data-color={slice.color}
              data-tip={tipOf(slice)}
              strokeDasharray={`${slice.percent} ${100 - slice.percent}`}
              strokeDashoffset={slice.offset}
            />
          ))}
        </svg>
        <strong style={{ "--letters": totalText.length } as CSSProperties}>
          <ChartNumber text={totalText} />
        </strong>
      </div>
      <ul translate="no">
        {slices.map((slice) => (
          <li key={slice.key} data-color={slice.color} data-tip={tipOf(slice)}>
            <span className="color-dot" aria-hidden="true" />
            <GroupName group={slice} />
            <ChartNumber text={format(slice.value)} />
          </li>
        ))}
      </ul>
    </div>
  );
}
