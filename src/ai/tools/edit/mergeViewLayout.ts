import type { ViewFields, ViewLayout } from "../../../model/records.ts";
import type { PlanRecord } from "../build/planValues.ts";
import { isPlanned } from "../views/planChoice.ts";

/** Which settings of a view come with what a plan names. */
const settings: readonly [named: readonly string[], fields: readonly (keyof ViewFields)[]][] = [
  [
    ["view", "chart"],
    ["view", "chart"],
  ],
  [
    ["view", "groupBy"],
    ["boardColumnId", "calendarColumnId", "groupColumnId"],
  ],
  [["filters"], ["filters"]],
  [["sort"], ["sort"]],
  [["properties"], ["hiddenColumnIds"]],
  [["cardCover"], ["galleryCard"]],
  [["colorBy"], ["colorColumnId"]],
];

/** The saved view with its new name and with what the plan names, taken from the view that was built from it. */
export function mergeViewLayout(saved: ViewLayout, built: ViewLayout, sent: PlanRecord): ViewLayout {
  const merged: ViewLayout = { ...saved, name: built.name };
  const isSent = (field: string) => isPlanned(sent, field) && (field !== "view" || built.view !== saved.view);
  for (const [named, fields] of settings) {
    if (!named.some(isSent)) continue;
    for (const field of fields) {
      delete merged[field];
      if (built[field] !== undefined) Object.assign(merged, { [field]: built[field] });
    }
  }
  return merged;
}
