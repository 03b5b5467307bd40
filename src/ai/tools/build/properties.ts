/*
 * Makes and changes the properties of one database after the plans of a call. `addColumns` splits
 * the plans by whether their name is already there, changes the existing properties one at a time,
 * then adds the new ones in a single edit and links them. Edits go through the builder, which also
 * gathers formula ids, counts and the names of changed properties. A plan that can't be carried
 * out throws a `BuildError`.
 */
import { isTagType } from "../../../database/engine/properties/propertyTypes.ts";
import { changePropertyType, updateProperty } from "../../../database/engine/properties/schemaChanges.ts";
import { addOption, findOption } from "../../../database/engine/properties/tagOptions.ts";
import type { ColorName } from "../../../model/colors.ts";
import { newId } from "../../../model/ids.ts";
import { amountTypes } from "../../../model/kinds/propertyKinds.ts";
import { deepEqual } from "../../../model/merge/deepEqual.ts";
import type { Column, ColumnType } from "../../../model/records.ts";
import { optionColorCycle } from "../looseCells.ts";
import { BuildError } from "../tool.ts";
import { sameName } from "../toolRecords.ts";
import { knownPropertyTypes, type OptionPlan, type PropertyPlan } from "./propertyPlan.ts";
import { linkRelation, linkRollup } from "./relations.ts";
import type { WorkspaceBuilder } from "./workspaceBuilder.ts";

const defaultStatusOptions: readonly OptionPlan[] = [
  { name: "Not started", color: "gray" },
  { name: "In progress", color: "blue" },
  { name: "Done", color: "green" },
];

/** Values of other types cannot become links, people or files, nor the other way round. */
const fixedTypes: readonly ColumnType[] = ["relation", "rollup", "person", "files"];

/**
 * Narrows the free text of a plan to a type that tools make. An empty type throws too, so a new
 * property must name one, while a change may leave it out.
 */
function knownType(type: string, name: string): ColumnType {
  const known = knownPropertyTypes.find((one) => one === type);
  if (!known) throw new BuildError(`"${name}" has an unknown type "${type}".`);
  return known;
}

const lacksFormula = (name: string) =>
  new BuildError(`Formula "${name}" needs a formula, e.g. prop("Price") * prop("Qty").`);

function optionFields(
  type: ColumnType,
  planned: readonly OptionPlan[],
): Pick<Column, "options" | "optionColors"> {
  if (!isTagType(type)) return {};
  const options = planned.length === 0 && type === "status" ? defaultStatusOptions : planned;
  // An option without a colour takes the one at its own place in the cycle, and planned colours
  // use up a place too: if only the first of two has a colour, the second still gets the cycle's
  // second one.
  const colorOf = ({ name, color }: OptionPlan, index: number) =>
    [name, color ?? optionColorCycle[index % optionColorCycle.length]] as const;
  return {
    options: options.map(({ name }) => name),
    optionColors: Object.fromEntries(options.map(colorOf)) as Record<string, ColorName>,
  };
}

/** A new property. Relations and rollups are linked once they stand in their database. */
export function makeColumn(builder: WorkspaceBuilder, plan: PropertyPlan): Column {
  const { name, format, formula } = plan;
  const type = knownType(plan.type, name);
  const column: Column = {
    id: newId("col"),
    name,
    type,
    width: type === "text" ? 220 : 160,
    ...optionFields(type, plan.options),
    ...(format && amountTypes.includes(type) && { number: { format } }),
  };
  if (type !== "formula") return column;
  // Thrown before the id and the count are noted, so a refused formula leaves no trace of itself
  // on the builder.
  if (!formula) throw lacksFormula(name);
  builder.formulaIds.add(column.id);
  builder.counts.formulas++;
  return { ...column, formula };
}

/** The options that are there stay; planned ones join them, or give them their colour. */
function withOptions(column: Column, planned: readonly OptionPlan[]): Column {
  return planned.reduce((current, { name, color }) => {
    const next = addOption(current, name);
    // The colour is kept under the option that `findOption` gives back, not under the name as
    // planned, so that it belongs to an entry of the list.
    const option = color && findOption(next, name);
    return option ? { ...next, optionColors: { ...next.optionColors, [option]: color } } : next;
  }, column);
}

