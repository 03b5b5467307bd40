/*
 * Checks how stored block data becomes a tile configuration: what is refused outright, what is
 * kept untouched, and what is dropped or corrected member by member. The tables pair raw data with
 * the expected reading, so a new rule for a member mostly needs a new row.
 */
import { expect, test } from "vitest";
import { readModuleConfig } from "./readModuleConfig.ts";

// "constructor" is a name that plain objects inherit, so it would slip through if kinds were
// looked up as keys of an object.
test.each([null, undefined, "clock", ["clock"], {}, { module: "weather" }, { module: "constructor" }])(
  "%j is no tile",
  (data) => {
    expect(readModuleConfig(data)).toBeNull();
  },
);

const whole = {
  v: 1,
  module: "countdown",
  title: "Bills",
  source: { kind: "database", databaseId: "d", rows: { viewId: "v" } },
  roles: { date: "due" },
  reduce: "each",
  narrow: { limit: 5, filters: [{ id: "f", columnId: "due", operator: "is", value: "@today" }] },
  options: { warnDays: 3, later: "kept" },
  fromTomorrow: { any: "thing" },
};

test("what is well formed stays as it is, and unknown members with it", () => {
  expect(readModuleConfig(whole)).toEqual(whole);
  // Compares identity, not content: both calls get the same data object and must return the one
  // stored result.
  expect(readModuleConfig(whole)).toBe(readModuleConfig(whole));
});

// Numbers out of range are pulled in, not dropped: weeks of 1e9 become 104, days of -4 become 1
// and a limit of 2.6 becomes 3. The text "5" is no number, so `target` goes.
test.each([
  [{ source: "d" }, {}],
  [{ source: { kind: "database" } }, {}],
  [{ source: { kind: "weather", databaseId: "d" } }, {}],
  [{ source: { kind: "pages", which: "all" } }, {}],
  [
    { source: { kind: "database", databaseId: "d", rows: 3 } },
    { source: { kind: "database", databaseId: "d" } },
  ],
  [
    { source: { kind: "databases", items: [null, { dateId: "x" }, { databaseId: "d", dateId: 4 }] } },
    { source: { kind: "databases", items: [{ databaseId: "d", dateId: "" }] } },
  ],
  [{ roles: { date: ["due"], name: "n" } }, { roles: { name: "n" } }],
  [{ roles: [] }, {}],
  [{ narrow: { filters: "all", pinned: { 0: "r" } } }, { narrow: {} }],
  [
    { narrow: { filters: [7, { columnId: "c", value: 3 }] } },
    { narrow: { filters: [{ id: "", columnId: "c", operator: "", value: "" }] } },
  ],
  [
    { options: { weeks: 1e9, days: -4, limit: 2.6, target: "5", doneValues: ["Done", 1] } },
    { options: { weeks: 104, days: 1, limit: 3, doneValues: ["Done"] } },
  ],
  [{ options: { weeks: Number.NaN, days: Number.POSITIVE_INFINITY } }, { options: {} }],
])("reads %j as %j", (members, expected) => {
  expect(readModuleConfig({ module: "habits", ...members })).toEqual({ module: "habits", ...expected });
});
