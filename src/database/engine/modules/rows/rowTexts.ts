import { isDate } from "../../../../formula/formulaValue.ts";
import { valueToText } from "../../../../formula/values/valueToText.ts";
import { localize } from "../../../../i18n/localize.ts";
import { dateValueLabel, parseDateValue } from "../../../../model/dateValues.ts";
import { cellFormOf } from "../../../../model/kinds/propertyKinds.ts";
import type { Column, Row } from "../../../../model/records.ts";
import { dateTimeLabel } from "../../cells/dateTimeLabel.ts";
import { formatColumnNumber } from "../../cells/numberFormat.ts";
import type { RowSelection } from "./selectRows.ts";

/** What a cell reads, as people see it in the table. */
export function cellText({ cells }: Pick<RowSelection, "cells">, row: Row, column: Column): string {
  const stored = row.cells[column.id];
  const date =
    cellFormOf(column.type) === "date" && typeof stored === "string" ? parseDateValue(stored) : null;
  if (date) return dateValueLabel(date, false);
  const value = cells.valueOf(row, column);
  if (typeof value === "number") return formatColumnNumber(value, column.number);
  return (isDate(value) ? dateTimeLabel(value) : valueToText(value)).trim();
}

/** The property that names rows; the first one when the chosen one is gone. */
export const nameColumn = ({ database: { columns } }: RowSelection, nameId: string | undefined) =>
  columns.find(({ id }) => id === nameId) ?? columns[0];

export function rowNamer(selection: RowSelection, nameId: string | undefined): (row: Row) => string {
  const column = nameColumn(selection, nameId);
  const untitled = localize("Untitled");
  if (!column) return () => untitled;
  return (row) => cellText(selection, row, column) || untitled;
}
