import { localize } from "../../../i18n/localize.ts";
import { newId } from "../../../model/ids.ts";
import { mapShared } from "../../../model/mapShared.ts";
import { followNames } from "../../../model/properties/followNames.ts";
import { freeName } from "../../../model/properties/freeName.ts";
import { readAsTags } from "../../../model/properties/readAsTags.ts";
import type { CellValue, Column, ColumnType, DatabaseBlock, Row } from "../../../model/records.ts";
import { readDate } from "../reading/readDate.ts";
import { isAmount, readNumber } from "../reading/readNumber.ts";
import { type Region, regionOfColumn } from "../reading/region.ts";
import { abandonedPair, withoutPair } from "../relations/pairs.ts";
import { dropCells, mapCells } from "../rows/mapCells.ts";
import { isReferenceType, isTagType, propertyTypeLabel } from "./propertyTypes.ts";

function defaultOptions(type: ColumnType): Pick<Column, "options" | "optionColors"> {
  if (type !== "status") return { options: [], optionColors: {} };
  return {
    options: ["Not started", "In progress", "Done"],
    optionColors: { "Not started": "gray", "In progress": "blue", Done: "green" },
  };
}

/** A new property for the database, not yet placed in it. */
export function createProperty(database: DatabaseBlock, type: ColumnType, name?: string): Column {
  const number = database.columns.filter((column) => column.type === type).length + 1;
  const label = localize(propertyTypeLabel(type));
  return {
    id: newId("col"),
    name: name || (number > 1 ? `${label} ${number}` : label),
    type,
    width: type === "text" || type === "formula" ? 220 : 160,
    ...(isTagType(type) && defaultOptions(type)),
    // Until another database is chosen, rows link to rows beside them.
    ...(type === "relation" && { relationDatabaseId: database.id }),
  };
}

/**
 * The property with another type. Its other settings stay, and serve again when the type comes back; only
 * what was a two-way relation has left its pair for good.
 */
export function changePropertyType(property: Column, type: ColumnType): Column {
  const { relationPairColumnId: pair, ...settings } = property;
  const needsOptions = isTagType(type) && !property.options?.length;
  return {
    ...settings,
    type,
    ...(pair && type === "relation" && { relationPairColumnId: pair }),
    ...(needsOptions && defaultOptions(type)),
  };
}

/** Puts a changed property in the place of the old one, under a name that no other has, and its cells into the form of a new type. */
export function updateProperty(
  database: DatabaseBlock,
  propertyId: string,
  property: Column,
  device?: Region,
): DatabaseBlock {
  const current = database.columns.find(({ id }) => id === propertyId);
  if (!current || current === property) return database;
  const others = database.columns.filter((column) => column !== current);
  const name = property.name === current.name ? current.name : freeName(others, property.name);
  const { next, changeCell } = convertCells(database, current, { ...property, name }, device);
  const columns = database.columns.map((column) => (column === current ? next : column));
  const changed = leavePair({ ...database, columns: followNames(database.columns, columns) }, current, next);
  if (!changeCell) return changed;
  const { templates } = database;
  return {
    ...changed,
    rows: mapCells(database.rows, propertyId, changeCell),
    // A template that offers nothing for the property stays so.
    ...(templates && {
      templates: mapCells(templates, propertyId, (cell) => (cell === undefined ? cell : changeCell(cell))),
    }),
  };
}

/** A paired property of the same database learns at once that it stands alone now. */
function leavePair(database: DatabaseBlock, before: Column, after?: Column): DatabaseBlock {
  const pair = abandonedPair(before, after);
  return pair?.databaseId === database.id ? withoutPair(database, pair.propertyId) : database;
}

/** What texts become where other types would read them wrongly as they are. */
const textReaders: Partial<Record<ColumnType, (text: string, region: Region) => CellValue>> = {
  // Amounts such as "1,234.50" would be missing in every sum.
  number(text, region) {
    const number = isAmount(text, region) ? readNumber(text, region) : undefined;
    return number === undefined || number === Number(text) ? text : number;
  },
  // As they are, they would be read month first, wherever they were written.
  date: (text, region) => (/^\s*\d{4}\s*$/.test(text) ? text : (readDate(text, region) ?? text)),
};

function convertCells(
  database: DatabaseBlock,
  current: Column,
  property: Column,
  device?: Region,
): { next: Column; changeCell?: (cell: CellValue | undefined) => CellValue | undefined } {
  if (current.type === property.type) return { next: property };
  if (isReferenceType(current.type) || isReferenceType(property.type)) {
    const holdsList = isReferenceType(property.type);
    return { next: property, changeCell: () => (holdsList ? [] : "") };
  }
  if (!isTagType(property.type)) {
    const read = textReaders[property.type];
    if (!read) return { next: property };
    const texts = database.rows
      .map((row) => row.cells[current.id])
      .filter((cell) => typeof cell === "string");
    const region = regionOfColumn(property, texts, device);
    return {
      next: property,
      changeCell: (cell) => (typeof cell === "string" ? read(cell, region) : cell),
    };
  }

  return readAsTags(
    property,
    database.rows.map((row) => row.cells[current.id]),
  );
}

const settingsThatNameProperties = [
  "boardColumnId",
  "calendarColumnId",
  "groupColumnId",
  "frozenColumnId",
] as const;

/** Removes a property with its cells. The last one stays: rows need a title. */
export function deleteProperty(database: DatabaseBlock, propertyId: string): DatabaseBlock {
  const columns = database.columns.filter(({ id }) => id !== propertyId);
  const deleted = database.columns.find(({ id }) => id === propertyId);
  if (!deleted || database.columns.length < 2) return database;
  const { sort, filters, templates, ...rest } = database;
  for (const setting of settingsThatNameProperties) {
    if (rest[setting] === propertyId) delete rest[setting];
  }
  const withoutCells = (rows: Row[]) => dropCells(rows, propertyId);
  const shrunk: DatabaseBlock = {
    ...rest,
    columns,
    rows: withoutCells(database.rows),
    ...(templates && { templates: withoutCells(templates) }),
    ...(filters && { filters: filters.filter((rule) => rule.columnId !== propertyId) }),
    ...(sort && sort.columnId !== propertyId && { sort }),
  };
  return leavePair(shrunk, deleted);
}

/** A property placed among the others, under a name that none of them has; a first status property also makes the columns of the board. */
export function insertProperty(
  database: DatabaseBlock,
  property: Column,
  index = database.columns.length,
): DatabaseBlock {
  const named = { ...property, name: freeName(database.columns, property.name) };
  const becomesBoard = property.type === "status" && !database.boardColumnId;
  return {
    ...database,
    columns: database.columns.toSpliced(index, 0, named),
    ...(becomesBoard && { boardColumnId: property.id }),
  };
}

/**
 * Puts a copy of a property, with every row's value, behind it. The copy of a two-way relation is one-way:
 * its pair can only follow one property.
 */
export function duplicateProperty(database: DatabaseBlock, propertyId: string): DatabaseBlock {
  const index = database.columns.findIndex(({ id }) => id === propertyId);
  const property = database.columns[index];
  if (!property) return database;
  const { relationPairColumnId: _pair, ...settings } = structuredClone(property);
  const copy: Column = {
    ...settings,
    id: newId("col"),
    name: freeName(database.columns, `${property.name} copy`),
  };
  const rows = mapShared(database.rows, (row) => {
    const cell = row.cells[propertyId];
    return cell === undefined ? row : { ...row, cells: { ...row.cells, [copy.id]: structuredClone(cell) } };
  });
  return { ...database, columns: database.columns.toSpliced(index + 1, 0, copy), rows };
}
