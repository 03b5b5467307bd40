import { expect, test } from "vitest";
import type { Block, DatabaseBlock } from "../../model/records.ts";
import { paragraph } from "../../model/workspaceFixture.ts";
import { losesHalf } from "./lostWords.ts";

/** Lines as blocks; each has the id of its first letter. */
const read = (text: string) => text.split(" / ").map((line) => paragraph(line[0] ?? "-", line.slice(2)));

test.each([
  ["a one two three / b four", "a one two thre / b four", false],
  ["a one two three / b four", "a / b four", true],
  ["a one two three / b four", "b four", true],
  ["a one two three / b four", "a one two three", false],
  ["a one two three / b four", "b four / a one two three", false],
  ["a one two three / b four", "a one / n two three / b four", false],
  ["a one two three / b four", "c something else altogether", true],
  ["a a longer text to replace", "a words of the same length", true],
  ["a one", "a", false],
])("%s → %s loses half: %s", (before, after, expected) => {
  expect(losesHalf(read(before), read(after))).toBe(expected);
});

test("what stands on the page of a row, or in columns, counts as well", () => {
  const table = (...pages: string[]): DatabaseBlock => ({
    id: "d",
    type: "database",
    title: "",
    view: "table",
    columns: [],
    rows: pages.map((text, at) => ({ id: `r${at}`, cells: {}, blocks: [paragraph(`p${at}`, text)] })),
  });
  const around = paragraph("x", "a long text around the table that stays as it is");
  const columns = (...blocks: Block[]): Block[] => [
    around,
    { id: "c", type: "columns", columns: [{ id: "c1", blocks }] },
  ];
  const full = table("one two three", "four five six");
  expect(losesHalf(columns(full), columns(table("one two three", "")))).toBe(true);
  expect(losesHalf(columns(full), columns(table("one two three", "four five six 7")))).toBe(false);
  expect(losesHalf(columns(table("a", "b", "c", "d")), columns(table("a")))).toBe(true);
});
