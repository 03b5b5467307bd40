import type { DatabaseBlock, Row } from "../../../../model/records.ts";
import { isTicked } from "../../cells/cellValues.ts";

/** Whether rows are done: those that are ticked, or whose cell says one of the given words. */
export type DoneTest = (row: Row) => boolean;

/**
 * Looks the property up once for all rows; undefined when the database has none of the id. Without words of its
 * own the last option means done.
 */
export function doneTest(
  { columns }: DatabaseBlock,
  doneId: string | undefined,
  doneValues: readonly string[] = [],
): DoneTest | undefined {
  const column = columns.find(({ id }) => id === doneId);
  if (!column) return undefined;
  const { id, type, options = [] } = column;
  if (type === "checkbox") return ({ cells }) => isTicked(cells[id]);
  // Words of another database, or of an option that has a new name, say nothing here.
  const chosen = doneValues.filter((word) => options.includes(word));
  const words = chosen.length > 0 ? chosen : options.slice(-1);
  return ({ cells }) => words.includes(cells[id] as string);
}
