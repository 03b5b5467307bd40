import {
  type ModuleKind,
  type ModuleRole,
  moduleKinds,
  roleTypes,
} from "../../../database/engine/modules/moduleConfig.ts";
import { firstFitting } from "../../../database/engine/modules/sources/moduleRoles.ts";
import type { DatabaseBlock } from "../../../model/records.ts";
import { type PlanRecord, planText } from "../build/planValues.ts";
import type { WorkspaceBuilder } from "../build/workspaceBuilder.ts";
import { BuildError } from "../tool.ts";

/** What each kind of module is called, and what models are told of it; null for those that tools don't make. */
export const moduleLabels = {
  countdown: {
    label: "Countdown",
    hint: "days left until the next date (renewals, deadlines, exams, events), rolling repeats forward.",
  },
  number: {
    label: "Number",
    hint: "one big total, with compare for the change from last week, month or year.",
  },
  progress: {
    label: "Progress",
    hint: "a ring of rows done (done) or of value summed toward target.",
  },
  agenda: {
    label: "Agenda",
    hint: "what is overdue, due today and tomorrow, across this database and more.",
  },
  clock: null,
  timeline: { label: "Timeline", hint: "the next days (7 unless days) as a strip." },
  habits: { label: "Habit grid", hint: "the current streak and a grid of days kept (date + done)." },
  breakdown: { label: "Breakdown", hint: "a donut of rows split by group (top five)." },
  spotlight: { label: "Spotlight", hint: "one row as a card, a new one each day or the latest." },
  launcher: null,
} as const satisfies { readonly [Kind in ModuleKind]: { label: string; hint: string } | null };

type Labels = typeof moduleLabels;
export type BuiltModule = { [Kind in ModuleKind]: Labels[Kind] extends null ? never : Kind }[ModuleKind];
export const builtModules = moduleKinds.filter((kind): kind is BuiltModule => moduleLabels[kind] !== null);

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
      `A ${moduleLabels[this.type].label} module needs a ${roleTypes[role].join(" or ")} property for its ${role}, and "${this.database.title}" has none. Add one first, or pick another module.`,
    );
  }
}
