import { expect, test } from "vitest";
import { createBlock } from "../../../model/kinds/textKinds.ts";
import type { Block, DatabaseBlock, ViewBlock } from "../../../model/records.ts";
import { page, paragraph, workspace } from "../../../model/workspaceFixture.ts";
import { context, run } from "../build/buildFixture.ts";
import { blockIds, databaseOn, notes, outline, refusal, tasks } from "../toolFixture.ts";
import { addDashboard } from "./addDashboard.ts";
import { editDashboard } from "./editDashboard.ts";
import { editPage } from "./editPage.ts";
import { editViews } from "./editViews.ts";

const toggle = (id: string, children: Block[]) => ({ ...createBlock("toggle", id), id, children }) as Block;
const columns = (...lists: Block[][]) =>
  ({ id: "cols", type: "columns", columns: lists.map((blocks, at) => ({ id: `c${at}`, blocks })) }) as Block;
const view = (name: string, rest = {}) =>
  ({
    id: name,
    type: "view",
    databaseId: "tasks",
    layout: { id: `${name}-layout`, name, view: "table", ...rest },
  }) as Block;
const number = { database: "tasks", name: "Open", chart: { type: "number" } };

test("a dashboard goes where it was told, and takes blocks of the page into its columns", () => {
  const start = notes([paragraph("a"), columns([paragraph("b")], [paragraph("c")]), paragraph("d")]);
  const add = (args: object) =>
    run(addDashboard, start, { pageId: "home", sections: [{ views: [number] }], ...args });
  const shown = (args: object) => outline(add(args).workspace.pages.home?.blocks);
  expect(shown({})).toBe("a, (b | c), d, Open");
  expect(shown({ after: "START" })).toBe("Open, a, (b | c), d");
  expect(shown({ after: "b" })).toBe("a, (b, Open | c), d");
  const moving = { sections: [{ columns: [{ width: 2, blocks: ["a", "b"] }, { views: [number] }] }] };
  expect(shown({ ...moving, after: "c" })).toBe("c, (a, b | Open), d");
  // The columns around it dissolve when both of theirs leave.
  expect(
    shown({ sections: [{ columns: [{ blocks: ["b", "c"] }, { text: "x" }] }], after: "</columns>" }),
  ).toBe("a, (b, c | x), d");
  expect(add({ ...moving, fullWidth: true }).summary).toEqual([
    "1 view",
    "2 blocks moved into columns",
    "Page set to full width",
  ]);
  expect(add({ fullWidth: true }).workspace.pages.list).toBe(start.pages.list);
});

test("a dashboard neither loses its place nor puts a block on the page twice", () => {
  const start = notes([toggle("box", [paragraph("inner")]), paragraph("end")]);
  const refused = (blocks: string[], after?: string) =>
    refusal(addDashboard, start, {
      pageId: "home",
      after,
      sections: [{ columns: [{ blocks }, { text: "x" }] }],
    });
  expect(refused(["box"], "inner")).toBe(
    '"box" is where the dashboard goes, so it can\'t also move into a column.',
  );
  expect(refused(["end"], "end")).toContain('"end" is where the dashboard goes');
  for (const twice of [
    ["end", "end"],
    ["box", "inner"],
    ["inner", "box"],
  ])
    expect(refused(twice)).toBe(`"${twice[1]}" is named twice.`);
  expect(refused(["gone"])).toContain("No block on this page matches “gone”");
});

test("each edit of a page sees what the ones before it left", () => {
  const start = notes([paragraph("a"), toggle("box", [paragraph("inner")])]);
  const edit = (...edits: object[]) => run(editPage, start, { id: "home", edits });
  const shown = (...edits: object[]) => outline(edit(...edits).workspace.pages.home?.blocks);
  expect(
    shown({ find: "a", markdown: "new\nlines" }, { find: "lines", place: "before", markdown: "between" }),
  ).toBe("new, between, lines, box(inner)");
  expect(shown({ find: "inner", place: "after", markdown: "- more" })).toBe("a, box(inner, more)");
  expect(shown({ find: "box", markdown: "<details><summary>Box</summary></details>" })).toBe("a, Box(inner)");
  expect(shown({ find: "box", markdown: "one\ntwo" })).toBe("a, one, two, inner");
  expect(shown({ find: "box" }, { find: "a", markdown: "" })).toBe("");
  const { workspace: changed, summary } = edit({ find: "a", markdown: "b" }, { find: "box" });
  expect(changed.pages.home?.blocks[0]).toMatchObject({ id: "a", content: "b" });
  expect(summary).toEqual(["Rewrite “a”", "Delete “box”"]);
});

