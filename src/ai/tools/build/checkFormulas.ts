/*
 * Runs new and changed formulas once before a tool hands back its result, so that one that can't
 * work stops the call. No real row is read: prop answers with a sample that suits the type of the
 * property, and the result of the formula is dropped. Faults that come from the samples don't
 * count.
 */
import { schemaOf } from "../../../database/engine/computing/schema.ts";
import { evaluateFormula } from "../../../formula/evaluateFormula.ts";
import { FormulaError, type FormulaValue } from "../../../formula/formulaValue.ts";
import { databasesIn } from "../../../model/databaseIndex.ts";
import { cellFormOf } from "../../../model/kinds/propertyKinds.ts";
import type { Column, DatabaseBlock } from "../../../model/records.ts";
import { BuildError } from "../tool.ts";
import type { WorkspaceBuilder } from "./workspaceBuilder.ts";

/** What a property may hold, to try a formula with. */
function sampleOf({ type, rollup }: Column, now: Date): FormulaValue {
  // These types are settled before the cell form is asked. A rollup that shows values gives a
  // list, any other a number. A formula gives null, so trying one formula never runs another.
  switch (type) {
    case "created_time":
    case "last_edited_time":
      return now;
    case "rollup":
      return ["show_original", "show_unique"].includes(rollup?.fn ?? "") ? ["x"] : 0;
    case "formula":
    case "id":
      return null;
  }
  switch (cellFormOf(type)) {
    case "number":
      return 0;
    case "checkbox":
      return false;
    case "date":
      return now;
    case "relation":
    case "multiselect":
    case "person":
    case "files":
      return ["x"];
    default:
      return "x";
  }
}

/** Faults that lie in the samples: with real values the formula may well run. */
const isOfSamples = (message: string) =>
  /^Expected a (?:number|date)|is not a date|valid pattern|too complex/.test(message);

function findFault({ columns }: DatabaseBlock, formula: string, now: Date): string | undefined {
  const prop = (name: string) => {
    // An unknown name finds no column, and the error thrown for it passes through the same catch
    // as those of the formula itself.
    const column = columns[schemaOf(columns).placeOfName(name)];
    if (column) return sampleOf(column, now);
    const names = columns.map((one) => one.name).join(", ");
    throw new FormulaError(`There is no property called “${name}”. This database has: ${names}`);
  };
  try {
    evaluateFormula(formula, { rowId: "sample", prop });
    return undefined;
  } catch (error) {
    return error instanceof FormulaError && !isOfSamples(error.message) ? error.message : undefined;
  }
}

const relationAdvice =
  ' A relation inside a formula is only a list of titles, so current.prop("Property") can\'t read the related rows.' +
  " Add a formula property to the related database and roll it up (show_original), then use that rollup in this formula.";

/** Tries every formula that this call made or changed, and refuses the call when one cannot run. */
export function checkFormulas(builder: WorkspaceBuilder): void {
  if (builder.formulaIds.size === 0) return;
  for (const database of builder.touchedPages().flatMap(({ blocks }) => databasesIn(blocks))) {
    for (const { id, name, type, formula } of database.columns) {
      // A formula that this call left alone isn't tried, so an old fault in it doesn't block other
      // changes.
      if (type !== "formula" || !formula || !builder.formulaIds.has(id)) continue;
      const fault = findFault(database, formula, new Date(builder.context.by.now));
      if (fault === undefined) continue;
      const advice = fault.startsWith("prop() takes") ? relationAdvice : "";
      // The first fault ends the call. The period is added here, which is why the message about an
      // unknown property ends without one.
      throw new BuildError(`The formula "${name}" in "${database.title}" can't run: ${fault}.${advice}`);
    }
  }
}
