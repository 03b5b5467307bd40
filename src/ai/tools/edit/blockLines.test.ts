import { expect, test } from "vitest";
import { createBlock } from "../../../model/kinds/textKinds.ts";
import type { Block } from "../../../model/records.ts";
import { paragraph } from "../../../model/workspaceFixture.ts";
import { printBlockMarkdown } from "../../markdown/printBlockMarkdown.ts";
import { tasks } from "../toolFixture.ts";
import { findBlockByLine } from "./findBlockByLine.ts";
import { removeBlocks } from "./removeBlocks.ts";

const view = (id: string, name: string) =>
  ({ id, type: "view", databaseId: "tasks", layout: { id, name, view: "table" } }) as Block;
const columns = (id: string, ...lists: Block[][]) =>
  ({
    id,
    type: "columns",
    columns: lists.map((blocks, at) => ({ id: `${id}${at}`, blocks, width: at + 1 })),
  }) as Block;
const blocks: Block[] = [
  { ...createBlock("heading2", "Plan"), id: "heading" } as Block,
  paragraph("long", "Plan of the day"),
  { ...createBlock("todo", "Buy **milk**"), id: "todo" } as Block,
  { ...createBlock("callout", "Careful"), id: "callout", children: [paragraph("inner", "Inside")] } as Block,
  {
    id: "table",
    type: "table",
    rows: [
      ["Name", "Age"],
      ["Ann", "7"],
    ],
  },
  columns("columns", [tasks], [view("chart", 'By "day"')]),
  { id: "image", type: "image", caption: "Sea" } as Block,
  { id: "line", type: "divider" },
  {
    id: "go",
    type: "button",
    label: "Go",
    template: [],
    actions: [{ id: "a", kind: "open", pageId: "", url: "https://a.example" }],
  },
  { id: "add", type: "button", label: "Add", template: [] },
];
const found = (line: string, occurrence?: number) => {
  try {
    return findBlockByLine(blocks, line, occurrence).id;
  } catch (error) {
    return (error as Error).message;
  }
};

test.each([
  ["plan of", "long"],
  ["Plan", "heading"],
  ["## Plan", "heading"],
  ["- [ ] Buy **milk**", "todo"],
  ["  Inside", "inner"],
  ["| Ann | 7 |", "table"],
  ["**Tasks** (database id tasks)", "tasks"],
  ["tasks", "tasks"],
  ['[View "By "day"" of database id tasks]', "chart"],
  ["[image] sea", "image"],
  ["---", "line"],
  ["</columns>", "columns"],
  ['<button href="https://a.example">Go</button>', "go"],
  ["[button: Add]", "add"],
  ["", "No block on this page matches “”. Fetch the page and copy a line exactly."],
  [
    "[Subpage: X] (id page_x)",
    "No block on this page matches “[Subpage: X] (id page_x)”. Fetch the page and copy a line exactly.",
  ],
])("the line %j names %j", (line, expected) => {
  expect(found(line)).toBe(expected);
});

test("every printed line that may be changed leads back to its block", () => {
  for (const block of blocks) {
    const [line = ""] = printBlockMarkdown([block], new Map());
    expect([line, found(line)]).toEqual([line, block.id]);
  }
});

test("one of several is told by its occurrence", () => {
  expect(found("a")).toContain("blocks match “a”. Give more of the line so only one matches");
  expect([found("plan", 1), found("plan", 2)]).toEqual(["heading", "long"]);
  expect(found("Plan", 2)).toBe("Only 1 block match “Plan”, so there is no occurrence 2.");
  expect(found("Plan", 0)).toContain("no occurrence 0");
});

test("columns that lose all they held go", () => {
  const [a, b, c] = ["a", "b", "c"].map((id) => [paragraph(id), paragraph(`${id}2`)]) as Block[][];
  const three = [columns("three", a ?? [], b ?? [], c ?? []), paragraph("end")];
  const without = (...ids: string[]) => removeBlocks(three, new Set(ids));
  expect(without("x")).toBe(three);
  expect(without("a", "end")).toMatchObject([{ columns: [{ width: 1, blocks: [{ id: "a2" }] }, {}, {}] }]);
  const [two] = without("a", "a2");
  expect(two).toMatchObject({ columns: [{ id: "three1" }, { id: "three2" }] });
  expect(two).not.toHaveProperty("columns.0.width");
  expect(without("a", "a2", "c", "c2").map(({ id }) => id)).toEqual(["b", "b2", "end"]);
  const nested = [columns("outer", [columns("inner", [paragraph("x")], [paragraph("y")])], [paragraph("z")])];
  expect(removeBlocks(nested, new Set(["x", "y"])).map(({ id }) => id)).toEqual(["z"]);
});
