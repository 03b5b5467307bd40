import { ownValue } from "../../../model/merge/deepEqual.ts";
import { type PlanRecord, planText } from "../build/planValues.ts";

/** Whether a plan says anything in a field. */
export const isPlanned = (plan: PlanRecord, field: string): boolean =>
  (ownValue(plan, field) ?? undefined) !== undefined;

/** What a plan chooses among some; undefined when it chooses none of them. */
export const planChoice = <Choice extends string>(
  plan: PlanRecord,
  field: string,
  choices: readonly Choice[],
): Choice | undefined => choices.find((choice) => choice === planText(plan, field));
