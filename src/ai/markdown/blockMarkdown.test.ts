import { expect, test } from "vitest";
import type { Block } from "../../model/records.ts";
import { markdownLineText } from "./markdownLineText.ts";
import { isTableSeparator, splitTableRow, tableCellText } from "./markdownTable.ts";
import { parseBlockMarkdown } from "./parseBlockMarkdown.ts";
import { printBlockMarkdown } from "./printBlockMarkdown.ts";

/** Without the ids, which are new each time. */
const withoutIds = (value: unknown): unknown =>
  JSON.parse(JSON.stringify(value, (key, part) => (key === "id" ? undefined : part)));
const parse = (text: string) => withoutIds(parseBlockMarkdown(text));
const paragraph = (content: string) => ({ type: "paragraph", content });
const print = (blocks: unknown, titles = new Map<string, string>()) =>
  printBlockMarkdown(blocks as Block[], titles).join("\n");

test.each<[string, unknown[]]>([
  ["", []],
  [" \n\t\r\n", []],
  ["one\r\ntwo\rthree", [paragraph("one"), paragraph("two"), paragraph("three")]],
  [
    "- a\n    - b",
    [
      { type: "bulleted", content: "a" },
      { type: "bulleted", content: "b" },
    ],
  ],
  ["### Title", [{ type: "heading3", content: "Title" }]],
  ["#### Title", [paragraph("#### Title")]],
  ["#tag", [paragraph("#tag")]],
  ["#", [paragraph("#")]],
  ["2026. A year", [{ type: "numbered", content: "A year" }]],
  ["* [X] done", [{ type: "todo", content: "done", checked: true }]],
  ["- [ ]", [{ type: "bulleted", content: "[ ]" }]],
  ["+ [ ] no", [{ type: "bulleted", content: "[ ] no" }]],
  [">", [{ type: "quote", content: "" }]],
  [">> deep", [{ type: "quote", content: "> deep" }]],
  ["***", [{ type: "divider" }]],
  [
    "```ts\n  a\n</callout>\n```\nb",
    [{ type: "code", content: "  a\n</callout>", language: "ts" }, paragraph("b")],
  ],
  ["```Plain text\na\n```\nb", [{ type: "code", content: "a", language: "Plain text" }, paragraph("b")]],
  ["</details>", [paragraph("</details>")]],
  ["<div>a</div>", [paragraph("<div>a</div>")]],
  ["| a | b |", [paragraph("| a | b |")]],
  ['<callout color="violet">## Hello</callout>', [{ type: "callout", content: "Hello", calloutIcon: "💡" }]],
  [
    '<callout data-icon="x" icon="🎬" color="orange">\nTitle\n- a\n</details>\n</callout>\nafter',
    [
      {
        type: "callout",
        content: "Title",
        calloutIcon: "🎬",
        backgroundColor: "orange",
        children: [{ type: "bulleted", content: "a" }, paragraph("</details>")],
      },
      paragraph("after"),
    ],
  ],
  ["<details>text</details>", [{ type: "toggle", content: "", children: [paragraph("text")] }]],
  [
    "<details>\n<summary># More</summary>\na\n</details>\nb",
    [{ type: "toggle", content: "More", children: [paragraph("a")] }, paragraph("b")],
  ],
  [
    "<details><summary>More</summary>- a\nb",
    [{ type: "toggle", content: "More", children: [{ type: "bulleted", content: "a" }, paragraph("b")] }],
  ],
  [
    '<columns>\nlost\n<column width="2">\na\n</column>\n<column width="-1">\n</column>\n</columns>\nb',
    [
      { type: "columns", columns: [{ blocks: [paragraph("a")], width: 2 }, { blocks: [paragraph("")] }] },
      paragraph("b"),
    ],
  ],
  ["<columns>\n<column>\na\n</column>\n</columns>", [paragraph("a")]],
  ["<columns>\n</columns>", []],
  [
    "<columns>\n<column>\na\n</column>\n\n<column>\nb\n</column>\nkept",
    [
      { type: "columns", columns: [{ blocks: [paragraph("a")] }, { blocks: [paragraph("b")] }] },
      paragraph("kept"),
    ],
  ],
  ["<columns><column>a</column></columns>", [paragraph("<columns><column>a</column></columns>")]],
  [
    '<button href="javascript:alert(1)">Go</button>',
    [paragraph('<button href="javascript:alert(1)">Go</button>')],
  ],
  ['<button id="a" href="tel:1">Go</button>', [paragraph('<button id="a" href="tel:1">Go</button>')]],
  [
    '<button href="page_a-1"> Go </button>',
    [
      {
        type: "button",
        label: "Go",
        template: [],
        actions: [{ kind: "open", pageId: "page_a-1", url: "" }],
      },
    ],
  ],
  [
    "| **A** | B |\n|:-:|---|\n| a\\|b<BR />c |\n|x|y|z|\nend",
    [
      {
        type: "table",
        rows: [
          ["A", "B", ""],
          ["a|b\nc", "", ""],
          ["x", "y", "z"],
        ],
        headerRow: true,
      },
      paragraph("end"),
    ],
  ],
])("%j is read", (text, blocks) => {
  expect(parse(text)).toEqual(blocks);
});

