import { baseName, dirName } from "../fileNames.ts";
import type { PageFile } from "./exportFiles.ts";
import { hasIdSuffix, pathKey, resolveLink } from "./notionPaths.ts";
import { wholeLineLink } from "./text/markdownLinks.ts";

/** Finds the pages whose content lies in the folders of a path. */
export class FolderOwners {
  readonly #pages: ReadonlyMap<string, PageFile>;
  readonly #byTitle = new Map<string, PageFile>();

  constructor(pages: ReadonlyMap<string, PageFile>) {
    this.#pages = pages;
    for (const [path, page] of pages) {
      const key = pathKey(path.slice(0, -".md".length));
      if (!this.#byTitle.has(key)) this.#byTitle.set(key, page);
    }
  }

  #ownerOf(folder: string): PageFile | undefined {
    const named = this.#pages.get(`${folder}.md`);
    // Two pages of one title have folders of their own, told apart by their ids.
    return named ?? (hasIdSuffix(baseName(folder)) ? undefined : this.#byTitle.get(folder));
  }

  /** From the nearest folder outwards. */
  *around(path: string): Generator<PageFile> {
    for (let folder = dirName(path); folder !== ""; folder = dirName(folder)) {
      const owner = this.#ownerOf(folder);
      if (owner) yield owner;
    }
  }
}

/**
 * The parents of pages in an export that has all of its files in one folder: each page belongs to the first one
 * that links it on a line of its own.
 */
function linkParents(
  pages: ReadonlyMap<string, PageFile>,
  ordinary: ReadonlySet<PageFile>,
): Map<PageFile, PageFile> {
  const parents = new Map<PageFile, PageFile>();
  if (new Set(Array.from(pages.keys(), dirName)).size !== 1) return parents;

  const isWithin = (page: PageFile, ancestor: PageFile) => {
    for (let at: PageFile | undefined = page; at; at = parents.get(at)) if (at === ancestor) return true;
    return false;
  };
  for (const page of ordinary) {
    for (const [line] of page.text.matchAll(/^[ \t]*\[.*$/gm)) {
      const target = wholeLineLink(line)?.target;
      const linked = target && pages.get(resolveLink(page.path, target) ?? "");
      if (linked && ordinary.has(linked) && !parents.has(linked) && !isWithin(page, linked))
        parents.set(linked, page);
    }
  }
  return parents;
}

export interface PageTree {
  /** Pages without a parent of their own hang under the page that holds the import. */
  parents: ReadonlyMap<PageFile, PageFile>;
  /** The pages that everything else is in. */
  top: readonly PageFile[];
}

const depthOf = ({ path }: PageFile) => path.split("/").length;

export function findPageTree(
  pages: ReadonlyMap<string, PageFile>,
  ordinary: ReadonlySet<PageFile>,
  owners: FolderOwners,
): PageTree {
  const parents = linkParents(pages, ordinary);
  const topDepth = Array.from(ordinary, depthOf).reduce((least, depth) => Math.min(least, depth), Infinity);
  const top = [...ordinary].filter((page) => depthOf(page) === topDepth && !parents.has(page));
  for (const page of ordinary) {
    for (const owner of owners.around(page.path)) {
      if (!ordinary.has(owner)) continue;
      parents.set(page, owner);
      break;
    }
  }
  return { parents, top };
}
