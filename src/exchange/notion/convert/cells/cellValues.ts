import type { ColorName } from "../../../../model/colors.ts";
import type { CellValue, ColumnType } from "../../../../model/records.ts";
import { baseName } from "../../fileNames.ts";
import { decodeUriSafe } from "../notionPaths.ts";
import { type GuessedType, isTrueValue } from "./columnTypes.ts";
import { splitList } from "./foldText.ts";
import { type DayMonthOrder, parseImportDateRange } from "./importDates.ts";

/** The value that a cell of a guessed type stores. */
export function convertCell(text: string, type: GuessedType, order: DayMonthOrder = "md"): CellValue {
  const value = text.trim();
  switch (type) {
    case "number":
      // An unknown number is none: as 0 it would count in averages.
      return value === "" ? null : Number(value);
    case "checkbox":
      return isTrueValue(value);
    case "multiselect":
      return splitList(value);
    case "date":
      return parseImportDateRange(value, order) ?? value;
    case "files":
      return splitList(value)
        .map((path) => decodeUriSafe(baseName(path)))
        .join(", ");
    default:
      return value;
  }
}

const statusColors: readonly ColorName[] = [
  ...(["gray", "blue", "green", "yellow", "purple"] as const),
  ...(["orange", "pink", "red", "brown"] as const),
];
const optionColors: readonly ColorName[] = [
  ...(["blue", "purple", "green", "orange", "pink"] as const),
  ...(["yellow", "red", "brown", "gray"] as const),
];

/** Colours for options in the order in which they were met. */
export function optionColorsFor(options: readonly string[], type: ColumnType): Record<string, ColorName> {
  const colors = type === "status" ? statusColors : optionColors;
  // Made from entries, so that an option may have any name, "__proto__" too.
  return Object.fromEntries(
    options.map((option, index) => [option, colors[index % colors.length] as ColorName]),
  );
}
