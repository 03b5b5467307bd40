import type { WorkspaceBuilder } from "./workspaceBuilder.ts";

/** Names in one line: the first few, and a sign that there are more. */
export const listNames = (names: readonly string[], most: number): string =>
  `${names.slice(0, most).join(", ")}${names.length > most ? "…" : ""}`;

const mostNamed = 5;

/** Lines for what a call could not do with the values it was given. */
export function summarizeMisses({ unmatched, surplus, unfit }: WorkspaceBuilder): string[] {
  const line = (text: string, names: readonly string[]) =>
    names.length > 0 ? [`${text}: ${listNames(names, mostNamed)}`] : [];
  return [
    ...line("Not linked, no row with that title", unmatched),
    ...line("Not linked, as the property links to one row only", surplus),
    ...line("Left out, not valid for the property", unfit),
  ];
}

/** Says how much a call made, one line a kind. */
export function summarizeBuild(builder: WorkspaceBuilder, pageCount: number): string[] {
  const { databases, relations, rollups, formulas, rows, views, modules } = builder.counts;
  const counts = {
    ...{ page: pageCount, database: databases, relation: relations, rollup: rollups },
    ...{ formula: formulas, row: rows, view: views, module: modules },
  };
  const made = Object.entries(counts).filter(([, count]) => count > 0);
  const lines = made.map(([noun, count]) => `${count} ${noun}${count === 1 ? "" : "s"}`);
  return [...lines, ...builder.joined, ...summarizeMisses(builder)];
}
