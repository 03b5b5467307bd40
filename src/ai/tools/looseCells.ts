import { acceptCellValue, tagList } from "../../database/engine/cells/cellValues.ts";
import { readDate } from "../../database/engine/reading/readDate.ts";
import { readNumber } from "../../database/engine/reading/readNumber.ts";
import { readTick } from "../../database/engine/reading/readTick.ts";
import { programs } from "../../database/engine/reading/region.ts";
import type { ColorName } from "../../model/colors.ts";
import { formatLocalDay, parseDateValue, parseLocalDateTime } from "../../model/dateValues.ts";
import { cellFormOf } from "../../model/kinds/propertyKinds.ts";
import type { Person } from "../../model/people.ts";
import type { CellValue, Column } from "../../model/records.ts";
import { tableCellText } from "../markdown/markdownTable.ts";
import { nameKey } from "./toolRecords.ts";

/*
 * Values as models and apps write them, in the form in which cells hold theirs.
 */

/** Options that tools make take their colours in turn. */
export const optionColorCycle: readonly ColorName[] = [
  "blue",
  "green",
  "orange",
  "purple",
  "pink",
  "yellow",
  "red",
  "brown",
  "gray",
];

/** A property with an option for each tag that has none yet; the very property when all have. */
export function withNewOptions(column: Column, tags: readonly string[]): Column {
  const options = column.options ?? [];
  const known = new Set(options);
  const added = [...new Set(tags)].filter((tag) => !known.has(tag));
  if (added.length === 0) return column;
  const colorAt = (index: number) => optionColorCycle[(options.length + index) % optionColorCycle.length];
  const colors = Object.fromEntries(added.map((tag, index) => [tag, colorAt(index)]));
  return {
    ...column,
    options: [...options, ...added],
    optionColors: { ...column.optionColors, ...(colors as Record<string, ColorName>) },
  };
}

/** Members may come with the address that apps know them by. */
type Member = Person & { email?: string };

/** Finds members by their ids, names and addresses. Of several with one name the first counts. */
function memberFinder(people: readonly Member[]): (text: string) => string | undefined {
  const ids = new Map<string, string>();
  for (const { id, name, email } of people.toReversed())
    for (const known of [name, email]) if (known) ids.set(nameKey(known), id);
  for (const { id } of people) ids.set(id, id);
  return (text) => ids.get(text) ?? ids.get(nameKey(text));
}

/** The text of a cell in a printed table. */
const withoutEscapes = (text: string) => text.replaceAll("\\|", "|").trim();

const plainText = (value: unknown): string | undefined =>
  typeof value === "object" || value === undefined ? undefined : String(value);

/** The items of a list, or of a text separated by commas, without empty ones; undefined when one is no text. */
export function looseList(value: unknown): string[] | undefined {
  const items = Array.isArray(value) ? value.map(plainText) : plainText(value)?.split(",");
  if (!items || items.includes(undefined)) return undefined;
  return (items as string[]).map((item) => item.trim()).filter(Boolean);
}

function memberIds(people: readonly Member[], value: unknown): string[] | undefined {
  const find = memberFinder(people);
  // Names may hold commas.
  const whole = typeof value === "string" && find(value);
  if (whole) return [whole];
  const names = looseList(value);
  const found = new Set(names?.map(find));
  return names && !found.has(undefined) ? ([...found] as string[]) : undefined;
}

/** The one number in a text, whatever stands beside it; "2 to 3" holds none that could be stored. */
function looseNumber(value: unknown): number | undefined {
  if (typeof value === "number") return value;
  return readNumber(plainText(value) ?? "", programs);
}

/** Whether a text begins with a day that calendars have. */
const isRealDay = (text: string) => formatLocalDay(parseLocalDateTime(text)) === text.slice(0, 10);

/** A whole date as cells store it, with its time, end and reminder; of all other texts the day. */
function looseDate(value: unknown): string | undefined {
  const text = withoutEscapes(plainText(value) ?? "");
  if (!/^\d{4}-\d{2}-\d{2}/.test(text)) return readDate(text, programs)?.slice(0, 10);
  const whole = text.replace(/(T\d{2}:\d{2}):00(?=$|[_|])/g, "$1");
  const date = parseDateValue(whole);
  if (date && isRealDay(date.start) && isRealDay(date.end ?? date.start)) return whole;
  return isRealDay(text) ? text.slice(0, 10) : undefined;
}

type Property = Pick<Column, "type" | "options">;

function convert(column: Property, value: unknown, people: readonly Member[]): unknown {
  switch (cellFormOf(column.type)) {
    case "number":
      return looseNumber(value);
    case "checkbox":
      return readTick(plainText(value) ?? "") ?? false;
    case "multiselect":
      return typeof value === "string" ? tagList(column, value) : looseList(value);
    case "date":
      return looseDate(value);
    case "person":
      return memberIds(people, value);
    // A text in it could name any file that is stored.
    case "files":
      return undefined;
    default: {
      const text = Array.isArray(value) ? looseList(value)?.join(", ") : plainText(value);
      return cellFormOf(column.type) === "select" ? text?.trim() : text;
    }
  }
}

/** Whether there is nothing to write, or a cell is to be cleared. */
export const isBlankValue = (value: unknown): boolean =>
  value === undefined || value === null || (typeof value === "string" && value.trim() === "");

/**
 * What the cell of a property holds for a value; undefined when the value does not fit. Relations are not for this.
 * What a page prints for the `stored` cell is that cell, though the text alone would not say all of it.
 */
export function looseCellValue(
  column: Property,
  value: unknown,
  people: readonly Member[],
  stored?: CellValue,
): CellValue | undefined {
  if (typeof value === "string" && withoutEscapes(value) === withoutEscapes(tableCellText(stored)))
    return stored;
  return acceptCellValue(column, convert(column, value, people));
}
