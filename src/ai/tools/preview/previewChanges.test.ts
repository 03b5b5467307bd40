import { expect, test } from "vitest";
import { database, property, row } from "../../../database/engine/databaseFixture.ts";
import { blockKinds } from "../../../model/kinds/blockKinds.ts";
import type { Block, BlockType, DatabaseBlock, Workspace } from "../../../model/records.ts";
import { page, paragraph, workspace } from "../../../model/workspaceFixture.ts";
import { choiceNames } from "../../agent/calls/choiceNames.ts";
import { capList } from "../../panel/card/capList.ts";
import { runWorkspaceTool } from "../agentTools.ts";
import { context } from "../build/buildFixture.ts";
import { notes, tasks } from "../toolFixture.ts";
import { bringsAddress } from "./changedRecords.ts";
import { previewChanges } from "./previewChanges.ts";

const view = (name: string, type = "bar") =>
  ({
    id: name,
    type: "view",
    databaseId: "tasks",
    layout: { id: name, name, view: "chart", chart: { type } },
  }) as Block;
const previewOf = (name: string, args: object, before: Workspace) =>
  previewChanges(before, runWorkspaceTool(name, { ...args }, before, context)?.workspace ?? before);

test("new databases stand on the card with their first rows and computed values", () => {
  const properties = [
    { name: "Course", type: "text" },
    { name: "Fee", type: "number" },
    { name: "Double", type: "formula", formula: 'prop("Fee") * 2' },
  ];
  const rows = ["A", "B", "C", "D", "E"].map((name) => ({ Course: name, Fee: 1200 }));
  const courses = { key: "courses", title: "Courses", properties, rows };
  const students = { key: "students", title: "Students", properties: [{ name: "Name", type: "text" }] };
  const dashboard = {
    sections: [{ views: [{ database: "courses", name: "Total", chart: { type: "number" } }] }],
  };
  const plan = { title: "School", intro: "Hello", databases: [courses, students], dashboard };
  const [main, first, second] = previewOf("build_workspace", plan, notes([]));
  expect(main).toMatchObject({
    title: "School",
    isNew: true,
    dashboard: [[{ name: "Total", kind: "number", state: "new" }]],
    text: { added: ["Hello"] },
  });
  const fee = (1200).toLocaleString();
  expect(first).toMatchObject({
    parent: "School",
    databases: [
      {
        title: "Courses",
        isNew: true,
        rowCount: 5,
        added: [],
        sample: [["A", fee, "ƒ"], ["B", fee, "ƒ"], {}, {}],
      },
    ],
  });
  expect(second).toMatchObject({
    title: "Students",
    databases: [{ columns: [{ name: "Name", isNew: false }] }],
  });
});

test("of existing databases it tells rows, properties and the cells that read differently", () => {
  const start = notes([]);
  const set = (title: string, values: object) => ({ database: "tasks", rows: [{ title, set: values }] });
  expect(
    previewOf("update_rows", set("Write", { Hours: "3000", Paid: true, Status: "To do" }), start),
  ).toMatchObject([
    {
      databases: [
        {
          changed: [
            {
              title: "Write",
              cells: [
                { name: "Hours", from: "2", to: (3000).toLocaleString() },
                { name: "Paid", from: "", to: "✓" },
              ],
            },
          ],
        },
      ],
    },
  ]);
  expect(previewOf("update_rows", set("Write", { Hours: 2 }), start)).toEqual([]);
  expect(previewOf("delete_rows", { database: "tasks", titles: ["read"] }, start)).toMatchObject([
    { databases: [{ deleted: ["Read"], added: [], rowCount: 1 }] },
  ]);
  const more = {
    database: "tasks",
    properties: [{ name: "Site", type: "url" }],
    rows: [
      { Name: "Sleep", Site: "a.example" },
      { Name: "See [b](https://b.example)", Site: "" },
    ],
  };
  const [extended] = previewOf("extend_database", more, start);
  expect(extended?.databases[0]).toMatchObject({
    added: ["Sleep a.example", "See [b](https://b.example)"],
    sample: [],
  });
  expect(extended?.databases[0]?.columns.filter(({ isNew }) => isNew)).toEqual([
    { name: "Site", type: "url", isNew: true },
  ]);
});

