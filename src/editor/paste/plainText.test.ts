import { describe, expect, test } from "vitest";
import { createDatabase } from "../../model/constructors.ts";
import { renderBlocksMarkdown } from "../../model/export/markdown.ts";
import type { Block, Page } from "../../model/records.ts";
import { page, paragraph, workspace } from "../../model/workspaceFixture.ts";
import { readList, TestPage, writeList } from "../testing/listFixture.ts";
import { noteCut, wasCut } from "./cutBlocks.ts";
import { insertPasted } from "./insertPasted.ts";
import type { PastedBlock } from "./pastedBlocks.ts";
import { readPastedRecords } from "./pastedRecords.ts";
import { parseTextBlocks } from "./plainText.ts";

const short = (blocks: readonly PastedBlock[]) =>
  blocks.map((block) => ("content" in block ? `${block.type}:${block.content}` : block.type)).join(" / ");

const outline = (blocks: readonly PastedBlock[] = []): string =>
  blocks
    .map(
      (block) =>
        ("content" in block ? block.content : block.type) +
        ("children" in block ? `{${outline(block.children)}}` : ""),
    )
    .join(" ");

test.each([
  ["- a\n  - b\n    - c\n  - d\n- e", "a{b{c} d} e"],
  ["1. a\n    - [x] b\n\t* c\n2. d", "a{b c} d"],
  ["- a\n\n    - b\n\n- c", "a{b}  c"],
  ["- a\n - b\n    text\n    - c", "a b     text     - c"],
])("the nested list %j is %s", (text, expected) => expect(outline(parseTextBlocks(text))).toBe(expected));

test("a list without an end nests only so far", () => {
  const text = Array.from({ length: 5000 }, (_, depth) => `${"  ".repeat(depth)}- a`).join("\n");
  expect(outline(parseTextBlocks(text))).toMatch(/^(?:a\{){40}/);
});

test.each([
  ["Title\n===", "heading1:Title"],
  ["Title\n--", "paragraph:Title / paragraph:--"],
  ["- item\n---", "heading2:- item"],
  ["a\r\n\r\nb", "paragraph:a / paragraph: / paragraph:b"],
  ["# One #", "heading1:One #"],
  ["#### Four", "paragraph:#### Four"],
  ["* [ ]", "todo:"],
  ["- [x] done", "todo:done"],
  ["1) one", "numbered:one"],
  [">", "quote:"],
  ["• item", "bulleted:item"],
  ["    - deep", "paragraph:    - deep"],
  ["* * *", "bulleted:* *"],
  ["___", "divider"],
  ["```py\na\n\n  b", "code:a\n\n  b"],
  ["```\na\n```js\nb", "code:a / paragraph:b"],
  ["```two words\na", "paragraph:```two words / paragraph:a"],
])("%j is %s", (text, expected) => expect(short(parseTextBlocks(text))).toBe(expected));

test("what is written out as Markdown above a divider comes back as it was", () => {
  const blocks: Block[] = [paragraph("a", "Text"), { id: "b", type: "divider" }, paragraph("c", "")];
  const markdown = renderBlocksMarkdown([...blocks, { id: "d", type: "divider" }], {}).join("\n");
  expect(short(parseTextBlocks(markdown))).toBe("paragraph:Text / divider / paragraph: / divider");
});

describe("pasting text into a page", () => {
  test.each([
    ["Hello ^world", "A\nB", "Hello A / B^world"],
    ["^", "# Title", "# Title^"],
    ["# ^", "plain", "# plain^"],
    ["x = ^", "- 5", "x = - 5^"],
    ["> a^", "x\ny", "> a {x / y^}"],
    ["- ^ {b}", "# T", "# T^ / b"],
    ["- ^ {b}", "1. T", "1. T^ {b}"],
    ["a^b", "x\n***", "ax / --- / ^b"],
    ["``` a^", "x", "``` a^"],
  ])("%s + %j → %s", (before, text, after) => {
    expect(String(new TestPage(before).press(`paste ${text}`))).toBe(after);
  });
});

test("copied records come back with fresh ids, and only where they may stand", () => {
  const table = { id: "t", type: "table", rows: [["a"]] };
  const [copy] = readPastedRecords(JSON.stringify([table]), ["children"]) ?? [];
  expect(copy).toMatchObject({ type: "table", rows: [["a"]] });
  expect(copy?.id).not.toBe("t");
  const database = { id: "d", type: "database", title: "", view: "table", columns: [], rows: [] };
  expect(readPastedRecords(JSON.stringify([database]), [])).toHaveLength(1);
  expect(readPastedRecords(JSON.stringify([database]), ["children"])).toBeNull();
});

test("blocks that were cut are moved by pasting them, whatever stands around, and lines there keep their ids", () => {
  const cut = readList("Q :: A / - b {c}");
  const ids = cut.map(({ id }) => id);
  noteCut(cut);
  const pastedInto = (before: string, after: string, pages: Page[] = []) => {
    const pasted = readPastedRecords(JSON.stringify(cut), [], workspace(pages)) ?? [];
    const target = paragraph("p", before + after);
    const edit = insertPasted([target], "p", before, after, pasted, pasted.some(wasCut));
    return [writeList(edit?.blocks ?? [], edit?.focus), edit?.blocks.map(({ id }) => id)];
  };
  expect(pastedInto("", "")).toEqual(["Q :: A / - b {c^}", ids]);
  expect(pastedInto("x", "")).toEqual(["x / Q :: A / - b {c^}", ["p", ...ids]]);
  expect(pastedInto("", "x")).toEqual(["Q :: A / - b {c} / ^x", [...ids, "p"]]);
  expect(pastedInto("x", "y")).toEqual(["x / Q :: A / - b {c} / ^y", ["p", ...ids, expect.any(String)]]);
  // What is nested in one of them may stand somewhere, too.
  const [, { children: inner = [] } = {}] = cut as { children?: Block[] }[];
  expect(pastedInto("", "", [page("a", inner)])[1]).not.toContain(ids[0]);
});

test("the words behind a paste at the start of their line keep their block", () => {
  const edit = insertPasted([paragraph("p", "words")], "p", "", "words", readList("# T / x"));
  expect(edit?.blocks.map(({ id }) => id === "p")).toEqual([false, true]);
  expect(writeList(edit?.blocks ?? [], edit?.focus)).toBe("# T / x^words");
});

test("a database that was cut is moved by pasting it, and copied while it still stands somewhere", () => {
  const database = createDatabase("Tasks", [], "table", { id: "d" });
  noteCut([database]);
  const pastedInto = (...pages: Page[]) => {
    const pasted = readPastedRecords(JSON.stringify([database]), [], workspace(pages)) ?? [];
    return insertPasted([paragraph("p", "")], "p", "", "", pasted)?.blocks[0]?.id;
  };
  expect(pastedInto(page("a"))).toBe("d");
  expect(pastedInto(page("a", [database]))).not.toBe("d");
  const trash = [{ page: page("b", [database]), descendants: [], rootIndex: 0, trashedAt: 1 }];
  const [copy] =
    readPastedRecords(JSON.stringify([database]), [], { ...workspace([page("a")]), trash }) ?? [];
  expect(copy?.id).not.toBe("d");
});

test.each([
  "no json",
  "[]",
  '[{"id":"a","type":"__proto__"}]',
  '[{"id":"a","type":"columns","columns":[{"id":"b"}]}]',
  '[{"id":"a","type":"paragraph","content":1}]',
])("records that would not hold are refused: %s", (json) => {
  expect(readPastedRecords(json, [])).toBeNull();
});
