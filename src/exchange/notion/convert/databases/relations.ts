import type { Column, DatabaseBlock, Row } from "../../../../model/records.ts";
import { isWebAddress } from "../cells/columnTypes.ts";
import { foldText } from "../cells/foldText.ts";
import { decodeUriSafe, notionIdsIn } from "../notionPaths.ts";

/** A row that has a page, as other databases link it. */
export interface LinkedRow {
  rowId: string;
  databaseId: string;
  title: string;
}

/** A property whose cells name pages: what it is shows when all databases are there. */
export interface PossibleRelation {
  database: DatabaseBlock;
  column: Column;
  /** The filled cells as the table has them. */
  cells: { row: Row; text: string }[];
}

/** What the import knows about linked pages. */
export interface RelationContext {
  /** By Notion id. */
  rows: ReadonlyMap<string, LinkedRow>;
  titleOf(notionId: string): string | undefined;
  noteMissing(target: string): void;
}

/** Notion writes a relation as the names of the linked pages, each with its file or address. */
export function mayBeRelation(values: readonly string[]): boolean {
  const filled = values.filter((value) => value.trim() !== "");
  return filled.length > 0 && filled.every((value) => notionIdsIn(value).length > 0);
}

/** What stands in parentheses behind a name, or an address without a name. */
const linkPattern = /\s?\(([^()]*(?:\([^()]*\)[^()]*)*)\)|https?:\/\/[^\s,]+/g;

interface CellLink {
  /** Empty for an address alone. */
  name: string;
  target: string;
  id: string;
}

function linksIn(text: string): { links: CellLink[]; rest: string } {
  const links: CellLink[] = [];
  let end = 0;
  for (const { 0: written, 1: inner, index } of text.matchAll(linkPattern)) {
    const target = inner ?? written;
    const id = notionIdsIn(target).at(-1);
    if (!id) continue;
    links.push({ name: text.slice(end, index).replace(/^\s*,/, "").trim(), target, id });
    end = index + written.length;
  }
  return { links, rest: text.slice(end).trim() };
}

/** The text of a cell with the names of pages and without their links. */
function readableText(text: string, titleOf: RelationContext["titleOf"]): string {
  const words = text.replace(linkPattern, (written, inner?: string) => {
    const id = notionIdsIn(inner ?? written).at(-1);
    if (!id) return written;
    return inner === undefined ? (titleOf(id) ?? written) : "";
  });
  return words.trim();
}

/**
 * Decides what a property is whose cells name pages, and fills its cells. It is a relation when they list rows of
 * one database and say nothing else, so that no word is lost; otherwise it holds text, or web addresses.
 */
export function resolveRelation(
  { database, column, cells }: PossibleRelation,
  context: RelationContext,
): void {
  const { rows, titleOf, noteMissing } = context;
  const read = cells.map(({ row, text }) => ({ row, text, ...linksIn(text) }));
  const saysMore = ({ name, id }: CellLink) => {
    const [words, title] = [foldText(name), foldText(rows.get(id)?.title ?? "")];
    return title !== "" && words !== title && words.includes(title);
  };
  const databaseIds = new Set(
    read.flatMap(({ links }) => links.flatMap(({ id }) => rows.get(id)?.databaseId ?? [])),
  );
  const [databaseId] = databaseIds;
  if (databaseId && databaseIds.size === 1 && !read.some(({ links, rest }) => rest || links.some(saysMore))) {
    Object.assign(column, { type: "relation", relationDatabaseId: databaseId });
    for (const row of database.rows) row.cells[column.id] = [];
    for (const { row, links } of read) {
      for (const { id, target } of links) if (!rows.has(id)) noteMissing(decodeUriSafe(target));
      row.cells[column.id] = [...new Set(links.flatMap(({ id }) => rows.get(id)?.rowId ?? []))];
    }
    return;
  }
  const isUnknownAddress = (text: string) =>
    isWebAddress(text.trim()) && notionIdsIn(text).every((id) => titleOf(id) === undefined);
  if (cells.every(({ text }) => isUnknownAddress(text))) column.type = "url";
  for (const { row, text } of cells) row.cells[column.id] = readableText(text, titleOf);
}
