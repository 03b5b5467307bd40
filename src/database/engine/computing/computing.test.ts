import { beforeEach, expect, test, vi } from "vitest";
import type { FormulaValue } from "../../../formula/formulaValue.ts";
import { getPeople, setPeople } from "../../../model/people.ts";
import type { CellValue, Column, DatabaseBlock, Row } from "../../../model/records.ts";
import { database, indexOf, property, row } from "../databaseFixture.ts";
import { databaseCells, tryComputeCell } from "./databaseCells.ts";

const { evaluations } = vi.hoisted(() => ({ evaluations: [] as string[] }));
vi.mock("../../../formula/evaluateFormula.ts", async (load) => {
  const real = await load<typeof import("../../../formula/evaluateFormula.ts")>();
  const evaluateFormulaTree: typeof real.evaluateFormulaTree = (tree, context) => {
    evaluations.push(context.rowId ?? "");
    return real.evaluateFormulaTree(tree, context);
  };
  return { ...real, evaluateFormulaTree };
});

const people = [{ id: "u1", name: "Ada" }];
beforeEach(() => setPeople(people, null));

const formula = (name: string, text: string) => property(name, "formula", { formula: text });
const relation = (name: string, databaseId: string) =>
  property(name, "relation", { relationDatabaseId: databaseId });
const rollup = (name: string, relationColumnId: string, targetColumnId: string, fn: string) =>
  property(name, "rollup", { rollup: { relationColumnId, targetColumnId, fn } });

/** The value of a property in a row, or "! " and what is wrong with it. */
function result(block: DatabaseBlock, rowId: string, name: string, ...others: DatabaseBlock[]): FormulaValue {
  const of = block.rows.find(({ id }) => id === rowId) as Row;
  const column = block.columns.find((one) => one.name === name) as Column;
  const { value, error } = tryComputeCell(block, of, column, indexOf(block, ...others), getPeople());
  return error === undefined ? value : `! ${error}`;
}

const stamped: Partial<Row> = { createdAt: 1000, createdBy: "u1", updatedBy: "gone" };

test.each<[Column["type"], CellValue | undefined, FormulaValue]>([
  ["number", "", null],
  ["number", "12", 12],
  ["number", "1,000", Number.NaN],
  ["number", [], null],
  ["checkbox", undefined, false],
  ["checkbox", "maybe", true],
  ["checkbox", "Nein", false],
  ["date", "2024-03-05T09:30_2024-03-06|r=0", new Date(2024, 2, 5, 9, 30)],
  ["date", "2024", new Date(2024, 0, 1)],
  ["date", "soon", null],
  ["multiselect", "a, ,b", ["a", "", "b"]],
  ["person", ["u1", "u9"], ["Ada", "Former member"]],
  ["files", ['{"fileId":"f","name":"a.pdf"}', "x"], ["a.pdf"]],
  ["created_time", undefined, new Date(1000)],
  ["last_edited_time", undefined, new Date(1000)],
  ["created_by", undefined, "Ada"],
  ["last_edited_by", undefined, "Former member"],
  ["id", undefined, 3],
  ["select", ["a", "b"], "a, b"],
  ["relation", ["r0"], []],
])("a %s cell that holds %j gives %j", (type, cell, value) => {
  const rows = [row("r0"), row("r1"), row("r2", { p: cell }, stamped)];
  expect(result(database("d", [property("P", type)], rows), "r2", "P")).toEqual(value);
});

const tasks = database(
  "tasks",
  [
    property("Name", "text"),
    property("price", "number"),
    property("Price", "number", { id: "price2" }),
    formula("Double", 'prop("PRICE") * 2 + prop("Price")'),
    formula("Loop", 'prop("Loop")'),
    formula("Reads loop", 'prop("Loop") + 1'),
    formula("Here", 'prop("There")'),
    formula("There", 'prop("Here")'),
    formula("Lost", 'prop("Nowhere")'),
    formula("Blank", "  "),
    formula("Chosen", 'prop(if(prop("price") > 4, "price", "Name"))'),
  ],
  [
    row("t1", { name: "A", price: 5, price2: 100 }),
    row("t2", { name: "B", price: 7 }),
    row("t3", { price: "n/a" }),
  ],
);

test.each([
  ["t1", "Double", 110],
  ["t1", "Loop", "! “Loop” refers back to itself"],
  ["t1", "Reads loop", "! “Loop” refers back to itself"],
  ["t1", "Here", "! “Here” refers back to itself"],
  ["t1", "There", "! “There” refers back to itself"],
  ["t1", "Lost", "! There is no property called “Nowhere”"],
  ["t1", "Blank", null],
  ["t1", "Chosen", 5],
])("in row %s the formula %s gives %j", (id, name, value) => expect(result(tasks, id, name)).toBe(value));

const projects = database(
  "projects",
  [
    property("Name", "text"),
    relation("Tasks", "tasks"),
    rollup("Count", "tasks", "price", "count"),
    rollup("Sum", "tasks", "double", "sum"),
    rollup("Broken", "tasks", "loop", "sum"),
    rollup("Unset", "gone", "price", "sum"),
    formula("Half", 'prop("Sum") / 2'),
    formula("Shout", 'upper(prop("Name"))'),
  ],
  [row("p1", { name: "One", tasks: ["t2", "gone", "t1"] }), row("p2", { name: "Two", tasks: "t2, t3" })],
);

test.each([
  ["p1", "Tasks", ["B", "A"]],
  ["p2", "Tasks", ["B", "Untitled"]],
  ["p1", "Count", 2],
  ["p1", "Sum", 124],
  ["p1", "Half", 62],
  ["p1", "Broken", "! “Loop” refers back to itself"],
  ["p1", "Unset", null],
])("in row %s, %s gives %j from another database", (id, name, value) => {
  expect(result(projects, id, name, tasks)).toEqual(value);
});

