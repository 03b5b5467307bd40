import { localize } from "../../i18n/localize.ts";
import { findPage, type PageMap } from "../../model/pageMap.ts";
import type { Page } from "../../model/records.ts";

/** A page on the map. The centre is at (0, 0), and `y` grows downward. */
export interface MapNode {
  id: string;
  title: string;
  x: number;
  y: number;
  /** 0 on the first ring. */
  depth: number;
  /** Null on the first ring. */
  parentId: string | null;
  /** The titles of the pages above it, the outermost first. */
  path: string[];
}

export interface MapLayout {
  nodes: MapNode[];
  /** The radius of the ring for each depth. */
  rings: number[];
}

const ringSpacing = 170;
/** How much of the first ring's circumference each page without sub-pages takes. */
const spacePerLeaf = 30;

/** A page with everything below it that stands on the map. */
interface Branch {
  page: Page;
  depth: number;
  leaves: number;
  below: Branch[];
}

const leavesOf = (branches: readonly Branch[]) => branches.reduce((sum, { leaves }) => sum + leaves, 0);

/** The branches that begin on the first ring: no page is in two of them, and none is left out. */
function growBranches(pages: PageMap, rootPageIds: readonly string[]): Branch[] {
  const firstRing = new Set(rootPageIds.flatMap((id) => findPage(pages, id) ?? []));
  const children = new Map<Page, Page[]>();
  const parentOf = ({ parentId }: Page) => (parentId ? findPage(pages, parentId) : undefined);
  const byAge = Object.values(pages).sort((a, b) => a.createdAt - b.createdAt);
  for (const page of byAge) {
    const parent = parentOf(page);
    if (!parent) firstRing.add(page);
    else if (!children.get(parent)?.push(page)) children.set(parent, [page]);
  }

  const placed = new Set<Page>();
  const grow = (page: Page, depth: number): Branch => {
    placed.add(page);
    const below = (children.get(page) ?? [])
      .filter((child) => !placed.has(child))
      .map((child) => grow(child, depth + 1));
    return { page, depth, leaves: Math.max(1, leavesOf(below)), below };
  };
  const branches: Branch[] = [];
  const plant = (page: Page) => {
    if (!placed.has(page)) branches.push(grow(page, 0));
  };
  firstRing.forEach(plant);
  // Pages that name each other as parent hang from nothing: such a ring begins with one of its own.
  for (const page of byAge) {
    let top: Page | undefined = placed.has(page) ? undefined : page;
    for (const passed = new Set<Page>(); top && !passed.has(top); top = parentOf(top)) passed.add(top);
    if (top) plant(top);
  }
  return branches;
}

const ringsOf = (branches: readonly Branch[]): number =>
  branches.reduce((most, { below }) => Math.max(most, 1 + ringsOf(below)), 0);

/**
 * Places every page on rings around the centre, each level of the tree on the next. A branch has a sector as
 * wide as it has pages without sub-pages, so that crowded ones get more room.
 */
export function layoutMap(pages: PageMap, rootPageIds: readonly string[]): MapLayout {
  const branches = growBranches(pages, rootPageIds);
  const leavesInAll = leavesOf(branches);
  const firstRadius = Math.max(ringSpacing, (leavesInAll * spacePerLeaf) / (2 * Math.PI));
  const radius = (depth: number) => firstRadius + depth * ringSpacing;

  const nodes: MapNode[] = [];
  const place = (siblings: readonly Branch[], from: number, to: number, parent?: MapNode) => {
    const path = parent ? [...parent.path, parent.title] : [];
    const perLeaf = (to - from) / leavesOf(siblings);
    let start = from;
    for (const { page, depth, leaves, below } of siblings) {
      const end = start + leaves * perLeaf;
      // Whoever has the whole circle stands at the top.
      const angle = leaves === leavesInAll ? start : (start + end) / 2;
      const node: MapNode = {
        id: page.id,
        title: page.title || localize("Untitled"),
        x: Math.cos(angle) * radius(depth),
        y: Math.sin(angle) * radius(depth),
        depth,
        parentId: parent?.id ?? null,
        path,
      };
      nodes.push(node);
      place(below, start, end, node);
      start = end;
    }
  };
  place(branches, -Math.PI / 2, (3 * Math.PI) / 2);
  return {
    nodes,
    rings: Array.from({ length: Math.max(1, ringsOf(branches)) }, (_, depth) => radius(depth)),
  };
}
