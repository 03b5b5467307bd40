import { dayAfter } from "../../../database/engine/modules/dates/calendarDays.ts";
import { hoursText, splitCountdown } from "../../../database/engine/modules/dates/dueText.ts";
import type { DueItem } from "../../../database/engine/modules/moduleResult.ts";
import { countdownUnits, moduleStrings as strings } from "../../../database/engine/modules/moduleTexts.ts";
import { hasTimeOfDay } from "../../../model/dateValues.ts";

/** What stands in large type, and the words beside it. */
export interface Figure {
  figure: string;
  unit?: string;
}

/** How many days are left, or one word for it. */
export function countdownFigure({ status, days }: DueItem): Figure {
  const count = Math.abs(days);
  const unit = strings.daysUnit(count);
  if (status === "ended") return { figure: strings.ended };
  if (status === "in-progress") return { figure: `${count}`, unit: `${unit} ${strings.left}` };
  if (days === 0) return { figure: strings.today };
  if (days === 1) return { figure: strings.tomorrow };
  return { figure: `${count}`, unit: days < 0 ? `${unit} ${strings.overdueWord}` : unit };
}

/** When a range is over: without a time of day that is the end of its last day. */
function endOf({ when, end = when }: DueItem): Date {
  return hasTimeOfDay(end) ? end : dayAfter(end, 1);
}

/** Whether somebody chose more than days. */
const isCounted = (unitsId: string) =>
  unitsId !== "" && unitsId !== "d" && countdownUnits.some(({ id }) => id === unitsId);

/** The large line of a countdown, and what follows its last unit. */
export function countdownFigures(
  item: DueItem,
  now: Date,
  unitsId = "",
): { figures: Figure[]; word?: string } {
  const { status, when, timed, locked } = item;
  if (isCounted(unitsId) && status !== "ended" && !locked) {
    const isRunning = status === "in-progress";
    const left = (isRunning ? endOf(item) : when).getTime() - now.getTime();
    const figures = splitCountdown(left, unitsId).map(({ unit, count }) => ({
      figure: count.toLocaleString(),
      unit: strings.unit[unit](count),
    }));
    if (isRunning) return { figures, word: strings.left };
    return left < 0 ? { figures, word: strings.overdueWord } : { figures };
  }
  const soon = timed && unitsId !== "d" ? hoursText(now, when) : undefined;
  return { figures: [soon ? { figure: soon } : countdownFigure(item)] };
}
