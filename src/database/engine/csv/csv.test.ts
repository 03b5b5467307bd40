import fc from "fast-check";
import { expect, test } from "vitest";
import { databaseCells } from "../computing/databaseCells.ts";
import { cellsOf, database, indexOf, property, row } from "../databaseFixture.ts";
import { regionOf } from "../reading/region.ts";
import { decodeCsv } from "./decodeCsv.ts";
import { csvFileName, exportCsv } from "./exportCsv.ts";
import { importCsv } from "./importCsv.ts";
import { csvField, parseCsv } from "./parseCsv.ts";

test.each([
  [
    "a,b\r\nc,d",
    [
      ["a", "b"],
      ["c", "d"],
    ],
  ],
  ["a\rb\nc\n", [["a"], ["b"], ["c"]]],
  ['a,"x ""y""\nz",b', [["a", 'x "y"\nz', "b"]]],
  ['ab"c,d"e', [["abc,de"]]],
  ["a,", [["a", ""]]],
  ["a\n , ,\nb", [["a"], ["b"]]],
  ['"a,b\nc', [["a,b\nc"]]],
  ["", []],
])("%j is read", (text, records) => expect(parseCsv(text)).toEqual(records));

test.each<[string, Uint8Array, string[], string]>([
  ["UTF-8", new TextEncoder().encode("\uFEFFاسم,é"), ["ar"], "اسم,é"],
  ["UTF-8 with a broken letter", new Uint8Array([0xd8, 0xa7, 0xd8, 0xb3, 0xff]), ["ar"], "اس\uFFFD"],
  ["the letters of Arabic countries", new Uint8Array([0xc7, 0xd3, 0xe3, 0x2c]), ["en", "ar-SD"], "اسم,"],
  ["wide letters", new Uint8Array([0xff, 0xfe, 0x27, 0x06, 0x33, 0x06, 0x09, 0x00]), ["ar"], "اس\t"],
  ["no letters at all", new Uint8Array([0x50, 0x4b, 3, 4, 0, 0, 0x0a, 0x41]), ["en"], ""],
  ["those of western ones", new Uint8Array([0x4d, 0xfc, 0x6c, 0x6c]), ["en"], "Müll"],
])("a file in %s is read", (_name, bytes, languages, text) => {
  expect(decodeCsv(bytes, languages)).toBe(text);
});

test("whatever is written reads back the same", () => {
  const field = fc.string({ unit: fc.constantFrom('"', ",", "\r", "\n", "a", " ") });
  fc.assert(
    fc.property(fc.array(fc.array(field, { minLength: 1 })), (records) => {
      const filled = records.map((record) => ["x", ...record]);
      expect(parseCsv(filled.map((record) => record.map(csvField).join(",")).join("\r\n"))).toEqual(filled);
    }),
  );
});

const block = database(
  "d",
  [
    property("Title", "text"),
    property("tags", "multiselect", { options: ["Red"] }),
    property("Price", "number"),
    property("Done", "checkbox"),
    property("Double", "formula", { formula: 'prop("Price") * 2' }),
  ],
  [row("r1", {}, { number: 1 }), row("r2", {}, { number: 2 }), row("r3", {}, { number: 7 })],
  { nextRowNumber: 4 },
);

test("a file fills properties by name, makes those that are missing, and numbers its rows anew", () => {
  const file =
    '\uFEFFName,Tags,price,,Notes,notes,title,Done,double\nOne,"red, Blue","1,234.5",x,a,b,own,Yes,5\nTwo,,n/a';
  const imported = importCsv(block, file, { userId: "u1", now: 9 });
  const added = imported.columns.slice(5);
  expect(added.map(({ name }) => name)).toEqual(["Column 4", "Notes", "title"]);
  const [fourth, notes, title] = added.map(({ id }) => id) as [string, string, string];
  expect(imported.rows.slice(3)).toEqual([
    {
      id: expect.any(String),
      cells: {
        title: "One",
        tags: ["Red", "Blue"],
        price: 1234.5,
        done: true,
        [fourth]: "x",
        [notes]: "b",
        [title]: "own",
      },
      createdAt: 9,
      updatedAt: 9,
      createdBy: "u1",
      number: 8,
    },
    expect.objectContaining({ cells: { title: "Two", tags: [], price: "n/a" }, number: 9 }),
  ]);
  expect([imported.nextRowNumber, imported.columns[1]?.options]).toEqual([10, ["Red", "Blue"]]);
  expect(importCsv(block, "Name,Tags\n , \n")).toBe(block);
});

test("numbers and tags are read as spreadsheets write them", () => {
  const columns = [
    ...[property("Title", "text"), property("Price", "number")],
    property("State", "status", { options: ["Done"] }),
  ];
  const prices = [
    "$1,234.50",
    "-€5",
    "(2,000.00)",
    "45%",
    "1.5E+3",
    " 7 ",
    "1 234,50 €",
    "Room 12",
    "n/a",
    "",
  ];
  const file = prices.map((price) => `x,"${price}",done `).join("\r\n");
  const imported = importCsv(database("d", columns, []), `Title,Price,State\r\n${file}`);
  expect(cellsOf(imported, "price")).toEqual([1234.5, -5, -2000, 45, 1500, 7, 1234.5, 12, "n/a", ""]);
  expect(exportCsv(databaseCells(imported, indexOf(imported), []), imported.rows)).toContain("x,n/a,Done");
  expect(new Set(cellsOf(imported, "state"))).toEqual(new Set(["Done"]));
  expect(imported.columns[2]?.options).toEqual(["Done"]);
});