test("linked rows are named", () => {
  const people = database("people", [property("Name", "text")], [row("p1", { name: "Ann" })]);
  const withOwner = (owner: string[]): DatabaseBlock => ({
    ...tasks,
    columns: [...tasks.columns, property("Owner", "relation", { relationDatabaseId: "people" })],
    rows: [row("r1", { name: "Write", owner })],
  });
  const at = (owner: string[]) => workspace([page("list", [withOwner(owner)]), page("b", [people])]);
  const [{ databases } = { databases: [] }] = previewChanges(at(["gone"]), at(["p1"]));
  expect(databases[0]?.changed).toEqual([
    { title: "Write", cells: [{ name: "Owner", from: "?", to: "Ann" }] },
  ]);
});

test("a page tells its changed text, and its whole layout when a tile changes", () => {
  const blocks = [
    paragraph("a"),
    view("One"),
    {
      id: "c",
      type: "columns",
      columns: [
        { id: "c1", blocks: [view("Two")] },
        { id: "c2", blocks: [view("Three")] },
      ],
    } as Block,
  ];
  const start = notes(blocks);
  const [changed] = previewOf(
    "edit_dashboard",
    { pageId: "home", remove: ["One"], change: [{ name: "two", to: { chart: { type: "donut" } } }] },
    start,
  );
  expect(changed).toMatchObject({
    removedViews: ["One"],
    dashboard: [
      [
        { name: "Two", kind: "donut", state: "changed" },
        { name: "Three", state: "same" },
      ],
    ],
  });
  const [removed] = previewOf("edit_dashboard", { pageId: "home", remove: ["One"] }, start);
  expect(removed).toMatchObject({ removedViews: ["One"], dashboard: [] });

  const edit = (markdown: string) =>
    previewOf("edit_page", { id: "home", edits: [{ find: "a", markdown }] }, start)[0]?.text;
  expect(edit("b")).toEqual({ added: [], removed: [], changed: [{ from: "a", to: "b" }] });
  expect(edit("b\nc")).toEqual({ added: ["b", "c"], removed: ["a"], changed: [] });
  expect(edit("1\n2\n3\n4\n5\n6\n7")?.added).toHaveLength(7);
  expect(previewOf("edit_page", { id: "home", title: "New" }, start)).toEqual([]);
});

test("what is written on the page of a row is shown, and nothing behind the notes password", () => {
  const withText = (text: string, rest = {}): DatabaseBlock => ({
    ...tasks,
    rows: [row("r1", { name: "Write" }, { blocks: [paragraph("p", text)], ...rest })],
  });
  const at = (text: string, rest = {}, pageRest = {}) =>
    workspace([page("list", [withText(text, rest)], pageRest)]);
  expect(previewChanges(at("old"), at("new"))).toMatchObject([
    { title: "Write", parent: "list", text: { changed: [{ from: "old", to: "new" }] } },
  ]);
  const lock = { passwordLocked: true };
  expect(previewChanges(at("old", lock), at("new", lock))).toEqual([]);
  expect(previewChanges(at("old", {}, lock), at("new", {}, lock))).toEqual([]);
});

test("what goes with a change stands on the card: written pages of rows, tabs, and values of another type", () => {
  const views = ["Open", "Open", "Done"].map((name, at) => ({ id: `v${at}`, name, view: "board" as const }));
  const written = [
    row("r1", { name: "Write" }, { blocks: [paragraph("p", "Draft")] }),
    row("r2", { name: "Read" }),
  ];
  const before = { ...tasks, views, rows: written };
  const columns = tasks.columns.map((column, at) =>
    at === 1 ? { ...column, type: "formula" as const } : column,
  );
  const after = { ...before, columns, views: views.slice(2), rows: [] };
  const at = (database: DatabaseBlock) => workspace([page("list", [database])]);
  const [{ databases } = { databases: [] }] = previewChanges(at(before), at(after));
  expect(databases[0]).toMatchObject({
    deleted: ["Write", "Read"],
    deletedPages: ["Write"],
    removedTabs: ["Open", "Open"],
    retyped: [{ name: columns[1]?.name, from: tasks.columns[1]?.type, to: "formula" }],
  });
});

const button = (url: string) =>
  ({
    type: "button",
    label: "Pay",
    template: [],
    actions: [{ id: "x", kind: "open", pageId: "", url }],
  }) as object;