test("what is printed is read back as the same blocks", () => {
  const text = [
    "# One",
    "- [x] done",
    "1. first",
    "1. second",
    "> said",
    "**bold** [link](https://a.example)",
    "---",
    "```js",
    "  let a;",
    "```",
    '<callout icon="🎬" color="red">Look',
    "  - inside",
    "  <details><summary>More</summary>",
    "    deep",
    "  </details>",
    "</callout>",
    "<columns>",
    '  <column width="2">',
    "    left",
    "  </column>",
    "  <column>",
    '    <button href="https://a.example/?b=1">Open</button>',
    "  </column>",
    "</columns>",
    "| A | B |",
    "| --- | --- |",
    "| 1\\|2 |  |",
  ].join("\n");
  expect(print(parseBlockMarkdown(text))).toBe(text);
});

test("code comes back as it was, whatever it holds and however deep it stands", () => {
  const code = { type: "code", content: "if (a) {\n\n  ```\n}", language: "C++" };
  const blocks = [{ type: "toggle", content: "More", children: [code, paragraph("inside")] }, paragraph("b")];
  expect(parse(print(blocks))).toEqual(blocks);
});

test("texts of several lines stay where they are", () => {
  const blocks = [
    { type: "callout", content: "a\nb" },
    { type: "toggle", content: "c\nd" },
    { type: "paragraph", content: "e" },
  ];
  expect(parse(print(blocks))).toEqual([
    { type: "callout", content: "a", calloutIcon: "💡", children: [paragraph("b")] },
    { type: "toggle", content: "c d" },
    paragraph("e"),
  ]);
});

test("what cannot be written back is told", () => {
  const blocks = [
    { type: "page", pageId: "p1" },
    { type: "page", pageId: "p2" },
    { type: "view", databaseId: "d1", layout: { name: "Board" } },
    { type: "view", databaseId: "" },
    { type: "image", caption: "Sea" },
    { type: "embed", url: "https://a.example", caption: "" },
    { type: "file", name: "a.pdf" },
    { type: "equation", expression: "x^2" },
    { type: "addon", text: "Tile" },
    { type: "addon" },
    { type: "button", label: "Add", actions: [{ kind: "insert" }] },
    { type: "toc" },
    { type: "fromLater", content: "new", children: [{ type: "bulleted", content: "in it" }] },
    null,
    {
      type: "database",
      id: "d1",
      title: "",
      columns: [
        { id: "a", name: "Name" },
        { id: "b", name: "Tags" },
        { id: "c", name: "Done" },
      ],
      rows: [{ cells: { a: "x|y\nz", b: ["q", "r"], c: true } }, { cells: { c: false } }],
    },
  ];
  expect(print(blocks, new Map([["p1", "Plans"]])).split("\n")).toEqual([
    "[Subpage: Plans] (id p1)",
    "[Subpage: Untitled] (id p2)",
    '[View "Board" of database id d1]',
    "[image] Sea",
    "https://a.example",
    "[file: a.pdf]",
    "$$x^2$$",
    "Tile",
    "[button: Add]",
    "new",
    "  - in it",
    "**Database** (database id d1)",
    "",
    "| Name | Tags | Done |",
    "| --- | --- | --- |",
    "| x\\|y z | q, r | ✓ |",
    "|  |  |  |",
  ]);
});

test.each([
  ["## Plans", "Plans"],
  ["- [ ] Plans", "Plans"],
  ["  1. Plans", "Plans"],
  ['<callout icon="💡" color="red">Plans</callout>', "Plans"],
  ["<details><summary>Plans</summary>", "Plans"],
  ["#plans", "#plans"],
])("%j stands for %j", (line, text) => {
  expect(markdownLineText(line)).toBe(text);
});

test("tables are told from lines", () => {
  expect(["| --- | :-: |", "a|b", "---", "--|--", "|"].map(isTableSeparator)).toEqual([
    true,
    false,
    false,
    true,
    false,
  ]);
  expect(splitTableRow("a | b \\|")).toEqual(["a", "b |"]);
  expect([["a", "b"], true, false, null, 0].map(tableCellText)).toEqual(["a, b", "✓", "", "", "0"]);
});

test("a text that nests or widens without end is read as quickly as any other", () => {
  const depthOf = (blocks: Block[]): number =>
    1 + Math.max(0, ...blocks.map(({ children = [] }) => depthOf(children)));
  // Going through the rest again at each line would take minutes.
  expect(depthOf(parseBlockMarkdown("<callout>\n".repeat(10_000)))).toBeLessThan(60);
  expect(depthOf(parseBlockMarkdown("<details>".repeat(10_000)))).toBeLessThan(60);
  parseBlockMarkdown("<columns>\n<column>\n".repeat(10_000));
  parseBlockMarkdown(`${"|".repeat(10_000)}\n|-|\n${"|\n".repeat(10_000)}`);
});
