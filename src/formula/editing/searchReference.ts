import {
  type FormulaFunctionEntry,
  formulaFunctionReference,
} from "../reference/formulaFunctionReference.ts";

export interface ReferenceSearch<Property> {
  properties: readonly Property[];
  groups: readonly { group: string; functions: readonly FormulaFunctionEntry[] }[];
}

/** The properties and functions to insert whose name, or whose group's name, holds the search text. */
export function searchReference<Property extends { name: string }>(
  search: string,
  properties: readonly Property[],
): ReferenceSearch<Property> {
  const wanted = search.trim().toLowerCase();
  const holds = (text: string) => text.toLowerCase().includes(wanted);
  const groups = new Map<string, FormulaFunctionEntry[]>();
  for (const entry of formulaFunctionReference) {
    // Properties are offered by their names instead.
    if (entry.name === "prop" || !(holds(entry.name) || holds(entry.group))) continue;
    groups.set(entry.group, [...(groups.get(entry.group) ?? []), entry]);
  }
  return {
    properties: properties.filter(({ name }) => holds(name)),
    groups: Array.from(groups, ([group, functions]) => ({ group, functions })),
  };
}
