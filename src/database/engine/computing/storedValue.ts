import type { FormulaValue } from "../../../formula/formulaValue.ts";
import { idList } from "../../../model/databaseIndex.ts";
import { parseFileCells } from "../../../model/fileCells.ts";
import { cellFormOf, type DerivedType } from "../../../model/kinds/propertyKinds.ts";
import { type Person, personNameIn } from "../../../model/people.ts";
import type { CellValue, Column, Row, Time } from "../../../model/records.ts";
import { isEmptyCell, isTicked, plainCellText } from "../cells/cellValues.ts";
import { dateInCell } from "../reading/readDate.ts";

const dateOf = (time: Time | undefined) => (time === undefined ? null : new Date(time));

function numberOf(cell: CellValue | undefined): FormulaValue {
  if (isEmptyCell(cell) || (typeof cell === "string" && cell.trim() === "")) return null;
  return Number(cell);
}

function itemsOf(cell: CellValue | undefined): FormulaValue {
  if (Array.isArray(cell)) return cell;
  return cell
    ? String(cell)
        .split(",")
        .map((item) => item.trim())
    : [];
}

/** What the row itself says; other properties leave what a former type stored. */
function derivedValue({ id, type }: Column, row: Row, people: readonly Person[]): FormulaValue {
  const nameOf = (person: string | undefined) => (person === undefined ? "" : personNameIn(people, person));
  switch (type as DerivedType) {
    case "created_time":
      return dateOf(row.createdAt);
    case "last_edited_time":
      return dateOf(row.updatedAt ?? row.createdAt);
    case "created_by":
      return nameOf(row.createdBy);
    case "last_edited_by":
      return nameOf(row.updatedBy ?? row.createdBy);
    case "button":
    case "formula":
    case "id":
    case "rollup":
      return plainCellText(row.cells[id]);
  }
}

/** The value of a cell as its row alone says it. */
export function storedValue(column: Column, row: Row, people: readonly Person[]): FormulaValue {
  const cell = row.cells[column.id];
  switch (cellFormOf(column.type)) {
    case "number":
      return numberOf(cell);
    case "checkbox":
      return isTicked(cell);
    case "date":
      return typeof cell === "string" && cell !== "" ? dateInCell(cell) : null;
    case "multiselect":
      return itemsOf(cell);
    case "person":
      return idList(cell).map((person) => personNameIn(people, person));
    case "files":
      return parseFileCells(cell).map(({ name }) => name);
    case "text":
    case "select":
    case "relation":
      return plainCellText(cell);
    case null:
      return derivedValue(column, row, people);
  }
}