test("only text gives way to text, also inside what is rewritten", () => {
  const image = { id: "image", type: "image", caption: "Sea" } as Block;
  const start = notes([toggle("box", [paragraph("inner"), image]), view("Chart")]);
  const refused = (edit: object) => refusal(editPage, start, { id: "home", edits: [edit] });
  const isNoText = (name: string) =>
    `“${name}” isn't text, so edit_page only puts Markdown before or after it. Use edit_dashboard for views and update_rows or edit_views for databases.`;
  expect(refused({ find: "Chart", markdown: "x" })).toBe(isNoText("Chart"));
  const box = "<details><summary>box</summary>\n  inner\n  [image] Sea\n</details>";
  expect(refused({ find: box, markdown: "x\ny" })).toBe(isNoText("[image] Sea"));
  expect(refused({ find: "box" })).toBe(isNoText("[image] Sea"));
  expect(refused({ find: "box", markdown: "<details><summary>Box</summary></details>" })).toBe("");
  expect(refused({ find: "Chart", place: "after", markdown: " " })).toBe("Give the Markdown to insert.");
  expect(refused({ find: "<details><summary></summary>" })).toBe(
    "Each edit needs the text of the block to find.",
  );
});

const openLine = '<button href="page_sub">Open</button>';

test("the sub-page of a button that goes is named", () => {
  const button = {
    id: "b",
    type: "button",
    label: "Open",
    template: [],
    actions: [{ id: "x", kind: "open", pageId: "page_sub", url: "" }],
  } as Block;
  const start = workspace([page("home", [button]), page("page_sub", [], { parentId: "home", title: "Sub" })]);
  const { workspace: changed, summary } = run(editPage, start, { id: "home", edits: [{ find: openLine }] });
  expect(summary).toEqual([`Delete “${openLine}”`, "Moves “Sub” to the trash"]);
  expect(changed.pages).not.toHaveProperty("page_sub");
});

test("a link to a page is found by the title that it shows", () => {
  const link: Block = { id: "link", type: "page", pageId: "page_sub" };
  const start = workspace([page("home", [link]), page("page_sub", [], { parentId: "home", title: "Plans" })]);
  const edits = [{ find: "[Subpage: Plans]", place: "after", markdown: "New" }];
  expect(run(editPage, start, { id: "home", edits }).workspace.pages.home?.blocks).toMatchObject([
    link,
    { content: "New" },
  ]);
});

test("a page takes another title, icon and cover", () => {
  const start = notes([paragraph("a")], { cover: "norvi-art:dunes", coverPosition: { x: 1, y: 2 } });
  const { workspace: changed, summary } = run(editPage, start, {
    id: "home",
    title: "New",
    icon: "🌊",
    cover: "",
  });
  expect(changed.pages.home).toMatchObject({ title: "New", icon: "🌊", updatedAt: context.by.now });
  expect(changed.pages.home).not.toHaveProperty("cover");
  expect(changed.pages.home).not.toHaveProperty("coverPosition");
  expect(summary).toEqual(["Rename “home” to “New”", "Icon 🌊", "Remove the cover"]);
  expect(refusal(editPage, start, { id: "home", title: " " })).toBe(
    "Give at least one edit, a title, an icon or a cover.",
  );
});

