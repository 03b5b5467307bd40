/** Something that was measured, beside the most that it may be. */
export interface Measurement {
  name: string;
  value: string;
  limit: string;
  ok: boolean;
}

export function atMost(name: string, value: number, limit: number, unit: string): Measurement {
  const write = (number: number) => `${Number(number.toFixed(unit === "ms" ? 2 : 0))} ${unit}`;
  return { name, value: write(value), limit: write(limit), ok: value <= limit };
}

/** The value below which a part of all values lies: 0.5 gives the median. */
export const quantile = (values: readonly number[], part: number) =>
  values.toSorted((one, other) => one - other)[Math.floor(values.length * part)] as number;