test.each([
  ["semicolons", "Title;Price\nSoup, hot;3,50", ["Soup, hot", 3.5]],
  ["tabs", 'Title\tPrice\n"a;\tb"\t3.5', ["a;\tb", 3.5]],
  ["commas, though a heading has a semicolon", "Title;,Price\na;b,3.5", ["a;b", 3.5]],
  ["the sign that it names itself", "sep=;\r\nTitle;Price\nSoup, hot;3,50", ["Soup, hot", 3.5]],
  ["semicolons, though commas would do, too", "Title;Size, cm;Price\nBed;180;299,50", ["Bed", 299.5]],
  ["commas, though a text has semicolons", "Title,Price\na;b;c,3.5", ["a;b;c", 3.5]],
  ["nothing, as there is one column", '"Title; all"\na,b', ["a", undefined]],
])("a file separated by %s is read", (_name, file, [title, price]) => {
  const imported = importCsv(
    database("d", [property("Title", "text"), property("Price", "number")], []),
    file,
  );
  expect([...cellsOf(imported, "title"), ...cellsOf(imported, "price")]).toEqual([title, price]);
});

test("what stands beyond the headings is kept", () => {
  const imported = importCsv(database("d", [property("Title", "text")], []), "Title\nMilk, 2 l\nBread,,\n");
  expect(imported.columns.map(({ name }) => name)).toEqual(["Title", "Column 2"]);
  expect(cellsOf(imported, imported.columns[1]?.id ?? "")).toEqual([" 2 l", ""]);
});

test("what is exported and imported again says the same", () => {
  const filled = {
    ...block,
    rows: [row("r", { title: 'a "b", c\nd', tags: ["Red", "Blue"], price: 0.1, done: true })],
  };
  const text = exportCsv(databaseCells(filled, indexOf(filled), []), filled.rows);
  expect(text).toBe('\uFEFFTitle,tags,Price,Done,Double\r\n"a ""b"", c\nd","Red, Blue",0.1,true,0.2');
  const again = importCsv(filled, text);
  for (const { id } of block.columns.slice(0, 4)) {
    const [before, after] = cellsOf(again, id);
    expect(after).toEqual(before);
  }
  // Properties may have one name, or none.
  const alike = database(
    "d",
    [property("Title", "text"), ...["a", "b", "c", "e"].map((id) => property("Note", "text", { id }))],
    [row("r", { title: "t", a: "1", b: "2", c: "3", e: "4" })],
  );
  const columns = alike.columns.map((column) => (column.id === "e" ? { ...column, name: "" } : column));
  const due = property("Due", "date");
  const notes = { ...alike, columns: [...columns, due] };
  notes.rows = [row("r", { title: "t", a: "1", b: "2", c: "3", e: "4", due: "2024-03-05" })];
  const file = exportCsv(databaseCells(notes, indexOf(notes), []), notes.rows);
  expect(importCsv(notes, file).rows[1]?.cells).toEqual(notes.rows[0]?.cells);
  expect([csvFileName(block), csvFileName({ ...block, title: "" })]).toEqual(["d.csv", "Database.csv"]);
});

test.each([
  [4006381333931, "2024-03-05T14:30"],
  [12345678901.23, "2024-03-05T00:00"],
  [0.1, "2024-03-05_2024-03-07"],
  [-1, "2024-03-05T22:00_2024-03-06T02:15"],
])("the number %d and the date %s leave whole, and come back", (ean, due) => {
  const cells = { title: "t", ean, due };
  const columns = [property("Title", "text"), property("EAN", "number"), property("Due", "date")];
  const goods = database("d", columns, [row("r", cells)]);
  const view = databaseCells(goods, indexOf(goods), []);
  expect(importCsv(goods, exportCsv(view, goods.rows)).rows[1]?.cells).toEqual(cells);
});

test("texts in cells for numbers leave as they are, and say nothing of the numbers beside them", () => {
  const columns = [property("Title", "text"), property("North", "number")];
  const norths = ["52.520008123456", "12345678901234567890", "3,5 Mio €", 1.234];
  const rows = norths.map((north, at) => row(`r${at}`, { title: "t", north }));
  const places = database("d", columns, rows);
  const file = exportCsv(databaseCells(places, indexOf(places), []), rows);
  for (const north of norths) expect(file).toContain(String(north));
  const back = importCsv({ ...places, rows: [] }, file, {}, regionOf("de-DE"));
  expect(back.rows.map(({ cells }) => cells.north)).toEqual([52.520008123456, ...norths.slice(1)]);
});
