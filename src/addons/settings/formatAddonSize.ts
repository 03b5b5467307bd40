/*
 * Writes bytes as decimal megabytes: 1,500,000 gives 1.5 and 12,400,000 gives 12.
 */
import { sizeIn } from "../../model/byteSize.ts";

export function formatAddonSize(bytes: number): string {
  return sizeIn("MB", (bytes / 1_000_000).toFixed(bytes < 10_000_000 ? 1 : 0));
}
