/*
 * Plans a chart from its block and draws the filtered rows by that plan. The same plan goes to the
 * controls and to the drawing, so both speak of the same group and value property. The rows are
 * first gathered into groups, and the chart type then decides which component draws them. Without
 * rows a short text takes the place of the chart, while the controls stay usable.
 */
import { type ChartGroup, chartSeries, isDateLike } from "../../engine/charts/chartSeries.ts";
import { type ChartPlan, planChart } from "../../engine/charts/chartSettings.ts";
import { barShapes } from "../../engine/charts/chartShapes.ts";
import type { LayoutProps } from "../../views/databaseView.ts";
import { ChartControls } from "./ChartControls.tsx";
import { ChartNumber, type ChartProps, GroupName } from "./chartParts.tsx";
import { DonutChart } from "./DonutChart.tsx";
import { LineChart } from "./LineChart.tsx";
import "./chartLayout.css";

/** The rows in numbers: one for each group, as bars, a line, a ring or one total. */
export function ChartLayout({ view }: LayoutProps) {
  const { block, filteredRows } = view;
  const plan = planChart(block);
  const { chart, groupProperty, valueProperty } = plan;
  return (
    <div className="database-chart">
      <ChartControls
        view={view}
        plan={plan}
        isByDate={groupProperty !== undefined && isDateLike(groupProperty)}
      />
      {filteredRows.length === 0 ? (
        <p className="chart-empty">No rows to chart yet.</p>
      ) : (
        <Chart
          plan={plan}
          groups={chartSeries(filteredRows, chart, groupProperty, valueProperty, view.valueOf)}
        />
      )}
    </div>
  );
}

function Chart({ plan, groups }: { plan: ChartPlan; groups: readonly ChartGroup[] }) {
  const { chart, groupProperty, label, format } = plan;
  // Without a property to group by there is nothing to set side by side, so a bar, line or donut
  // chart shows its total as a number too.
  if (chart.type === "number" || !groupProperty) {
    // The sum starts at 0, so an empty list gives 0 and a single group gives its own value.
    const total = groups.reduce((sum, { value }) => sum + value, 0);
    return (
      <p className="number-chart">
        <strong>
          <ChartNumber text={format(total)} />
        </strong>
        <span>{label}</span>
      </p>
    );
  }
  if (chart.type === "donut") return <DonutChart groups={groups} label={label} format={format} />;
  // A line needs two points at least; a single group goes on to the bars below.
  if (chart.type === "line" && groups.length > 1) {
    return <LineChart groups={groups} label={label} format={format} />;
  }
  // Also reached when the block names no chart type, which matches the "bar" that the controls
  // show then.
  return <BarChart groups={groups} label={label} format={format} />;
}

function BarChart({ groups, label, format }: ChartProps) {
  // Shapes and groups are matched by index, so neither may be sorted or filtered on its own. A
  // shape holds fractions of the track: a top of 0.25 and a height of 0.5 become 25% and 50%. A
  // group without a shape gets a bar of no height.
  const shapes = barShapes(groups);
  return (
    <ul className="bar-chart" aria-label={label}>
      {groups.map((group, index) => {
        const shape = shapes[index];
        const text = `${group.label}: ${format(group.value)}`;
        return (
          <li
            key={group.key}
            aria-label={text}
            data-tip={text}
            translate="no"
            data-color={group.color ?? "blue"}
          >
            <ChartNumber text={format(group.value)} />
            <span className="bar-track">
              <span
                className="bar"
                data-negative={group.value < 0 || undefined}
                style={{
                  insetBlockStart: `${(shape?.top ?? 0) * 100}%`,
                  blockSize: `${(shape?.height ?? 0) * 100}%`,
                }}
              />
            </span>
            <GroupName group={group} />
          </li>
        );
      })}
    </ul>
  );
}
