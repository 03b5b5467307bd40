import type { ChartGroup } from "../../engine/charts/chartSeries.ts";

export interface ChartProps {
  groups: readonly ChartGroup[];
  /** What the numbers are. */
  label: string;
  format(value: number): string;
}

/** Written by people, or in their language already. */
export const GroupName = ({ group }: { group: ChartGroup }) => (
  <span className="chart-group-name" dir="auto">
    {group.label}
  </span>
);

export const ChartNumber = ({ text }: { text: string }) => (
  <span className="chart-number" dir="auto">
    {text}
  </span>
);
