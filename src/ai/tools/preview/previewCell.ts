import { isTicked } from "../../../database/engine/cells/cellValues.ts";
import { findRow } from "../../../database/engine/rows/findRow.ts";
import { type DatabaseIndex, idList, rowTitle } from "../../../model/databaseIndex.ts";
import { cellText } from "../../../model/fileCells.ts";
import { cellFormOf } from "../../../model/kinds/propertyKinds.ts";
import { personName } from "../../../model/people.ts";
import type { CellValue, Column } from "../../../model/records.ts";

/** What stands on a card for a value that works itself out. */
export const computedSign = "ƒ";

/** Kept, since making one takes longer than all else about a cell. */
const numbers = new Intl.NumberFormat(undefined, { maximumFractionDigits: 10 });

/** A cell as a card shows it. Linked rows are looked up among the databases. */
export function previewCell(column: Column, value: CellValue | undefined, databases: DatabaseIndex): string {
  switch (cellFormOf(column.type)) {
    case null:
      return computedSign;
    case "checkbox":
      return isTicked(value) ? "✓" : "";
    case "number":
      return typeof value === "number" ? numbers.format(value) : "";
    case "person":
      return idList(value).map(personName).join(", ");
    case "relation": {
      const related = databases.get(column.relationDatabaseId ?? "")?.block;
      const titleOf = (id: string) => {
        const row = related && findRow(related, id);
        return row ? rowTitle(related, row) : "?";
      };
      return idList(value).map(titleOf).join(", ");
    }
    default:
      return cellText(column.type, value);
  }
}
