/*
 * Tests how tools change and delete rows, with how rows are found and databases listed. Most tests
 * share the workspace `notes`: one page with two databases linked both ways, and one page behind
 * the password. `update` and `remove` run a tool on it and hand back the outcome without altering
 * `notes`, so each test starts from the same rows.
 */
import { expect, test } from "vitest";
import { database, property, row } from "../../../database/engine/databaseFixture.ts";
import type { ColumnType } from "../../../model/records.ts";
import { page, paragraph, workspace } from "../../../model/workspaceFixture.ts";
import type { ToolArguments } from "../tool.ts";
import { context, databaseCalled, run, table } from "./buildFixture.ts";
import { deleteRows } from "./deleteRows.ts";
import { findRowPage } from "./findRowPage.ts";
import { listDatabases } from "./listDatabases.ts";
import { updateRows } from "./updateRows.ts";

/**
 * Each type is also the name of its property, so the table of values below can use one word to set
 * a cell and to read it.
 */
const types: ColumnType[] = [
  "number",
  "checkbox",
  "select",
  "multiselect",
  "date",
  "person",
  "files",
  "url",
  "button",
];
/**
 * Each row has its part: t1 has an icon, a cover and a link; t2 and t3 have titles that differ
 * only in case, with t3 behind the password; t4 is locked and has no title.
 */
const tasks = database(
  "tasks",
  [
    property("Name", "text"),
    property("Project", "relation", { relationDatabaseId: "projects", relationPairColumnId: "tasks" }),
    ...types.map((type) => property(type, type)),
  ],
  [
    row("t1", { name: "Write", project: ["p1"], number: 1 }, { icon: "★", cover: "norvi-art:dunes" }),
    row("t2", { name: "Send", project: ["p1"] }),
    row("t3", { name: "send" }, { passwordLocked: true, blocks: [paragraph("secret")] }),
    row("t4", { name: "" }, { locked: true }),
  ],
  { title: "Tasks" },
);
/**
 * Links are written out on both sides, as a pair needs: t1 and t2 name p1, and p1 names both.
 * Changes made in Tasks can then be checked here.
 */
const projects = database(
  "projects",
  [
    property("Name", "text"),
    property("Tasks", "relation", { relationDatabaseId: "tasks", relationPairColumnId: "project" }),
  ],
  [row("p1", { name: "Book", tasks: ["t1", "t2"] }), row("p2", { name: "Talk" })],
  { title: "Projects" },
);
/**
 * Row x has no lock of its own, only its page has, so locks of pages and of rows are tested apart.
 */
const notes = workspace([
  page("work", [tasks, projects]),
  page("safe", [database("s", [], [row("x")])], { passwordLocked: true }),
]);
const update = (...rows: unknown[]) => run(updateRows, notes, { database: "tasks", rows });

// In the last column null means that the value is refused, and undefined that the cell stays
// empty. A comma may group digits, as in "$1,200", or mark decimals, as in "12,50 €". Text with
// two numbers, "2 to 3", is refused instead of taking the first, and so is a day that the calendar
// lacks, such as February 31.
test.each([
  ["number", "about 12.5 kg", 12.5],
  ["number", "$1,200", 1200],
  ["number", "12,50 €", 12.5],
  ["number", "-3", -3],
  ["number", "2 to 3", null],
  ["number", "soon", null],
  ["number", " ", undefined],
  ["checkbox", "Yes", true],
  ["checkbox", "✓", true],
  ["checkbox", "never", false],
  ["select", "new", "new"],
  ["multiselect", "a, ,b", ["a", "b"]],
  ["date", "2026-03-04T23:00Z", "2026-03-04"],
  ["date", "March 4, 2026", "2026-03-04"],
  ["date", "2026-99-99", null],
  ["date", "2026-02-31", null],
  ["person", "ada", ["u1"]],
  ["person", "Bob", null],
  ["url", ["a", "b"], "a, b"],
  ["url", { a: 1 }, null],
])("a %s set to %j holds %j", (type, value, cell) => {
  // Wrapped in a function, so that a throw happens inside `expect`. The title in lower case also
  // shows that case doesn't matter when a row is looked up.
  const set = () => databaseCalled(update({ title: "write", set: { [type]: value } }).workspace, "Tasks");
  if (cell === null) expect(set).toThrow(`${JSON.stringify(value)} isn't a valid ${type} for "${type}".`);
  else expect(set().rows[0]?.cells[type]).toEqual(cell);
});

