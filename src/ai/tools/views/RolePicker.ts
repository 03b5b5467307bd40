import {
  type ModuleKind,
  type ModuleRole,
  roleTypes,
} from "../../../database/engine/modules/moduleConfig.ts";
import { firstFitting } from "../../../database/engine/modules/sources/moduleRoles.ts";
import type { DatabaseBlock } from "../../../model/records.ts";
import { type PlanRecord, planText } from "../build/planValues.ts";
import type { WorkspaceBuilder } from "../build/workspaceBuilder.ts";
import { BuildError } from "../tool.ts";

/** The kinds of module that tools make. */
export const moduleLabels = {
  countdown: "Countdown",
  number: "Number",
  progress: "Progress",
  agenda: "Agenda",
  timeline: "Timeline",
  habits: "Habit grid",
  breakdown: "Breakdown",
  spotlight: "Spotlight",
} as const satisfies { readonly [Kind in ModuleKind]?: string };
export type BuiltModule = keyof typeof moduleLabels;
export const builtModules = Object.keys(moduleLabels) as BuiltModule[];

/** Finds the properties of a database that play the roles of a module: those that a plan names, else the first that fit. */
export class RolePicker {
  constructor(
    readonly builder: WorkspaceBuilder,
    readonly type: BuiltModule,
    readonly database: DatabaseBlock,
    readonly plan: PlanRecord,
  ) {}

  columnId(name: unknown): string {
    return this.builder.column(this.database, name).id;
  }

  #named(role: ModuleRole): string | undefined {
    const name = planText(this.plan, role);
    if (!name) return undefined;
    const { id, type } = this.builder.column(this.database, name);
    if (roleTypes[role].includes(type)) return id;
    throw new BuildError(
      `"${name}" in "${this.database.title}" is a ${type} property; a module's ${role} must be ${roleTypes[role].join(", ")}.`,
    );
  }

  find(role: ModuleRole): string | undefined {
    const box = role === "done" && this.database.columns.find(({ type }) => type === "checkbox");
    return this.#named(role) ?? (box || firstFitting(this.database, role))?.id;
  }

  need(role: ModuleRole): string {
    const found = this.find(role);
    if (found) return found;
    throw new BuildError(
      `A ${moduleLabels[this.type]} module needs a ${roleTypes[role].join(" or ")} property for its ${role}, and "${this.database.title}" has none. Add one first, or pick another module.`,
    );
  }
}
