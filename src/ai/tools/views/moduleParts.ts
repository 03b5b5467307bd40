/*
 * Turns a plan, as a model wrote it, into what a module keeps beside its source: the roles its
 * columns play, how values are reduced, and options. `moduleParts` holds one builder for each
 * built type, and a builder reads plain settings from `pick.plan` while it gets its columns
 * through the `RolePicker`.
 */
import type { ModuleOptions, ModuleRole } from "../../../database/engine/modules/moduleConfig.ts";
import { type PlanRecord, planList, planText } from "../build/planValues.ts";
import { planChoice } from "./planChoice.ts";
import type { BuiltModule, RolePicker } from "./RolePicker.ts";

/** The number in a field of a plan, which models also write as text. */
export function planNumber(plan: PlanRecord, field: string): number | undefined {
  // Empty text is ruled out first, because `Number("")` is 0 and a blank field would pass for a
  // real zero.
  const text = planText(plan, field);
  return text !== "" && Number.isFinite(Number(text)) ? Number(text) : undefined;
}

/** What a module keeps beside its source. */
export interface ModuleParts {
  roles: { [Role in ModuleRole]?: string | undefined };
  reduce?: string;
  options?: ModuleOptions;
}

function numberParts(pick: RolePicker): ModuleParts {
  const fn = planText(pick.plan, "function");
  const isFigure = fn !== "" && fn !== "next" && fn !== "each";
  // With "avg" the reduce is "avg"; with "next" and a value it is "sum"; with neither a function
  // nor a value it is "count", which needs no value column.
  const reduce = isFigure ? fn : planText(pick.plan, "value") ? "sum" : "count";
  const compare = planText(pick.plan, "compare");
  return {
    reduce,
    roles: {
      ...(reduce !== "count" && { value: pick.need("value") }),
      ...(compare && { date: pick.need("date") }),
    },
    ...(compare && { options: { compare } }),
  };
}

export const moduleParts: { readonly [Type in BuiltModule]: (pick: RolePicker) => ModuleParts } = {
  countdown: (pick) => ({
    roles: { date: pick.need("date"), done: pick.find("done") },
    ...(pick.plan.function === "each" && { reduce: "each" }),
  }),
  timeline: (pick) => {
    // A missing number and 0 both leave the options out.
    const days = planNumber(pick.plan, "days");
    return {
      roles: { date: pick.need("date"), done: pick.find("done") },
      ...(days && { options: { days } }),
    };
  },
  // Its dates stand in its source, one for each database.
  agenda: () => ({ roles: {} }),
  habits: (pick) => ({ roles: { date: pick.need("date"), done: pick.need("done") } }),
  number: numberParts,
  progress: (pick) => {
    const target = planNumber(pick.plan, "target");
    // Compared with undefined, so a target of 0 still measures a value against it.
    if (target === undefined) return { roles: { done: pick.need("done") } };
    return { roles: { value: pick.need("value") }, options: { target } };
  },
  breakdown: (pick) => {
    // Any function but these two counts rows.
    const reduce = planChoice(pick.plan, "function", ["sum", "avg"]) ?? "count";
    const value = reduce === "count" ? {} : { value: pick.need("value") };
    return { reduce, roles: { group: pick.need("group"), ...value } };
  },
  spotlight: (pick) => {
    const props = planList(pick.plan.show).map((name) => pick.columnId(name));
    const chosen = planChoice(pick.plan, "pick", ["latest"]) ?? "daily";
    return { roles: {}, options: { pick: chosen, ...(props.length > 0 && { props }) } };
  },
};
