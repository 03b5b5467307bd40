/*
 * Runs whole plans through buildWorkspace and compares the databases that come out as lines of
 * text. One small workspace serves all the tests, and run freezes it, so a tool that wrote into
 * its input would fail. A large plan covers how pages, links, rollups and formulas come together.
 * Smaller ones cover layouts and the place of the main page, and a table of broken plans pins the
 * messages that are thrown.
 */
import { expect, test } from "vitest";
import type { Block, Page } from "../../../model/records.ts";
import { page, paragraph, workspace } from "../../../model/workspaceFixture.ts";
import type { ToolArguments } from "../tool.ts";
import { context, databaseCalled, run, table } from "./buildFixture.ts";
import { buildWorkspace } from "./buildWorkspace.ts";

/**
 * The pages differ in what they mean as a parent: "inner" carries no password lock itself but
 * stands below a page that does, while "fixed" has the plain lock.
 */
const notes = workspace([
  page("home", [paragraph("line")]),
  page("safe", [], { passwordLocked: true }),
  page("inner", [], { parentId: "safe" }),
  page("fixed", [paragraph("kept")], { locked: true }),
]);
const build = (plan: ToolArguments) => run(buildWorkspace, notes, plan);

/**
 * The rollup in Courses follows "Tasks", which isn't among the properties listed there: it is the
 * reverseName of the relation in the second database. A row of Courses also links to "Map", a row
 * that comes later in the plan. Tasks lists no text property, so it gets a Name in front, while
 * Courses keeps Course as its title.
 */
const studies = {
  title: "🎓 Studies",
  intro: "Everything about **courses**.",
  databases: [
    {
      key: "courses",
      title: "Courses",
      properties: [
        { name: "Course", type: "text" },
        {
          ...{ name: "Hours", type: "rollup" },
          rollup: { relation: "Tasks", property: "Hours", function: "sum" },
        },
        { name: "Load", type: "formula", formula: 'if(prop("Hours") > 5, "much", "little")' },
      ],
      rows: [{ Course: "Biology" }, { Course: "Paris, France", Tasks: ["Map"] }],
    },
    {
      key: "tasks",
      title: "📝 Tasks",
      view: "board",
      properties: [
        { name: "Stage", type: "status" },
        { name: "Hours", type: "number", format: "commas" },
        {
          ...{ name: "Course", type: "relation" },
          relation: { database: "courses", reverseName: "Tasks", limit: "one" },
        },
      ],
      rows: [
        { Name: "Read", Hours: "4 hours", Course: "biology" },
        { Name: "Draw", Hours: 3, Course: ["Biology", "Paris, France"], Stage: "Done" },
        { Name: "Map", Hours: "$1,200", Course: "Paris, France", _icon: "🗺️" },
        { Name: "Idle", Hours: "none", Course: "Chemistry" },
      ],
    },
  ],
  dashboard: { sections: [{ heading: "Now", views: [{ database: "tasks", view: "list" }] }] },
};

test("one plan makes pages, databases that know each other, and right numbers", () => {
  const { workspace: built, pageId, summary, databaseIds } = build(studies);
  // Biology sums 4 and 3 to 7, which is more than 5 and so "much". Paris, France gets its 1200
  // from Map alone, since Draw may link to one course only and keeps Biology. The comma in that
  // title doesn't split it in two.
  expect(table(built, "Courses")).toEqual([
    "Course | Hours | Load | Tasks",
    "Biology | 7 | much | Read, Draw",
    "Paris, France | 1200 | much | Map",
  ]);
  // "4 hours" gives 4, "$1,200" gives 1200 and "biology" finds Biology. Idle stays as a row with
  // two empty cells, as "none" is no number and no course is called Chemistry.
  expect(table(built, "📝 Tasks")).toEqual([
    "Name | Stage | Hours | Course",
    "Read | Not started | 4 | Biology",
    "Draw | Done | 3 | Biology",
    "Map | Not started | 1200 | Paris, France",
    "Idle | Not started |  | ",
  ]);
  // The 3 pages are the main page and one for each database, the 6 rows are 2 and 4. What couldn't
  // be filled in is told here rather than thrown, so the rest of the plan still stands.
  expect(summary).toEqual([
    ...["3 pages", "2 databases", "1 relation", "1 rollup", "1 formula", "6 rows", "1 view"],
    "Not linked, no row with that title: Chemistry (in Courses)",
    "Not linked, as the property links to one row only: Paris, France (Course)",
    "Left out, not valid for the property: “none” (Hours)",
  ]);

  const main = built.pages[pageId] as Page;
  expect(main).toMatchObject({ title: "Studies", icon: "🎓", parentId: null, fullWidth: true });
  // First the intro, then the heading and view of the dashboard, then a link to the page of each
  // database.
  expect(main.blocks.map(({ type }) => type)).toEqual(["paragraph", "heading2", "view", "page", "page"]);
  expect(built.rootPageIds.at(-1)).toBe(pageId);
  const tasks = databaseCalled(built, "📝 Tasks");
  expect(databaseIds).toEqual({ courses: databaseCalled(built, "Courses").id, tasks: tasks.id });
  // With Name in front, Stage is the second property and the first that holds tags, so the board
  // groups by it.
  expect(tasks).toMatchObject({ view: "board", boardColumnId: tasks.columns[1]?.id, nextRowNumber: 5 });
  expect(tasks.rows[2]).toMatchObject({ icon: "🗺️", number: 3, createdBy: "agent" });
  // toBe asks for the same object: a page that the plan doesn't touch must not even become an
  // equal copy.
  expect(built.pages.home).toBe(notes.pages.home);
});

