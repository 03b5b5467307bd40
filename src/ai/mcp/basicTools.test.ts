import { expect, test } from "vitest";
import { cellsOf, database, property, row } from "../../database/engine/databaseFixture.ts";
import { databasesIn } from "../../model/databaseIndex.ts";
import type { DatabaseBlock, Page } from "../../model/records.ts";
import { page, paragraph, workspace } from "../../model/workspaceFixture.ts";
import { createBasicTools } from "./basicTools.ts";
import { OpenNotes } from "./toolFixture.ts";

function open(...pages: Page[]) {
  const notes = new OpenNotes(workspace(pages));
  return { notes, call: createBasicTools(notes) };
}

const secret = page("secret", [paragraph("a", "the hidden word")], { passwordLocked: true, title: "Diary" });

test("search looks through titles and text, the latest first, and not behind the notes password", () => {
  const many = Array.from({ length: 25 }, (_none, index) =>
    page(`p${index}`, [paragraph(`b${index}`, index % 2 ? "Odd words" : "even")], { updatedAt: index }),
  );
  const { notes, call } = open(
    ...many,
    secret,
    page("below", [paragraph("c", "hidden")], { parentId: "secret" }),
  );
  const find = (query: string) =>
    (call("search", { query }) as { results: { id: string }[] }).results.map(({ id }) => id);
  expect(find("")).toEqual(Array.from({ length: 20 }, (_none, index) => `p${24 - index}`));
  expect(find("  ODD w")).toHaveLength(12);
  expect(find("hidden")).toEqual([]);
  expect(find("diary")).toEqual([]);
  expect(call("search", { query: "p7" })).toEqual({
    results: [{ id: "p7", title: "p7", url: "norvi://page/p7" }],
  });

  // What was printed before holds no longer once a page, or the title of one below it, is another.
  call("create_page", { title: "Sailing", parentId: "norvi://page/p3?ws=1" });
  expect(find("sailing")).toContain("p3");
  const child = notes.workspace.pages.p3?.blocks.at(-1);
  const childId = child?.type === "page" ? child.pageId : "";
  const renamed = { ...(notes.workspace.pages[childId] as Page), title: "Rowing" };
  notes.update((current) => [{ ...current, pages: { ...current.pages, [childId]: renamed } }, null]);
  expect(find("sailing")).toEqual([]);
  expect(find("rowing").toSorted()).toEqual([childId, "p3"].toSorted());
});

test("fetch reads pages and the pages of rows, and nothing behind the notes password", () => {
  const tasks = database(
    "tasks",
    [property("Name", "text")],
    [
      row("r1", { name: "Paint" }, { blocks: [paragraph("n", "In blue")] }),
      row("r2", { name: "Key" }, { blocks: [paragraph("k", "hidden")], passwordLocked: true }),
    ],
  );
  const link = { id: "l", type: "page", pageId: "secret" } as const;
  const { call } = open(
    page("home", [tasks, link]),
    page("sub", [], { parentId: "home", title: "" }),
    secret,
  );
  expect(call("fetch", { id: "norvi://page/home" })).toEqual({
    id: "home",
    title: "home",
    text: "**tasks** (database id tasks)\n\n| Name |\n| --- |\n| Paint |\n| Key |\n[Subpage: Untitled] (id secret)",
    url: "norvi://page/home",
    metadata: { parentId: null, subpages: ["sub"] },
  });
  expect(call("fetch", { id: "tasks/r1" })).toEqual({
    id: "r1",
    title: "Paint",
    text: "In blue",
    metadata: { rowOf: "tasks", onPage: "home" },
  });
  for (const id of ["secret", "r2", "gone", "constructor"])
    expect(() => call("fetch", { id })).toThrow("No page with that id, or it is password-locked.");
});

