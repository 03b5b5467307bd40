import { cellFormOf } from "../kinds/propertyKinds.ts";
import type { CellValue, Column } from "../records.ts";
import { addOptions, tagSpeller } from "./options.ts";
import { tagList } from "./tagList.ts";

/** A property that chooses among options from now on, with those that some cells name; `changeCell` gives their form. */
export function readAsTags(property: Column, cells: readonly (CellValue | undefined)[]) {
  const isText = (cell: CellValue | undefined) => typeof cell !== "boolean";
  const next = addOptions(
    property,
    cells.filter(isText).flatMap((cell) => tagList(property, cell)),
  );
  const holdsList = cellFormOf(property.type) === "multiselect";
  const isTags = (cell: CellValue | undefined) =>
    holdsList && isText(cell) && cell !== undefined && cell !== null;
  const spell = tagSpeller(next);
  const changeCell = (cell: CellValue | undefined) => spell(isTags(cell) ? tagList(property, cell) : cell);
  return { next, changeCell };
}
