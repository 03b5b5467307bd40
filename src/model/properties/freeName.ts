import type { Column } from "../records.ts";

/** The name, or the next of "Text 3", "Text 4" and so on that no property has: formulas find properties by it. */
export function freeName(columns: readonly Column[], wanted: string): string {
  const known = new Set(columns.map(({ name }) => name.trim().toLowerCase()));
  const isTaken = (name: string) => name !== "" && known.has(name.trim().toLowerCase());
  if (!isTaken(wanted)) return wanted;
  const [, stem = wanted, count = "1"] = /^(.*\S) (\d{1,3})$/.exec(wanted.trim()) ?? [];
  let number = Number(count) + 1;
  while (isTaken(`${stem} ${number}`)) number++;
  return `${stem} ${number}`;
}
