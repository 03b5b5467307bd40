/*
 * Tests what becomes of an agent's change when somebody edits the same workspace before it is
 * accepted, and how such a change is undone. A tool runs on a starting workspace and gives a pair
 * of before and after, while a second edit stands for what the person did. `bringIntoNewest` gets
 * the pair with the person's newest workspace and answers the joined one with lines about what
 * gave way, or throws. `undoAgentChange` gets the pair with the present workspace and answers null
 * when it can't take the change back. The helpers copy what they change, so the tests can share
 * `start`.
 */
import { expect, test } from "vitest";
import type { Block, DatabaseBlock, Workspace } from "../../model/records.ts";
import { page, paragraph, workspace } from "../../model/workspaceFixture.ts";
import { runWorkspaceTool } from "./agentTools.ts";
import { bringIntoNewest } from "./bringIntoNewest.ts";
import { context } from "./build/buildFixture.ts";
import { databaseOn, outline, tasks } from "./toolFixture.ts";
import { undoAgentChange } from "./undoAgentChange.ts";

const start = workspace([
  page("home", [paragraph("a"), paragraph("b")]),
  page("list", [tasks]),
  page("free"),
]);
/**
 * A tool that gives no workspace leaves `after` the same as `before`, which stands for a call that
 * changed nothing.
 */
const change = (name: string, args: object, before = start) => {
  const after = runWorkspaceTool(name, { ...args }, before, context)?.workspace ?? before;
  return { before, after };
};
/** What somebody writes while the agent waits for an answer. */
const write = (from: Workspace, id: string, edit: (blocks: Block[]) => Block[]): Workspace => {
  // Only the edited page gets a new object; the others keep theirs. An id without a page gives the
  // workspace back as it is.
  const before = from.pages[id];
  return before
    ? { ...from, pages: { ...from.pages, [id]: { ...before, blocks: edit(before.blocks) } } }
    : from;
};
/**
 * Takes the page out entirely, without putting it in the trash, and also out of the root list so
 * that no id is left there without a page.
 */
const remove = (from: Workspace, id: string): Workspace => {
  const { [id]: _gone, ...pages } = from.pages;
  return { ...from, pages, rootPageIds: from.rootPageIds.filter((one) => one !== id) };
};
const taskRows = (from: Workspace) => databaseOn(from).rows;
/**
 * Takes the edit first and the blocks later, so that the result can be handed to `write` directly.
 * Only databases at the top level of the page are reached.
 */
const withRows = (edit: (rows: DatabaseBlock["rows"]) => DatabaseBlock["rows"]) => (blocks: Block[]) =>
  blocks.map((block) => (block.type === "database" ? { ...block, rows: edit(block.rows) } : block));

test("what somebody wrote meanwhile stays beside what the agent made", () => {
  const edit = change("edit_page", { id: "home", edits: [{ find: "a", place: "after", markdown: "agent" }] });
  const [joined, lines] = bringIntoNewest(
    edit,
    write(start, "home", (blocks) => [...blocks, paragraph("mine")]),
  );
  expect(outline(joined.pages.home?.blocks)).toBe("a, agent, b, mine");
  expect(lines).toEqual([]);
  // With nothing written meanwhile the agent's own result comes back, the very same object and not
  // an equal copy.
  expect(bringIntoNewest(edit, start)[0]).toBe(edit.after);
});

