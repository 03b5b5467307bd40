import { baseName, fileExtension } from "../fileNames.ts";
import { withSlashes } from "./zipRecords.ts";

/** A picked file. */
export interface ImportSource {
  file: File;
  /** Within the picked folder; of a single file its name. */
  path: string;
}

const splitPart = /-Part-(\d+)\.zip$/i;
const unfinishedDownload = /\.(crdownload|part|partial|download|opdownload|tmp)$/i;

/** The number of a part of a split export, or null. */
export function partNumber(path: string): number | null {
  const digits = splitPart.exec(path)?.[1];
  return digits === undefined ? null : Number(digits);
}

export const isUnfinishedDownload = (name: string) => unfinishedDownload.test(name);

/** Files that systems leave in every folder. */
export const isSystemFile = (path: string) => /^(\.DS_Store|Thumbs\.db|desktop\.ini)$/i.test(baseName(path));

/**
 * An archive within an export: a part of a large one, or one at the top. Others are files that somebody put on a
 * page.
 */
export const isNestedArchive = (path: string) =>
  partNumber(path) !== null || (!path.includes("/") && fileExtension(path) === ".zip");

/** What people picked or dropped, in its order. */
export function listPickedFiles(files: Iterable<File>): ImportSource[] {
  return Array.from(files, (file) => ({
    file,
    path: withSlashes(file.webkitRelativePath || file.name),
  })).filter(({ path }) => !isSystemFile(path));
}

/**
 * The archives among what was picked. In an unzipped export only its parts are some: other archives, and files
 * that look like a download under way, belong to its pages.
 */
export function pickedArchives(sources: readonly ImportSource[]): ImportSource[] {
  const isUnzipped = sources.some(({ path }) => [".md", ".csv"].includes(fileExtension(path)));
  return sources.filter(({ path }) =>
    isUnzipped ? isNestedArchive(path) : fileExtension(path) === ".zip" || isUnfinishedDownload(path),
  );
}
