import { localize } from "../../../i18n/localize.ts";
import { linePoints } from "../../engine/charts/chartShapes.ts";
import { type ChartProps, GroupName } from "./chartParts.tsx";

/** How many letters fit below a chart as wide as the text of a page, with room between the names. */
const lettersBelow = 80;

/** The groups as points on one line, in their order. */
export function LineChart({ groups, label, format }: ChartProps) {
  const { points, zero } = linePoints(groups);
  const line = points.map(({ x, y }) => `${x},${y}`).join(" ");
  const summary = groups.map((group) => `${group.label} ${format(group.value)}`).join(", ");
  // Of many groups every second one is named, or every third, so that each name can be read.
  const longest = Math.max(...groups.map((group) => Math.min(group.label.length, 20)));
  const step = Math.ceil((longest * groups.length) / lettersBelow);
  return (
    <div
      className="line-chart"
      role="img"
      aria-label={`${localize(label)}: ${summary}`}
      translate="no"
      data-color="blue"
    >
      <div className="line-plot">
        <svg viewBox="0 0 100 100" preserveAspectRatio="none" aria-hidden="true">
          <polygon points={`0,${zero} ${line} 100,${zero}`} />
          <polyline points={line} vectorEffect="non-scaling-stroke" />
        </svg>
        {groups.map((group, index) => (
          <span
            key={group.key}
            className="line-dot"
            data-tip={`${group.label}: ${format(group.value)}`}
            style={{ insetInlineStart: `${points[index]?.x}%`, insetBlockStart: `${points[index]?.y}%` }}
          />
        ))}
      </div>
      <div className="line-labels">
        {groups.map((group, index) => {
          if (index % step !== 0) return null;
          const x = points[index]?.x;
          // The names at both ends stay inside.
          const justifyContent = x === 0 ? "start" : x === 100 ? "end" : "center";
          return (
            <span key={group.key} style={{ insetInlineStart: `${x}%`, justifyContent }}>
              <GroupName group={group} />
            </span>
          );
        })}
      </div>
    </div>
  );
}
