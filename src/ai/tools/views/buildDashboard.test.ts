import { expect, test } from "vitest";
import { database, property } from "../../../database/engine/databaseFixture.ts";
import { describeModule } from "../../../database/engine/modules/describeModule.ts";
import { readModuleConfig } from "../../../database/engine/modules/readModuleConfig.ts";
import type { AddonBlock } from "../../../model/records.ts";
import { page, workspace } from "../../../model/workspaceFixture.ts";
import { context } from "../build/buildFixture.ts";
import { WorkspaceBuilder } from "../build/workspaceBuilder.ts";
import { notes, outline, tasks } from "../toolFixture.ts";
import { buildDashboard, buildTile } from "./buildDashboard.ts";
import { buildView } from "./buildView.ts";

const bare = database("bare", [property("Title", "text")], [], { title: "" });
const start = workspace([page("list", [tasks]), page("other", [bare])]);
const builder = () => new WorkspaceBuilder(start, context);
const layoutOf = (plan: object) => buildView(builder(), { database: "tasks", ...plan }).layout;
const tile = (plan: object) => buildTile(builder(), { database: "tasks", ...plan }) as AddonBlock;
const moduleOf = (module: object, plan = {}) => tile({ module, ...plan }).data;
const refused = (plan: object) => {
  try {
    tile(plan);
  } catch (error) {
    return (error as Error).message;
  }
  return "";
};

test("a view shows what was planned, by the names of properties", () => {
  expect(layoutOf({})).toEqual({ id: expect.any(String), name: "Tasks", view: "table" });
  expect(layoutOf({ view: "board", groupBy: "status", name: "" })).toMatchObject({
    name: "",
    boardColumnId: "status",
  });
  expect(layoutOf({ view: "list", groupBy: "status" })).toEqual({
    id: expect.any(String),
    name: "Tasks",
    view: "list",
  });
  expect(layoutOf({ chart: { type: "bar", function: "sum" } })).toMatchObject({
    view: "chart",
    chart: { fn: "count" },
  });
  expect(
    layoutOf({ chart: { type: "line", groupBy: "Due", dateBucket: "week", measure: "Hours" } }).chart,
  ).toEqual({
    type: "line",
    groupColumnId: "due",
    dateBucket: "week",
    valueColumnId: "hours",
    fn: "sum",
  });
  expect(layoutOf({ properties: ["Due"] }).hiddenColumnIds).toEqual(["status", "hours", "paid"]);
  expect(layoutOf({ properties: [] }).hiddenColumnIds).toHaveLength(4);
  expect(layoutOf({ cardCover: false, colorBy: "Status" })).toMatchObject({
    galleryCard: "content",
    colorColumnId: "status",
  });
  expect(layoutOf({ filters: [{ property: "hours", operator: "gt", value: 3 }] }).filters).toEqual([
    { id: expect.any(String), columnId: "hours", operator: "gt", value: "3" },
  ]);
});

test.each([
  [
    { view: "list", groupBy: "Nope" },
    '"Tasks" has no property "Nope". It has: Name, Status, Due, Hours, Paid.',
  ],
  [{ view: "kanban" }, 'There is no view "kanban". Views: table, board, list, gallery, calendar, chart.'],
  [{ colorBy: "Due" }, 'Events are coloured by a select, status or multiselect property; "Due" is a date.'],
  [
    { module: { type: "clock" } },
    'There is no module "clock". Modules: countdown, number, progress, agenda, timeline, habits, breakdown, spotlight.',
  ],
  [{ database: "", module: { type: "habits" } }, "Say which database the Habit grid module reads."],
  [
    { module: { type: "countdown", date: "Hours" } },
    '"Hours" in "Tasks" is a number property; a module\'s date must be date.',
  ],
  [
    { database: "bare", module: { type: "number", function: "avg" } },
    'A Number module needs a number or formula or rollup property for its value, and "" has none. Add one first, or pick another module.',
  ],
])("%j is refused", (plan, message) => {
  expect(refused(plan)).toBe(message);
});

