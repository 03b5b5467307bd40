import { afterEach, expect, test, vi } from "vitest";
import {
  changePropertyType,
  deleteProperty,
  insertProperty,
  updateProperty,
} from "../../database/engine/properties/schemaChanges.ts";
import { removeOption, renameOption } from "../../database/engine/properties/tagOptions.ts";
import { applyRelationSetup, removePairProperty } from "../../database/engine/relations/relationSetup.ts";
import { mirrorOf, setRelationCell } from "../../database/engine/relations/setRelationCell.ts";
import { writeCells } from "../../database/engine/rows/cellEdits.ts";
import { insertRow, newRow } from "../../database/engine/rows/newRow.ts";
import { listViews, selectView } from "../../model/blocks/savedViews.ts";
import { databasesIn } from "../../model/databaseIndex.ts";
import { changeBetween, replayChanges } from "../../model/merge/rebase.ts";
import { changePageBlocks } from "../../model/operations/changePages.ts";
import { type DatabaseEdits, updateDatabase, updateDatabases } from "../../model/operations/databases.ts";
import { movePage } from "../../model/operations/movePage.ts";
import { moveToTrash } from "../../model/operations/trash.ts";
import { withPage } from "../../model/pageMap.ts";
import { isPasswordLocked } from "../../model/pageRules.ts";
import { topLevelPages, withDescendants } from "../../model/pageTree.ts";
import type {
  Block,
  CellValue,
  Column,
  ColumnsBlock,
  ColumnType,
  DatabaseBlock,
  Page,
  TableBlock,
  Workspace,
} from "../../model/records.ts";
import { page, paragraph, workspace } from "../../model/workspaceFixture.ts";
import { SyncWorld, TestDevice } from "./syncFixture.ts";

/*
 * What two people do at once, each for itself. Whoever comes first, the same must come out, and everybody must be able
 * to go on with it: a rule that holds on one device finds its line here.
 */

type Edit = (workspace: Workspace) => Workspace;
type Look = (workspace: Workspace) => unknown;

const column = (id: string, type: ColumnType, settings: Partial<Column> = {}): Column => ({
  id,
  name: id,
  type,
  ...settings,
});

const tasks: DatabaseBlock = {
  id: "tasks",
  type: "database",
  title: "Tasks",
  view: "table",
  columns: [
    column("Name", "text"),
    column("Status", "select", { options: ["Todo", "Doing", "Done"] }),
    column("Tags", "multiselect", { options: ["a", "b"] }),
    column("Notes", "text"),
    column("Price", "number"),
    column("Total", "formula", { formula: 'prop("Price") * 2' }),
  ],
  rows: [
    { id: "r1", number: 1, cells: { Status: "Todo", Tags: ["a"], Notes: "one", Price: 1 } },
    { id: "r2", number: 2, cells: { Status: "Todo", Tags: ["a", "b"], Notes: "two" } },
    { id: "r3", number: 3, cells: { Status: "Doing" } },
  ],
  nextRowNumber: 4,
  views: [
    { id: "all", name: "All", view: "table" },
    { id: "board", name: "Board", view: "board" },
  ],
  activeViewId: "all",
  sort: { columnId: "Name", direction: "asc" },
};

const relation = (id: string, relationDatabaseId: string, relationPairColumnId?: string) =>
  column(id, "relation", {
    relationDatabaseId,
    ...(relationPairColumnId && { relationPairColumnId, relationLimit: "one" }),
  });
const linked = (id: string, columns: Column[], rows: string[]): DatabaseBlock => ({
  id,
  type: "database",
  title: id,
  view: "table",
  columns: [column("Name", "text"), ...columns],
  rows: rows.map((row) => ({ id: row, cells: {} })),
});
/** A person has one desk, and a desk one person; each may know of others. */
const people = linked(
  "people",
  [relation("desk", "desks", "person"), relation("likes", "desks")],
  ["p1", "p2"],
);
const desks = linked("desks", [relation("person", "people", "desk")], ["d1", "d2"]);

const by = { userId: undefined, now: 5 };
const inTasks =
  (...changes: ((database: DatabaseBlock) => DatabaseBlock)[]): Edit =>
  (workspace) =>
    updateDatabase(
      workspace,
      "tasks",
      (latest) => changes.reduce((now, change) => change(now), latest),
      5,
    )[0];
const write = (row: string, id: string, cell: CellValue) => (database: DatabaseBlock) =>
  writeCells(database, new Map([[row, { [id]: cell }]]), by);
