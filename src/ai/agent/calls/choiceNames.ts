import { filterOperators } from "../../../database/engine/views/filterOperators.ts";
import { layoutKinds } from "../../../database/views/layoutKinds.ts";
import { slashCommands } from "../../../editor/slash/slashCommands.ts";
import { localize } from "../../../i18n/localize.ts";
import type { Names } from "../../tools/preview/changedRecords.ts";

/** What the interface calls the values that people choose from a list, each by its field and itself. */
export function choiceNames(): Names {
  const operators = Object.values(filterOperators).flat();
  return new Map([
    ...slashCommands.map(({ type, label }) => [`type:${type}`, localize(label)] as const),
    ...layoutKinds.map(({ view, label }) => [`view:${view}`, localize(label)] as const),
    ...operators.map(({ op, label }) => [`operator:${op}`, localize(label)] as const),
  ]);
}
