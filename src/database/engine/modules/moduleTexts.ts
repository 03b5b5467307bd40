/*
 * Gathers the wording of dashboard tiles and the choices offered in their settings, as constants
 * without state. Texts that depend on a value are functions, and some of those that change with a
 * count are built by `counted`. Choices pair a stored id with the label a person sees, and an
 * empty id stands for the default. The types from the configuration tie the role labels and the
 * list of kinds to the roles and kinds that exist.
 */
import type { ModuleKind, ModuleRole } from "./moduleConfig.ts";

/**
 * Takes both wordings first and the count later, so an entry built with it is called like any
 * other text function. Only exactly 1 picks the singular: for `overdue`, 1 gives "1 day overdue",
 * while 0 gives "0 days overdue".
 */
const counted = (one: string, many: (count: number) => string) => (count: number) =>
  count === 1 ? one : many(count);

/** What the tiles of dashboards say. */
export const moduleStrings = {
  today: "Today",
  tomorrow: "Tomorrow",
  days: (days: number) => `${days} days`,
  weeks: (weeks: number) => `${weeks} weeks`,
  months: (months: number) => `${months} months`,
  overdue: counted("1 day overdue", (days) => `${days} days overdue`),
  /** A stretch of time below a day. */
  hours(minutes: number): string {
    // Splits whole minutes into hours and what is left, and drops a part that is zero: 135 gives
    // "2 h 15 min", 120 gives "2 h" and 45 gives "45 min". Zero itself reads "0 min", since the
    // check for no hours comes first.
    const [hours, rest] = [Math.floor(minutes / 60), minutes % 60];
    if (hours === 0) return `${rest} min`;
    return rest === 0 ? `${hours} h` : `${hours} h ${rest} min`;
  },
  unit: {
    d: counted("day", () => "days"),
    h: counted("hour", () => "hours"),
    // Ignores the count because the short form is the same for one and many, but stays a function
    // so that all three units are called alike.
    m: () => "min",
  },
  left: "left",
  overdueWord: "overdue",
  daysUnit: counted("day", () => "days"),
  inProgress: "In progress",
  ended: "Ended",
  endsIn: (text: string) => `ends in ${text}`,
  endsToday: "ends today",
  endsTomorrow: "ends tomorrow",
  startsIn: (text: string) => `Starts in ${text}`,
  startsTomorrow: "Starts tomorrow",
  needsRecord: "Only works inside a record's page",
  changeSource: "Change source",
  dayStreak: "day streak",
  best: (days: number) => `Best ${days}`,
  nothingThisWeek: "Nothing coming up",
  noPages: "No pages yet",
  nothingDue: "Nothing due",
  nothingToShow: "Nothing to show",
  clearDay: "Clear day",
  overdueGroup: "Overdue",
  todayGroup: "Today",
  tomorrowGroup: "Tomorrow",
  dueToday: counted("1 due today", (count) => `${count} due today`),
  dailyNote: "Today's note",
  noValue: "—",
  of: (done: string, total: string) => `${done} / ${total}`,
  dayPassed: (percent: number) => `${percent}% of the day`,
  connect: "Connect",
  reconnect: "Reconnect",
  sourceMissing: "Source not found",
  missingRole: (word: string) => `Missing: ${word}`,
  setTarget: "Set a target",
  suggestion: (name: string) => `Use ${name}?`,
  howItWorks: "How it works",
  viewRemoved: "The chosen view was removed · showing all rows",
  changeTo: "Change to",
  more: "More",
  vsPrevious: (period: string) => `vs last ${period}`,
};

/**
 * The `Record` over `ModuleRole` makes the type check fail when a role is added without a label
 * here.
 */
export const roleLabels: Readonly<Record<ModuleRole, string>> = {
  name: "Name",
  date: "Date",
  value: "Value",
  done: "Done when",
  group: "Group by",
  repeat: "Repeats",
};

/** What follows "Missing: ". */
export const missingRoleWords = {
  date: "date property",
  value: "number property",
  done: "done property",
  group: "group property",
} as const;

/**
 * A role without `optional` is one the countdown needs. The type admits `true` or nothing, so
 * leave the member out instead of writing `false`.
 */
export const countdownRoleFields: readonly { role: ModuleRole; optional?: true }[] = [
  { role: "date" },
  { role: "name" },
  { role: "repeat", optional: true },
  { role: "done", optional: true },
];

/** The kinds that end with settings of their look and title. */
export const settingsKinds: readonly ModuleKind[] = ["countdown", "progress", "number", "breakdown"];

interface Choice {
  id: string;
  label: string;
}

/**
 * The plain look is kept apart in `plainStyle`, so a list of all styles has to join the two.
 */
export const progressStyles: readonly Choice[] = [
  { id: "tree", label: "Growing tree" },
  { id: "water", label: "Rising water" },
  { id: "mountain", label: "Mountain climb" },
  { id: "moon", label: "Moon phase" },
  { id: "steps", label: "Steps" },
];
/** Stored as no style. */
export const plainStyle: Choice = { id: "", label: "Ring and bar" };

/** How the time until a date is counted; the first is stored as none. */
export const countdownUnits: readonly Choice[] = [
  { id: "", label: "Automatic" },
  { id: "d", label: "Days only" },
  { id: "dh", label: "Days and hours" },
  { id: "dhm", label: "Days, hours, minutes" },
  { id: "hm", label: "Hours and minutes" },
  { id: "h", label: "Hours only" },
  { id: "m", label: "Minutes only" },
];

/** Shown with blanks for underscores, and the first as "None". */
export const secondTimeZones = [
  "",
  "UTC",
  "Europe/London",
  "Europe/Paris",
  "Africa/Khartoum",
  "Africa/Cairo",
  "Asia/Riyadh",
  "Asia/Dubai",
  "Asia/Kolkata",
  "Asia/Tokyo",
  "America/New_York",
  "America/Los_Angeles",
] as const;