const change = (id: string, to: (property: Column) => Column) => (database: DatabaseBlock) => {
  const property = database.columns.find((one) => one.id === id) as Column;
  return updateProperty(database, id, to(property), { decimals: ".", isDayFirst: true });
};
const retype = (id: string, type: ColumnType) => change(id, (property) => changePropertyType(property, type));
const rename = (id: string, name: string) => change(id, (property) => ({ ...property, name }));
const option = (id: string, from: string, to?: string) => (database: DatabaseBlock) =>
  to === undefined ? removeOption(database, id, from) : renameOption(database, id, from, to);
const addOption = (name: string) =>
  change("Status", (property) => ({ ...property, options: [...(property.options ?? []), name] }));
const add = (id: string, type: ColumnType, settings?: Partial<Column>) => (database: DatabaseBlock) =>
  insertProperty(database, column(id, type, settings));

const tasksIn = ({ pages }: Workspace) =>
  pages.home?.blocks.find(({ id }) => id === "tasks") as DatabaseBlock;
const cells =
  (id: string): Look =>
  (workspace) => {
    const { columns, rows } = tasksIn(workspace);
    const options = columns.find((one) => one.id === id)?.options;
    return [rows.map((row) => row.cells[id]), ...(options ? [options] : [])];
  };
/** A property, and what stands beside it under its name. */
const allCells =
  (name: string): Look =>
  (workspace) => {
    const { columns, rows } = tasksIn(workspace);
    const found = columns.filter((one) => one.name.startsWith(name));
    return found.map((one) => [one.name, one.type, ...rows.map((row) => row.cells[one.id])]);
  };
const names: Look = (workspace) =>
  tasksIn(workspace)
    .columns.slice(4)
    .map(({ name, formula }) => (formula ? `${name} = ${formula}` : name))
    .sort();

const layoutColumn = (id: string) => ({ id: `column ${id}`, blocks: [paragraph(id)] });
const table: Block = { id: "table", type: "table", rows: [["a"], ["b"]] };
const layout: Block = {
  id: "columns",
  type: "columns",
  columns: ["1", "2", "3"].map((id) => layoutColumn(id)),
};

const inAll =
  (edit: (databases: DatabaseEdits) => void): Edit =>
  (workspace) =>
    updateDatabases(workspace, edit, 5)[0];
const give = (rowId: string, desk: string) =>
  inAll((all) => setRelationCell(all, { databaseId: "people", rowId, propertyId: "desk" }, [desk], by));
const makeTwoWay = (pairName: string) =>
  inAll((all) => {
    const setup = { name: "likes", targetId: "desks", twoWay: true, limit: false, pairName };
    applyRelationSetup(all, "people", "likes", setup);
  });
const databaseIn = ({ pages }: Workspace, id: string) =>
  Object.values(pages)
    .flatMap(({ blocks }) => blocks)
    .find((block) => block.id === id) as DatabaseBlock;
const links: Look = (workspace) =>
  ["people", "desks"].map((id) => databaseIn(workspace, id).rows.map((row) => Object.values(row.cells)));
/** How many relations go both ways, of all. */
const ways: Look = (workspace) => {
  const all = { get: (id: string) => databaseIn(workspace, id) };
  const relations = ["people", "desks"].flatMap((id) =>
    all
      .get(id)
      .columns.slice(1)
      .map((property) => {
        const isPaired = mirrorOf(all, id, property) !== null;
        expect(property.relationPairColumnId !== undefined).toBe(isPaired);
        return isPaired;
      }),
  );
  return [relations.filter(Boolean).length, relations.length];
};

const blockIn = ({ pages }: Workspace, id: string) => pages.home?.blocks.find((block) => block.id === id);
const changeBlock =
  (id: string, to: (block: Block) => Block): Edit =>
  (workspace) =>
    changePageBlocks(
      workspace,
      "home",
      (blocks) => blocks.map((one) => (one.id === id ? to(one) : one)),
      5,
    )[0];
const addTo = (set: ColumnsBlock, id: string) => ({ ...set, columns: [...set.columns, layoutColumn(id)] });
const remove = (id: string) => (database: DatabaseBlock) => deleteProperty(database, id);

const lock: Edit = (now) => withPage(now, { ...(now.pages.secret as Page), passwordLocked: true });
/** What is in the trash may come back when the page above it is gone. */
const isOpen: Look = ({ pages, trash }) =>
  pages.below
    ? !isPasswordLocked(pages, pages.below)
    : !trash.find((entry) => entry.page.id === "below")?.page.passwordLocked;

