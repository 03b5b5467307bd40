/*
 * Reads what a model wrote about one property into a plan of a fixed shape. Texts come out
 * trimmed, and empty instead of missing, while settings for relations and rollups are there only
 * if the type asks for them. A missing name is refused at once; types and rollup functions are
 * checked later, by the code that makes and links columns.
 */
import { type ColorName, inlineColors } from "../../../model/colors.ts";
import { isPlainObject } from "../../../model/merge/deepEqual.ts";
import type { ColumnType } from "../../../model/records.ts";
import { BuildError } from "../tool.ts";
import { planList, planRecord, planText } from "./planValues.ts";

/** The types of property that tools make. */
export const knownPropertyTypes = [
  ...(["text", "number", "select", "multiselect", "status", "date", "checkbox", "url", "email"] as const),
  ...(["phone", "files", "place", "formula", "relation", "rollup", "created_time"] as const),
  ...(["last_edited_time", "id", "person"] as const),
] satisfies ColumnType[];

export interface OptionPlan {
  name: string;
  color?: ColorName;
}

/** One property as a model plans it, to be made or to change one that is there. */
export interface PropertyPlan {
  name: string;
  /** Empty when the plan names none. */
  type: string;
  options: readonly OptionPlan[];
  format: string;
  formula: string;
  /**
   * Two-way unless the plan says `twoWay: false`, and limited only if its `limit` is "one".
   */
  relation?: { database: string; twoWay: boolean; reverseName: string; isLimited: boolean };
  rollup?: { relation: string; property: string; fn: string };
  /** A new name for a property that is there; empty to keep its name. */
  rename: string;
}

/**
 * Takes bare names as well as records. An unknown colour is dropped but its option stays. Empty
 * names are skipped, and of equal names the first wins: "A" followed by A in blue gives A without
 * a colour.
 */
function readOptions(value: unknown): OptionPlan[] {
  const options = new Map<string, OptionPlan>();
  for (const item of planList(value)) {
    const plan = isPlainObject(item) ? item : { name: item };
    const name = planText(plan, "name");
    const color = inlineColors.find((one) => one === plan.color);
    if (name && !options.has(name)) options.set(name, { name, ...(color && { color }) });
  }
  return [...options.values()];
}

export function readPropertyPlan(value: unknown): PropertyPlan {
  const plan = planRecord(value);
  const name = planText(plan, "name");
  if (!name) throw new BuildError("Every property needs a name.");
  // Anything but a record counts as an empty one, so the fields below can be read without checks.
  const [relation, rollup] = [planRecord(plan.relation), planRecord(plan.rollup)];
  const type = planText(plan, "type");
  return {
    name,
    type,
    options: readOptions(plan.options),
    format: planText(plan, "format"),
    formula: planText(plan, "formula"),
    rename: planText(plan, "rename"),
    ...(type === "relation" && {
      relation: {
        database: planText(relation, "database"),
        twoWay: relation.twoWay !== false,
        reverseName: planText(relation, "reverseName"),
        isLimited: relation.limit === "one",
      },
    }),
    ...(type === "rollup" && {
      rollup: {
        relation: planText(rollup, "relation"),
        property: planText(rollup, "property"),
        fn: planText(rollup, "function") || "show_original",
      },
    }),
  };
}