// `toThrow` with a string looks for a part of the message, so the list of properties may break off
// after the first few.
test.each([
  [{ files: "norvi-file:1" }, '"files" holds files, which only a person can add.'],
  [{ button: "x" }, '"button" is a button and is worked out by itself, so it can\'t be set.'],
  [{ Due: "x" }, '"Tasks" has no property "Due". It has: Name, Project, number,'],
  [{ _icon: "two" }, '_icon must be one emoji, not "two".'],
  ["done", 'Give "Write" its new values by property name in set.'],
])("%j is refused", (set, message) => expect(() => update({ title: "Write", set })).toThrow(message));

test("of two rows with one title none is changed, until a call names one by its id", () => {
  // "send" is exactly the title of t3, yet t2 counts too: the same case gives no preference. The
  // ids stand without further cells because t2 holds only a link besides its title, and links
  // aren't told.
  expect(() => update({ title: "send", set: { number: 1 } })).toThrow(
    '2 rows in "Tasks" are called "send". Give the id of the one you mean: t2; t3.',
  );
  expect(update({ id: "t2", set: { number: 1 } }).summary).toEqual(["Change 1 row in “Tasks”: Send"]);
});

test("a title is accepted as a printed table shows it", () => {
  const titled = database("odd", [property("Name", "text")], [row("o1", { name: "a|b\nc" })]);
  // A printed table escapes the bar and turns the line break into a blank, so the model knows this
  // row only by the altered title.
  const rows = [{ title: "a\\|b c", set: { Name: "New" } }];
  const { workspace: after } = run(updateRows, workspace([page("p", [titled])]), { database: "odd", rows });
  expect(table(after, "odd")).toEqual(["Name", "New"]);
});

test("several changes of one row add up, and the new links take the place of the old", () => {
  // t1 is named twice: first by its title, which moves its link from Book to Talk, then by its id,
  // which renames it. The empty text takes the link of t2 away. Book thus loses both rows, and
  // Talk shows t1 under its new name.
  const { workspace: after, summary } = update(
    { title: "Write", set: { Project: "talk, Film", number: 2, _icon: "", _cover: "" } },
    { id: "t1", set: { Name: "Rewrite" } },
    { id: "t2", set: { Project: "" } },
    { title: "Sleep", set: {} },
  );
  expect(table(after, "Projects")).toEqual(["Name | Tasks", "Book | ", "Talk | Rewrite"]);
  const [first] = databaseCalled(after, "Tasks").rows;
  expect(first).toMatchObject({ cells: { name: "Rewrite", project: ["p2"], number: 2 }, updatedBy: "agent" });
  // An empty text has to remove the key itself; an undefined value left under it would fail here.
  expect(Object.keys(first ?? {})).not.toContain("icon");
  expect(Object.keys(first ?? {})).not.toContain("cover");
  // Two rows are counted though three changes reached them, and neither the missing row nor the
  // missing title stops the rest.
  expect(summary).toEqual([
    "Change 2 rows in “Tasks”: Rewrite, Send",
    "Not found: Sleep",
    "Not linked, no row with that title: Film (in Projects)",
  ]);
});

test("what the notes password hides of a row is neither found nor changed", () => {
  expect(findRowPage(notes, "t1")).toMatchObject({ title: "Write", page: { id: "work" } });
  // t3 is locked itself, while x stands on a locked page.
  for (const id of ["t3", "x"]) expect(findRowPage(notes, id)).toBeUndefined();
  // t3 is the row that was given blocks, so this fails if the test function gets to see a locked
  // row.
  expect(findRowPage(notes, ({ blocks }) => blocks !== undefined)).toBeUndefined();
  expect(() => update({ id: "t3", set: { _cover: "" } })).toThrow("password-locked");
  // The password guards the cover but not the cells: the same row that was just refused takes a
  // number.
  expect(update({ id: "t3", set: { number: 5 } }).summary).toEqual(["Change 1 row in “Tasks”: send"]);
  expect(listDatabases(notes).databases.map(({ id }) => id)).toEqual(["tasks", "projects"]);
  expect(listDatabases(notes).databases[1]).toEqual({
    ...{ id: "projects", title: "Projects", page: { id: "work", title: "work" }, rowCount: 2 },
    properties: [
      { name: "Name", type: "text" },
      { name: "Tasks", type: "relation" },
    ],
    views: ["Table (table)"],
    sampleTitles: ["Book", "Talk"],
  });
});

