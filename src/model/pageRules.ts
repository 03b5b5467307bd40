import { newId } from "./ids.ts";
import { kindOf } from "./kinds/blockKinds.ts";
import { computedColumnTypes } from "./kinds/propertyKinds.ts";
import type { Block, Column, Page, Row } from "./records.ts";

/** The page id under which a database row opens as a page. */
export function rowPageId(databaseId: string, rowId: string): string {
  return `row:${databaseId}:${rowId}`;
}

export function parseRowPageId(id: string): { databaseId: string; rowId: string } | null {
  const [, databaseId, rowId] = /^row:([^:]+):([^:]+)$/.exec(id) ?? [];
  return databaseId && rowId ? { databaseId, rowId } : null;
}

/** An empty line that nothing is nested in: other content may take its place. */
export const isBlankLine = (block: Block): boolean =>
  block.type === "paragraph" && block.content.trim() === "" && !block.children?.length;

export function isRowPageEmpty({ blocks = [] }: Pick<Row, "blocks">): boolean {
  return blocks.length <= 1 && blocks.every(isBlankLine);
}

/** Unless the person chose a width, a page that only holds a database is wide. */
export function isFullWidth(page: Pick<Page, "fullWidth" | "blocks">): boolean {
  if (page.fullWidth !== undefined) return page.fullWidth;
  let hasDatabase = false;
  for (const block of page.blocks) {
    if (block.type === "paragraph" && block.content === "") continue;
    if (hasDatabase || block.type !== "database") return false;
    hasDatabase = true;
  }
  return hasDatabase;
}

/** Whether a page or one of its ancestors needs the notes password; parents in a ring end the search. */
export function isPasswordLocked(pages: Record<string, Page>, page: Page): boolean {
  let current: Page | undefined = page;
  for (let steps = 0; current && steps < 100; steps++) {
    if (current.passwordLocked) return true;
    current = current.parentId ? pages[current.parentId] : undefined;
  }
  return false;
}

/** Siblings are shown in ascending order of this key. */
export function pageSortKey(page: Page): number {
  return page.sortOrder ?? page.createdAt;
}

const knownLinks = new WeakMap<Block | Row, readonly string[]>();
const noLinks: readonly string[] = [];

function linksOf(record: Block | Row): readonly string[] {
  // Of a row only its page can name others, and most rows have none: thousands would take their time.
  if (!("type" in record) && !record.blocks) return noLinks;
  const known = knownLinks.get(record);
  if (known) return known;
  // Row by row, so that a long database is not read again for each row that comes or goes.
  const rows = "type" in record && record.type === "database" ? record.rows : undefined;
  const text = JSON.stringify(rows ? { ...record, rows: [] } : record);
  const own = Array.from(
    text.matchAll(/"pageId":("(?:[^"\\]|\\.)*")/g),
    ([, id]) => JSON.parse(id as string) as string,
  );
  const ids = rows ? own.concat(rows.flatMap(linksOf)) : own;
  knownLinks.set(record, ids);
  return ids;
}

/** The pages that a page's content names anywhere, in nested blocks and button actions too. */
export function linkedPageIds(blocks: readonly Block[]): Set<string> {
  return new Set(blocks.flatMap(linksOf));
}

/** Gives every parent a link to each child that it does not link to yet; with ids, to those only. */
export function healPageLinks(pages: Record<string, Page>, ids?: ReadonlySet<string>): Record<string, Page> {
  const healed = { ...pages };
  const linked = new Map<string, Set<string>>();
  for (const page of Object.values(pages)) {
    const parent = page.parentId ? healed[page.parentId] : undefined;
    if (!parent || (ids && !ids.has(page.id))) continue;
    const links = linked.get(parent.id) ?? linkedPageIds(parent.blocks);
    linked.set(parent.id, links);
    if (links.has(page.id)) continue;
    links.add(page.id);
    const linkBlock: Block = { id: newId("page-link"), type: "page", pageId: page.id };
    healed[parent.id] = { ...parent, blocks: [...parent.blocks, linkBlock] };
  }
  return healed;
}

/** The real children of a block: one empty paragraph only keeps a place to write. */
export function dropEmptyPlaceholder(blocks: Block[] = []): Block[] {
  const [first] = blocks;
  return blocks.length === 1 && first?.type === "paragraph" && first.content === "" ? [] : blocks;
}

/** Kinds whose children are written as a list of their own. */
export function isNestingBlock(block: Block): boolean {
  return kindOf(block).nests;
}

export function isEditableColumn(column: Column): boolean {
  return !computedColumnTypes.includes(column.type);
}
