import { hasTimeOfDay } from "../../../../model/dateValues.ts";
import type { ModuleConfig } from "../moduleConfig.ts";
import type { DueItem } from "../moduleResult.ts";
import { moduleStrings as strings } from "../moduleTexts.ts";
import { cadencePeriods } from "./cadence.ts";

const minuteLength = 60_000;
const dayLength = 1440 * minuteLength;

/** The time until something within the next 24 hours; undefined for anything else. */
export function hoursText(now: Date, when: Date): string | undefined {
  const left = when.getTime() - now.getTime();
  return left >= 0 && left < dayLength ? strings.hours(Math.floor(left / minuteLength)) : undefined;
}

function daysText(days: number): string {
  if (days < 0) return strings.overdue(-days);
  if (days === 0) return strings.today;
  if (days === 1) return strings.tomorrow;
  if (days < 100) return strings.days(days);
  return days < 182 ? strings.weeks(Math.floor(days / 7)) : strings.months(Math.round(days / 30.44));
}

/** How far away a date is: in hours when it has a time of day and is near, else in calendar days. */
export const relativeDueText = (days: number, now: Date, when: Date, timed: boolean): string =>
  (timed ? hoursText(now, when) : undefined) ?? daysText(days);

function endText({ days, end, timed }: DueItem, now: Date): string {
  // A range may begin at a time of day and end with a whole day.
  const isTimed = timed && end !== undefined && hasTimeOfDay(end);
  const hours = isTimed ? hoursText(now, end) : undefined;
  if (hours) return strings.endsIn(hours);
  if (days === 0) return strings.endsToday;
  return days === 1 ? strings.endsTomorrow : strings.endsIn(daysText(days));
}

/** When something is due, in few words. */
export function dueText(item: DueItem, now: Date): string {
  const { status, days, when, end, timed } = item;
  if (status === "ended") return strings.ended;
  if (status === "in-progress") {
    // By the day it has begun, by the clock it may not have.
    const hours = timed && when > now ? hoursText(now, when) : undefined;
    return hours ? strings.startsIn(hours) : `${strings.inProgress} · ${endText(item, now)}`;
  }
  const text = relativeDueText(days, now, when, timed);
  if (!end || days <= 0) return text;
  return days === 1 ? strings.startsTomorrow : strings.startsIn(text);
}

export type CountdownUnit = "d" | "h" | "m";
const unitMinutes: Readonly<Record<CountdownUnit, number>> = { d: 1440, h: 60, m: 1 };

/** A stretch of time, past or to come, in the units that the id of a choice names: "dhm". */
export function splitCountdown(
  milliseconds: number,
  unitsId: string,
): { unit: CountdownUnit; count: number }[] {
  let minutes = Math.floor(Math.abs(milliseconds) / minuteLength);
  const parts = [...unitsId].flatMap((letter) => {
    if (!Object.hasOwn(unitMinutes, letter)) return [];
    const unit = letter as CountdownUnit;
    const count = Math.floor(minutes / unitMinutes[unit]);
    minutes -= count * unitMinutes[unit];
    return [{ unit, count }];
  });
  const first = parts.findIndex(({ count }) => count > 0);
  return parts.slice(first === -1 ? parts.length - 1 : first);
}

/** How much of the time between two occurrences has passed; undefined for what does not come back. */
export function cadenceShare({ cadence, status, days }: DueItem): number | undefined {
  if (!cadence || status === "overdue") return undefined;
  return Math.min(1, Math.max(0, 1 - days / cadencePeriods[cadence]));
}

/** How much something presses. */
export function urgencyTone(
  item: DueItem | null,
  { options = {} }: Pick<ModuleConfig, "options">,
): "urgent" | "warn" | undefined {
  if (!item || item.locked) return undefined;
  const { urgentDays = 2, warnDays = 7 } = options;
  if (item.status === "overdue" || item.days <= urgentDays) return "urgent";
  return item.days <= warnDays ? "warn" : undefined;
}
