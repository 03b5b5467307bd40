import { baseName, dirName, fileExtension } from "../fileNames.ts";

/** The text as it was before percent-encoding; unchanged when it is not encoded well. */
export function decodeUriSafe(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}

/**
 * The form in which paths are compared. Some systems write accents as letters of their own, so that a name
 * and the links to it differ.
 */
export function comparablePath(path: string): string {
  return path.normalize().toLowerCase();
}

/** Follows a relative path from a folder, never above the top of the export. */
export function joinPath(base: string, relative: string): string {
  const segments: string[] = [];
  for (const segment of `${base}/${relative}`.split("/")) {
    if (segment === "..") segments.pop();
    else if (segment !== "" && segment !== ".") segments.push(segment);
  }
  return segments.join("/");
}

/** The file of the export that a link on a page leads to; null for web addresses and places on the page. */
export function resolveLink(fromPath: string, target: string): string | null {
  const address = target.replace(/#.*/s, "");
  if (address === "" || /^(?:https?|mailto|tel|data):/i.test(address)) return null;
  return comparablePath(joinPath(dirName(fromPath), decodeUriSafe(address)));
}

/** An id before a slash is that of a folder on the way. */
const notionId = /[\da-f]{8}(?:-?[\da-f]{4}){3}-?[\da-f]{12}(?![\da-f/])/gi;

/** Every Notion id in a text, in plain digits: those of the pages that it names or links. */
export function notionIdsIn(text: string): string[] {
  return Array.from(decodeUriSafe(text).matchAll(notionId), ([id]) => id.replaceAll("-", "").toLowerCase());
}

/** The Notion id in the file name of a path or web address. */
export function notionIdOf(address: string): string | null {
  return notionIdsIn(baseName(address.replace(/[?#].*/s, "")))[0] ?? null;
}

/** The path that both tables of a database lead to. */
export const databasePath = (tablePath: string): string => tablePath.replace(/(?:_all)?\.csv$/, "");

/** Tells of the CSV files among these paths whether Notion gave them their names; banks use ids, too. */
export function namedAsDatabase(paths: Iterable<string>): (path: string) => boolean {
  const known = new Set(Array.from(paths, comparablePath));
  return (path) => {
    const plain = databasePath(comparablePath(path));
    return hasIdSuffix(plain) || (known.has(`${plain}.csv`) && known.has(`${plain}_all.csv`));
  };
}

const idSuffix = /\s[\da-f]{32}$/i;

/** The name of a folder or of a file without its ending, without the Notion id behind it. */
const withoutId = (name: string) => name.replace(idSuffix, "").trimEnd();

export const hasIdSuffix = (name: string): boolean => idSuffix.test(name);

/**
 * What a page or database and the folder of what is inside it have in common when the folder's name has no
 * Notion id: the folder that holds both, and the title.
 */
export function pathKey(path: string): string {
  const folder = dirName(path);
  return `${folder && `${folder}/`}${withoutId(baseName(path))}`;
}

/** The title in a file's name. */
export function fileTitle(path: string): string {
  const name = baseName(path);
  return withoutId(name.slice(0, name.length - fileExtension(name).length).replace(/_all$/i, "")).trim();
}