test("no two rows get one number, and a row that somebody changed is not deleted", () => {
  // The agent's rows were made without knowledge of the row that takes number 3 below. That row
  // keeps its number, and the agent's two move behind it to 4 and 5.
  const add = change("extend_database", {
    database: "tasks",
    rows: [{ Name: "Agent 1" }, { Name: "Agent 2" }],
  });
  const mine = write(
    start,
    "list",
    withRows((rows) => [...rows, { id: "mine", cells: { name: "Mine" }, number: 3 }]),
  );
  const rows = taskRows(bringIntoNewest(add, mine)[0]);
  expect(rows.map(({ cells, number }) => [cells.name, number])).toEqual(
    expect.arrayContaining([
      ["Mine", 3],
      ["Agent 1", 4],
      ["Agent 2", 5],
    ]),
  );

  const clear = change("delete_rows", { database: "tasks", all: true });
  const edited = write(
    start,
    "list",
    withRows((all) => all.map((row) => (row.id === "r2" ? { ...row, cells: { name: "Read on" } } : row))),
  );
  // All rows were to go, but r2 was edited and stays. The line calls it “Read”, its title before
  // the person changed it to “Read on”.
  const [left, lines] = bringIntoNewest(clear, edited);
  expect(taskRows(left).map(({ id }) => id)).toEqual(["r2"]);
  expect(lines).toEqual(["Not deleted, as somebody changed it meanwhile: “Read”"]);
});

test("of two values for one cell or line that of the person stays, and the answer says so", () => {
  const set = change("update_rows", {
    database: "tasks",
    rows: [{ title: "Read", set: { Hours: 9, Paid: true } }],
  });
  const withHours = (hours: number) =>
    withRows((rows) =>
      rows.map((row) => (row.id === "r2" ? { ...row, cells: { ...row.cells, hours } } : row)),
    );
  // Cells are joined one by one: both sides set Hours, so the person's 4 wins over 9, while Paid,
  // which only the agent set, still goes in.
  const [joined, lines] = bringIntoNewest(set, write(start, "list", withHours(4)));
  expect(taskRows(joined).find(({ id }) => id === "r2")?.cells).toMatchObject({ hours: 4, paid: true });
  expect(lines).toEqual(["Not changed, as somebody changed it meanwhile: “Read: Hours”"]);
  // The same value from both sides is no conflict, so there is no line about it.
  expect(bringIntoNewest(set, write(start, "list", withHours(9)))[1]).toEqual([]);
});

test("a text that holds the words of both is told as such", () => {
  // Replaces all cells of the row, so the other values go too, yet the only line expected is the
  // one about the name.
  const named = (name: string) =>
    withRows((rows) => rows.map((row) => (row.id === "r2" ? { ...row, cells: { name } } : row)));
  const rename = change("update_rows", {
    database: "tasks",
    rows: [{ id: "r2", set: { Name: "Now Read" } }],
  });
  expect(bringIntoNewest(rename, write(start, "list", named("Read it")))[1]).toEqual([
    "Joined with what somebody wrote there meanwhile: “Read: Name”",
  ]);
});

test("what somebody deleted meanwhile does not come back with a change to it", () => {
  const set = change("update_rows", { database: "tasks", rows: [{ title: "Read", set: { Hours: 9 } }] });
  const withoutRow = write(
    start,
    "list",
    withRows((rows) => rows.filter(({ id }) => id !== "r2")),
  );
  // Nothing of the change is left to apply, so this throws instead of answering with a line.
  expect(() => bringIntoNewest(set, withoutRow)).toThrow("Deleted meanwhile, so nothing was changed: “Read”");
  const edit = change("edit_page", { id: "home", edits: [{ find: "a", markdown: "x" }] });
  const withoutLine = write(start, "home", (blocks) => blocks.slice(1));
  expect(() => bringIntoNewest(edit, withoutLine)).toThrow("nothing was changed: “a”");
  // The line was moved under the other one, not deleted, so the agent's text still has to reach it
  // there.
  const indented = write(start, "home", ([a, b]) => [{ ...(b as Block), children: [a as Block] } as Block]);
  expect(outline(bringIntoNewest(edit, indented)[0].pages.home?.blocks)).toContain("x");
});

