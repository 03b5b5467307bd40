import { readFileSlice } from "./fileSlices.ts";
import { hasZeroRun } from "./zipRecords.ts";

const closeEnough = 1024 * 1024;

export interface DownloadGaps {
  /** How many samples are empty. */
  gaps: number;
  /** About where the first empty stretch begins; -1 when there is none. */
  firstGap: number;
  /** The share of the samples that hold data. */
  arrived: number;
}

/**
 * Looks at windows all over a file for empty space: a download manager sets it aside and may never fill it. Reads
 * a few megabytes, however large the file is.
 */
export async function probeDownloadGaps(file: Blob, samples = 192, window = 65_536): Promise<DownloadGaps> {
  if (file.size < 4 * window) return { gaps: 0, firstGap: -1, arrived: 1 };
  const isEmpty = async (start: number) => hasZeroRun(await readFileSlice(file, start, window), window);
  const step = (file.size - window) / samples;
  const startOf = (sample: number) => Math.floor(sample * step);
  let gaps = 0;
  let firstGap = -1;
  for (let sample = 1; sample <= samples; sample++) {
    if (!(await isEmpty(startOf(sample)))) continue;
    gaps++;
    if (firstGap < 0) firstGap = await findStart(startOf(sample - 1), startOf(sample), isEmpty);
  }
  return { gaps, firstGap, arrived: 1 - gaps / samples };
}

/** Where between the two places the empty stretch begins that covers the second. */
async function findStart(
  from: number,
  to: number,
  isEmpty: (start: number) => Promise<boolean>,
): Promise<number> {
  let [full, empty] = [from, to];
  while (empty - full > closeEnough) {
    const middle = Math.floor((full + empty) / 2);
    if (await isEmpty(middle)) empty = middle;
    else full = middle;
  }
  return empty;
}
