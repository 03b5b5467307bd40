import { isDerivedProperty, isTagType } from "../../../database/engine/properties/propertyTypes.ts";
import { mapShared } from "../../../model/mapShared.ts";
import type { CellValue, Column, DatabaseBlock } from "../../../model/records.ts";
import { withNewOptions } from "../looseCells.ts";

/** Keys in the values of a row that mean its icon and cover, not a property. */
export const rowSpecialKeys: readonly string[] = ["_icon", "_cover"];

/** Whether tools leave the cells alone: they work themselves out, or only a person can fill them. */
export const isClosedToTools = (column: Pick<Column, "type">): boolean =>
  isDerivedProperty(column) || column.type === "files";

/** Collects the tags that rows bring, to make options of those that are new. */
export class NewTags {
  readonly #tags = new Map<string, string[]>();

  note({ id, type }: Column, cell: CellValue): void {
    if (!isTagType(type)) return;
    const tags = this.#tags.get(id) ?? [];
    this.#tags.set(id, tags);
    if (Array.isArray(cell)) tags.push(...cell);
    else if (cell) tags.push(String(cell));
  }

  addTo(database: DatabaseBlock): DatabaseBlock {
    const columns = mapShared(database.columns, (column) =>
      withNewOptions(column, this.#tags.get(column.id) ?? []),
    );
    return columns === database.columns ? database : { ...database, columns };
  }
}
