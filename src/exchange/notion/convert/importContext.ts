import type { DatabaseBlock, FileBlock, ImageBlock } from "../../../model/records.ts";

export type ImportIdKind =
  | "page"
  | "page-link"
  | "row"
  | "database"
  | "col"
  | "view"
  | "block"
  | "equation"
  | "table"
  | "image"
  | "file"
  | "embed"
  | "divider";

/**
 * What the conversion of one page asks about the rest of the import. Files are named by their resolved path
 * (`resolveLink`).
 */
export interface ImportContext {
  newImportId(kind: ImportIdKind): string;
  /** Empty for a page that is not part of the import. */
  pageText(path: string): string;
  /** The imported page that a link leads to. Its target counts when the path leads nowhere. */
  pageIdForLink(path: string | null, target: string): string | undefined;
  rowIdForLink(path: string | null, target: string): string | undefined;
  pageTitleOf(pageId: string): string;
  /** The database of a CSV file, for the first link to it; a second one would bring every id twice. */
  databaseBlockFor(path: string): DatabaseBlock | null;
  pictureBlockFor(path: string, label: string): ImageBlock | null;
  fileBlockFor(path: string): FileBlock | null;
  /** Whether the file was there, stored or not. */
  wasInDownload(path: string): boolean;
  noteMissing(target: string): void;
}
