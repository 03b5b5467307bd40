/*
 * Holds the help entries for the date functions as plain data; no formula is worked out here. The
 * entries become the group "Date" in formulaFunctionReference.ts, which cuts each signature at its
 * first bracket to get the name: "dateAdd(date, amount, unit)" gives "dateAdd". The reference test
 * evaluates each example and looks up each description as a key of the Arabic dictionary, so a
 * reworded description needs its new key there too.
 */
import type { FunctionText } from "./functionText.ts";

/**
 * An example that reads a date property needs a name from the test's `dates` list, since a name in
 * neither of its lists gives the text "12"; "Logged" does so, and fromTimestamp() takes it as
 * milliseconds. With the test's date, Wednesday 1 May 2024, day() is 3 and `day(prop("Due")) > 5`
 * is false, which passes because it is not null. dateBetween() counts from its second argument: a
 * due date three days after today gives 3, not -3.
 */
export const dateFunctionTexts: readonly FunctionText[] = [
  {
    signature: "now()",
    description: "The current date and time.",
    example: 'dateBetween(now(), prop("Created"), "hours")',
  },
  {
    signature: "today()",
    description: "Today's date, without a time.",
    example: 'prop("Due") < today()',
  },
  {
    signature: "minute(date)",
    description: "The minute of the hour, 0 to 59.",
    example: 'minute(prop("Start"))',
  },
  {
    signature: "hour(date)",
    description: "The hour of the day, 0 to 23.",
    example: 'hour(prop("Start"))',
  },
  {
    signature: "day(date)",
    description: "The day of the week, from 1 for Monday to 7 for Sunday.",
    example: 'day(prop("Due")) > 5',
  },
  {
    signature: "date(date)",
    description: "The day of the month, 1 to 31.",
    example: 'date(prop("Due"))',
  },
  {
    signature: "week(date)",
    description: "The number of the week in its year.",
    example: 'week(prop("Due"))',
  },
  {
    signature: "month(date)",
    description: "The month, 1 to 12.",
    example: 'month(prop("Birthday")) == month(today())',
  },
  {
    signature: "year(date)",
    description: "The year.",
    example: 'year(prop("Due"))',
  },
  {
    signature: "dateAdd(date, amount, unit)",
    description: 'Adds time: "years", "quarters", "months", "weeks", "days", "hours" or "minutes".',
    example: 'dateAdd(prop("Start"), 2, "weeks")',
  },
  {
    signature: "dateSubtract(date, amount, unit)",
    description: "Takes time away, in the same units as dateAdd().",
    example: 'dateSubtract(prop("Due"), 3, "days")',
  },
  {
    signature: "dateBetween(a, b, unit)",
    description: "Whole units of time from the second date to the first.",
    example: 'dateBetween(prop("Due"), today(), "days")',
  },
  {
    signature: "dateStart(date)",
    description: "Start of a date range (the date itself in Ruvel).",
    example: 'dateStart(prop("When"))',
  },
  {
    signature: "dateEnd(date)",
    description: "End of a date range (the date itself in Ruvel).",
    example: 'dateEnd(prop("When"))',
  },
  {
    signature: "timestamp(date)",
    description: "The date as milliseconds since 1970.",
    example: 'timestamp(prop("Created"))',
  },
  {
    signature: "fromTimestamp(ms)",
    description: "The date at a number of milliseconds since 1970.",
    example: 'fromTimestamp(prop("Logged"))',
  },
  {
    signature: "formatDate(date, pattern)",
    description: "Writes a date by a pattern, with words in brackets.",
    example: 'formatDate(prop("Due"), "[Week of] MMMM D, YYYY")',
  },
  {
    signature: "parseDate(text)",
    description: "Reads text as a date.",
    example: 'parseDate("2024-01-05")',
  },
];
