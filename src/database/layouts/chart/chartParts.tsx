import type { ChartGroup } from "../../engine/charts/chartSeries.ts";

export interface ChartProps {
  groups: readonly ChartGroup[];
  /** What the numbers are. */
  label: string;
  format(value: number): string;
}

/** What people wrote stays as it is; the word for rows without a value belongs to the interface. */
export function GroupName({ group }: { group: ChartGroup }) {
  return (
    <span className="chart-group-name" dir={group.key === "" ? undefined : "auto"}>
      {group.label}
    </span>
  );
}
