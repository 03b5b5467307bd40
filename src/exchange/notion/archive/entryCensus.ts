import { fileExtension, pictureMimeByExtension, videoExtensions } from "../fileNames.ts";

/** What an export holds. */
export interface EntryCensus {
  pages: number;
  databases: number;
  images: number;
  videos: number;
}

export function summarizeEntries(paths: Iterable<string>): EntryCensus {
  const census: EntryCensus = { pages: 0, databases: 0, images: 0, videos: 0 };
  for (const path of paths) {
    const extension = fileExtension(path);
    if (extension === ".md") census.pages++;
    // Each database comes twice, once with "_all" in its name.
    if (extension === ".csv" && !/_all\.csv$/i.test(path)) census.databases++;
    if (pictureMimeByExtension.has(extension)) census.images++;
    if (videoExtensions.includes(extension)) census.videos++;
  }
  return census;
}

/** What several archives hold together. */
export function addCensus(first: EntryCensus | undefined, second: EntryCensus): EntryCensus {
  if (!first) return second;
  return {
    pages: first.pages + second.pages,
    databases: first.databases + second.databases,
    images: first.images + second.images,
    videos: first.videos + second.videos,
  };
}

/** The numbers up to the largest that are not there, rising. */
export function missingParts(numbers: readonly number[]): number[] {
  const known = new Set(numbers);
  const last = numbers.reduce((largest, number) => Math.max(largest, number), 0);
  return Array.from({ length: last }, (_, index) => index + 1).filter((number) => !known.has(number));
}
