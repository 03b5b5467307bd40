import { expect, test } from "vitest";
import type { CellValue, ColumnType } from "../../model/records.ts";
import { databaseCells } from "../engine/computing/databaseCells.ts";
import { cellsOf, database, indexOf, property, row } from "../engine/databaseFixture.ts";
import { regionOf } from "../engine/reading/region.ts";
import { copyCell, copyRange } from "./cellRange.ts";
import { cellClipboardType, pasteInColumn, pasteRange, readRange } from "./pasteCells.ts";

const clipboard = (data: Record<string, string>) => (type: string) => data[type] ?? "";
const copied = (type: ColumnType, value: unknown, text = "") =>
  clipboard({ [cellClipboardType]: JSON.stringify({ type, value }), "text/plain": text });

const cells = (values: Record<string, CellValue>) => new Map(Object.entries(values));

test.each<[string, ColumnType, (type: string) => string, Record<string, CellValue>]>([
  ["a cell of the same type as it is", "multiselect", copied("multiselect", ["a, b"], "x"), { r1: ["a, b"] }],
  ["an empty cell", "checkbox", copied("checkbox", ""), { r1: false }],
  ["a cell of another type by its text", "text", copied("number", 5, "5"), { r1: "5" }],
  [
    "what only claims to be a cell by its text",
    "text",
    copied("text", { evil: [] }, "plain"),
    { r1: "plain" },
  ],
  [
    "unreadable data by its text",
    "text",
    clipboard({ [cellClipboardType]: "{", "text/plain": "a" }),
    { r1: "a" },
  ],
  [
    "lines into the rows below",
    "number",
    clipboard({ "text/plain": "1,200\r\nabc\n$3M\n" }),
    { r1: 1200, r3: "$3M" },
  ],
  ["no blank line that came along", "number", clipboard({ "text/plain": "5\n \n" }), { r1: 5 }],
  [
    "no line beyond the last row",
    "text",
    clipboard({ "text/plain": "a\nb\nc\nd" }),
    { r1: "a", r2: "b", r3: "c" },
  ],
  [
    "an empty line as an empty cell",
    "text",
    clipboard({ "text/plain": "a\n\nc" }),
    { r1: "a", r2: "", r3: "c" },
  ],
])("pasting takes %s", (_name, type, read, expected) => {
  expect(pasteInColumn(read, property("P", type), ["r1", "r2", "r3"])).toEqual(cells(expected));
});

test.each([
  [
    "tabs",
    { "text/plain": "a\tb\nc\td" },
    [
      ["a", "b"],
      ["c", "d"],
    ],
  ],
  ["one column of a spreadsheet", { "text/plain": "a\nb", "text/html": "<table>…" }, [["a"], ["b"]]],
  ["one cell", { "text/plain": "a", "text/html": "<table>…" }, null],
  ["lines of text", { "text/plain": "a\nb", "text/html": "<p>…" }, null],
])("a range on the clipboard: %s", (_name, data, expected) => {
  expect(readRange(clipboard(data as unknown as Record<string, string>))).toEqual(expected);
});

test("a range arrives whole: rows and properties that it lacks are made", () => {
  const tasks = database(
    "tasks",
    [property("Name", "text"), property("Tags", "multiselect"), property("Sum", "formula")],
    [row("r1", { name: "Old", sum: "" }), row("r2")],
    { nextRowNumber: 9 },
  );
  const range = [
    ["One", "red", "1", "more"],
    ["Two", "red, blue", "2"],
    ["Three", "", "3", "and more"],
  ];
  const pasted = pasteRange(tasks, range, ["r2"], ["name", "tags", "sum"]);
  const added = pasted.columns[3];

  expect(cellsOf(pasted, "name")).toEqual(["Old", "One", "Two", "Three"]);
  expect(cellsOf(pasted, "tags")).toEqual([undefined, ["red"], ["red", "blue"], []]);
  expect(cellsOf(pasted, "sum")).toEqual(["", undefined, undefined, undefined]);
  expect(cellsOf(pasted, added?.id ?? "")).toEqual([undefined, "more", undefined, "and more"]);
  expect(pasted.columns[1]?.options).toEqual(["red", "blue"]);
  expect(pasted.rows.map(({ number }) => number)).toEqual([undefined, undefined, 9, 10]);
  expect(pasted.nextRowNumber).toBe(11);
  expect(pasted.rows[0]).toBe(tasks.rows[0]);
});

test("a pasted table keeps nothing of the rows that it covers, whatever it says", () => {
  const types = ["text", "number", "status", "date", "person"] as const;
  const tasks = database(
    "tasks",
    types.map((type) => property(type, type, type === "status" ? { options: ["Done"] } : {})),
    [row("r1", { text: "Old", number: 5, status: "Done", date: "2026-01-05", person: ["me"] })],
  );
  const pasted = pasteRange(tasks, [["New", "n/a", "Blocked", "soon", "Mina"]], ["r1"], [...types]);
  const cells = { text: "New", number: "n/a", status: "Blocked", date: "soon", person: ["me"] };
  expect(pasted.rows[0]?.cells).toEqual(cells);
  expect(pasted.columns[2]?.options).toEqual(["Done", "Blocked"]);
  const column = pasteRange(tasks, [["n/a"], ["7"]], ["r1"], ["number"]);
  expect(cellsOf(column, "number")).toEqual(["n/a", 7]);
});

test("computed cells arrive as the numbers they are, one alone or several", () => {
  const tax = property("Tax", "formula", { formula: 'prop("Net") * 1.19' });
  const bill = database(
    "bill",
    [property("Net", "number"), tax, property("Paid", "number")],
    [row("r1", { net: 12.5 }), row("r2", { net: 2.5 })],
  );
  const view = databaseCells(bill, indexOf(bill), []);
  const german = regionOf("de-DE");
  const { texts, stored } = copyRange(view, { rowIds: ["r1", "r2"], columnIds: ["tax"] });
  const range = texts.split("\n").map((text) => [text]);
  const pasted = pasteRange(bill, range, ["r1", "r2"], ["paid"], stored, german);
  expect(cellsOf(pasted, "paid")).toEqual([14.875, 2.975]);

  const one = copyCell(view, bill.rows[1] as (typeof bill.rows)[0], tax);
  const clipboardData = { "text/plain": one.text, [cellClipboardType]: JSON.stringify(one.stored) };
  const alone = pasteInColumn(clipboard(clipboardData), property("Paid", "number"), ["r1"], german);
  expect(alone.get("r1")).toBe(2.975);
});
