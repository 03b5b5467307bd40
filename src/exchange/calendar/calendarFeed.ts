import { titleText } from "../../model/databaseIndex.ts";
import { isPlainObject } from "../../model/merge/deepEqual.ts";
import type { DatabaseBlock, Row } from "../../model/records.ts";

/*
 * The dates of a database as calendars read them (RFC 5545). The server writes them for workspaces it can
 * read, the interface for encrypted ones.
 */

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

/** Finds a database among blocks that nobody checked. */
export function findDatabaseInJson(blocks: unknown, id: string): DatabaseBlock | null {
  const lists = [blocks];
  for (const list of lists) {
    for (const block of listOf(list)) {
      if (!isPlainObject(block)) continue;
      const isDatabase = block.type === "database";
      if (block.id === id) {
        if (isDatabase) return block as unknown as DatabaseBlock;
        break;
      }
      lists.push(block.children);
      for (const inner of listOf(isDatabase ? block.rows : block.columns)) {
        if (isPlainObject(inner)) lists.push(inner.blocks);
      }
    }
  }
  return null;
}

/** Years have four digits in calendars. */
const lastTime = Date.UTC(9999, 11, 31, 23, 59, 59);

const moment = /^(\d{4})-(\d{2})-(\d{2})(?:T(\d{2}):(\d{2}))?$/;

interface Moment {
  /** As YYYYMMDD. */
  day: string;
  /** As HHMM. */
  time?: string;
  /** The day after it, as YYYYMMDD. */
  dayAfter: string;
}

function readMoment(text = ""): Moment | null {
  const found = moment.exec(text);
  if (!found) return null;
  const [, year, month, day, hours, minutes] = found;
  const after = new Date(0);
  after.setUTCFullYear(Number(year), Number(month) - 1, Number(day));
  // Calendars refuse a whole feed for one day that does not exist.
  const exists =
    after.getUTCMonth() === Number(month) - 1 && Number(hours ?? 0) < 24 && Number(minutes ?? 0) < 60;
  if (!exists) return null;
  after.setUTCDate(after.getUTCDate() + 1);
  if (after.getTime() > lastTime) return null;
  return {
    day: `${year}${month}${day}`,
    ...(hours && { time: `${hours}${minutes}` }),
    dayAfter: after.toISOString().slice(0, 10).replaceAll("-", ""),
  };
}

/** The lines for the dates of an event; null when there is none. */
export function icsDateLines(value: unknown): string[] | null {
  if (typeof value !== "string") return null;
  const [dates = ""] = value.trim().split("|");
  const [startText, endText] = dates.split("_");
  const start = readMoment(startText);
  if (!start) return null;
  const end = readMoment(endText);
  if (!start.time) {
    const last = end && end.day >= start.day ? end : start;
    return [`DTSTART;VALUE=DATE:${start.day}`, `DTEND;VALUE=DATE:${last.dayAfter}`];
  }
  const startsAt = `${start.day}T${start.time}00`;
  const endsAt = end && `${end.day}T${end.time ?? "0000"}00`;
  return [`DTSTART:${startsAt}`, ...(endsAt && endsAt >= startsAt ? [`DTEND:${endsAt}`] : [])];
}

export function escapeIcsText(text: string): string {
  const escaped = text.replace(/[\\;,]/g, "\\$&").replace(/\r\n|\r|\n/g, "\\n");
  // Calendars refuse a whole feed for one of the other control characters, too.
  return escaped.replace(/[^\P{Cc}\t]/gu, "");
}

/** Longer than any calendar shows; cells can hold megabytes. */
const longestText = 5000;
const icsText = (text: string) => escapeIcsText(text.slice(0, longestText));

function bytesOf(code: number): number {
  return code < 0x80 ? 1 : code < 0x800 ? 2 : code < 0x10000 ? 3 : 4;
}

/** Continues a long line on the next, never within a character. */
export function foldIcsLine(line: string): string {
  const pieces: string[] = [];
  let start = 0;
  let length = 0;
  for (let at = 0; at < line.length; ) {
    const code = line.codePointAt(at) ?? 0;
    const size = bytesOf(code);
    if (length + size > (pieces.length === 0 ? 75 : 74)) {
      pieces.push(line.slice(start, at));
      start = at;
      length = 0;
    }
    length += size;
    at += code < 0x10000 ? 1 : 2;
  }
  return [...pieces, line.slice(start)].join("\r\n ");
}

export function icsUtcStamp(time: number): string {
  return `${new Date(time).toISOString().slice(0, 19).replace(/[-:]/g, "")}Z`;
}

/** The property that puts rows on days, as the calendar view does. */
function feedProperty({ columns, calendarColumnId, views }: DatabaseBlock) {
  const dates = columns.filter(({ type }) => type === "date");
  const chosen = calendarColumnId ?? views?.find(({ view }) => view === "calendar")?.calendarColumnId;
  return dates.find(({ id }) => id === chosen) ?? dates[0];
}

const isCalendarTime = (time: unknown): time is number =>
  typeof time === "number" && time >= 0 && time <= lastTime;

function eventLines(database: DatabaseBlock, row: Row, propertyId: string, now: number): string[] {
  const dates = typeof row.id === "string" ? icsDateLines(row.cells?.[propertyId]) : null;
  if (!dates) return [];
  return [
    "BEGIN:VEVENT",
    `UID:${icsText(row.id)}@norvi`,
    `DTSTAMP:${icsUtcStamp(isCalendarTime(row.updatedAt) ? row.updatedAt : now)}`,
    ...dates,
    `SUMMARY:${icsText(titleText(database, row) || "Untitled")}`,
    "END:VEVENT",
  ];
}

const asLines = (lines: string[]) => lines.map((line) => `${foldIcsLine(line)}\r\n`).join("");

/** Builds a feed with a pause after each row, for a server that has others waiting. */
export function* calendarFeedInSteps(
  database: DatabaseBlock,
  now: number = Date.now(),
): Generator<undefined, string> {
  const property = feedProperty(database);
  let feed = asLines([
    "BEGIN:VCALENDAR",
    "VERSION:2.0",
    "PRODID:-//Ruvel//Calendar feed//EN",
    "CALSCALE:GREGORIAN",
    `X-WR-CALNAME:${icsText(database.title || "Untitled database")}`,
  ]);
  for (const row of property ? database.rows : []) {
    feed += asLines(eventLines(database, row, property?.id ?? "", now));
    yield;
  }
  return feed + asLines(["END:VCALENDAR"]);
}

/** What is left of a calendar whose database nobody outside may read now. */
export const emptyCalendar = (): string =>
  buildCalendarFeed({ id: "", type: "database", view: "calendar", title: "", columns: [], rows: [] });

export function buildCalendarFeed(database: DatabaseBlock, now?: number): string {
  const steps = calendarFeedInSteps(database, now);
  for (;;) {
    const step = steps.next();
    if (step.done) return step.value;
  }
}

/** Tells whether a feed changed, whenever it was built. */
export function icsContentHash(feed: string): string {
  const lasting = feed.replace(/^DTSTAMP:.*$/gm, "");
  let hash = 5381;
  for (let at = 0; at < lasting.length; at++) hash = Math.imul(hash, 33) ^ lasting.charCodeAt(at);
  return `${lasting.length}:${(hash >>> 0).toString(36)}`;
}