const remove = (args: ToolArguments) => run(deleteRows, notes, { database: "tasks", ...args });

test("rows go by title or id, and locked ones stay", () => {
  // Unlike an update, a deletion takes every row with the title: "SEND" means t2 and t3, of which
  // t3 stays as it is locked. The names follow the order of the table, not that of the arguments.
  const some = remove({ titles: ["SEND", "Sleep"], ids: ["t1", "t9"] });
  expect(some.summary).toEqual([
    "Delete 2 rows from “Tasks”: Write, Send",
    "Locked, so not deleted: send",
    "Not found: Sleep, t9",
  ]);
  expect(databaseCalled(some.workspace, "Tasks").rows.map(({ id }) => id)).toEqual(["t3", "t4"]);
  expect(remove({ all: true }).summary).toEqual([
    "Delete 2 rows from “Tasks”: Write, Send",
    "Locked, so not deleted: send, Untitled",
  ]);
  // With nothing but locked rows to delete the call fails, where a mixed one only reports them.
  expect(() => deleteRows(notes, { database: "tasks", ids: ["t4"] }, context)).toThrow(
    "Locked rows can't be deleted: Untitled.",
  );
  expect(() => remove({ titles: ["x"] })).toThrow(
    'No rows matched in "Tasks". Its rows include: Write, Send, send, Untitled.',
  );
});

test("values that come back as a page prints them change nothing, and whole dates are taken", () => {
  // One option has a comma in its name, so printed tags can't simply be split at commas: "x, y, z"
  // must give "x, y" and "z", not three tags.
  const options = ["x, y", "z"];
  const columns = [
    property("Name", "text"),
    property("Due", "date"),
    property("Tags", "multiselect", { options }),
  ];
  const cells = { name: "a|b\nc", due: "2026-04-03T14:30_2026-04-04T09:00|r=-15", tags: ["x, y", "z"] };
  const notes = workspace([page("p", [database("Plan", columns, [row("r", cells)])])]);
  const after = (set: Record<string, unknown>) =>
    databaseCalled(run(updateRows, notes, { database: "Plan", rows: [{ id: "r", set }] }).workspace, "Plan");
  const printed = {
    Name: "a\\|b c",
    Due: "2026-04-03T14:30_2026-04-04T09:00\\|r=-15",
    Tags: "x, y, z",
  };
  expect(after(printed).rows[0]?.cells).toEqual(cells);
  // The known option is found in the middle of the list too, "new" becomes a tag of its own, and
  // the seconds of the date are dropped.
  const changed = after({ Due: "2026-05-01T08:00:00", Tags: "z, x, y, new" });
  expect(changed.rows[0]?.cells).toMatchObject({ due: "2026-05-01T08:00", tags: ["z", "x, y", "new"] });
});

test("links stay when no row has the new title, which is named", () => {
  // A title that leads nowhere keeps the old link, whereas an empty text, as for t2 further up,
  // clears it.
  const { workspace: after, summary } = update({ title: "Write", set: { Project: "Bok" } });
  expect(databaseCalled(after, "Tasks").rows[0]?.cells.project).toEqual(["p1"]);
  expect(summary).toContain("Not linked, no row with that title: Bok (in Projects)");
});

test("only rows that get something new are changed, and named", () => {
  // Everything set on t1 is what it holds already, with "Book" leading to the linked p1, so only
  // t2 counts as changed.
  const { workspace: after, summary } = update(
    { id: "t1", set: { Name: "Write", number: 1, Project: "Book" } },
    { id: "t2", set: { number: 2 } },
  );
  expect(summary).toEqual(["Change 1 row in “Tasks”: Send"]);
  expect(databaseCalled(after, "Tasks").rows[0]).toEqual(tasks.rows[0]);
  // `toBe` asks for the very same object: a call that changes nothing hands back the workspace it
  // was given, not an equal copy.
  expect(update({ id: "t1", set: { number: 1 } }).workspace).toBe(notes);
});
