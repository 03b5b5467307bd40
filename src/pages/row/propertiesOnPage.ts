/*
 * Picks the columns that a row's page lists, in database order: the first is skipped, templates
 * lose the ones that aren't editable, and visibility decides about the rest.
 */
import { idList } from "../../model/databaseIndex.ts";
import { isEditableColumn } from "../../model/pageRules.ts";
import type { Column, DatabaseBlock, Row } from "../../model/records.ts";

/** The properties on the page of a row, below its title. */
export function propertiesOnPage({ columns }: DatabaseBlock, row: Row, isTemplate: boolean): Column[] {
  return columns.slice(1).filter((column) => {
    if (isTemplate && !isEditableColumn(column)) return false;
    if (column.pageVisibility === "hide") return false;
    // Without a setting, even an empty property stays.
    return column.pageVisibility !== "hide_empty" || idList(row.cells[column.id]).length > 0;
  });
}