test("a change is refused when a page is gone that it needs", () => {
  const edit = change("edit_page", { id: "home", edits: [{ find: "a", markdown: "x" }] });
  expect(() => bringIntoNewest(edit, remove(start, "home"))).toThrow(
    "“home” was deleted meanwhile, so nothing was changed.",
  );
  const build = change("build_workspace", { title: "New", parentPageId: "free", databases: [] });
  expect(() => bringIntoNewest(build, remove(start, "free"))).toThrow("“free” was deleted meanwhile");
  // The new page stands under “free”, so losing “home” doesn't matter. The three pages are “list”,
  // “free” and the new one.
  expect(Object.keys(bringIntoNewest(build, remove(start, "home"))[0].pages)).toHaveLength(3);
});

const openLine = '<button href="page_sub">Open</button>';
/**
 * The button on “home” is the only link to the sub-page, so an edit that removes it sends that
 * page to the trash.
 */
const subPage = workspace([
  page("home", [
    {
      id: "go",
      type: "button",
      label: "Open",
      template: [],
      actions: [{ id: "x", kind: "open", pageId: "page_sub", url: "" }],
    },
  ]),
  page("page_sub", [paragraph("text")], { parentId: "home", title: "Sub" }),
]);

test("a sub-page that loses its last link stays when somebody wrote in it meanwhile", () => {
  const edit = change("edit_page", { id: "home", edits: [{ find: openLine }] }, subPage);
  expect(edit.after.trash).toHaveLength(1);
  const [joined, lines] = bringIntoNewest(
    edit,
    write(subPage, "page_sub", () => [paragraph("text", "more text")]),
  );
  // The person's text brings the page back from the trash. Its button stays deleted, so “home”
  // gets a page block instead, without which nothing there would lead to it.
  expect(joined.trash).toEqual([]);
  expect(joined.pages).toMatchObject({
    page_sub: { parentId: "home", blocks: [{ content: "more text" }] },
    home: { blocks: expect.arrayContaining([expect.objectContaining({ type: "page", pageId: "page_sub" })]) },
  });
  expect(lines).toEqual(["Not deleted, as somebody changed it meanwhile: “Sub”"]);
});

test("undo takes back what the agent changed, and nothing else", () => {
  const edit = change("edit_page", { id: "home", edits: [{ find: "a", markdown: "x" }] });
  const typed = write(edit.after, "free", () => [paragraph("mine")]);
  expect(undoAgentChange(edit, typed)?.pages).toEqual({ ...start.pages, free: typed.pages.free });
  // The blocks are the same but stand in a new array on a new page object, and that already counts
  // as a later edit, so undo declines.
  expect(
    undoAgentChange(
      edit,
      write(edit.after, "home", (blocks) => [...blocks]),
    ),
  ).toBeNull();

  const build = change("build_workspace", { title: "New", databases: [] });
  expect(undoAgentChange(build, build.after)).toMatchObject({
    pages: start.pages,
    rootPageIds: start.rootPageIds,
  });
  // An added id in the root list is enough to decline, even though no page changed.
  const rooted = { ...build.after, rootPageIds: [...build.after.rootPageIds, "mine"] };
  expect(undoAgentChange(build, rooted)).toBeNull();
  // A pair without a difference has nothing to undo, so the present workspace comes back as the
  // same object.
  expect(undoAgentChange({ before: start, after: start }, typed)).toBe(typed);

  // Undo must restore more than pages: favorites, in their order, and recents have to name the
  // sub-page again.
  const loved = { ...subPage, favorites: ["page_sub", "home"], recents: ["page_sub"] };
  const trashing = change("edit_page", { id: "home", edits: [{ find: openLine }] }, loved);
  expect(undoAgentChange(trashing, trashing.after)).toMatchObject({
    pages: subPage.pages,
    trash: [],
    favorites: loved.favorites,
    recents: loved.recents,
  });
  // With the trash emptied since, the sub-page can't be fetched back from it, so undo declines.
  expect(undoAgentChange(trashing, { ...trashing.after, trash: [] })).toBeNull();
});