test("a sum over sub-rows of the same property ends in the same message whatever was read before", () => {
  const tree = database(
    "tree",
    [
      property("Name", "text"),
      relation("Children", "tree"),
      rollup("Below", "children", "total", "sum"),
      formula("Total", '1 + prop("Below")'),
    ],
    [row("leaf", { name: "leaf" }), row("root", { name: "root", children: ["leaf"] })],
  );
  expect(result(tree, "leaf", "Total")).toBe(1);
  expect(result(tree, "root", "Total")).toBe("! “Total” refers back to itself");
  expect(result(tree, "root", "Below")).toBe("! “Below” refers back to itself");
});

const edit = (block: DatabaseBlock, rowId: string, cells: Row["cells"]): DatabaseBlock => ({
  ...block,
  rows: block.rows.map((one) => (one.id === rowId ? { ...one, cells: { ...one.cells, ...cells } } : one)),
});
const readAll = (block: DatabaseBlock, ...others: DatabaseBlock[]) => {
  const cells = databaseCells(block, indexOf(block, ...others), []);
  return block.rows.map((one) => block.columns.map((column) => cells.cellOf(one, column)));
};

test("an edit computes only what depends on it, also across databases", () => {
  const sound = { ...projects, columns: projects.columns.filter(({ name }) => name !== "Broken") };
  const before = readAll(sound, tasks);
  evaluations.length = 0;
  expect(readAll(sound, tasks)).toEqual(before);
  expect(evaluations).toEqual([]);

  const priced = edit(tasks, "t1", { price: 6 });
  const after = readAll(sound, priced);
  expect(new Set(evaluations)).toEqual(new Set(["t1", "p1"]));
  expect(after[0]?.map(({ value }) => value).slice(2, 4)).toEqual([2, 126]);
  // What stayed the same is the same object, so that nobody draws it again.
  expect(after[1]?.every((cell, place) => cell === before[1]?.[place])).toBe(true);
  expect(after[0]?.[2]).toBe(before[0]?.[2]);

  evaluations.length = 0;
  const renamed = readAll(sound, edit(priced, "t2", { name: "C" }));
  expect(renamed[0]?.[1]?.value).toEqual(["C", "A"]);
  expect(new Set(evaluations)).toEqual(new Set(["t2"]));
});

test("a rollup over no rows knows whether there is anything to sum", () => {
  const block = { ...projects, rows: [row("p3", { name: "Three" })] };
  expect([result(block, "p3", "Sum"), result(block, "p3", "Sum", tasks), result(block, "p3", "Sum")]).toEqual(
    [null, 0, null],
  );
});

test("another width or order of options computes nothing anew; another formula does", () => {
  const before = readAll(tasks);
  evaluations.length = 0;
  const wider = { ...tasks, columns: tasks.columns.map((column) => ({ ...column, width: 500 })) };
  expect(readAll(wider)[0]?.[3]).toBe(before[0]?.[3]);
  expect(evaluations).toEqual([]);
  const columns = tasks.columns.with(3, formula("Double", 'prop("price") * 2'));
  expect(readAll({ ...tasks, columns })[0]?.[3]?.value).toBe(10);
});

test("a property that is still being edited is computed as it stands there", () => {
  const draft = formula("Double", 'prop("Double") + 1');
  const [first] = tasks.rows as [Row];
  const cells = databaseCells(tasks, indexOf(tasks), []);
  expect(cells.cellOf(first, draft).error).toBe("“Double” refers back to itself");
  expect(cells.valueOf(first, formula("New", 'prop("Double") + 1'))).toBe(111);
  expect(cells.valueOf(first, tasks.columns[3] as Column)).toBe(110);
});

test("names follow the list of people", () => {
  const block = database(
    "d",
    [property("Who", "person"), formula("Hi", 'join(prop("Who"), "+")')],
    [row("r", { who: ["u2"] })],
  );
  expect(result(block, "r", "Hi")).toBe("Former member");
  setPeople([{ id: "u2", name: "Bo" }], null);
  expect(result(block, "r", "Hi")).toBe("Bo");
  const [first] = block.rows as [Row];
  const elsewhere = tryComputeCell(block, first, block.columns[0] as Column, indexOf(block), [
    { id: "u2", name: "Cy" },
  ]);
  expect(elsewhere.value).toEqual(["Cy"]);
});

test("formulas that read the clock are computed again when time has passed", () => {
  const block = database("d", [formula("Now", "now()")], [row("r")]);
  const [first] = block.rows as [Row];
  const index = indexOf(block);
  const read = (minute: number) =>
    databaseCells(block, index, [], minute * 60_000).cellOf(first, block.columns[0] as Column);
  evaluations.length = 0;
  const now = read(1);
  expect([read(1) === now, evaluations.length]).toEqual([true, 1]);
  read(2);
  expect(evaluations.length).toBe(2);
});

test("a date stays on its day when the device travels", () => {
  const dated = database("d", [property("Due", "date")], [row("r", { due: "2026-12-26" })]);
  const dayIn = (zone: string, minute: number) => {
    vi.stubEnv("TZ", zone);
    const cells = databaseCells(dated, indexOf(dated), [], minute * 60_000);
    const value = cells.valueOf(dated.rows[0] as Row, dated.columns[0] as Column);
    return value instanceof Date && value.getDate();
  };
  const days = [dayIn("Africa/Cairo", 1), dayIn("America/New_York", 2)];
  vi.unstubAllEnvs();
  expect(days).toEqual([26, 26]);
});
