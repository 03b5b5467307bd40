import { linePoints } from "../../engine/charts/chartShapes.ts";
import { type ChartProps, GroupName } from "./chartParts.tsx";

/** The groups as points on one line, in their order. */
export function LineChart({ groups, label, format }: ChartProps) {
  const { points, zero } = linePoints(groups);
  const line = points.map(({ x, y }) => `${x},${y}`).join(" ");
  const summary = groups.map((group) => `${group.label} ${format(group.value)}`).join(", ");
  return (
    <div className="line-chart" role="img" aria-label={`${label}: ${summary}`} data-color="blue">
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
        {groups.map((group) => (
          <GroupName key={group.key} group={group} />
        ))}
      </div>
    </div>
  );
}
