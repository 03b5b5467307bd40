/*
 * Checks the pure edits of a table: where keys lead, how pasted cells are laid, how lines come and
 * go, and how links are read. Small helpers write tables and carets as short strings, so that a
 * case reads as before and after. Nothing is drawn here; acting on a place outside the table is
 * left to the component.
 */
import { expect, test } from "vitest";
import { readClippedCells } from "../../paste/clippedCells.ts";
import {
  addColumn,
  addRow,
  cellAfterKey,
  deleteColumn,
  deleteRow,
  layCells,
  linkedCellText,
  setCell,
} from "./tableEdits.ts";

/** "ab cd" is a table of two rows with two cells each. */
const table = (text: string) => text.split(" ").map((row) => [...row]);
/**
 * Empty cells show as dots, so a filled-up cell can be told from a missing one.
 */
const written = (rows: string[][]) => rows.map((row) => row.map((cell) => cell || "·").join("")).join(" ");

/** A key in the cell that holds "|", which stands for the caret. */
function press(text: string, key: string): string {
  const rows = text.split(" / ").map((row) => row.split(" "));
  const row = rows.findIndex((cells) => cells.some((cell) => cell.includes("|")));
  const column = rows[row]?.findIndex((cell) => cell.includes("|")) ?? 0;
  const cell = rows[row]?.[column] ?? "";
  // The marker's index is the caret's offset, and the marker itself is taken off the length: "b|"
  // gives offset 1 of length 1, the end of the text.
  const at = cell.indexOf("|");
  const shiftKey = key.startsWith("shift+");
  const next = cellAfterKey(
    rows,
    { row, column },
    { key: key.replace("shift+", ""), shiftKey, start: at, end: at, length: cell.length - 1 },
  );
  // Keeps the two empty answers apart: null uses the key up, undefined leaves it to the text.
  return next ? `${next.row}:${next.column}` : next === null ? "nothing" : "text";
}

// Row 2 in a table of two rows, or row -1, is an expected answer: it names a place beyond the edge
// for the caller to deal with.
test.each([
  ["a| b / c d", "Tab", "0:1"],
  ["a b| / c d", "Tab", "1:0"],
  ["a b / c d|", "Tab", "2:0"],
  ["a b / c| d", "shift+Tab", "0:1"],
  ["a| b / c d", "shift+Tab", "nothing"],
  ["a b| / c d", "Enter", "1:1"],
  ["a b / c d|", "Enter", "2:1"],
  ["a b / c d|", "shift+Enter", "text"],
  ["a b / |c d", "ArrowUp", "0:0"],
  ["a b / c| d", "ArrowUp", "text"],
  ["|a b / c d", "ArrowUp", "-1:0"],
  ["a b| / c d", "ArrowDown", "1:1"],
  ["a |b / c d", "ArrowDown", "text"],
  ["a b / c d|", "ArrowDown", "2:1"],
  ["a| b / c d", "x", "text"],
])("%s + %s → %s", (before, key, after) => expect(press(before, key)).toBe(after));

test.each([
  [
    "1\t2\r\n3\t4\r\n",
    [
      ["a", "b", ""],
      ["c", "1", "2"],
      ["", "3", "4"],
    ],
  ],
  [
    '"two\nlines ""so"""\t"said"',
    [
      ["a", "b", ""],
      ["c", 'two\nlines "so"', '"said"'],
    ],
  ],
  [
    "\t",
    [
      ["a", "b", ""],
      ["c", "", ""],
    ],
  ],
  ["two\nlines", null],
])("cells of a spreadsheet lie over the table: %j", (text, after) => {
  // Laid from 1:1, the first case needs max(2, 1 + 2) = 3 columns and as many rows, so even the
  // untouched first row gains an empty cell. A null means the text is no cells, and the check
  // passes it through.
  const cells = readClippedCells(text, "");
  expect(cells && layCells(table("ab cd"), { row: 1, column: 1 }, cells)).toEqual(after);
});

test("rows and columns come and go, and one of each stays", () => {
  expect(written(addRow(table("ab cd")))).toBe("ab cd ··");
  expect(written(addColumn(table("ab cd")))).toBe("ab· cd·");
  // The short second row is first filled to the width of two, then gets the new cell, hence two
  // dots.
  expect(written(addColumn(table("ab c")))).toBe("ab· c··");
  expect(written(deleteRow(table("ab cd"), 0))).toBe("cd");
  expect(written(deleteRow(table("ab"), 0))).toBe("ab");
  expect(written(deleteColumn(table("ab cd"), 0))).toBe("b d");
  // Two rows of one cell each: the width is 1, so the last column stays.
  expect(written(deleteColumn(table("a c"), 0))).toBe("a c");
  expect(written(setCell(table("ab c"), { row: 1, column: 1 }, "d"))).toBe("ab cd");
  // Writing at column 2 of a one-cell row fills the skipped column 1 with an empty text.
  expect(written(setCell(table("abc d"), { row: 1, column: 2 }, "f"))).toBe("abc d·f");
});

test("links of a cell are read through marks", () => {
  expect(linkedCellText("see **[docs](https://a.org)**")).toEqual([
    { text: "see " },
    { text: "docs", href: "https://a.org" },
  ]);
  // It has the signs of a link and is parsed, but no run comes out with an address, so the cell is
  // shown as written.
  expect(linkedCellText("**bold** [x](javascript:1)")).toBeNull();
});
