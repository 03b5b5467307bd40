/*
 * Checks the calendar feed from single date values up to whole feeds, which ical.js reads back as
 * a calendar program would. Further tests cover hostile or broken content, the choice of the date
 * property, the hash that tells feeds apart, and the search for a database among nested blocks.
 * Nearly all of them build on one small database with a title and a date column.
 */
import ICAL from "ical.js";
import { expect, test } from "vitest";
import type { DatabaseBlock } from "../../model/records.ts";
import { buildCalendarFeed, findDatabaseInJson, icsContentHash, icsDateLines } from "./calendarFeed.ts";

/**
 * Each key of dates is the title of a row and part of its id, each value its date cell. What is in
 * rest replaces the fields above it, rows and columns included.
 */
const database = (dates: Record<string, string>, rest: Partial<DatabaseBlock> = {}): DatabaseBlock => ({
  id: "db",
  type: "database",
  title: "Trips",
  view: "calendar",
  columns: [
    { id: "name", name: "Name", type: "text" },
    { id: "when", name: "When", type: "date" },
  ],
  rows: Object.entries(dates).map(([name, when]) => ({ id: `row_${name}`, cells: { name, when } })),
  ...rest,
});

// DTEND names the first day that is no longer part of the event, so a trip until 31 December ends
// on 20260101. What follows the "|" is left out. In the timed row whose end is only a day, that
// end counts as midnight, which lies before 09:30, so it is dropped. 31 February would roll over
// into March, which is how it is found out.
test.each([
  ["2025-03-31", ["DTSTART;VALUE=DATE:20250331", "DTEND;VALUE=DATE:20250401"]],
  ["2025-12-30_2025-12-31|r=540", ["DTSTART;VALUE=DATE:20251230", "DTEND;VALUE=DATE:20260101"]],
  ["2025-03-05T09:30", ["DTSTART:20250305T093000"]],
  ["2025-03-05T09:30_2025-03-05T11:00", ["DTSTART:20250305T093000", "DTEND:20250305T110000"]],
  ["2025-03-05T09:30_soon", ["DTSTART:20250305T093000"]],
  // An end before its start, and days that do not exist, make calendars refuse everything.
  ["2025-03-05_2025-03-01", ["DTSTART;VALUE=DATE:20250305", "DTEND;VALUE=DATE:20250306"]],
  ["2025-03-05T09:30_2025-03-05", ["DTSTART:20250305T093000"]],
  ["2025-02-31", null],
  ["tomorrow", null],
  [7, null],
])("%s in a calendar", (value, lines) => {
  expect(icsDateLines(value)).toEqual(lines);
});

test("a calendar program reads the titles and days that were written", () => {
  // The repeated pair takes 6 bytes, 240 in all, so the line must be folded, and characters of two
  // and four bytes meet the folds. The row "none" has no date and gives no event.
  const titles = [`Fly; home, "soon"\\\r${"é🛫".repeat(40)}`, "أسبوع في البتراء"];
  const feed = buildCalendarFeed(
    database({ [titles[0] as string]: "2025-03-31", [titles[1] as string]: "2025-04-02T08:00", none: "" }),
  );
  for (const line of feed.split("\r\n"))
    expect(new TextEncoder().encode(line).length).toBeLessThanOrEqual(75);
  const calendar = new ICAL.Component(ICAL.parse(feed));
  const events = calendar.getAllSubcomponents("vevent").map((event) => new ICAL.Event(event));
  expect(events.map(({ summary }) => summary)).toEqual([titles[0]?.replace("\r", "\n"), titles[1]]);
  expect(events.map(({ startDate }) => startDate.toString())).toEqual(["2025-03-31", "2025-04-02T08:00:00"]);
});

// Row "b" gives no event, since the day after its date would fall in the year 10000. The times of
// "a" and "c" are out of range or no number, so both stamps fall back to the given 0, the start of
// 1970.
test("nothing that a title or a row holds writes lines of its own, or ends the feed of others", () => {
  const rows = [
    {
      id: "a\r\nEND:VEVENT\r\nX-EVIL:1",
      cells: { name: "A\u0000\u000b\u0085B", when: "2025-03-31" },
      updatedAt: 1e300,
    },
    { id: "b", cells: { name: "B", when: "9999-12-31" }, updatedAt: -5 },
    { id: "c", cells: { name: "C", when: "2025-04-01" }, updatedAt: Number.NaN },
  ];
  const title = "Trips; far, away\r\nX-EVIL:1";
  const feed = buildCalendarFeed(database({}, { title, rows }), 0);
  expect(feed).not.toMatch(/^X-EVIL/m);
  const calendar = new ICAL.Component(ICAL.parse(feed));
  expect(feed).toContain("X-WR-CALNAME:Trips\\; far\\, away\\nX-EVIL:1\r\n");
  const events = calendar.getAllSubcomponents("vevent");
  expect(events.map((event) => event.getFirstPropertyValue("summary"))).toEqual(["AB", "C"]);
  expect(feed.match(/^DTSTAMP:.*$/gm)).toEqual(["DTSTAMP:19700101T000000Z", "DTSTAMP:19700101T000000Z"]);
});

// Without a choice the first date column counts, here "made". A choice on the database comes next,
// then one on its calendar view.
test("the calendar uses the property that its view shows", () => {
  const columns = ["name", "made", "due"].map((id) => ({
    id,
    name: id,
    type: id === "name" ? "text" : "date",
  }));
  const rows = [{ id: "r", cells: { name: "A", made: "2025-01-01", due: "2025-02-02" } }];
  const withView = { columns, rows } as Partial<DatabaseBlock>;
  expect(buildCalendarFeed(database({}, withView))).toContain("20250101");
  expect(buildCalendarFeed(database({}, { ...withView, calendarColumnId: "due" }))).toContain("20250202");
  const views = [{ id: "v", name: "Month", view: "calendar" as const, calendarColumnId: "due" }];
  expect(buildCalendarFeed(database({}, { ...withView, views }))).toContain("20250202");
});

test("when a feed was built does not count as a change of it", () => {
  const trips = database({ Petra: "2025-03-31" });
  // Pins the form of the hash: the length of the text, a colon, and the number in base 36.
  expect(icsContentHash("abc")).toBe("3:375fut");
  // The rows have no updatedAt, so their stamps come from the build time and differ between the
  // two feeds; the hash leaves those lines out.
  expect(icsContentHash(buildCalendarFeed(trips, 1))).toBe(icsContentHash(buildCalendarFeed(trips, 9e9)));
  expect(icsContentHash(buildCalendarFeed(database({ Rum: "2025-03-31" })))).not.toBe(
    icsContentHash(buildCalendarFeed(trips)),
  );
});

test("a database is found wherever it stands, also among broken blocks", () => {
  // The way to "db" leads through a column, the children of a block and a row of another database,
  // past entries that are no blocks. A block with the right id but another type does not count.
  const inRow = { ...database({}), id: "outer", rows: [{ id: "r", cells: {}, blocks: [database({})] }] };
  const columns = { id: "c", type: "columns", columns: [null, { blocks: [{ id: "t", children: [inRow] }] }] };
  expect(findDatabaseInJson([null, 5, columns], "db")?.title).toBe("Trips");
  expect(findDatabaseInJson([{ id: "db", type: "paragraph" }], "db")).toBeNull();
  expect(findDatabaseInJson("nothing", "db")).toBeNull();
});
