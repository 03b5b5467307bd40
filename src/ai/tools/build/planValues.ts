import { isPlainObject, ownValue } from "../../../model/merge/deepEqual.ts";

/*
 * Plans are written by models: any field may be missing or hold anything.
 */

export type PlanRecord = Readonly<Record<string, unknown>>;

/** A record of a plan; anything else counts as an empty one. */
export const planRecord = (value: unknown): PlanRecord => (isPlainObject(value) ? value : {});

export const planList = (value: unknown): readonly unknown[] => (Array.isArray(value) ? value : []);

/** A text of a plan, without blanks around it; empty when there is none. */
export function planText(plan: PlanRecord, field: string): string {
  const value = ownValue(plan, field);
  return typeof value === "string" || typeof value === "number" ? String(value).trim() : "";
}

/** The texts of a list; whatever else stands in it counts as empty ones. */
export const planTexts = (value: unknown): string[] =>
  planList(value).map((item) => planText({ item }, "item"));
