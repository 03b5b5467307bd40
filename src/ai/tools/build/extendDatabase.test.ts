/*
 * Runs extendDatabase on one workspace whose pages cover the ways to name a database and the locks
 * that stand in the way. The first tests settle which references are accepted and which messages
 * are thrown. The others change properties, relations and rows and then read the databases back as
 * text, so computed cells are checked along with stored ones.
 */
import { expect, test } from "vitest";
import { database, property, row } from "../../../database/engine/databaseFixture.ts";
import { page, workspace } from "../../../model/workspaceFixture.ts";
import type { ToolArguments } from "../tool.ts";
import { context, databaseCalled, run, table } from "./buildFixture.ts";
import { extendDatabase } from "./extendDatabase.ts";

/**
 * The numbers 1 and 7 leave a gap, which shows whether new rows count on from the highest number
 * or from the count of rows. Shop already links Milk to a shop, which the test of the other side
 * builds on.
 */
const items = database(
  "items",
  [
    property("Name", "text"),
    property("Price", "number", { number: { decimals: 2 } }),
    property("Kind", "text"),
    property("Twice", "formula", { formula: 'prop("Price") * 2' }),
    property("Shop", "relation", { relationDatabaseId: "shops" }),
  ],
  [
    row("r1", { name: "Milk", price: 2, kind: "food", shop: ["s1"] }, { number: 1 }),
    row("r2", { name: "Soap", price: 3, kind: "Home" }, { number: 7 }),
  ],
  { title: "Items" },
);
const shops = database(
  "shops",
  [property("Name", "text")],
  [row("s1", { name: "Corner" }), row("s2", { name: "Mall" })],
);
const inRow = database("inner", [property("Name", "text")], []);
/**
 * The title "items " differs from that of its database in case and a space, yet counts as the same
 * name. Page "two" holds two databases with one title, so neither the page nor the title tells
 * which is meant. The databases in "holder" stand on the pages of its rows, one of them behind a
 * password lock.
 */
const notes = workspace([
  page("stock", [items], { title: "items " }),
  page("page_shops", [shops]),
  page("two", [
    database("twinA", [property("Name", "text")], [], { title: "Twin" }),
    database("twinB", [property("Name", "text")], [], { title: "Twin" }),
  ]),
  page("safe", [database("secret", [property("Name", "text")], [])], { passwordLocked: true }),
  page("fixed", [database("fixed", [property("Name", "text")], [])], { locked: true }),
  page("rows", [
    database(
      "holder",
      [property("Name", "text")],
      [
        row("h1", {}, { blocks: [inRow] }),
        row("h2", {}, { blocks: [database("hidden", [property("Name", "text")], [])], passwordLocked: true }),
      ],
    ),
  ]),
]);
const extend = (args: ToolArguments) => run(extendDatabase, notes, args);

// A database is found by its id, its title in any case, the id of a page that holds just one, its
// id with "database_" in front, or its id when it stands on the page of a row.
test.each([
  ["items", "items"],
  [" ITEMS", "items"],
  ["stock", "items"],
  ["database_shops", "shops"],
  ["inner", "inner"],
])("%j is a database", (reference, id) => {
  // The new title serves to find the database again, whichever way it was named.
  const { workspace: after } = extend({ database: reference, title: "New" });
  expect(databaseCalled(after, "New").id).toBe(id);
});

// The list of ids leaves out the databases on row pages and the one behind a password. A reference
// that isn't text reads as empty, and a title that two databases share finds neither. In the last
// case Twice is given without a type, as it is there already, and the message goes on with advice
// on relations.
test.each<[string, ToolArguments]>([
  [
    'There is no database "two". Use one of these ids: Items (items), shops (shops), Twin (twinA), Twin (twinB), fixed (fixed), holder (holder).',
    { database: "two" },
  ],
  ['There is no database "Twin".', { database: "Twin" }],
  ['There is no database "".', { database: { id: "items" } }],
  ['"secret" is on a password-locked page.', { database: "secret" }],
  ['"hidden" is on a password-locked page.', { database: "hidden" }],
  ["“fixed” is locked. Unlock it first.", { database: "fixed", title: "New" }],
  [
    '"Price" can\'t change from number to person: its values would be lost. Add a new property instead.',
    { database: "items", properties: [{ name: "Price", type: "person" }] },
  ],
  [
    'There is already a property "kind".',
    { database: "items", properties: [{ name: "Price", rename: "kind" }] },
  ],
  [
    'The formula "Twice" in "Items" can\'t run: prop() takes one property name, like prop("Price"). A relation inside a formula',
    { database: "items", properties: [{ name: "Twice", formula: 'prop("Shop", "Name")' }] },
  ],
])("refuses with: %s", (message, args) => {
  expect(() => extendDatabase(notes, args, context)).toThrow(message);
});

// The new format joins the 2 decimals instead of replacing them. When Kind becomes a select,
// "food" takes on the option Food, while "Home" fits none and is added behind the planned ones.
test("a property that is there changes in place, and formulas follow its name", () => {
  const properties = [
    { name: "price", rename: "Cost", format: "EUR" },
    { name: "Kind", type: "select", options: ["Food", { name: "Pets", color: "red" }] },
  ];
  const { workspace: after, summary } = extend({ database: "items", properties, title: "Goods" });
  expect(summary).toEqual(["Rename “Items” to “Goods”", "Changed properties: Price → Cost, Kind"]);
  // The page goes with its database, since both had the same name before.
  expect(after.pages.stock?.title).toBe("Goods");
  const { columns } = databaseCalled(after, "Goods");
  expect(columns[1]).toMatchObject({ id: "price", number: { decimals: 2, format: "EUR" } });
  expect(columns[2]).toMatchObject({ options: ["Food", "Pets", "Home"], optionColors: { Pets: "red" } });
  // Twice still gives 2 * 2 = 4, so its formula reads the price under the name Cost.
  expect(table(after, "Goods").slice(0, 2)).toEqual([
    "Name | Cost | Kind | Twice | Shop",
    "Milk | 2 | Food | 4 | Corner",
  ]);
});

