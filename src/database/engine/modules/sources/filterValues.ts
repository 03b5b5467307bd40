import type { Column } from "../../../../model/records.ts";
import { filterValueKind } from "../../views/filterOperators.ts";
import type { relativeValues } from "../moduleConfig.ts";

export type RelativeValue = (typeof relativeValues)[number];

/** Whether a property names people. */
export const isPersonal = ({ type }: Pick<Column, "type">): boolean =>
  type === "person" || type === "created_by" || type === "last_edited_by";

/** What a filter compares with before somebody chooses: today, or the person who looks. */
export function defaultFilterValue(column: Pick<Column, "type">): RelativeValue | "" {
  if (isPersonal(column)) return "@me";
  return filterValueKind(column) === "date" ? "@today" : "";
}
