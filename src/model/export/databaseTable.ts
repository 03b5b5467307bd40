import { dateValueLabel, parseDateValue } from "../dateValues.ts";
import { cellText } from "../fileCells.ts";
import { cellFormOf, isPlainType } from "../kinds/propertyKinds.ts";
import { isDataImageUrl, isFileRef } from "../media/mediaRefs.ts";
import type { PageMap } from "../pageMap.ts";
import type { CellValue, ColumnType, DatabaseBlock, PageLinkBlock } from "../records.ts";

/** Others say nothing outside the workspace. */
const isExported = (type: ColumnType) => isPlainType(type) || type === "files";

export function exportCellText(value: CellValue | undefined): string {
  if (value === true) return "✓";
  if (value === false || value === null || value === undefined) return "";
  return Array.isArray(value) ? value.join(", ") : String(value);
}

/** What strangers read in a cell: dates as people write them, and files by their names. */
function publishedCellText(type: ColumnType, value: CellValue | undefined): string {
  const date = cellFormOf(type) === "date" && typeof value === "string" ? parseDateValue(value) : null;
  if (date) return dateValueLabel(date, false);
  return type === "files" ? cellText(type, value) : exportCellText(value);
}

/** A database as rows of texts, the names of its properties first; empty when none is to be shown. */
export function databaseTable(
  { columns, rows, hiddenColumnIds }: DatabaseBlock,
  isPublished = false,
): string[][] {
  const isHidden = (id: string, hidden?: boolean) => hiddenColumnIds?.includes(id) ?? hidden === true;
  const shown = columns.filter(({ id, type, hidden }) => !isHidden(id, hidden) && isExported(type));
  if (shown.length === 0) return [];
  const cells = rows.map((row) =>
    shown.map(({ id, type }) =>
      isPublished ? publishedCellText(type, row.cells[id]) : exportCellText(row.cells[id]),
    ),
  );
  return [shown.map((column) => column.name), ...cells];
}

/** The icon of a page where it can stand in a text; a picture cannot. */
export function textIcon(icon: string | undefined): string {
  return icon && !isDataImageUrl(icon) && !isFileRef(icon) ? icon : "";
}

export function pageLinkText({ pageId }: PageLinkBlock, pages: PageMap): string {
  const page = pages[pageId];
  if (!page) return "Untitled";
  return [textIcon(page.icon), page.title || "Untitled"].filter(Boolean).join(" ");
}
