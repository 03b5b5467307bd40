import type { Bytes } from "../../model/bytes.ts";
import type { MediaRef, Page } from "../../model/records.ts";

/*
 * What the two halves of the import give each other. The runner (`run/`) reads the archives and stores
 * pictures and files; the importer (`convert/importNotionExport.ts`) makes pages of all that in one go.
 * The maps keep the paths as the archive writes them; the importer compares them in lower case. No two
 * paths of one import are equal in lower case.
 */

/** A file that has its place already: in the workspace's file store, or in the desktop shell's cache. */
export type StoredFile = { ref: MediaRef; fileId?: undefined } | { ref?: undefined; fileId: string };

export interface ImportOptions {
  /** The title of the page that holds the import. */
  rootTitle?: string;
  /** Stored pictures by path: references into the file store, or data URLs. */
  media?: ReadonlyMap<string, MediaRef>;
  /** All other stored files by path. */
  attachments?: ReadonlyMap<string, StoredFile & { size: number }>;
  /** Every path that was read, stored or not: a link to one of these does not count as missing. */
  present?: Iterable<string>;
  /** A cover for one more page, or nothing. */
  cover?: () => MediaRef | undefined;
}

export interface ImportResult {
  pages: Record<string, Page>;
  /** The page that holds the import. */
  rootPageId: string;
  databases: number;
  /** Rows of these databases. */
  records: number;
  /** Stored pictures and files that stand on pages. */
  images: number;
  files: number;
  /** Link targets that the download did not hold, each once, decoded. */
  missing: string[];
  /** Page files without a clear place; they stand under the root page. */
  unplaced: string[];
}

/**
 * Makes pages of every Markdown and CSV file, given by path. Throws an error with a sentence for people
 * when there is none.
 */
export type ImportNotionExport = (files: ReadonlyMap<string, Bytes>, options?: ImportOptions) => ImportResult;
