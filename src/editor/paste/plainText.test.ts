import { describe, expect, test } from "vitest";
import { TestPage } from "../testing/testLists.ts";
import type { PastedBlock } from "./pastedBlocks.ts";
import { readPastedRecords } from "./pastedRecords.ts";
import { parseTextBlocks } from "./plainText.ts";

const short = (blocks: readonly PastedBlock[]) =>
  blocks.map((block) => ("content" in block ? `${block.type}:${block.content}` : block.type)).join(" / ");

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

test.each([
  "no json",
  "[]",
  '[{"id":"a","type":"__proto__"}]',
  '[{"id":"a","type":"columns","columns":[{"id":"b"}]}]',
  '[{"id":"a","type":"paragraph","content":1}]',
])("records that would not hold are refused: %s", (json) => {
  expect(readPastedRecords(json, [])).toBeNull();
});
