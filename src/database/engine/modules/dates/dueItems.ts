import type { Row } from "../../../../model/records.ts";
import type { Cadence, DueItem } from "../moduleResult.ts";
import { doneTest } from "../rows/doneRows.ts";
import { type RowDate, rowDate } from "../rows/rowDate.ts";
import { nameColumn, rowNamer } from "../rows/rowTexts.ts";
import type { RowSelection } from "../rows/selectRows.ts";
import { parseCadence, rollForwardRepeat } from "./cadence.ts";
import { dayAfter, dayNumber, shiftDays } from "./calendarDays.ts";

/** The properties that say when rows are due, and what else decides it. */
export interface DuePlan {
  nameId?: string | undefined;
  dateId?: string | undefined;
  doneId?: string | undefined;
  repeatId?: string | undefined;
  /** For rows that do not say it themselves. */
  cadence?: Cadence | undefined;
  doneValues?: readonly string[] | undefined;
  /** How long a past date stays when no property says that its row is done. */
  overdueDays: number;
}

/** Moves a date that comes back to the first time that has not ended before today; ranges move as a whole. */
function nextTime(date: RowDate, cadence: Cadence, now: Date): RowDate {
  const span = date.lastDay - date.startDay;
  const start = rollForwardRepeat(date.start, cadence, dayAfter(now, -span));
  const startDay = dayNumber(start);
  const moved = { ...date, start, startDay, lastDay: startDay + span };
  if (!date.end) return moved;
  const end = shiftDays(start, span);
  end.setHours(date.end.getHours(), date.end.getMinutes());
  return { ...moved, end };
}

function statusOf(isRunning: boolean, days: number): DueItem["status"] {
  if (isRunning) return days < 0 ? "ended" : "in-progress";
  if (days === 0) return "today";
  return days < 0 ? "overdue" : "upcoming";
}

/**
 * Reads rows as something that is due, or gives null for one that is not. Rows that are done or over count only
 * when somebody chose them: `keepsPast`.
 */
export function dueItemReader(
  selection: RowSelection,
  plan: DuePlan,
  now: Date,
): (row: Row, keepsPast?: boolean) => DueItem | null {
  const { database, pageId } = selection;
  const today = dayNumber(now);
  const nameOf = rowNamer(selection, plan.nameId);
  const isDone = doneTest(database, plan.doneId, plan.doneValues);
  const cadenceOf = ({ cells }: Row): Cadence | undefined => {
    const own = cells[plan.repeatId ?? ""];
    return (typeof own === "string" ? parseCadence(own) : undefined) ?? plan.cadence;
  };

  return (row, keepsPast = false) => {
    const stored = rowDate(row, plan.dateId);
    if (!stored || (!keepsPast && isDone?.(row))) return null;
    const cadence = cadenceOf(row);
    const date = cadence && stored.lastDay < today ? nextTime(stored, cadence, now) : stored;
    const { start, startDay, end, lastDay, timed } = date;
    const isRunning = end !== undefined && startDay <= today;
    const days = (isRunning ? lastDay : startDay) - today;
    if (!keepsPast && days < 0 && (isRunning || (!isDone && -days > plan.overdueDays))) return null;
    return {
      rowId: row.id,
      databaseId: database.id,
      pageId,
      name: nameOf(row),
      when: start,
      ...(end && { end }),
      timed,
      ...(cadence && { cadence }),
      status: statusOf(isRunning, days),
      days,
    };
  };
}

function isSameItem(before: DueItem | null, now: DueItem | null): boolean {
  if (!before || !now) return before === now;
  const fields = Object.keys({ ...before, ...now }) as (keyof DueItem)[];
  return fields.every((field) => {
    const [old, value] = [before[field], now[field]];
    return old instanceof Date && value instanceof Date ? old.getTime() === value.getTime() : old === value;
  });
}

/** For each row what is due; null for one that is not. */
export function dueItems(selection: RowSelection, plan: DuePlan, now: Date): readonly (DueItem | null)[] {
  const read = dueItemReader(selection, plan, now);
  return selection.read("due", (row) => read(row), [nameColumn(selection, plan.nameId)], isSameItem);
}

const names = new Intl.Collator(undefined, { numeric: true });
const minuteOf = ({ when }: DueItem) => when.getHours() * 60 + when.getMinutes();

/** Orders what falls on one day: by the time, then whatever takes the whole day by its name. */
export function compareByTime(a: DueItem, b: DueItem): number {
  if (a.timed !== b.timed) return a.timed ? -1 : 1;
  return a.timed ? minuteOf(a) - minuteOf(b) : names.compare(a.name, b.name);
}

const isOverdue = ({ status }: DueItem) => status === "overdue";

/** Orders by what presses most. */
export const compareDueItems = (a: DueItem, b: DueItem): number =>
  Number(isOverdue(b)) - Number(isOverdue(a)) || a.days - b.days || compareByTime(a, b);
