import type { ColorName } from "../../../model/colors.ts";
import type { NumberDisplay } from "../../../model/records.ts";

/* What a tile shows, worked out from its configuration. */

export type Cadence = "daily" | "weekly" | "monthly" | "quarterly" | "yearly";

/** A row with a date. */
export interface DueItem {
  rowId: string;
  databaseId: string;
  /** The page that holds the database. */
  pageId: string;
  name: string;
  /** Where it begins, in local time; for what comes back, the next time. */
  when: Date;
  /** Only for ranges. */
  end?: Date;
  /** Whether it begins at a time of day. */
  timed: boolean;
  cadence?: Cadence;
  status: "overdue" | "today" | "upcoming" | "in-progress" | "ended";
  /** Calendar days from today to its beginning; to its end once it has begun. */
  days: number;
  /** Stands for a row behind the notes password, and says nothing of it. */
  locked?: true;
}

export interface RecordCard {
  rowId: string;
  databaseId: string;
  pageId: string;
  name: string;
  icon?: string;
  cover?: string;
  props: { name: string; text: string }[];
  locked?: true;
}

export interface PageLinkItem {
  id: string;
  title: string;
  icon?: string;
}

export interface ResultGroup {
  key: string;
  label: string;
  value: number;
  color?: ColorName;
}

/** The key of the group that holds everything after the fifth. */
export const otherGroupKey = "__other";

export interface AgendaGroups {
  overdue: DueItem[];
  today: DueItem[];
  tomorrow: DueItem[];
}

export type ModuleResult =
  | { shape: "none" }
  | { shape: "item"; item: DueItem | null }
  | { shape: "list"; items: DueItem[]; groups?: AgendaGroups; dailyNoteId?: string }
  | { shape: "number"; value: number | null; previous?: number | null; format?: NumberDisplay }
  | { shape: "ratio"; done: number; total: number; overflow: boolean }
  /** The days that were kept, as "YYYY-MM-DD", the earliest first. */
  | { shape: "days"; done: string[]; streak: number; best: number; weeks: number }
  | { shape: "groups"; groups: ResultGroup[]; total: number }
  | { shape: "record"; record: RecordCard | null }
  | { shape: "pages"; pages: PageLinkItem[] };

export type ResultOf<Shape extends ModuleResult["shape"]> = Extract<ModuleResult, { shape: Shape }>;

/** Why a tile has nothing to show. */
export type ModuleProblem =
  | { kind: "unconnected" | "missing-source" | "needs-record" }
  /** A sum has nothing to be measured against yet. */
  | { kind: "missing-target" }
  | { kind: "missing-role"; role: "date" | "done" | "group" | "value" };

export interface ModuleAnswer {
  result: ModuleResult | null;
  problem?: ModuleProblem;
  /** The chosen view is gone, and all rows are shown. */
  note?: "view-removed";
}
