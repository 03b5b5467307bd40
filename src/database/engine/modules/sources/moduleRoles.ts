import type { Column, DatabaseBlock } from "../../../../model/records.ts";
import { parseCadence } from "../dates/cadence.ts";
import {
  type ModuleConfig,
  type ModuleKind,
  type ModuleRole,
  type ModuleRoles,
  roleTypes,
} from "../moduleConfig.ts";
import type { ModuleProblem } from "../moduleResult.ts";

const fits = (role: ModuleRole, { type }: Pick<Column, "type">) => roleTypes[role].includes(type);

/** The property that plays a role, as long as the database has it and it can. */
export function columnOfRole(
  { columns }: DatabaseBlock,
  { roles = {} }: Pick<ModuleConfig, "roles">,
  role: ModuleRole,
): Column | undefined {
  return columns.find((column) => column.id === roles[role] && fits(role, column));
}

export const firstFitting = ({ columns }: DatabaseBlock, role: ModuleRole): Column | undefined =>
  columns.find((column) => fits(role, column));

/** Whether most of what can be chosen says how often something comes back. */
function saysCadence({ type, options = [] }: Column): boolean {
  return type === "select" && options.filter(parseCadence).length * 2 > options.length;
}

/** The properties that most likely play each role. */
export function guessRoles(database: DatabaseBlock): ModuleRoles {
  const { columns } = database;
  const guessed: Record<ModuleRole, Column | undefined> = {
    name: columns[0],
    date: firstFitting(database, "date"),
    value: firstFitting(database, "value"),
    done: columns.find(({ type }) => type === "checkbox") ?? firstFitting(database, "done"),
    group: firstFitting(database, "group"),
    repeat: columns.find(saysCadence),
  };
  return Object.fromEntries(
    Object.entries(guessed).flatMap(([role, column]) => (column ? [[role, column.id]] : [])),
  );
}

/** What each kind of tile needs of a database, given which roles nothing plays. */
const needs: Readonly<
  Record<
    ModuleKind,
    (lacks: (role: ModuleRole) => boolean, config: ModuleConfig) => ModuleProblem | undefined
  >
> = {
  countdown: (lacks) => missingOf(lacks, "date"),
  agenda: (lacks) => missingOf(lacks, "date"),
  timeline: (lacks) => missingOf(lacks, "date"),
  habits: (lacks) => missingOf(lacks, "date", "done"),
  breakdown: (lacks) => missingOf(lacks, "group"),
  number: (lacks, { reduce = "count" }) => (reduce === "count" ? undefined : missingOf(lacks, "value")),
  progress(lacks, { options }) {
    if (!lacks("done")) return undefined;
    if (lacks("value")) return { kind: "missing-role", role: "done" };
    return options?.target === undefined ? { kind: "missing-target" } : undefined;
  },
  spotlight: () => undefined,
  launcher: () => undefined,
  clock: () => undefined,
};

function missingOf(
  lacks: (role: ModuleRole) => boolean,
  ...roles: readonly Extract<ModuleProblem, { kind: "missing-role" }>["role"][]
): ModuleProblem | undefined {
  const role = roles.find(lacks);
  return role && { kind: "missing-role", role };
}

/** What keeps a tile over a database from working, if anything does. */
export function missingRole(database: DatabaseBlock, config: ModuleConfig): ModuleProblem | undefined {
  return needs[config.module]((role) => !columnOfRole(database, config, role), config);
}
