/*
 * Guesses the type of a table column from its header and its filled cells. The tests run in a
 * fixed order and the first that fits wins, so a test for a narrow form has to stand before a
 * wider one that would accept the same text. Columns that fit no fixed form go on to
 * guessOptionType, which looks at how often values repeat and whether they are lists.
 */
import { splitList } from "./foldText.ts";
import { dayMonthOrder, parseImportDateRange } from "./importDates.ts";

/** What the values of a column seem to be; "files" are kept as text. */
export type GuessedType =
  | "text"
  | "checkbox"
  | "date"
  | "email"
  | "url"
  | "files"
  | "phone"
  | "number"
  | "status"
  | "multiselect"
  | "select";

type HeaderTopic = "date" | "status" | "tags" | "phone";

/**
 * Keep these in lower case, as the header is lowered before the search.
 */
const headerWords: Record<HeaderTopic, string> = {
  date: "date,deadline,published,publish on,due,created,edited,when,day,تاريخ,موعد,يوم",
  status: "status,stage,state,progress,حالة,الحالة,مرحلة",
  tags:
    "platform,channel,tag,tags,topic,topics,category,categories,keyword,keywords,key word,key words,label," +
    "labels,وسوم,تصنيف,فئة,كلمات,موضوع",
  phone: "phone,mobile,tel,whats,هاتف,جوال,موبايل,رقم",
};

/**
 * A word counts anywhere in the header, so "Birthday" has the topic "date" through "day".
 */
function headerHas(header: string, topic: HeaderTopic): boolean {
  const words = header.toLocaleLowerCase();
  return headerWords[topic].split(",").some((word) => words.includes(word));
}

const isCheckboxValue = (value: string) => /^(?:yes|no|true|false|checked|unchecked|[☑☐✓✔x])$/i.test(value);
/**
 * Has to accept nothing that isCheckboxValue refuses. convertCell stores false for whatever fails
 * here.
 */
export const isTrueValue = (value: string) => /^(?:yes|true|checked|[☑✓✔x])$/i.test(value);
const isEmail = (value: string) => /^[^\s@,]+@[^\s@,]+\.[a-z]{2,}$/i.test(value);
export const isWebAddress = (value: string) => /^https?:\/\/\S+$/i.test(value);
/**
 * Admits only what Number can read, as convertCell relies on it: "1,200" fails.
 */
const isNumber = (value: string) => /^-?\d+(?:\.\d+)?$/.test(value);
const isPhone = (value: string) =>
  /^\+?[\d\s().-]{7,20}$/.test(value) && value.replace(/\D/g, "").length >= 7;
/**
 * A slash or a percent escape is required, so "notes.txt" alone stays text.
 */
const isFilePath = (value: string) =>
  /^(?!https?:|\s)[^,]*\.[a-z\d]{2,5}$/i.test(value) && /%[\da-f]{2}|\//i.test(value);

/** How many options a status, and how long an option may be, before a column is taken for free text. */
const mostStates = 12;
const longestOption = 40;

/** Guesses what a column holds from its name and from what stands in it. The first one has the row's title. */
export function guessColumnType(header: string, values: readonly string[], columnIndex: number): GuessedType {
  if (columnIndex === 0) return "text";
  const filled = values.map((value) => value.trim()).filter((value) => value !== "");
  if (filled.length === 0)
    return headerHas(header, "date") ? "date" : headerHas(header, "status") ? "status" : "text";

  const all = (test: (value: string) => boolean) => filled.every(test);
  // One odd cell in ten is tolerated, as the types tested this way keep its text. Checkbox and
  // number demand all cells, since converting would lose it.
  const mostly = (test: (value: string) => boolean) => filled.filter(test).length / filled.length >= 0.9;
  if (all(isCheckboxValue) && filled.some(isTrueValue)) return "checkbox";
  const order = dayMonthOrder(filled);
  // Must come before the phone test, which would accept the eight digits of 2024-01-05.
  if (mostly((value) => parseImportDateRange(value, order) !== null)) return "date";
  if (mostly(isEmail)) return "email";
  if (mostly(isWebAddress)) return "url";
  if (mostly((value) => splitList(value).every(isFilePath))) return "files";
  // Bare digits are numbers unless the header or a leading + or 0 speaks for a phone; a number
  // would lose that zero.
  if (
    all(isPhone) &&
    (!all(isNumber) || headerHas(header, "phone") || filled.some((value) => /^[+0]/.test(value)))
  )
    return "phone";
  if (all(isNumber)) return "number";
  return guessOptionType(header, filled);
}

function guessOptionType(header: string, filled: readonly string[]): GuessedType {
  const distinct = new Set(filled).size;
  if (headerHas(header, "status") && distinct <= mostStates) return "status";

  const hasTagWord = headerHas(header, "tags");
  const isShort = (text: string) => text.length <= longestOption;
  const items = filled.flatMap(splitList);
  const lists = filled.filter((value) => value.includes(",")).length;
  // The items a, b, a, b, a are 2 distinct of 5, within the limit of 3.
  const repeats = new Set(items).size <= 0.6 * items.length;
  if (lists / filled.length >= 0.2 && items.every(isShort) && (hasTagWord || repeats)) return "multiselect";

  // Six cells may have three distinct values at most.
  const isChoice = filled.length >= 6 && distinct <= Math.min(20, filled.length / 2);
  return filled.every(isShort) && (hasTagWord || isChoice) ? "select" : "text";
}