const cases: [what: string, one: Edit, other: Edit, look: Look, expected: unknown][] = [
  [
    "an option is renamed, and chosen or left elsewhere",
    inTasks(option("Status", "Todo", "Open")),
    inTasks(write("r1", "Status", "Done"), write("r3", "Status", "Todo")),
    cells("Status"),
    [
      ["Done", "Open", "Open"],
      ["Open", "Doing", "Done"],
    ],
  ],
  [
    "a tag is renamed, and others are added beside it",
    inTasks(option("Tags", "a", "x")),
    inTasks(write("r1", "Tags", ["a", "b"]), write("r2", "Tags", ["b"]), write("r3", "Tags", ["a"])),
    cells("Tags"),
    [
      [["x", "b"], ["b"], ["x"]],
      ["x", "b"],
    ],
  ],
  [
    "an option is removed, while somebody leaves it",
    inTasks(option("Status", "Todo")),
    inTasks(write("r1", "Status", "Done")),
    cells("Status"),
    [
      ["Done", "", "Doing"],
      ["Doing", "Done"],
    ],
  ],
  [
    "an option is removed, while somebody renames it",
    inTasks(option("Status", "Todo")),
    inTasks(option("Status", "Todo", "Open")),
    cells("Status"),
    [
      ["", "", "Doing"],
      ["Doing", "Done"],
    ],
  ],
  [
    "an option is removed, while somebody chooses it",
    inTasks(option("Status", "Todo")),
    inTasks(write("r3", "Status", "Todo")),
    cells("Status"),
    [
      ["", "", "Todo"],
      ["Doing", "Done", "Todo"],
    ],
  ],
  [
    "an option gives way to another, which is no new name for it",
    inTasks(addOption("Late"), write("r3", "Status", "Late"), option("Status", "Doing")),
    inTasks(write("r1", "Status", "Doing")),
    cells("Status"),
    [
      ["Doing", "Todo", "Late"],
      ["Todo", "Done", "Late", "Doing"],
    ],
  ],
  [
    "an option that no row has is renamed twice, while somebody chooses it",
    inTasks(option("Status", "Done", "Ready"), option("Status", "Ready", "Over")),
    inTasks(write("r1", "Status", "Done")),
    cells("Status"),
    [
      ["Over", "Todo", "Doing"],
      ["Todo", "Doing", "Over"],
    ],
  ],
  [
    "an option gets the name of one that somebody adds",
    inTasks(option("Status", "Todo", "Open")),
    inTasks(addOption("Open"), write("r3", "Status", "Open")),
    cells("Status"),
    [
      ["Open", "Open", "Open"],
      ["Open", "Doing", "Done"],
    ],
  ],
  [
    "an option is renamed, while its property begins to take several",
    inTasks(option("Status", "Todo", "Open"), write("r3", "Status", "Open")),
    inTasks(retype("Status", "multiselect"), write("r1", "Status", ["Todo", "Done"])),
    cells("Status"),
    [
      [["Open", "Done"], ["Open"], ["Open"]],
      ["Open", "Doing", "Done"],
    ],
  ],
  [
    "texts become tags, while somebody writes on",
    inTasks(retype("Notes", "multiselect")),
    inTasks(write("r1", "Notes", "one, more"), write("r3", "Notes", "two")),
    cells("Notes"),
    [
      [["one", "more"], ["two"], ["two"]],
      ["one", "two", "more"],
    ],
  ],
  [
    "texts become numbers, while somebody writes on",
    inTasks(write("r2", "Notes", "1,234.50"), retype("Notes", "number")),
    inTasks(write("r1", "Notes", "7 apples")),
    cells("Notes"),
    [["7 apples", 1234.5, undefined]],
  ],
  [
    "texts become people, while somebody writes on",
    inTasks(retype("Notes", "person"), write("r1", "Notes", ["ann"]), write("r2", "Notes", ["ben"])),
    inTasks(write("r1", "Notes", "one more")),
    allCells("Notes"),
    [
      ["Notes", "person", ["ann"], ["ben"], []],
      ["Notes 2", "text", "one more", undefined, undefined],
    ],
  ],
  [
    "texts become people, while somebody copies a row",
    inTasks(retype("Notes", "person"), write("r1", "Notes", ["ann"])),
    inTasks((database) => insertRow(database, newRow(database, database.rows[0]?.cells))),
    allCells("Notes"),
    [["Notes", "person", ["ann"], [], [], []]],
  ],
  [
    "an option is renamed and its property holds people, while somebody chooses",
    inTasks(option("Status", "Doing", "Now"), retype("Status", "person")),
    inTasks(write("r1", "Status", "Done")),
    allCells("Status"),
    [
      ["Status", "person", [], [], []],
      ["Status 2", "select", "Done", undefined, undefined],
    ],
  ],
  [
    "links become options, while somebody links rows",
    inAll((all) => all.update("people", retype("likes", "multiselect"))),
    inAll((all) => all.update("people", write("p1", "likes", ["d1"]))),
    (workspace) => databaseIn(workspace, "people").columns.find(({ id }) => id === "likes")?.options,
    [],
  ],
  [
    "a property is renamed that a new formula reads",
    inTasks(rename("Price", "Cost")),
    inTasks(
      add("Tax", "formula", { formula: 'prop("Price") / 5' }),
      change("Total", (property) => ({ ...property, formula: 'prop("Price") * 3' })),
    ),
    names,
    ["Cost", 'Tax = prop("Cost") / 5', 'Total = prop("Cost") * 3'],
  ],
  [
    "both make a property of one name, and read it",
    inTasks(add("a", "number", { name: "Tax" }), add("b", "formula", { formula: 'prop("Tax") + 1' })),
    inTasks(add("c", "number", { name: "tax" }), add("d", "formula", { formula: 'prop("tax") + 2' })),
    names,
    ["Price", "Tax", 'Total = prop("Price") * 2', 'b = prop("Tax") + 1', 'd = prop("tax 2") + 2', "tax 2"],
  ],
  [
    "a view is sorted anew, while somebody looks at another",
    inTasks((database) => ({ ...database, sort: { columnId: "Price", direction: "desc" } })),
    inTasks((database) => selectView(database, "board")),
    (workspace) => listViews(tasksIn(workspace)).map(({ sort }) => sort?.columnId),
    ["Price", undefined],
  ],
  [
    "both add a row",
    inTasks((database) => insertRow(database, newRow(database))),
    inTasks((database) => insertRow(database, newRow(database))),
    (workspace) =>
      tasksIn(workspace)
        .rows.map(({ number }) => number)
        .sort(),
    [1, 2, 3, 4, 5],
  ],
  [
    "both give one person a desk",
    give("p1", "d1"),
    give("p1", "d2"),
    links,
    [
      [[["d1"]], []],
      [[["p1"]], [[]]],
    ],
  ],
  [
    "both give one desk to a person",
    give("p1", "d1"),
    give("p2", "d1"),
    links,
    [
      [[["d1"]], [[]]],
      [[["p1"]], []],
    ],
  ],
  [
    "a relation becomes one-way, while its other side is renamed",
    inAll((all) => removePairProperty(all, "people", "desk")),
    inAll((all) => all.update("desks", rename("person", "Who"))),
    ways,
    [0, 3],
  ],
  ["both make a relation two-way", makeTwoWay("a"), makeTwoWay("b"), ways, [4, 5]],
  [
    "a relation becomes a text, while somebody makes it two-way",
    inAll((all) => all.update("people", retype("likes", "text"))),
    makeTwoWay("a"),
    ways,
    [2, 4],
  ],
  [
    "each deletes one of the last two rows of a table",
    changeBlock("table", (block) => ({ ...(block as TableBlock), rows: [["a"]] })),
    changeBlock("table", (block) => ({ ...(block as TableBlock), rows: [["b"]] })),
    (workspace) => (blockIn(workspace, "table") as TableBlock).rows,
    [["a"]],
  ],
  [
    "both add the fourth column of a layout",
    changeBlock("columns", (block) => addTo(block as ColumnsBlock, "x")),
    changeBlock("columns", (block) => addTo(block as ColumnsBlock, "y")),
    (workspace) =>
      (blockIn(workspace, "columns") as ColumnsBlock).columns.map(({ blocks }) =>
        blocks.map(({ id }) => id).sort(),
      ),
    [["1"], ["2"], ["3"], ["x", "y"]],
  ],
  [
    "each deletes the property that the other leaves",
    inTasks(...["Status", "Tags", "Notes", "Price", "Total"].map(remove)),
    inTasks(...["Name", "Tags", "Notes", "Price", "Total"].map(remove)),
    (workspace) => tasksIn(workspace).columns.map(({ id }) => id),
    ["Name"],
  ],
  [
    "a page is moved to the top level, and into another page",
    (now) => movePage(now, "deep", null),
    (now) => movePage(now, "deep", "other"),
    (workspace) => {
      const shown = topLevelPages(workspace).flatMap(({ id }) => withDescendants(workspace.pages, id));
      return shown.filter(({ id }) => id === "deep").length;
    },
    1,
  ],
  [
    "a page is locked, while a sub-page is moved out of it",
    lock,
    (now) => movePage(now, "below", null),
    isOpen,
    false,
  ],
  [
    "a page is locked, while a sub-page of a sub-page is moved",
    lock,
    (now) => movePage(now, "deep", "other"),
    (workspace) => isPasswordLocked(workspace.pages, workspace.pages.deep as Page),
    true,
  ],
  [
    "a page is locked, while a sub-page is thrown away",
    lock,
    (now) => moveToTrash(now, "below", 5),
    isOpen,
    false,
  ],
  [
    "one moves a page out and locks where it was, while the other writes there",
    (now) => lock(movePage(now, "below", null)),
    (now) => withPage(now, { ...(now.pages.secret as Page), title: "Secrets" }),
    isOpen,
    true,
  ],
];

