import type { ColorName } from "../../../model/colors.ts";
import type { ChartGroup } from "./chartSeries.ts";
import { chartColors } from "./chartSettings.ts";

/** Where the value 0 and the others lie, as fractions of the height from the top. */
function scaleOf(groups: readonly ChartGroup[]) {
  const values = groups.map(({ value }) => value);
  const top = values.reduce((a, b) => Math.max(a, b), 0);
  const bottom = values.reduce((a, b) => Math.min(a, b), 0);
  const span = top - bottom || 1;
  return { span, heightOf: (value: number) => (top - value) / span };
}

/** The top edge and the height of each bar as fractions of its track; all share one line at zero. */
export function barShapes(groups: readonly ChartGroup[]): { top: number; height: number }[] {
  const { span, heightOf } = scaleOf(groups);
  return groups.map(({ value }) => ({ top: heightOf(Math.max(value, 0)), height: Math.abs(value) / span }));
}

/** The points of a line in an area of 100 by 100, and the height of its zero level. */
export function linePoints(groups: readonly ChartGroup[]): {
  points: { x: number; y: number }[];
  zero: number;
} {
  const { heightOf } = scaleOf(groups);
  const points = groups.map(({ value }, index) => ({
    x: (index / (groups.length - 1)) * 100,
    y: heightOf(value) * 100,
  }));
  return { points, zero: heightOf(0) * 100 };
}

export interface DonutSlice extends ChartGroup {
  color: ColorName;
  /** Its share of the ring in percent, and where it begins as the offset of a dashed stroke. */
  percent: number;
  offset: number;
}

/** The slices of a ring whose circumference is 100, clockwise from the top. */
export function donutSlices(groups: readonly ChartGroup[]): { slices: DonutSlice[]; total: number } {
  const shown = groups.filter(({ value }) => value > 0);
  const total = shown.reduce((sum, { value }) => sum + value, 0);
  let offset = 25;
  const slices = shown.map((group, index): DonutSlice => {
    const percent = (group.value / total) * 100;
    const color = group.color ?? (chartColors[index % chartColors.length] as ColorName);
    const slice = { ...group, color, percent, offset };
    offset -= percent;
    return slice;
  });
  return { slices, total };
}
