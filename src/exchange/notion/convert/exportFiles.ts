import { type Bytes, bytesToBase64 } from "../../../model/bytes.ts";
import type { MediaRef } from "../../../model/records.ts";
import { baseName, fileExtension, pictureMimeByExtension } from "../fileNames.ts";
import type { ImportOptions, StoredFile } from "../importTypes.ts";
import { comparablePath, fileTitle, notionIdOf } from "./notionPaths.ts";
import { pageTitle } from "./page/pageFile.ts";

export interface PageFile {
  /** In the form in which paths are compared. */
  path: string;
  /** The path as written. */
  name: string;
  text: string;
  title: string;
  /** The Notion id in its name, else the path. */
  id: string;
}

/** A CSV file, with its path as written. */
export interface TableFile {
  name: string;
  bytes: Bytes;
}

/** All that the import has to place, by comparable path. */
export interface ExportFiles {
  pages: ReadonlyMap<string, PageFile>;
  tables: ReadonlyMap<string, TableFile>;
  pictures: ReadonlyMap<string, { name: string; ref: MediaRef }>;
  attachments: ReadonlyMap<string, StoredFile & { name: string; size: number }>;
  /** Also files that were read and not stored. */
  present: ReadonlySet<string>;
}

/** Adds to the list under a key. */
export function addTo<Key, Item>(lists: Map<Key, Item[]>, key: Key, item: Item): void {
  const list = lists.get(key);
  if (list) list.push(item);
  else lists.set(key, [item]);
}

/** Puts a file under its comparable path. Names that differ in their accents' form alone must not replace each other. */
function addFile<Entry>(files: Map<string, Entry>, path: string, entry: (key: string) => Entry): void {
  let key = comparablePath(path);
  while (files.has(key)) key += "\0";
  files.set(key, entry(key));
}

export function readExportFiles(texts: ReadonlyMap<string, Bytes>, options: ImportOptions): ExportFiles {
  const { media = new Map(), attachments: stored = new Map(), present = [] } = options;
  const pages = new Map<string, PageFile>();
  const tables = new Map<string, TableFile>();
  const pictures = new Map<string, { name: string; ref: MediaRef }>();
  const attachments = new Map<string, StoredFile & { name: string; size: number }>();

  for (const [path, ref] of media) addFile(pictures, path, () => ({ name: baseName(path), ref }));
  for (const [path, file] of stored) addFile(attachments, path, () => ({ ...file, name: baseName(path) }));
  for (const [path, bytes] of texts) {
    const extension = fileExtension(path);
    const mime = pictureMimeByExtension.get(extension);
    if (extension === ".csv") addFile(tables, path, () => ({ name: path, bytes }));
    else if (extension === ".md") {
      const text = new TextDecoder().decode(bytes);
      const title = pageTitle(text, fileTitle(path));
      addFile(pages, path, (key) => ({ path: key, name: path, text, title, id: notionIdOf(path) ?? key }));
    } else if (mime && !media.has(path)) {
      const ref = `data:${mime};base64,${bytesToBase64(bytes)}`;
      addFile(pictures, path, () => ({ name: baseName(path), ref }));
    }
  }
  const known = [...pages.keys(), ...tables.keys(), ...pictures.keys(), ...attachments.keys()];
  return {
    pages,
    tables,
    pictures,
    attachments,
    present: new Set([...known, ...Array.from(present, comparablePath)]),
  };
}