let devices: TestDevice[] = [];
afterEach(() => {
  for (const device of devices) device.engine.dispose();
});

const inStep = (...all: TestDevice[]) =>
  vi.waitFor(
    () => {
      const [first] = all as [TestDevice];
      for (const device of all) {
        expect([device.state, device.engine.hasPending()]).toEqual(["synced", false]);
        expect(device.workspace.pages).toEqual(first.workspace.pages);
      }
    },
    { timeout: 5000, interval: 3 },
  );

test.each(
  cases.flatMap(([what, one, other, ...rest]) => [
    [what, one, other, ...rest] as const,
    [`${what}; the other way round`, other, one, ...rest] as const,
  ]),
)("%s", async (_what, early, late, look, expected) => {
  const world = new SyncWorld();
  const pages = [page("home", [tasks, people, table, layout]), page("other", [desks])];
  pages.push(
    page("secret"),
    page("below", [], { parentId: "secret" }),
    page("deep", [], { parentId: "below" }),
  );
  const changes = pages.map((one) => ({ kind: "page", id: one.id, baseVersion: 0, sealCount: 1, page: one }));
  world.push({ connectionId: null, changes });
  devices = await Promise.all(
    [1, undefined].map((most) => new TestDevice(world, { longestWhole: most }).open()),
  );
  const [first, second] = devices as [TestDevice, TestDevice];
  await inStep(first, second);
  second.isOnline = false;
  first.update(early);
  await inStep(first);
  first.isOnline = false;
  second.update(late);
  second.isOnline = true;
  world.cutStreams();
  await inStep(second);
  expect(look(second.workspace)).toEqual(expected);
  // Whoever takes what was merged has nothing to add.
  const sent = world.posted.length;
  first.isOnline = true;
  world.cutStreams();
  await inStep(first, second);
  expect(world.posted.length).toBe(sent);
});