test("the page of a row is found and written on like any other, and only the locks of either hold it", () => {
  const rows = [
    row("r1", { name: "Paint" }, { blocks: [paragraph("n", "In blue")] }),
    row("r2", { name: "Key" }, { blocks: [paragraph("k", "Blue, too")], passwordLocked: true }),
    row("r3", { name: "Glue" }, { locked: true }),
  ];
  const tasks = database("tasks", [property("Name", "text")], rows);
  const fixed = { ...tasks, id: "fixed", rows: [row("r4", { name: "Old" })] };
  const { notes, call } = open(
    page("home", [tasks]),
    page("note", [paragraph("b", "blue")], { updatedAt: -1 }),
    page("closed", [fixed], { locked: true }),
  );
  const find = (query: string) => (call("search", { query }) as { results: object[] }).results;
  expect(find("BLUE")).toEqual([
    { id: "note", title: "note", url: "norvi://page/note" },
    { id: "r1", title: "Paint", url: "norvi://page/home" },
  ]);
  expect(find("glue").at(-1)).toMatchObject({ id: "r3" });
  expect(find("")).toHaveLength(3);

  expect(call("append_to_page", { id: "home/r1", markdown: "- a\n- b" })).toEqual({ id: "r1", added: 2 });
  const [paint] = databasesIn(notes.workspace.pages.home?.blocks ?? [])[0]?.rows ?? [];
  expect(paint).toMatchObject({
    updatedBy: "usr_1",
    blocks: [{ id: "n" }, { content: "a" }, { content: "b" }],
  });
  for (const [id, why] of [
    ["r2", "No page with that id"],
    ["r3", "This page is locked"],
    ["r4", "This page is locked"],
  ])
    expect(() => call("append_to_page", { id, markdown: "a" })).toThrow(why);
});

test("pages are made and written on, but neither where locks forbid it nor by viewers", () => {
  const { notes, call } = open(page("home"), page("fixed", [paragraph("a")], { locked: true }), secret);
  const { id } = call("create_page", { title: " 🚀 Launch ", markdown: "\n" }) as { id: string };
  expect(notes.workspace.rootPageIds.at(-1)).toBe(id);
  expect(notes.workspace.pages[id]).toMatchObject({ title: "Launch", icon: "🚀", blocks: [{ content: "" }] });

  const child = call("create_page", { title: "Sub", parentId: "home" }) as { id: string };
  expect(notes.workspace.rootPageIds).not.toContain(child.id);
  expect(notes.workspace.pages.home).toMatchObject({
    updatedAt: 1000,
    blocks: [{ type: "page", pageId: child.id }],
  });
  expect(call("append_to_page", { id: "home", markdown: "- a\n- b" })).toEqual({ id: "home", added: 2 });
  expect(notes.workspace.pages.home?.blocks.map(({ type }) => type)).toEqual([
    "page",
    "bulleted",
    "bulleted",
  ]);

  const before = notes.workspace;
  const noPage = "No page with that id, or it is password-locked.";
  expect(() => call("create_page", { title: "Sub", parentId: "secret" })).toThrow(noPage);
  expect(() => call("append_to_page", { id: "secret", markdown: "a" })).toThrow(noPage);
  expect(() => call("append_to_page", { id: "fixed", markdown: "a" })).toThrow(
    "This page is locked against edits in Ruvel.",
  );
  expect(() => call("create_page", { markdown: "a" })).toThrow("Give title as a string.");
  expect(() => call("delete_page", {})).toThrow("Unknown tool delete_page");
  notes.readOnly = true;
  for (const name of ["create_page", "append_to_page", "add_rows"])
    expect(() => call(name, { title: "a", id: "home", markdown: "a", databaseId: "a", rows: [{}] })).toThrow(
      "This workspace is read-only right now.",
    );
  expect(notes.workspace).toBe(before);
});

const projects = () =>
  database(
    "projects",
    [
      property("Name", "text"),
      property("Tasks", "relation", { relationDatabaseId: "tasks", relationPairColumnId: "project" }),
    ],
    [row("pr1", { name: "Alpha" }), row("pr2", { name: "Beta, old" })],
  );
const tasks = () =>
  database(
    "tasks",
    [
      property("Name", "text"),
      property("Amount", "number"),
      property("Due", "date"),
      property("Kind", "select", { options: ["Rent"], optionColors: { Rent: "gray" } }),
      property("State", "status", { options: ["New", "Done"] }),
      property("Lead", "person"),
      property("Files", "files"),
      property("Sum", "formula"),
      property("Project", "relation", { relationDatabaseId: "projects", relationPairColumnId: "tasks" }),
    ],
    [row("t1", { name: "Old" }, { number: 4 })],
  );

