/*
 * Turns byte counts and the reports of read archives into short texts about an import.
 */
import { sizeIn } from "../../../model/byteSize.ts";
import { baseName } from "../fileNames.ts";
import type { ArchiveReport } from "./archiveReport.ts";

const megabyte = 1024 ** 2;
const gigabyte = 1024 ** 3;

export function formatImportSize(bytes: number): string {
  if (bytes >= gigabyte) return sizeIn("GB", (bytes / gigabyte).toFixed(1));
  // Never shows 0 MB: 300 KB rounds to 0 and is lifted to 1. An empty file reads as 1 MB too.
  return sizeIn("MB", Math.max(1, Math.round(bytes / megabyte)));
}

/** Why the first archive that stopped early did so, in a sentence; null when all were read to their end. */
export function archiveStopMessage({ archives }: { archives: readonly ArchiveReport[] }): string | null {
  const stopped = archives.find((archive) => archive.stopped)?.stopped;
  if (!stopped) return null;
  const where = stopped.at ? ` while reading “${baseName(stopped.at)}”` : "";
  if (stopped.reason === "truncated")
    return `The download ends early${where}. Everything before that point came in.`;
  if (stopped.reason === "damaged")
    return `Part of the file is damaged${where}. Everything before that point came in.`;
  // Only here does the report's own detail reach the text; the two reasons above have fixed
  // sentences and drop it.
  return `${stopped.detail ?? "Part of the archive could not be read"}${where}.`;
}
