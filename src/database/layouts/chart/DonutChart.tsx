import { donutSlices } from "../../engine/charts/chartShapes.ts";
import { type ChartProps, GroupName } from "./chartParts.tsx";

/** A circumference of 100, so that a dash is as long as its percentage. */
const ring = { cx: 21, cy: 21, r: 15.915 };

/** The groups as shares of a whole; nothing and less than nothing have none. */
export function DonutChart({ groups, label, format }: ChartProps) {
  const { slices, total } = donutSlices(groups);
  return (
    <div className="donut-chart" role="group" aria-label={label}>
      <div className="donut-ring">
        <svg viewBox="0 0 42 42" aria-hidden="true">
          <circle {...ring} className="donut-track" />
          {slices.map(({ key, color, percent, offset }) => (
            <circle
              key={key}
              {...ring}
              data-color={color}
              strokeDasharray={`${percent} ${100 - percent}`}
              strokeDashoffset={offset}
            />
          ))}
        </svg>
        <strong translate="no">{format(total)}</strong>
      </div>
      <ul>
        {slices.map((slice) => (
          <li
            key={slice.key}
            data-color={slice.color}
            data-tip={`${slice.label}: ${format(slice.value)} (${Math.round(slice.percent)}%)`}
          >
            <span className="color-dot" aria-hidden="true" />
            <GroupName group={slice} />
            <span translate="no">{format(slice.value)}</span>
          </li>
        ))}
      </ul>
    </div>
  );
}
