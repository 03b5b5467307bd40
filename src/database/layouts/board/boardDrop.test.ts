import { expect, test } from "vitest";
import type { CellValue, Column, DatabaseBlock, Row } from "../../../model/records.ts";
import { noGroupKey } from "../../engine/rows/grouping.ts";
import { type CardPlace, dropCard, slotIndex } from "./boardDrop.ts";

const options = ["A", "B", "C"];
const rowOf = (id: string, tag: CellValue): Row => ({ id, cells: { tag } });

function board(type: Column["type"], cells: Record<string, CellValue>, sort?: DatabaseBlock["sort"]) {
  const columns: Column[] = [
    { id: "name", name: "Name", type: "text" },
    { id: "tag", name: "Tag", type, options },
  ];
  const rows = Object.entries(cells).map(([id, tag]) => rowOf(id, tag));
  return { id: "db", type: "database", title: "", view: "board", columns, rows, sort } as DatabaseBlock;
}

const drop = (database: DatabaseBlock, rowId: string, from: string, place: CardPlace) =>
  dropCard(database, {
    property: database.columns[1] as Column,
    rowId,
    from,
    to: place.key,
    place,
    landing: database.rows.filter((row) => [row.cells.tag].flat().includes(place.key)),
    stamp: (row) => ({ ...row, updatedAt: 1 }),
  });

const atEnd = (key: string): CardPlace => ({ key, rowId: null, after: false });

test.each<[CellValue, string, string, CellValue]>([
  [["A", "B"], "A", "C", ["B", "C"]],
  [["A", "B"], "A", "B", ["B"]],
  [[], noGroupKey, "C", ["C"]],
  [["A", "B"], "A", noGroupKey, []],
  [["A", "B"], "A", "A", ["A", "B"]],
])("a card of %j dragged from %s to %s holds %j", (tags, from, to, expected) => {
  const { rows } = drop(board("multiselect", { x: tags }), "x", from, atEnd(to));
  expect(rows[0]).toEqual({ id: "x", cells: { tag: expected }, updatedAt: 1 });
});

test.each<[string, CardPlace, string]>([
  ["before a card", { key: "B", rowId: "3", after: false }, "2 1 3 4"],
  ["after a card", { key: "B", rowId: "3", after: true }, "2 3 1 4"],
  ["at the end of a column", atEnd("B"), "2 3 4 1"],
  ["into an empty column", atEnd("C"), "1 2 3 4"],
])("a card dropped %s", (_where, place, order) => {
  const cells = { 1: "A", 2: "A", 3: "B", 4: "B" };
  const { rows } = drop(board("status", cells), "1", "A", place);
  expect(rows.map(({ id }) => id).join(" ")).toBe(order);
  expect(rows.find(({ id }) => id === "1")?.cells.tag).toBe(place.key);
  const sorted = drop(board("status", cells, { columnId: "name", direction: "asc" }), "1", "A", place);
  expect(sorted.rows.map(({ id }) => id)).toEqual(["1", "2", "3", "4"]);
});

test("room for a card opens where it would land, and behind the card itself", () => {
  const cards = ["1", "2", "3"].map((id) => rowOf(id, "A"));
  const at = (rowId: string | null, after = false) => slotIndex(cards, "A", { key: "A", rowId, after }, "2");
  expect([at("1"), at("1", true), at("2"), at("3"), at(null)]).toEqual([0, 2, 2, 2, 3]);
  expect(slotIndex(cards, "B", { key: "A", rowId: null, after: false }, "2")).toBe(-1);
});
