import { amountTypes } from "../../../model/kinds/propertyKinds.ts";
import type { ColumnType, FilterRule } from "../../../model/records.ts";

/*
 * What somebody has chosen for a dashboard tile: the `data` of its block. People, the gallery and the agent
 * write it; the tile and the agent read it through the same computation.
 */

export const moduleKinds = [
  "countdown",
  "number",
  "progress",
  "agenda",
  "clock",
  "timeline",
  "habits",
  "breakdown",
  "spotlight",
  "launcher",
] as const;
export type ModuleKind = (typeof moduleKinds)[number];

/** All rows, those that the database shows now, or those of one of its saved views. */
export type RowsSetting = "all" | "as-shown" | { viewId: string };

/** One database of an agenda. */
export interface AgendaSourceItem {
  databaseId: string;
  /** Empty when the database had none to offer. */
  dateId: string;
  doneId?: string;
  rows?: RowsSetting;
}

export type PageChoice = "favorites" | "recent" | "today" | "chosen";

export type ModuleSource =
  | { kind: "database"; databaseId: string; rows?: RowsSetting }
  | { kind: "databases"; items: AgendaSourceItem[] }
  /** The row on whose page the tile stands. */
  | { kind: "record" }
  | { kind: "pages"; which: PageChoice; pageIds?: string[] }
  | { kind: "daily-notes" }
  | { kind: "todos"; pageId: string };

export type ModuleRole = "name" | "date" | "value" | "done" | "group" | "repeat";

/** The ids of properties by the role that they play. */
export type ModuleRoles = Partial<Record<ModuleRole, string>>;

/** The types of properties that fit each role. People may let any property name the rows. */
export const roleTypes: Readonly<Record<ModuleRole, readonly ColumnType[]>> = {
  name: ["text"],
  date: ["date"],
  value: amountTypes,
  done: ["checkbox", "status"],
  group: ["select", "multiselect", "status", "person"],
  repeat: ["select", "text"],
};

/** Values of a filter that are worked out when the tile is: they move on with the day and the person. */
export const relativeValues = ["@today", "@this-week", "@this-month", "@me"] as const;

export interface ModuleNarrow {
  /** The one row that is shown. */
  pinned?: string[];
  limit?: number;
  /** All of them must hold. Beside ordinary values they may have one of `relativeValues`. */
  filters?: FilterRule[];
  /** Written by the agent; nothing reads it. */
  sort?: { columnId: string; direction: string };
}

export interface ModuleOptions {
  /** How long a past date stays listed when nothing says that its row is done. */
  overdueDays?: number;
  /** How often rows come back that do not say it themselves. */
  repeat?: string;
  doneValues?: string[];
  target?: number;
  compare?: string;
  days?: number;
  weeks?: number;
  limit?: number;
  pick?: string;
  props?: string[];
  style?: string;
  units?: string;
  /** A second clock. */
  zone?: string;
  warnDays?: number;
  urgentDays?: number;
}

export interface ModuleConfig {
  v?: number;
  module: ModuleKind;
  /** A preview in the gallery: it shows made-up results and leads nowhere. */
  sample?: boolean;
  title?: string;
  source?: ModuleSource;
  roles?: ModuleRoles;
  reduce?: string;
  narrow?: ModuleNarrow;
  options?: ModuleOptions;
}
