import { mapShared } from "../mapShared.ts";
import type { Column } from "../records.ts";
import { renameInFormula } from "./renameInFormula.ts";

/** The place of the property that formulas mean by a name: the exact name wins over one in other letters. */
function placeOfName(columns: readonly Column[], name: string): number {
  const exact = columns.findIndex((column) => column.name === name);
  const loose = name.toLowerCase();
  return exact === -1 ? columns.findIndex((column) => column.name.toLowerCase() === loose) : exact;
}

/** Properties of which some were renamed in place: formulas name those that they read, and go on reading them. */
export function followNames(before: readonly Column[], after: Column[]): Column[] {
  if (after.every(({ name }, at) => name === before[at]?.name)) return after;
  return mapShared(after, (column) => {
    if (column.type !== "formula" || !column.formula) return column;
    const formula = renameInFormula(column.formula, (name) => {
      const place = placeOfName(before, name);
      const newName = after[place]?.name;
      return newName === before[place]?.name ? undefined : newName;
    });
    return formula === column.formula ? column : { ...column, formula };
  });
}
