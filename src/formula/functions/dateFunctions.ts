/*
 * Holds the date functions by the name a formula calls them with. Each reads its arguments through
 * the FunctionCall, which converts them and charges the budget for it. Parts of a date are read in
 * the device's time zone; only the week number is worked out in UTC.
 */
import { addToDate, dateDifference, unitMilliseconds } from "../dates/dateArithmetic.ts";
import { formatDatePattern } from "../dates/formatDatePattern.ts";
import { parseDateText } from "../dates/parseDateText.ts";
import { FormulaError, quoted } from "../formulaValue.ts";
import { dateSteps, type FormulaFunction } from "./functionCall.ts";

/** Monday is 1 and Sunday 7. */
const weekday = (date: Date) => date.getDay() || 7;

/** The ISO week: it begins on Monday and belongs to the year that holds its Thursday. */
function isoWeek(date: Date): number {
  // Calendar days are counted in UTC, where each lasts 24 hours.
  const thursday = new Date(0);
  // Days past the end of a month roll over. Monday, 30 December gives 30 + 4 - 1 = 33, which is 2
  // January, so the week counts as week 1 of the next year.
  thursday.setUTCFullYear(date.getFullYear(), date.getMonth(), date.getDate() + 4 - weekday(date));
  const newYear = new Date(thursday);
  // Keeps the year of the Thursday, which may differ from that of `date`. Both dates stand at
  // midnight UTC, so they lie whole days apart.
  newYear.setUTCMonth(0, 1);
  return Math.floor((thursday.getTime() - newYear.getTime()) / unitMilliseconds.weeks) + 1;
}

function startOfToday(): Date {
  const now = new Date();
  return new Date(now.getFullYear(), now.getMonth(), now.getDate());
}

/** Cells give the start of a range, so a date is always one moment. */
const theDateItself: FormulaFunction = { needs: 1, run: (call) => call.date(0) };

/**
 * These names share one map with those of the other function tables, where a later table would
 * silently replace an equal name.
 */
export const dateFunctions: Record<string, FormulaFunction> = {
  now: { needs: 0, run: () => new Date() },
  today: { needs: 0, run: startOfToday },
  minute: { needs: 1, run: (call) => call.date(0).getMinutes() },
  hour: { needs: 1, run: (call) => call.date(0).getHours() },
  day: { needs: 1, run: (call) => weekday(call.date(0)) },
  date: { needs: 1, run: (call) => call.date(0).getDate() },
  week: { needs: 1, run: (call) => isoWeek(call.date(0)) },
  month: { needs: 1, run: (call) => call.date(0).getMonth() + 1 },
  year: { needs: 1, run: (call) => call.date(0).getFullYear() },
  dateAdd: { needs: 3, run: (call) => addToDate(call.date(0), call.number(1), call.text(2)) },
  dateSubtract: { needs: 3, run: (call) => addToDate(call.date(0), -call.number(1), call.text(2)) },
  dateBetween: { needs: 3, run: (call) => dateDifference(call.date(0), call.date(1), call.text(2)) },
  dateStart: theDateItself,
  dateEnd: theDateItself,
  dateRange: theDateItself,
  timestamp: { needs: 1, run: (call) => call.date(0).getTime() },
  fromTimestamp: { needs: 1, run: (call) => new Date(call.number(0)) },
  formatDate: {
    needs: 2,
    // Reading the pattern is charged as going through a text; taking it apart costs extra and is
    // charged before the work begins.
    run(call) {
      const pattern = call.text(1);
      call.budget.spendOnPieces(pattern.length);
      return formatDatePattern(call.date(0), pattern);
    },
  },
  parseDate: {
    needs: 1,
    // A value that is not a text is turned into one first. `call.at` lets the message point to the
    // function's name.
    run(call) {
      const text = call.text(0);
      call.budget.spend(dateSteps);
      const date = parseDateText(text);
      if (!date) throw new FormulaError(`${quoted(text)} is not a date`, call.at);
      return date;
    },
  },
};
