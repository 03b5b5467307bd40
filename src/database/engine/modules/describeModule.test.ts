/*
 * Runs tile configurations through the whole computation and compares the line of text that comes
 * out. All cases share one set of notes: an open page with nine tasks and a page behind the notes
 * password with one. The expected counts, sums and days follow from those rows and the fixed
 * present, so changing a row changes several cases.
 */
import { expect, test } from "vitest";
import { parseLocalDateTime } from "../../../model/dateValues.ts";
import { page, workspace } from "../../../model/workspaceFixture.ts";
import { describeModule } from "./describeModule.ts";
import { tasks } from "./moduleFixture.ts";

const now = parseLocalDateTime("2026-06-15T10:00");
/**
 * Seven tasks, T0 on 3 July to T6 on 9 July. The zero before the day is written out, so only
 * single digits fit.
 */
const rows = [3, 4, 5, 6, 7, 8, 9].map((day, place) => `T${place} 2026-07-0${day} hours=1 who=ada`);
/**
 * Row ids follow the place in this list: Bill is r0, Call is r1 and T0 is r2. Hours add up to 2 +
 * 7 = 9.
 */
const block = tasks(["Bill 2026-06-16 stage=Done hours=2 done", "Call 2026-06-15", ...rows]);
/**
 * It needs an id of its own, since the fixture calls every database "tasks".
 */
const secret = { ...tasks(["Secret 2026-06-16"]), id: "secret" };
const notes = workspace([page("a", [block]), page("b", [secret], { passwordLocked: true })]);

const source = { kind: "database", databaseId: "tasks" };
const roles = { date: "date" };
test.each([
  [null, "not set up"],
  [{ module: "clock" }, ""],
  [{ module: "number" }, "not connected to a database"],
  [
    { module: "number", source: { kind: "database", databaseId: "gone" } },
    "not working: its database is gone",
  ],
  [{ module: "countdown", source }, "not working: no fitting date property"],
  [{ module: "countdown", source: { kind: "record" } }, "only works inside a row's page"],
  [{ module: "countdown", source, roles }, "Call, today"],
  [{ module: "countdown", source, roles, narrow: { pinned: ["r0"] } }, "Bill, in 1 day"],
  [{ module: "countdown", source, roles, narrow: { pinned: ["gone"] } }, "nothing upcoming"],
  [
    { module: "timeline", source, roles, options: { days: 30 } },
    "9: Call (today), Bill (in 1 day), T0 (in 18 days), T1 (in 19 days), T2 (in 20 days)…",
  ],
  [{ module: "number", source }, "9"],
  [{ module: "number", source, roles, options: { compare: "month" } }, "2 (previous period 0)"],
  [{ module: "number", source, roles: { value: "hours" }, reduce: "sum" }, "9"],
  [{ module: "progress", source, roles: { done: "done" } }, "1 of 9"],
  [
    { module: "habits", source, roles: { date: "date", done: "done" } },
    "streak 0, best 0, 0 days kept in 26 weeks",
  ],
  [{ module: "breakdown", source, roles: { group: "stage" } }, "None 8, Done 1"],
  [{ module: "spotlight", source, options: { pick: "pinned" }, narrow: { pinned: ["r1"] } }, "Call"],
  [{ module: "launcher", source: { kind: "pages", which: "favorites" } }, "0 pages"],
  // Behind the notes password there is nothing to tell.
  [{ module: "countdown", source: { kind: "database", databaseId: "secret" }, roles }, "nothing upcoming"],
  [{ module: "spotlight", source: { kind: "database", databaseId: "secret" } }, "no row"],
])("%j reads %j", (data, text) => {
  expect(describeModule({ data }, notes, now)).toBe(text);
});

test("people have the names that are handed over", () => {
  const data = { module: "breakdown", source, roles: { group: "who" } };
  // Without a list of people the id "ada" cannot be matched to a name. Bill and Call have nobody,
  // hence None 2.
  expect(describeModule({ data }, notes, now)).toBe("Former member 7, None 2");
  expect(describeModule({ data }, notes, now, [{ id: "ada", name: "Ada" }])).toBe("Ada 7, None 2");
});