const typesOn = (blocks: readonly Block[] = []) => blocks.map(({ type }) => type);

test("a gallery of rows with covers shows them", () => {
  const gallery = (...rows: object[]) => ({ key: "a", title: "A", view: "gallery", properties: [], rows });
  const cardOf = (plan: object) =>
    databaseCalled(build({ title: "G", databases: [plan] }).workspace, "A").galleryCard;
  // One row with a cover is enough, and without any the setting stays out altogether.
  expect(cardOf(gallery({ Name: "a" }, { Name: "b", _cover: "linear-gradient(red, blue)" }))).toBe("cover");
  expect(cardOf(gallery({ Name: "a" }))).toBeUndefined();
});

test("a single database stands on the main page, which stands where it was wanted", () => {
  const databases = [{ key: "a", title: "A", properties: [] }];
  // The plain lock on "fixed" doesn't keep a new page from going below it; only a password lock
  // does.
  const { workspace: built, pageId } = build({ title: "One", databases, parentPageId: "fixed" });
  expect(typesOn(built.pages[pageId]?.blocks)).toEqual(["database"]);
  expect(built.pages[pageId]?.parentId).toBe("fixed");
  // Block 0 is the paragraph that was there, so the link goes behind it.
  expect(built.pages.fixed?.blocks[1]).toMatchObject({ type: "page", pageId });
  expect(databaseCalled(built, "A").columns).toMatchObject([{ name: "Name", type: "text", width: 280 }]);
  // An unknown parent is no error here: the page goes to the root. With nothing to show, it still
  // gets one paragraph.
  const empty = build({ title: "None", databases: [], parentPageId: "unknown" });
  expect(typesOn(empty.workspace.pages[empty.pageId]?.blocks)).toEqual(["paragraph"]);
  expect(empty.workspace.rootPageIds).toContain(empty.pageId);
});

/**
 * A has its Name from the start, so that each case adds just the property or setting that is at
 * fault.
 */
const planned = (properties: unknown[], rest: object = {}) => ({
  title: "Plan",
  databases: [{ key: "a", title: "A", properties: [{ name: "Name", type: "text" }, ...properties], ...rest }],
});

// toThrow looks for the text within the message, so a case can stop at "A (" before an id that is
// new on each run. Names are compared without regard to case, which makes "name" collide with
// Name. A groupBy is looked up even for a list, and "inner" is refused for the lock on its parent.
test.each<[string, ToolArguments]>([
  ["The plan needs a title.", { title: " ", databases: [] }],
  ["Every database needs a key and a title.", { title: "P", databases: [{ key: "a" }] }],
  ["Every database needs a key and a title.", { title: "P", databases: [null] }],
  [
    'Two databases share the key "a".',
    { title: "P", databases: ["A", "B"].map((title) => ({ key: "a", title })) },
  ],
  ["Every property needs a name.", planned([{ type: "text" }])],
  ['There is already a property "name".', planned([{ name: "name", type: "text" }])],
  ['"Who" has an unknown type "people".', planned([{ name: "Who", type: "people" }])],
  [
    'Formula "F" needs a formula, e.g. prop("Price") * prop("Qty").',
    planned([{ name: "F", type: "formula" }]),
  ],
  [
    'The formula "F" in "A" can\'t run: There is no property called “Prise”. This database has: Name, F.',
    planned([{ name: "F", type: "formula", formula: 'prop("Prise") + 1' }]),
  ],
  [
    `The formula "F" in "A" can't run: Unknown function “vlookup()”.`,
    planned([{ name: "F", type: "formula", formula: 'vlookup("x")' }]),
  ],
  ['Relation "R" needs the database that it links to.', planned([{ name: "R", type: "relation" }])],
  [
    'There is no database "b". Use one of these ids: A (',
    planned([{ name: "R", type: "relation", relation: { database: "b" } }]),
  ],
  [
    'Rollup "R" must follow a relation property; "Name" is a text.',
    planned([{ name: "R", type: "rollup", rollup: { relation: "name", property: "Name" } }]),
  ],
  ['"A" has no property "Due". It has: Name.', planned([], { rows: [{ Due: "2026-01-01" }] })],
  ['"A" has no property "Due". It has: Name.', planned([], { view: "list", groupBy: "Due" })],
  ["No page with that id, or it is password-locked.", { title: "P", databases: [], parentPageId: "inner" }],
])("refuses with: %s", (message, plan) => {
  expect(() => buildWorkspace(notes, plan, context)).toThrow(message);
});
