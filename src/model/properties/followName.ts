import { mapShared } from "../mapShared.ts";
import type { Column } from "../records.ts";
import { renameInFormula } from "./renameInFormula.ts";

/** The property that formulas mean by a name: the first of that name, and the exact name over one in other letters. */
function columnNamed(columns: readonly Column[], name: string): Column | undefined {
  const loose = name.toLowerCase();
  return (
    columns.find((column) => column.name === name) ??
    columns.find((column) => column.name.toLowerCase() === loose)
  );
}

/** Formulas name the properties that they read: those that read a renamed one go on reading it. */
export function followName(columns: Column[], before: Column, after: Column): Column[] {
  if (before.name === after.name) return columns;
  const old = columns.with(columns.indexOf(after), before);
  return mapShared(columns, (column) => {
    if (column.type !== "formula" || !column.formula) return column;
    const isRenamed = (name: string) => columnNamed(old, name) === before;
    const formula = renameInFormula(column.formula, isRenamed, after.name);
    return formula === column.formula ? column : { ...column, formula };
  });
}