test.each<[what: string, mine: Edit, theirs: Edit, look: Look, expected: unknown]>([
  [
    "a text, after the texts became people",
    inTasks(write("r1", "Notes", "more")),
    inTasks(retype("Notes", "person"), write("r2", "Notes", ["ann"])),
    cells("Notes"),
    [[[], ["ann"], []]],
  ],
  [
    "texts that became people, after somebody chose one",
    inTasks(retype("Notes", "person")),
    inTasks(write("r1", "Notes", ["ann"])),
    cells("Notes"),
    [["one", "two", undefined]],
  ],
  [
    "the new name of an option, after somebody chose it",
    inTasks(option("Status", "Todo", "Open")),
    inTasks(write("r3", "Status", "Open")),
    cells("Status"),
    [
      ["Todo", "Todo", "Todo"],
      ["Todo", "Doing", "Done"],
    ],
  ],
  [
    "the loss of a line, after somebody got its number",
    inTasks((database) => ({ ...database, rows: database.rows.slice(0, 2), nextRowNumber: 3 })),
    inTasks((database) => insertRow(database, { ...newRow(database), id: "new" })),
    ({ pages }) => databasesIn(pages.home?.blocks ?? [])[0]?.rows.map(({ id, number }) => [id, number]),
    [
      ["r1", 1],
      ["r2", 2],
      ["new", 3],
      ["r3", 4],
    ],
  ],
])("undo turns back %s", (_what, mine, theirs, look, expected) => {
  const before = workspace([page("home", [tasks])]);
  const edited = mine(before);
  const undone = replayChanges(before, [changeBetween(edited, theirs(edited))], true);
  expect(look(undone)).toEqual(expected);
});
