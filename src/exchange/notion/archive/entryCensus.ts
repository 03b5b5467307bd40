import { namedAsDatabase, notionIdOf } from "../convert/notionPaths.ts";
import { fileExtension, pictureMimeByExtension, videoExtensions } from "../fileNames.ts";

/** What an export holds. */
export interface EntryCensus {
  pages: number;
  databases: number;
  images: number;
  videos: number;
  /** How many pages and tables have Notion's id in their names. */
  named: number;
}

export function summarizeEntries(paths: readonly string[]): EntryCensus {
  const census: EntryCensus = { pages: 0, databases: 0, images: 0, videos: 0, named: 0 };
  const isNamed = namedAsDatabase(paths);
  for (const path of paths) {
    const extension = fileExtension(path);
    if (extension === ".md") census.pages++;
    // Each database comes twice, once with "_all" in its name. Other tables are attached files.
    if (extension === ".csv" && !/_all\.csv$/i.test(path) && isNamed(path)) census.databases++;
    if (pictureMimeByExtension.has(extension)) census.images++;
    if (videoExtensions.includes(extension)) census.videos++;
    if ([".md", ".csv"].includes(extension) && notionIdOf(path)) census.named++;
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
    named: first.named + second.named,
  };
}

/** The numbers up to the largest that are not there, rising. */
export function missingParts(numbers: readonly number[]): number[] {
  const known = new Set(numbers);
  const last = numbers.reduce((largest, number) => Math.max(largest, number), 0);
  return Array.from({ length: last }, (_, index) => index + 1).filter((number) => !known.has(number));
}