test("rows are added by the names of their properties and linked both ways", () => {
  const { notes, call } = open(page("home", [tasks()]), page("other", [projects()]));
  const databaseAt = (id: string) => databasesIn(notes.workspace.pages[id]?.blocks ?? [])[0] as DatabaseBlock;
  const rows = [
    {
      " name ": "Pay",
      AMOUNT: "$1,200.50",
      Due: "2026-11-01T10:00",
      Kind: "Food",
      Lead: "sara winter",
      Sum: 1,
    },
    { Name: "Build", Files: "norvi-file:a", Project: "Alpha, Gamma", State: "Done", Due: "" },
    { Project: ["pr1", "Beta, old"] },
  ];
  const answer = call("add_rows", { databaseId: "tasks", rows }) as { rowIds: string[] };
  const [first, second, third] = answer.rowIds as [string, string, string];
  expect(answer).toEqual({
    databaseId: "tasks",
    added: 3,
    rowIds: [first, second, third],
    unmatched: ["Gamma (in projects)"],
  });
  const made = databaseAt("home");
  expect(made.rows.slice(1)).toMatchObject([
    {
      id: first,
      number: 5,
      createdBy: "usr_1",
      cells: {
        name: "Pay",
        amount: 1200.5,
        due: "2026-11-01T10:00",
        kind: "Food",
        lead: ["usr_1"],
        state: "New",
      },
    },
    { id: second, number: 6, cells: { project: ["pr1"], state: "Done" } },
    { id: third, number: 7 },
  ]);
  expect(made.rows[2]?.cells).not.toHaveProperty("files");
  expect(made.columns[3]).toMatchObject({ options: ["Rent", "Food"], optionColors: { Food: "green" } });
  expect(cellsOf(databaseAt("other"), "tasks")).toEqual([[second, third], [third]]);
});

test.each<[unknown, string]>([
  [[], "Give rows as a non-empty array of objects."],
  ["Rent", "Give rows as a non-empty array of objects."],
  [Array(501).fill({}), "At most 500 rows per call."],
  [[{}, []], "Each row must be an object of property names to values."],
  [
    [{ Price: 1 }],
    '"tasks" has no property "Price". Its properties: Name, Amount, Due, Kind, State, Lead, Files, Sum, Project.',
  ],
  [[{ Name: "a" }, { Amount: "n/a" }], '"Amount" needs a number, not "n/a".'],
  [[{ Due: "2026-02-30" }], '"Due" needs a YYYY-MM-DD date, not "2026-02-30".'],
  [[{ Due: "tomorrow" }], '"Due" needs a YYYY-MM-DD date, not "tomorrow".'],
  [[{ Lead: "Bob" }], '"Lead" needs the name of a member, not "Bob".'],
  [[{ Name: { a: 1 } }], '"Name" needs a text, not {"a":1}.'],
])("rows %j are refused as a whole", (rows, message) => {
  const { notes, call } = open(page("home", [tasks()]));
  const before = notes.workspace;
  expect(() => call("add_rows", { databaseId: "tasks", rows })).toThrow(message);
  expect(notes.workspace).toBe(before);
});

test("databases behind locks take no rows, and a relation to one row takes the first", () => {
  const inRow = row(
    "r",
    {},
    { passwordLocked: true, blocks: [database("deep", [property("Name", "text")], [])] },
  );
  const limited = { ...tasks(), id: "limited" };
  limited.columns = limited.columns.map((column) =>
    column.type === "relation"
      ? { ...column, relationPairColumnId: undefined, relationLimit: "one" }
      : column,
  );
  const { notes, call } = open(
    page("home", [limited, database("rows", [property("Name", "text")], [inRow])]),
    page("other", [projects()]),
    page("fixed", [tasks()], { locked: true }),
    page("hidden", [database("closed", [property("Name", "text")], [])], { passwordLocked: true }),
  );
  const add = (databaseId: string, values: object) => () => call("add_rows", { databaseId, rows: [values] });
  for (const id of ["closed", "deep", "none"])
    expect(add(id, { Name: "a" })).toThrow(
      "No database with that id. fetch the page that shows it to see its id.",
    );
  expect(add("tasks", { Name: "a" })).toThrow("This page is locked against edits in Ruvel.");
  expect(add("limited", { Project: ["Alpha", "pr2", "alpha"] })()).toMatchObject({
    unmatched: [],
    notLinked: ['pr2 ("Project" links to one row only)'],
  });
  const [made] = databasesIn(notes.workspace.pages.home?.blocks ?? []);
  expect(cellsOf(made as DatabaseBlock, "project")).toEqual([undefined, ["pr1"]]);
});
