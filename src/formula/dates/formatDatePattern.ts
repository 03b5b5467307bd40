import { rememberByText } from "../rememberByText.ts";

export const monthNames = [
  ...["January", "February", "March", "April", "May", "June"],
  ...["July", "August", "September", "October", "November", "December"],
] as const;

export const weekdayNames = [
  ...["Sunday", "Monday", "Tuesday", "Wednesday", "Thursday", "Friday", "Saturday"],
] as const;

const twoDigits = (number: number) => String(number).padStart(2, "0");
const halfDayHour = (date: Date) => date.getHours() % 12 || 12;
const monthName = (date: Date) => monthNames[date.getMonth()] ?? "";
const weekdayName = (date: Date) => weekdayNames[date.getDay()] ?? "";

/** What each token of a pattern writes, the longer of two that begin alike first. */
const tokens = new Map<string, (date: Date) => string | number>([
  ["YYYY", (date) => date.getFullYear()],
  ["YY", (date) => String(date.getFullYear()).slice(-2)],
  ["MMMM", monthName],
  ["MMM", (date) => monthName(date).slice(0, 3)],
  ["MM", (date) => twoDigits(date.getMonth() + 1)],
  ["M", (date) => date.getMonth() + 1],
  ["DD", (date) => twoDigits(date.getDate())],
  ["D", (date) => date.getDate()],
  ["dddd", weekdayName],
  ["ddd", (date) => weekdayName(date).slice(0, 3)],
  ["HH", (date) => twoDigits(date.getHours())],
  ["H", (date) => date.getHours()],
  ["hh", (date) => twoDigits(halfDayHour(date))],
  ["h", halfDayHour],
  ["mm", (date) => twoDigits(date.getMinutes())],
  ["ss", (date) => twoDigits(date.getSeconds())],
  ["A", (date) => (date.getHours() < 12 ? "AM" : "PM")],
  ["a", (date) => (date.getHours() < 12 ? "am" : "pm")],
]);

const tokenNames = [...tokens.keys()].join("|");
const anyToken = new RegExp(`(${tokenNames})`);
const tokenOrBrackets = new RegExp(`(\\[[^\\]]*\\]|${tokenNames})`);

type Piece = string | ((date: Date) => string | number);

/** The pieces that a pattern writes one after the other: texts, and what is read from the date. */
const readPattern = rememberByText((pattern): readonly Piece[] => {
  // Behind the last "]" no "[" is ever closed; looking for one from each of them would take for ever.
  const end = pattern.lastIndexOf("]") + 1;
  const pieces = [...pattern.slice(0, end).split(tokenOrBrackets), ...pattern.slice(end).split(anyToken)];
  return pieces
    .filter((piece) => piece !== "")
    .map(
      (piece) =>
        tokens.get(piece) ?? (piece.startsWith("[") && piece.endsWith("]") ? piece.slice(1, -1) : piece),
    );
});

/** Writes a date by a pattern such as "dddd, MMMM D"; words stand in brackets: "[Week of] MMM D". */
export function formatDatePattern(date: Date, pattern: string): string {
  if (Number.isNaN(date.getTime())) return "Invalid date";
  let text = "";
  for (const piece of readPattern(pattern)) text += typeof piece === "string" ? piece : piece(date);
  return text;
}
