/*
 * Offers the settings of a chart and writes each choice back into the block. Every control reads
 * its value from the plan or the chart settings and hands only its own fields to one shared
 * setter, which merges them through changeChart as an undo step. Calculations need two fields at
 * once, so they travel through the select as one key and are turned back into a pair by a map
 * built in the same render.
 */
import type { ChartSettings, Column } from "../../../model/records.ts";
import { SegmentedChoice } from "../../../ui/fields/Choice.tsx";
import { Select } from "../../../ui/fields/Select.tsx";
import {
  type ChartPlan,
  changeChart,
  chartFunctions,
  chartGroupTypes,
  chartValueTypes,
} from "../../engine/charts/chartSettings.ts";
import type { LayoutProps } from "../../views/databaseView.ts";
import { useUndoSteps } from "../../views/useUndoSteps.ts";

const chartTypes = [
  { value: "bar", label: "Bar" },
  { value: "line", label: "Line" },
  { value: "donut", label: "Donut" },
  { value: "number", label: "Number" },
] as const;

const dateBuckets = [
  { value: "day", label: "By day" },
  { value: "week", label: "By week" },
  { value: "month", label: "By month" },
  { value: "year", label: "By year" },
] as const;

type ValueChoice = Pick<ChartSettings, "fn" | "valueColumnId">;
/**
 * Serves both as the function of a plain count and as the key of its option.
 */
const countOfRows = "count";
/**
 * A select carries one string, so the function and the column are joined: "sum" over a column "c1"
 * becomes "sum c1". Without a column the key is "count", whatever the function.
 */
const choiceKey = ({ fn, valueColumnId }: ValueChoice) =>
  valueColumnId ? `${fn} ${valueColumnId}` : countOfRows;

interface ChartControlsProps extends LayoutProps {
  plan: ChartPlan;
  /**
   * Decides whether the choice of day, week, month or year shows; the caller works it out from the
   * group property.
   */
  isByDate: boolean;
}

/** What a chart shows, and how. */
export function ChartControls({ view: { block, change }, plan, isByDate }: ChartControlsProps) {
  const { chart, groupProperty, valueProperty } = plan;
  const asUndoStep = useUndoSteps();
  // The settings are applied to the latest block and not to the one of this render, so a change
  // made in between is kept.
  const set = (settings: ChartSettings) =>
    asUndoStep(() => change((latest) => changeChart(latest, settings)));
  // Filled while the options below are built, so each calculation on offer can be found again by
  // its key. A key that is not in it falls back to counting rows, which also clears the value
  // column.
  const choices = new Map<string, ValueChoice>();
  const nameOf = (column: Column) => column.name || "Untitled";
  const calculations = block.columns
    .filter(({ type }) => chartValueTypes.includes(type))
    .flatMap((column) =>
      chartFunctions.map(({ fn, label }) => {
        const choice = { fn, valueColumnId: column.id };
        choices.set(choiceKey(choice), choice);
        return { value: choiceKey(choice), label: `${label} of ${nameOf(column)}` };
      }),
    );
  return (
    <div className="chart-controls">
      <SegmentedChoice
        label="Chart type"
        value={chart.type ?? "bar"}
        options={chartTypes}
        onChange={(type) => set({ type })}
      />
      {chart.type !== "number" && (
        <Select
          label="Group by"
          value={groupProperty?.id ?? ""}
          options={[
            { value: "", label: "Nothing (one total)" },
            ...block.columns
              .filter(({ type }) => chartGroupTypes.includes(type))
              .map((column) => ({ value: column.id, label: nameOf(column), isOwnText: column.name !== "" })),
          ]}
          onChange={(id) => set({ groupColumnId: id || undefined })}
        />
      )}
      {isByDate && (
        <Select
          aria-label="Date grouping"
          value={chart.dateBucket ?? "month"}
          options={dateBuckets}
          onChange={(dateBucket) => set({ dateBucket })}
        />
      )}
      <Select
        label="Show"
        value={
          valueProperty && chart.fn !== countOfRows
            ? choiceKey({ fn: chart.fn ?? "sum", valueColumnId: valueProperty.id })
            : countOfRows
        }
        options={[{ value: countOfRows, label: "Count of rows" }, ...calculations]}
        onChange={(key) => set(choices.get(key) ?? { fn: "count", valueColumnId: undefined })}
      />
    </div>
  );
}