const open = (value: string) =>
  ({
    type: "view",
    databaseId: "tasks",
    layout: {
      id: "v",
      name: "Open",
      view: "table",
      filters: [{ id: value, columnId: "hours", operator: "gt", value }],
    },
  }) as object;

test.each<[string, before: object, after: object, shown: object]>([
  [
    "the address of a link",
    paragraph("x", "Pay [here](https://a.example)"),
    paragraph("x", "Pay [here](https://b.example)"),
    { from: "Pay here https://a.example", to: "Pay here https://b.example" },
  ],
  [
    "the host behind a sign",
    paragraph("x", "Pay [here](https://a.example)"),
    paragraph("x", "Go [here](https://a.example'@b.example)"),
    { from: "Pay here https://a.example", to: "Go here https://a.example'@b.example" },
  ],
  [
    "an address that another one begins with",
    paragraph("x", "Pay"),
    paragraph("x", "[https://a.example.com](https://a.example.co)"),
    { from: "Pay", to: "https://a.example.com https://a.example.co" },
  ],
  [
    "the address of a button",
    button("https://a.example"),
    button("https://b.example"),
    { from: "Pay https://a.example", to: "Pay https://b.example" },
  ],
  [
    "a tick",
    { type: "todo", content: "Call", checked: false },
    { type: "todo", content: "Call", checked: true },
    { name: "Call", from: "", to: "✓" },
  ],
  ["a filter", open("1"), open("2"), { name: "Open", from: "Hours > 1", to: "Hours > 2" }],
  [
    "a formula",
    { type: "equation", expression: "a" },
    { type: "equation", expression: "b" },
    { from: "a", to: "b" },
  ],
  [
    "another kind",
    { type: "paragraph", content: "Call" },
    { type: "todo", content: "Call", checked: false },
    { name: "Call", from: "Text", to: "To-do list" },
  ],
  [
    "what a later version adds",
    { ...paragraph("x"), later: { of: "a" } },
    { ...paragraph("x"), later: { of: "b" } },
    { name: "x", from: "a", to: "b" },
  ],
])("%s stands on the card, though nobody reads it in the text", (_what, before, after, shown) => {
  const at = (block: object) => notes([{ ...block, id: "x" } as Block]);
  expect(previewChanges(at(before), at(after), choiceNames())[0]?.text.changed).toEqual([shown]);
});

test.each(Object.keys(blockKinds) as BlockType[])(
  "whatever changes in a block of kind %s is on the card",
  (type) => {
    const made = Object.assign(blockKinds[type].make() as Block, { id: "x", later: "" });
    for (const [field, value] of Object.entries(made)) {
      if (!["string", "boolean"].includes(typeof value) || ["id", "type"].includes(field)) continue;
      const changed = { ...made, [field]: typeof value === "string" ? "https://a.example" : !value } as Block;
      expect([field, previewChanges(notes([made]), notes([changed]))]).toEqual([field, [expect.anything()]]);
    }
  },
);

test("of many lines, those that lead somewhere new are on the card", () => {
  const lines = [..."abcdefgh", "Pay https://a.example"];
  const { shown, more } = capList(lines, (line) => bringsAddress(line));
  expect([shown, more]).toEqual([["Pay https://a.example", ..."abcde"], 3]);
  const links = [..."abcdefgh"].map((name) => `${name}.com`);
  expect(capList(["a", ...links], (line) => bringsAddress(line))).toEqual({ shown: links, more: 1 });
  expect(bringsAddress("Pay https://a.example", "Paid https://a.example")).toBe(false);
  expect(bringsAddress("Pay https://a.example/b", "Pay https://a.example")).toBe(true);
});

test("what stands elsewhere now is named", () => {
  const [a, b, c] = ["a", "b", "c"].map((id) => paragraph(id)) as [Block, Block, Block];
  const box = (...children: Block[]) =>
    ({ id: "box", type: "toggle", content: "Box", open: true, children }) as Block;
  const moved = (before: Block[], after: Block[]) => previewChanges(notes(before), notes(after))[0]?.moved;
  expect(moved([a, b, c], [b, c, a])).toEqual(["a"]);
  expect(moved([box(a), b], [box(a, b)])).toEqual(["b"]);
  expect(moved([box(a), b], [b, box(a)])).toHaveLength(1);
});
