import { readFilterValue } from "../../../database/engine/views/filterOperators.ts";
import { newId } from "../../../model/ids.ts";
import type { DatabaseBlock, FilterRule, SortRule } from "../../../model/records.ts";
import { type PlanRecord, planList, planRecord, planText } from "../build/planValues.ts";
import type { WorkspaceBuilder } from "../build/workspaceBuilder.ts";
import { isPlanned } from "./planChoice.ts";

/** The rules that narrow the rows; undefined when the plan says nothing of any. */
export function buildFilters(
  builder: WorkspaceBuilder,
  database: DatabaseBlock,
  plan: PlanRecord,
): FilterRule[] | undefined {
  if (!isPlanned(plan, "filters")) return undefined;
  return planList(plan.filters)
    .map(planRecord)
    .map((filter) => {
      const column = builder.column(database, filter.property);
      const value = readFilterValue(column, planText(filter, "value"));
      return { id: newId("filter"), columnId: column.id, operator: planText(filter, "operator"), value };
    });
}

export function buildSort(
  builder: WorkspaceBuilder,
  database: DatabaseBlock,
  plan: PlanRecord,
): SortRule | undefined {
  if (!isPlanned(plan, "sort")) return undefined;
  const sort = planRecord(plan.sort);
  return {
    columnId: builder.column(database, sort.property).id,
    direction: sort.direction === "desc" ? "desc" : "asc",
  };
}