test("a module finds the properties that it needs, and works", () => {
  const source = { kind: "database", databaseId: "tasks" };
  expect(moduleOf({ type: "countdown", function: "next" })).toEqual({
    v: 1,
    module: "countdown",
    source,
    roles: { name: "name", date: "due", done: "paid" },
  });
  expect(moduleOf({ type: "number" })).toMatchObject({ reduce: "count", roles: { name: "name" } });
  expect(moduleOf({ type: "number", value: "Hours", compare: "week" })).toMatchObject({
    reduce: "sum",
    roles: { value: "hours", date: "due" },
    options: { compare: "week" },
  });
  expect(moduleOf({ type: "progress", target: 0 })).toMatchObject({
    roles: { value: "hours" },
    options: { target: 0 },
  });
  expect(moduleOf({ type: "progress", done: "Status" })).toMatchObject({ roles: { done: "status" } });
  expect(moduleOf({ type: "breakdown", function: "avg" })).toMatchObject({
    reduce: "avg",
    roles: { group: "status", value: "hours" },
  });
  expect(moduleOf({ type: "spotlight", pick: "random", show: ["Due"], limit: "3" })).toMatchObject({
    options: { pick: "daily", props: ["due"] },
    narrow: { limit: 3 },
  });
  const narrowed = { name: "Mine", filters: [{ property: "Status", operator: "is", value: "Done" }] };
  const number = tile({ module: { type: "number" }, ...narrowed });
  expect(number.text).toBe("Number · Mine");
  expect(describeModule(number, notes([]))).toBe("1");
  expect(tile({ database: "bare", module: { type: "number" } }).text).toBe("Number · Untitled");
});

test("an agenda reads several databases, each by its own dates", () => {
  const exams = database("exams", [property("Exam", "text"), property("Day", "date")], []);
  const all = new WorkspaceBuilder(workspace([page("a", [tasks]), page("b", [exams])]), context);
  const module = { type: "agenda", done: "Status", more: ["exams"] };
  const { data } = buildTile(all, { database: "tasks", sort: { property: "Due" }, module }) as AddonBlock;
  expect(readModuleConfig(data)).toEqual({
    v: 1,
    module: "agenda",
    source: {
      kind: "databases",
      items: [
        { databaseId: "tasks", dateId: "due", doneId: "status" },
        { databaseId: "exams", dateId: "day" },
      ],
    },
    roles: {},
  });
});

test("charts and modules stand three to a row, everything else alone", () => {
  const view = (name: string, more = {}) => ({ database: "tasks", name, ...more });
  const chart = (name: string) => view(name, { chart: { type: "number" } });
  const sections = (...list: object[]) => outline(buildDashboard(builder(), { sections: list }));
  const views = [
    chart("a"),
    view("b", { module: { type: "number" } }),
    chart("c"),
    view("d"),
    chart("e"),
    chart("f"),
  ];
  expect(sections({ heading: "Now", text: "x\ny", views })).toBe(
    "Now, x, y, (a | Number · b | c), d, (e | f)",
  );
  expect(sections({ views: ["a", "b", "c", "d"].map(chart) })).toBe("(a | b | c), d");
  expect(sections({ columns: [{ text: "x", views: [view("a"), chart("b")] }, {}] }, {})).toBe("x, a, b");
  const [set] = buildDashboard(builder(), {
    sections: [
      {
        columns: [
          { text: "x", width: 2 },
          { text: "y", width: -1 },
        ],
      },
    ],
  });
  expect(set).toMatchObject({ columns: [{ width: 2 }, {}] });
  expect(set).not.toHaveProperty("columns.1.width");
  expect(() => sections({ columns: [{ blocks: ["a"] }] })).toThrow(
    'Moving "a" into a column only works with add_dashboard on the page it is on.',
  );
});