// A button can't be made by a plan, but naming the type of a property that already is one must not
// be refused, or a caller couldn't send back what it was shown.
test("a property comes back with the type that the list of databases gives it", () => {
  const own = database(
    "own",
    [property("Name", "text"), property("Go", "button"), property("By", "created_by")],
    [],
  );
  const properties = [
    { name: "Go", type: "button", rename: "Start" },
    { name: "By", type: "created_by" },
  ];
  const { workspace: after } = run(extendDatabase, workspace([page("p", [own])]), {
    database: "own",
    properties,
  });
  expect(databaseCalled(after, "own").columns.map(({ name }) => name)).toEqual(["Name", "Start", "By"]);
  expect(() => extend({ database: "items", properties: [{ name: "Go", type: "button" }] })).toThrow(
    '"Go" has an unknown type "button".',
  );
});

// Shop in Items already points to shops, so Sells pairs with it and no further property appears in
// Items. Corner has Milk from the link that was there, which makes its total 2. Market adds Milk
// and Soap, so 2 + 3 = 5, and Mall has no links and gives 0.
test("a relation that leads back becomes the other side, with the links that it holds", () => {
  const relation = { name: "Sells", type: "relation", relation: { database: "items" } };
  const total = {
    name: "Total",
    type: "rollup",
    rollup: { relation: "sells", property: "Price", function: "sum" },
  };
  const rows = [{ Name: "Market", Sells: "milk, Soap" }];
  const { workspace: after, summary } = extend({ database: "shops", properties: [relation, total], rows });
  expect(table(after, "shops")).toEqual([
    "Name | Sells | Total",
    "Corner | Milk | 2",
    "Mall |  | 0",
    "Market | Milk, Soap | 5",
  ]);
  expect(table(after, "Items").map((line) => line.split(" | ").at(-1))).toEqual([
    "Shop",
    "Corner, Market",
    "Market",
  ]);
  expect(summary).toEqual([
    "1 relation",
    "1 rollup",
    "1 row",
    "“Shop” in “Items” becomes the other side of “Sells”",
  ]);
});

// One property holds both directions here: a names b, so b shows a behind its own link to c. With
// the limit of one, a takes b and leaves out Soap, then the link from b to c replaces the one to
// a, and a ends up empty.
test.each([
  [{}, ["Milk", "Soap | a", "a | b, Soap", "b | c, a", "c | b"]],
  [{ limit: "one" }, ["Milk", "Soap", "a", "b | c", "c | b"]],
])("links within one database are seen from both of their rows, with the settings %j", (limit, lines) => {
  const relation = { name: "Near", type: "relation", relation: { database: "items", ...limit } };
  const rows = [
    { Name: "a", Near: ["b", "Soap"] },
    { Name: "b", Near: "c" },
    { Name: "c", Near: "" },
  ];
  const { workspace: after } = extend({ database: "items", properties: [relation], rows });
  const [, ...found] = table(after, "Items").map((line) => line.split(" | "));
  // Keeps the title and the last cell, which is Near, and drops an empty one, so that a row
  // without links is its title alone.
  expect(found.map((cells) => [cells[0], cells.at(-1)].filter(Boolean).join(" | "))).toEqual(lines);
});

// Items has a Price already, so the first relation gets "Price 2" and the second "Price 3". The
// slice skips the five properties that were there.
test("the other side of a relation gets a name that is free", () => {
  const properties = [1, 2].map((number) => ({
    name: `Likes ${number}`,
    type: "relation",
    relation: { database: "items", reverseName: "Price" },
  }));
  const { workspace: after } = extend({ database: "twinA", properties });
  expect(
    databaseCalled(after, "Items")
      .columns.map(({ name }) => name)
      .slice(5),
  ).toEqual(["Price 2", "Price 3"]);
});

test("rows come behind the others with the next numbers, and tags become options", () => {
  const tag = { name: "Tag", type: "multiselect", options: ["a"] };
  // The blank between the commas is dropped, b is new, and "A" becomes an option of its own beside
  // "a". The second row has no title and is still added.
  const rows = [{ Name: "Tea", Tag: "b, ,a", Price: "" }, { Tag: ["b", "A"] }];
  const { workspace: after } = extend({ database: "items", properties: [tag], rows });
  const { columns, rows: all, nextRowNumber } = databaseCalled(after, "Items");
  expect(all.map(({ number }) => number)).toEqual([1, 7, 8, 9]);
  expect(nextRowNumber).toBe(10);
  expect(columns.at(-1)).toMatchObject({
    options: ["a", "b", "A"],
    optionColors: { a: "blue", b: "green", A: "orange" },
  });
});

// The spaces around the title don't count, so nothing is left to change and the very same
// workspace comes back.
test("what changes nothing leaves every page as it is", () => {
  const { workspace: after, summary } = extend({ database: "items", title: " Items " });
  expect(after).toBe(notes);
  expect(summary).toEqual([]);
});
