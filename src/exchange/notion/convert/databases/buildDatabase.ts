/*
 * Turns one exported table and the pages of its rows into a database block. Each column is read
 * first, since its guessed type and date order decide how its cells are converted; then the rows
 * are made, and last the views, which depend on the converted cells. The result also lists the
 * rows with pages and the columns that may be relations. These lists hold the very objects that
 * the block holds, so filling them in later changes the block.
 */
import { localize } from "../../../../i18n/localize.ts";
import type {
  CellValue,
  Column,
  ColumnType,
  DatabaseBlock,
  Row,
  ViewLayout,
} from "../../../../model/records.ts";
import { convertCell, optionColorsFor } from "../cells/cellValues.ts";
import { type GuessedType, guessColumnType } from "../cells/columnTypes.ts";
import { splitList } from "../cells/foldText.ts";
import { type DayMonthOrder, dayMonthOrder } from "../cells/importDates.ts";
import type { PageFile } from "../exportFiles.ts";
import type { ImportContext } from "../importContext.ts";
import { fileTitle } from "../notionPaths.ts";
import type { ExportDatabase } from "./exportDatabases.ts";
import { mayBeRelation, type PossibleRelation } from "./relations.ts";
import { groupByTitle, pairRowPages } from "./rowPages.ts";

/** A property and how the cells of its column are read. */
interface ReadColumn {
  column: Column;
  /**
   * Kept beside the column's own type, because "files" is stored as "text" while convertCell must
   * still reduce its paths to file names.
   */
  guessed: GuessedType;
  order: DayMonthOrder;
  mayBeRelation: boolean;
}

export interface BuiltDatabase {
  block: DatabaseBlock;
  /** The rows that have a page; what the page says is still to be filled in. */
  pages: { row: Row; page: PageFile }[];
  /**
   * Columns stored as text for now, with the original text of each filled cell.
   */
  relations: PossibleRelation[];
}

/**
 * Splits and trims just as convertCell does, so that each option equals what the cells store.
 * Options keep the order of first appearance, which also sets their colours: the status cells B,
 * A, B give B gray and A blue.
 */
function optionsOf(type: GuessedType, values: readonly string[]): Partial<Column> {
  if (type !== "select" && type !== "multiselect" && type !== "status") return {};
  const texts = type === "multiselect" ? values.flatMap(splitList) : values.map((value) => value.trim());
  const options = [...new Set(texts)].filter((option) => option !== "");
  return { options, optionColors: optionColorsFor(options, type) };
}

function readColumn(
  header: string,
  index: number,
  values: readonly string[],
  context: ImportContext,
): ReadColumn {
  // The first column holds the titles of the rows and is never a relation.
  const isRelation = index > 0 && mayBeRelation(values);
  const guessed = isRelation ? "text" : guessColumnType(header, values, index);
  const type: ColumnType = guessed === "files" ? "text" : guessed;
  return {
    column: {
      id: context.newImportId("col"),
      name: header.trim() || `${localize("Property")} ${index + 1}`,
      type,
      width: index === 0 ? 320 : 170,
      ...optionsOf(guessed, values),
    },
    guessed,
    order: dayMonthOrder(values),
    mayBeRelation: isRelation,
  };
}

/** Fewer dates would leave a calendar all but empty. */
const fewestDates = 3;

function viewsFor(
  columns: readonly Column[],
  rows: readonly Row[],
  context: ImportContext,
): Partial<DatabaseBlock> {
  const boardColumnId = columns.find(({ type }) => type === "status")?.id;
  // A date column may hold cells that could not be read and stayed text, such as "soon"; those do
  // not count as days.
  const isDay = (cell: CellValue | undefined) => typeof cell === "string" && /^\d{4}-\d{2}-\d{2}/.test(cell);
  const calendarColumnId = columns.find(
    ({ id, type }) => type === "date" && rows.filter((row) => isDay(row.cells[id])).length >= fewestDates,
  )?.id;
  // With only a table to show, the block does without a list of views.
  if (!boardColumnId && !calendarColumnId) return {};

  const view = (name: string, layout: Omit<ViewLayout, "id" | "name">): ViewLayout => ({
    id: context.newImportId("view"),
    name: localize(name),
    ...layout,
  });
  // Made ahead of the list because its id is also the active view.
  const table = view("Table", { view: "table" });
  return {
    ...(boardColumnId && { boardColumnId }),
    ...(calendarColumnId && { calendarColumnId }),
    views: [
      table,
      ...(boardColumnId ? [view("Board", { view: "board", boardColumnId })] : []),
      ...(calendarColumnId ? [view("Calendar", { view: "calendar", calendarColumnId })] : []),
    ],
    activeViewId: table.id,
  };
}

/** Makes the database of a table. Pages of rows that the table does not have become rows with only their title. */
export function buildDatabase(
  { name, table, pages }: ExportDatabase,
  rowIdOf: (page: PageFile) => string,
  context: ImportContext,
): BuiltDatabase {
  const id = context.newImportId("database");
  const columns = table.header.map((header, index) =>
    readColumn(
      header,
      index,
      table.rows.map((row) => row[index] ?? ""),
      context,
    ),
  );
  // Has a list only for columns that may be relations; for the others the lookup in makeRow finds
  // nothing and no text is collected.
  const relations = new Map<Column, PossibleRelation["cells"]>(
    columns.filter((read) => read.mayBeRelation).map(({ column }) => [column, []]),
  );

  const makeRow = (texts: readonly string[], page?: PageFile): Row => {
    const row: Row = { id: page ? rowIdOf(page) : context.newImportId("row"), cells: {} };
    for (const [index, { column, guessed, order }] of columns.entries()) {
      // A row made from a page alone brings only its title, so its other cells are converted from
      // empty text: null for a number, false for a checkbox.
      const text = texts[index] ?? "";
      row.cells[column.id] = convertCell(text, guessed, order);
      if (text.trim()) relations.get(column)?.push({ row, text });
    }
    return row;
  };

  const pageOf = pairRowPages(table, groupByTitle(pages));
  const paired = new Set(pageOf.values());
  const rowsWithPages: BuiltDatabase["pages"] = [];
  // The rows of the table come first and in their order, since the pairing goes by their index.
  // Pages left without a row follow.
  const rows = [
    ...table.rows.map((texts, index) => ({ texts, page: pageOf.get(index) })),
    ...pages.filter((page) => !paired.has(page)).map((page) => ({ texts: [page.title], page })),
  ].map(({ texts, page }) => {
    const row = makeRow(texts, page);
    if (page) rowsWithPages.push({ row, page });
    return row;
  });

  const properties = columns.map(({ column }) => column);
  const block: DatabaseBlock = {
    id,
    type: "database",
    title: fileTitle(name),
    view: "table",
    ...viewsFor(properties, rows, context),
    columns: properties,
    rows,
  };
  return {
    block,
    pages: rowsWithPages,
    relations: Array.from(relations, ([column, cells]) => ({ database: block, column, cells })),
  };
}
