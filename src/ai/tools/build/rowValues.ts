import { isDerivedProperty, isTagType } from "../../../database/engine/properties/propertyTypes.ts";
import { readDate } from "../../../database/engine/reading/readDate.ts";
import { mapShared } from "../../../model/mapShared.ts";
import type { Person } from "../../../model/people.ts";
import type { CellValue, Column, DatabaseBlock } from "../../../model/records.ts";
import { looseCellValue, withNewOptions } from "../looseCells.ts";

/** Keys in the values of a row that mean its icon and cover, not a property. */
export const rowSpecialKeys: readonly string[] = ["_icon", "_cover"];

/** Whether tools leave the cells alone: they work themselves out, or only a person can fill them. */
export const isClosedToTools = (column: Pick<Column, "type">): boolean =>
  isDerivedProperty(column) || column.type === "files";

/** What a cell holds for a value that a model wrote; undefined when it does not fit. Relations are not for this. */
export function cellValue(
  column: Pick<Column, "type">,
  value: unknown,
  people: readonly Person[],
): CellValue | undefined {
  const cell = looseCellValue(column, value, people);
  // A text that begins as dates are stored means that day, and none when no calendar has it.
  if (
    cell !== undefined ||
    column.type !== "date" ||
    typeof value !== "string" ||
    /^\d{4}-\d{2}-\d{2}/.test(value)
  )
    return cell;
  return readDate(value, false)?.slice(0, 10);
}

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
