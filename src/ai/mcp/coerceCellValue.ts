import type { Person } from "../../model/people.ts";
import type { CellValue, Column, ColumnType } from "../../model/records.ts";
import { isBlankValue, looseCellValue } from "../tools/looseCells.ts";
import { McpToolError } from "../tools/tool.ts";

const wantedValues: { readonly [Type in ColumnType]?: string } = {
  number: "a number",
  date: "a YYYY-MM-DD date",
  person: "the name of a member",
  multiselect: "a list of texts",
  relation: "titles of rows",
};

const longestQuote = 200;

export function refuseValue({ name, type }: Column, value: unknown): never {
  const given = JSON.stringify(value).slice(0, longestQuote);
  throw new McpToolError(`"${name}" needs ${wantedValues[type] ?? "a text"}, not ${given}.`);
}

/** What a cell holds for a value that an app gave; nothing for an empty one. A value that does not fit is refused. */
export const coerceCellValue = (
  column: Column,
  value: unknown,
  people: readonly Person[],
  stored?: CellValue,
): CellValue | undefined =>
  isBlankValue(value)
    ? undefined
    : (looseCellValue(column, value, people, stored) ?? refuseValue(column, value));
