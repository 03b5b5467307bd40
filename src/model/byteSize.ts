import { localize } from "../i18n/localize.ts";

export type SizeUnit = "B" | "KB" | "MB" | "GB" | "TB";

const units: readonly SizeUnit[] = ["KB", "MB", "GB", "TB"];

/** A size with its unit in the interface's language. */
export const sizeIn = (unit: SizeUnit, value: number | string): string => `${value} ${localize(unit)}`;

/** A number of bytes as people read it: "512 B", "1.5 KB", "15 MB". */
export function formatByteSize(bytes: number): string {
  if (bytes < 1024) return sizeIn("B", bytes);
  let value = bytes / 1024;
  let unit = 0;
  while (value >= 1024 && unit < units.length - 1) {
    value /= 1024;
    unit++;
  }
  return sizeIn(units[unit] ?? "TB", value < 10 ? value.toFixed(1) : Math.round(value));
}