test("the page of a row is written like a page, and locks hold", () => {
  const rowPage = (rest = {}): DatabaseBlock => ({
    ...tasks,
    rows: tasks.rows.map((row) => ({ ...row, blocks: [paragraph("text")], ...rest })),
  });
  const edit = { id: "r1", edits: [{ find: "text", markdown: "New" }] };
  const { workspace: changed, pageId } = run(editPage, workspace([page("list", [rowPage()])]), edit);
  expect(pageId).toBe("r1");
  expect(databaseOn(changed).rows).toMatchObject([
    { updatedBy: "agent", blocks: [{ id: "text", content: "New" }] },
    { blocks: [{ content: "text" }] },
  ]);
  const same = { id: "r1", edits: [{ find: "New", markdown: "New" }] };
  expect(run(editPage, changed, same).workspace).toBe(changed);
  expect(refusal(editPage, workspace([page("list", [rowPage()])]), { id: "r1", title: "x" })).toContain(
    "update_rows",
  );
  const locks = [
    [{ locked: true }, "This page is locked against edits."],
    [{ passwordLocked: true }, "No page with that id, or it is password-locked."],
  ] as const;
  for (const [lock, message] of locks) {
    expect(refusal(editPage, workspace([page("list", [rowPage(lock)])]), edit)).toBe(message);
    expect(refusal(editPage, workspace([page("list", [rowPage()], lock)]), edit)).toBe(message);
    const plain = notes([view("x")], lock);
    expect(refusal(addDashboard, plain, { pageId: "home", sections: [] })).toBe(message);
    expect(refusal(editDashboard, plain, { pageId: "home", remove: ["x"] })).toBe(message);
  }
});

test("tiles are removed and changed by their names", () => {
  const filters = [{ id: "f", columnId: "hours", operator: "gt", value: "1" }];
  const start = notes([
    columns([view("Chart", { view: "chart", chart: { type: "bar" }, filters })], [view("List")]),
    view("Other"),
  ]);
  const edit = (args: object) => run(editDashboard, start, { pageId: "home", ...args });
  const { workspace: changed, summary } = edit({
    remove: ["list"],
    change: [{ name: "chart", to: { chart: { type: "donut", groupBy: "Status" } } }],
  });
  expect(summary).toEqual(["Remove “List”", "Change “Chart”"]);
  expect(changed.pages.home?.blocks).toMatchObject([
    {
      id: "Chart",
      layout: {
        id: "Chart-layout",
        name: "Chart",
        filters,
        chart: { type: "donut", groupColumnId: "status" },
      },
    },
    { id: "Other" },
  ]);
  const module = edit({ change: [{ name: "Other", to: { module: { type: "countdown" } } }] }).workspace.pages
    .home?.blocks[1];
  expect(module).toMatchObject({ id: "Other", type: "addon", text: "Countdown · Tasks" });

  const refused = (args: object) => refusal(editDashboard, start, { pageId: "home", ...args });
  expect(refused({ remove: ["x"] })).toBe('No view is named "x". Views on this page: Chart, List, Other.');
  expect(refused({})).toBe("Name at least one view to remove or change.");
  const change = { name: "Chart", to: { name: "New" } };
  expect(refused({ remove: ["chart"], change: [change] })).toBe('"Chart" is named twice.');
  expect(refused({ change: [change, change] })).toBe('"Chart" is named twice.');
});

test("a view keeps all that a change does not name", () => {
  const chart = { type: "bar", groupColumnId: "status", valueColumnId: "hours", fn: "average" };
  const start = notes([
    view("Chart", { view: "chart", chart }),
    view("Board", { view: "board", boardColumnId: "status" }),
  ]);
  const layoutAfter = (name: string, to: object) => {
    const { workspace: changed } = run(editDashboard, start, { pageId: "home", change: [{ name, to }] });
    return changed.pages.home?.blocks.find(({ id }) => id === name);
  };
  const [before, board] = start.pages.home?.blocks ?? [];
  expect(layoutAfter("Chart", { view: "chart" })).toEqual(before);
  expect(layoutAfter("Board", { view: "board" })).toEqual(board);
  expect(layoutAfter("Chart", { chart: { type: "line" } })).toMatchObject({
    layout: { chart: { ...chart, type: "line" } },
  });
  expect(layoutAfter("Chart", { chart: { function: "max" } })).toMatchObject({
    layout: { chart: { ...chart, fn: "max" } },
  });
  expect(layoutAfter("Chart", { chart: { measure: "" } })).toMatchObject({
    layout: { chart: { type: "bar", groupColumnId: "status", fn: "count" } },
  });
  expect(layoutAfter("Board", { groupBy: "Status" })).toEqual(board);
});

