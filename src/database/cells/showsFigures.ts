import { cellFormOf } from "../../model/kinds/propertyKinds.ts";
import type { Column } from "../../model/records.ts";
import type { DatabaseView } from "../views/databaseView.ts";

/** Whether the cells of a property hold plain numbers, which stand at their right. The first row tells of computed ones. */
export function showsFigures(
  { filteredRows, cellOf }: Pick<DatabaseView, "filteredRows" | "cellOf">,
  column: Column,
): boolean {
  const { type, number } = column;
  if (number?.showAs && number.showAs !== "number") return false;
  const [row] = filteredRows;
  const isComputed = type === "formula" || type === "rollup";
  return (
    cellFormOf(type) === "number" ||
    (isComputed && row !== undefined && typeof cellOf(row, column).value === "number")
  );
}
