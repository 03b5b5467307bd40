import { afterEach, expect, test, vi } from "vitest";
import { createColumn, createDatabase, createPageRecord, createRow } from "../../../model/constructors.ts";
import { createBlock } from "../../../model/kinds/textKinds.ts";
import type { Block, Page } from "../../../model/records.ts";
import { collectReminders, rowTitleOf } from "./collectReminders.ts";

afterEach(() => {
  vi.unstubAllEnvs();
});

const pageOf = (blocks: Block[], title = "Plan"): Page => ({
  ...createPageRecord(title, "", null, blocks, 1),
  id: "p1",
});
const read = (page: Page, userId?: string) => collectReminders({ [page.id]: page }, userId);

test.each([
  ["a date with a reminder", "Call @[date:2031-05-07T09:00|r=-30] back", "2031-05-07T09:00|r=-30", [8, 30]],
  ["a whole day", "Call @[date:2031-05-07|r=540] back", "2031-05-07|r=540", [9, 0]],
  ["the older form", "Call @[remind:2031-05-07T10:15] back", "2031-05-07T10:15", [10, 15]],
  ["a date without a reminder", "Call @[date:2031-05-07] back", null, null],
  ["a broken mention", "Call @[date:soon|r=5] back", null, null],
])("in a text: %s", (_name, content, at, time) => {
  const block = { ...createBlock("paragraph", content), id: "b1" };
  const found = read(pageOf([block]));
  if (!at || !time) return expect(found).toEqual([]);
  expect(found).toEqual([
    {
      key: `p1::b1:${at}`,
      pageId: "p1",
      blockId: "b1",
      due: new Date(2031, 4, 7, time[0], time[1]).getTime(),
      snippet: "Call  back",
      pageTitle: "Plan",
    },
  ]);
});

const [due, ofAnn] = [createColumn("Due", "date"), "2031-05-07|r=540;o=ann"];
const dated = createDatabase("Tasks", [due], "table");
createRow(dated, { [due.id]: ofAnn }, undefined, 1);

test.each([
  ["a text", createBlock("todo", `Pay @[date:${ofAnn}]`)],
  ["a date cell", dated],
])("a reminder of somebody else in %s is not for this person", (_place, block) => {
  const page = pageOf([block]);
  expect([read(page, "ann"), read(page, "bob"), read(page)].map((found) => found.length)).toEqual([1, 0, 0]);
});

test("rows remind by their date cells and by what is written on their page", () => {
  const [name, due] = [createColumn("Name", "text"), createColumn("", "date")];
  const database = createDatabase("Tasks", [name, due], "table");
  const row = createRow(database, { [name.id]: "Rent", [due.id]: "2031-05-07|r=540" }, undefined, 1);
  const stored = database.rows.find((one) => one.id === row.id);
  if (!stored) throw new Error("The row was not added");
  stored.blocks = [{ ...createBlock("paragraph", "Ask @[remind:2031-05-08T08:00]"), id: "b2" }];
  const page = pageOf([database], "");

  const place = { pageId: "p1", databaseId: database.id, rowId: row.id, pageTitle: "Rent" };
  expect(read(page)).toMatchObject([
    { ...place, blockId: "b2", key: `p1:${row.id}:b2:2031-05-08T08:00`, snippet: "Ask" },
    {
      ...place,
      blockId: database.id,
      key: `p1:${row.id}:${database.id}:${due.id}:2031-05-07|r=540`,
      snippet: expect.stringMatching(/^Date: .*2031/),
    },
  ]);
  expect(rowTitleOf({ p1: page }, place)).toBe("Rent");
  expect(rowTitleOf({ p1: page }, { ...place, rowId: "gone" })).toBeNull();
  const folded = pageOf([{ ...createBlock("toggle", "Home"), children: [database] }], "");
  expect(rowTitleOf({ p1: folded }, place)).toBe("Rent");
});

test("a reminder follows the clock of the place where the person is, and calls no day by a word for today", () => {
  const tomorrow = new Date(Date.now() + 86_400_000).toISOString().slice(0, 10);
  const page = pageOf([createBlock("paragraph", `Pay by @[date:${tomorrow}] @[remind:2031-05-07T15:00]`)]);
  vi.stubEnv("TZ", "Africa/Cairo");
  const [atHome] = read(page);
  vi.stubEnv("TZ", "America/New_York");
  const [away] = read(page);
  expect([atHome?.due, away?.due]).toEqual([Date.UTC(2031, 4, 7, 12), Date.UTC(2031, 4, 7, 19)]);
  expect(away?.snippet).toMatch(/^Pay by .*20\d\d$/);
});

test("nine in the morning is nine also on the day that begins at one, as in Egypt", () => {
  vi.stubEnv("TZ", "Africa/Cairo");
  const found = read(pageOf([540, -900].map((at) => createBlock("todo", `Pay @[date:2026-04-24|r=${at}]`))));
  expect(found.map(({ due }) => new Date(due).getHours())).toEqual([9, 9]);
});