test("views with one name are told apart by their ids", () => {
  const start = notes([view("a", { name: "Open" }), view("b", { name: "open", view: "list" })]);
  const change = (name: string) => ({ pageId: "home", change: [{ name, to: { view: "board" } }] });
  expect(refusal(editDashboard, start, change("Open"))).toContain(
    "Give the id of the one you mean as its name: a (table), b (list).",
  );
  expect(run(editDashboard, start, change("b")).workspace.pages.home?.blocks).toMatchObject([
    { layout: { view: "table" } },
    { layout: { view: "board", name: "open" } },
  ]);

  const tabs = [view("a", { name: "Open" }), view("b", { name: "Open" }), view("c")].map(
    (block) => (block as ViewBlock).layout,
  );
  const list = workspace([page("list", [{ ...tasks, views: tabs, activeViewId: "c-layout" }])]);
  const edit = (args: object) => run(editViews, list, { database: "tasks", ...args });
  expect(() => edit({ views: [{ name: "Open", view: "list" }] })).toThrow(
    "a-layout (table), b-layout (table)",
  );
  expect(databaseOn(edit({ views: [{ name: "b-layout", view: "list" }] }).workspace).views).toMatchObject([
    { view: "table" },
    { name: "Open", view: "list" },
    {},
  ]);
  expect(() => edit({ open: "Open" })).toThrow("a-layout (table), b-layout (table)");
  expect(databaseOn(edit({ open: "b-layout" }).workspace).activeViewId).toBe("b-layout");
  expect(edit({ remove: ["Open"] }).summary).toEqual(["Remove 2 views called “Open”", "Views of “Tasks”: c"]);
});

test("the tabs of a database are added, changed and removed", () => {
  const start = notes([]);
  const edit = (from: typeof start, args: object) => run(editViews, from, { database: "tasks", ...args });
  const tabsOf = (from: typeof start) => databaseOn(from).views;
  const added = edit(start, {
    views: [{ name: "By status", view: "board", groupBy: "status" }],
    open: "by STATUS",
  });
  expect(added.summary).toEqual(["Views of “Tasks”: Table, By status"]);
  expect(added.workspace.pages.list?.blocks[0]).toMatchObject({ view: "board", boardColumnId: "status" });

  const changed = edit(added.workspace, {
    views: [{ name: "BY STATUS", sort: { property: "Due", direction: "desc" } }],
  });
  expect(tabsOf(changed.workspace)?.[1]).toMatchObject({
    name: "By status",
    view: "board",
    boardColumnId: "status",
    sort: { columnId: "due", direction: "desc" },
  });
  expect(edit(changed.workspace, { remove: ["by status"] }).workspace.pages.list?.blocks[0]).toMatchObject({
    view: "table",
  });

  const refused = (args: object) => refusal(editViews, added.workspace, { database: "tasks", ...args });
  expect(refused({ remove: ["Table", "By status"] })).toBe("A database keeps at least one view.");
  expect(refused({ remove: ["x"] })).toBe('"Tasks" has no view "x". Its views: Table, By status.');
  expect(refused({ remove: ["Table"], open: "Table" })).toBe(
    'There is no view "Table" to open. Views: By status.',
  );
  expect(refused({ views: [{ view: "list" }] })).toBe("Every view needs a name.");
  expect(refused({})).toBe("Name at least one view to add, change or remove.");
});

test("a dashboard never holds an id twice", () => {
  const start = notes([paragraph("a"), toggle("box", [paragraph("inner")])]);
  const sections = [
    {
      text: "# x",
      views: [number, number, number, number],
      columns: [{ blocks: ["inner"] }, { blocks: ["a"] }],
    },
  ];
  const { workspace: changed } = run(addDashboard, start, { pageId: "home", after: "box", sections });
  const ids = blockIds(changed.pages.home?.blocks ?? []);
  expect(new Set(ids).size).toBe(ids.length);
  expect(ids).toEqual(expect.arrayContaining(["a", "box", "inner"]));
});