function changedColumn(column: Column, plan: PropertyPlan): Column {
  const { name, options, format, formula } = plan;
  // People make properties of types that tools don't.
  const type = !plan.type || plan.type === column.type ? column.type : knownType(plan.type, name);
  // Text to relation is refused, and so is files to text. A plan that names no type, or the
  // present one, never gets here with two different types.
  if (type !== column.type && (fixedTypes.includes(type) || fixedTypes.includes(column.type)))
    throw new BuildError(
      `"${name}" can't change from ${column.type} to ${type}: its values would be lost. Add a new property instead.`,
    );
  const typed = changePropertyType(column, type);
  // Planned options take the place of those that a new status begins with.
  const isNewList = options.length > 0 && !column.options?.length;
  const next: Column = {
    ...(isTagType(type)
      ? withOptions(isNewList ? { ...typed, options: [], optionColors: {} } : typed, options)
      : typed),
    ...(format && amountTypes.includes(type) && { number: { ...column.number, format } }),
    ...(type === "formula" && formula && { formula }),
  };
  // Looks at the finished column, not at the plan: a formula that is already there may be renamed
  // or formatted without repeating its text, but a property that turns into one must bring it.
  if (type === "formula" && !next.formula?.trim()) throw lacksFormula(name);
  return next;
}

/** Changes a property in place, with what the rows hold for it. */
function changeColumn(
  builder: WorkspaceBuilder,
  databaseId: string,
  column: Column,
  plan: PropertyPlan,
): void {
  const next = changedColumn(column, plan);
  const isRenamed = plan.rename !== "" && !sameName(plan.rename, column.name);
  const others = builder.get(databaseId).columns;
  // The column itself is among `others` but can't match, since `isRenamed` already says that the
  // new name differs from its own.
  if (isRenamed && others.some(({ name }) => sameName(name, plan.rename)))
    throw new BuildError(`There is already a property "${plan.rename}".`);
  // `next` was built afresh by `changedColumn`, so setting its name leaves the column in the
  // workspace as it was.
  if (isRenamed) next.name = plan.rename;
  if (next.type === "formula") builder.formulaIds.add(column.id);
  // A plan that repeats what is there makes no edit and isn't listed in `changed`.
  if (deepEqual(next, column)) return;
  builder.edit(databaseId, (database) => updateProperty(database, column.id, next));
  builder.changed.push(isRenamed ? `${column.name} → ${next.name}` : column.name);
}

/** Changes the properties that are there under a planned name, and adds the others. */
export function addColumns(
  builder: WorkspaceBuilder,
  databaseId: string,
  plans: readonly PropertyPlan[],
): void {
  // Read once, before any edit, so planned names mean those that the call found: if one plan
  // renames A to B, a later plan for A still reaches the same property through its id.
  const { columns } = builder.get(databaseId);
  const findColumn = ({ name }: PropertyPlan) => columns.find((column) => sameName(column.name, name));
  const added = plans.filter((plan) => !findColumn(plan));
  // Comes before the first change, so that a double among the new names stops the call with
  // nothing edited here.
  refuseDoubles(added);
  for (const plan of plans) {
    const { id } = findColumn(plan) ?? {};
    // An earlier plan may have changed it, or a formula that reads what it renamed.
    const column = id && builder.get(databaseId).columns.find((one) => one.id === id);
    if (column) changeColumn(builder, databaseId, column, plan);
  }
  if (added.length === 0) return;
  const made = added.map((plan) => makeColumn(builder, plan));
  // All new columns go in before any is linked, as linking looks them up by name in the database.
  builder.edit(databaseId, (database) => ({ ...database, columns: [...database.columns, ...made] }));
  for (const plan of added) linkRelation(builder, databaseId, plan);
  // A second loop, because a rollup may follow a relation that stands later in the plans, and
  // needs the target that `linkRelation` has set on it.
  for (const plan of added) linkRollup(builder, databaseId, plan);
}

/** Of two properties with one name, formulas and tools would find the first only. */
export function refuseDoubles(plans: readonly PropertyPlan[]): void {
  // `findIndex` gives the first plan of that name. For Due, Owner, Due the third plan has index 2
  // but finds 0, so it is the double.
  const double = plans.find(
    ({ name }, index) => plans.findIndex((plan) => sameName(plan.name, name)) < index,
  );
  if (double) throw new BuildError(`There is already a property "${double.name}".`);
}
