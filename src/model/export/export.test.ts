import { expect, test } from "vitest";
import { createBlock } from "../kinds/textKinds.ts";
import type { Block, TextBlockType } from "../records.ts";
import { exportBlocks, renderBlocksHtml } from "./html.ts";
import { inlineTextToHtml } from "./inlineHtml.ts";
import { markdownFile, markdownFileName } from "./markdownFile.ts";

const text = (type: TextBlockType, content: string, extra: Partial<Block> = {}): Block =>
  ({ ...createBlock(type, content), ...extra }) as Block;
const image = { id: "i", type: "image", fileName: "", alt: "", width: 50, alignment: "left" } as const;
const pages = {
  plan: { id: "plan", parentId: null, title: "Plan", icon: "🌱", blocks: [], createdAt: 1, updatedAt: 1 },
};

test.each<[string, Block[], string, string]>([
  [
    "numbers begin again after another kind",
    [text("numbered", "a"), text("numbered", "b"), text("paragraph", "c"), text("numbered", "d")],
    "1. a\n2. b\nc\n1. d",
    "<ol><li>a</li><li>b</li></ol><p>c</p><ol><li>d</li></ol>",
  ],
  [
    "bullets and to-dos share a list, with what is nested in them",
    [text("bulleted", "a", { children: [text("numbered", "in")] }), text("todo", "b", { checked: true })],
    "- a\n    1. in\n- [x] b",
    '<ul><li>a<ol><li>in</li></ol></li><li><input type="checkbox" disabled checked> b</li></ul>',
  ],
  [
    "quotes, callouts and code keep their lines",
    [
      text("quote", "a\nb"),
      text("callout", "c", { calloutIcon: "" }),
      text("code", "x < 1\ny", { language: "SQL" }),
    ],
    "> a\n> b\n> 💡 c\n```sql\nx < 1\ny\n```",
    "<blockquote><p>a<br>b</p></blockquote><blockquote><p>💡 c</p></blockquote><pre><code>x &lt; 1\ny</code></pre>",
  ],
  [
    "pictures inside the notes leave only their caption in Markdown",
    [
      { ...image, dataUrl: "data:image/png;base64,AA==", caption: "here" },
      { ...image, dataUrl: "https://a.example/b.png", caption: "", width: 100 },
      { ...image, dataUrl: "norvi-file:x", caption: "gone" },
    ],
    "here\n![](https://a.example/b.png)\ngone",
    '<figure style="width:50%;margin-inline:0 auto"><img src="data:image/png;base64,AA==" alt=""><figcaption>here</figcaption></figure><figure><img src="https://a.example/b.png" alt=""></figure><p>gone</p>',
  ],
  [
    "tables escape what would break them",
    [
      {
        id: "t",
        type: "table",
        headerRow: true,
        rows: [
          ["a|b", "c"],
          ["1\n2", ""],
        ],
      },
    ],
    "| a\\|b | c |\n| --- | --- |\n| 1 2 |  |",
    "<table><thead><tr><th>a|b</th><th>c</th></tr></thead><tbody><tr><td>1<br>2</td><td></td></tr></tbody></table>",
  ],
  [
    "a link to a page is its name",
    [
      { id: "p", type: "page", pageId: "plan" },
      { id: "q", type: "page", pageId: "gone" },
    ],
    "🌱 Plan\nUntitled",
    "<p>🌱 Plan</p><p>Untitled</p>",
  ],
])("%s", (_name, blocks, markdown, html) => {
  expect(exportBlocks(blocks, pages)).toEqual({ text: markdown, html });
});

test("a database shows the properties that mean something elsewhere", () => {
  const database: Block = {
    id: "d",
    type: "database",
    title: "Tasks",
    view: "table",
    columns: [
      { id: "n", name: "Name", type: "text" },
      { id: "x", name: "Done", type: "checkbox" },
      { id: "f", name: "Sum", type: "formula" },
      { id: "h", name: "Hidden", type: "text", hidden: true },
    ],
    rows: [{ id: "r", cells: { n: "Tea", x: true, h: "secret" } }],
  };
  expect(exportBlocks([database], pages).text).toBe("Tasks\n| Name | Done |\n| --- | --- |\n| Tea | ✓ |");
  const shown = { ...database, hiddenColumnIds: ["n", "x"] } as Block;
  expect(exportBlocks([shown], pages).text).toContain("| Hidden |");
});

test.each([
  ["**a _b_** {red}c{red}", "<strong>a <em>b</em></strong> <span>c</span>"],
  [
    "see www.a.example or `www.b.example`",
    'see <a href="https://www.a.example/">www.a.example</a> or <code>www.b.example</code>',
  ],
  ['[x](https://a.example/"y) <b>&', '<a href="https://a.example/%22y">x</a> &lt;b&gt;&amp;'],
  ["[x](javascript:alert(1))", "[x](javascript:alert(1))"],
])("%s becomes %s", (marked, html) => expect(inlineTextToHtml(marked)).toBe(html));

test.each([
  // Browsers end a link where another one begins.
  ["[example.com](https://other.example/x)", '<a href="https://other.example/x">example.com</a>'],
  ["see @[page:plan|Plan] and @[page:gone|Old]", 'see <a href="./plan">Plan</a> and Old'],
  ["@[user:usr_1.a2b|Sara], @[date:2025-01-05|r=540;o=usr_1]", "@Sara, Jan 5, 2025"],
])("on a site %s reads as people wrote it", (marked, html) => {
  const address = (id: string) => (id === "plan" ? "./plan" : undefined);
  expect(inlineTextToHtml(marked, address)).toBe(html);
});

test("a copy keeps mentions as they can be pasted back", () => {
  expect(inlineTextToHtml("@[page:plan|Plan]")).toBe("@[page:plan|Plan]");
});

test("a site links its own pages and lays out columns", () => {
  const address = (id: string) => (id === "plan" ? "./plan" : undefined);
  const columns: Block = {
    id: "c",
    type: "columns",
    columns: [
      { id: "1", blocks: [{ id: "p", type: "page", pageId: "plan" }], width: 2 },
      { id: "2", blocks: [text("paragraph", "")] },
    ],
  };
  expect(renderBlocksHtml([columns], pages, address)).toBe(
    '<div class="columns" style="--columns:minmax(0,2fr) minmax(0,1fr)"><div><a class="page-card" href="./plan"><span class="card-icon">🌱</span><span class="card-text"><span>Plan</span></span><span class="card-arrow">→</span></a></div><div><p><br></p></div></div>',
  );
});

test("readers of a site see the dates and files of a database, not how they are stored", () => {
  const database: Block = {
    id: "d",
    type: "database",
    title: "",
    view: "table",
    columns: [
      { id: "w", name: "When", type: "date" },
      { id: "f", name: "Tickets", type: "files" },
    ],
    rows: [{ id: "r", cells: { w: "2025-01-05|r=540;o=usr_1", f: ['{"fileId":"f1","name":"bus.pdf"}'] } }],
  };
  const html = renderBlocksHtml([database], pages, () => undefined);
  expect(html).toContain("<td>Jan 5, 2025</td><td>bus.pdf</td>");
  expect(exportBlocks([database], pages).html).toContain("2025-01-05|r=540");
});

test("a page's file has a name that every system takes", () => {
  expect(markdownFileName("Notes: a/b?")).toBe("Notes- a-b-.md");
  expect(markdownFileName("🌱".repeat(90))).toBe(`${"🌱".repeat(80)}.md`);
  expect(markdownFileName("")).toBe("Untitled.md");
});

test("on a site a line with both scripts has the direction of more of its words", () => {
  const lines = [
    text("bulleted", "iPhone هاتف جديد"),
    text("paragraph", "هاتف جديد"),
    text("paragraph", "phone"),
  ];
  expect(renderBlocksHtml(lines, {}, () => undefined)).toBe(
    "<ul><li>\u200fiPhone هاتف جديد</li></ul><p>هاتف جديد</p><p>phone</p>",
  );
  expect(exportBlocks(lines, {}).html).not.toContain("\u200f");
});

test("in a file every block stays one of its own, and reads as people see it", () => {
  const blocks: Block[] = [
    text(
      "paragraph",
      "{red}Ask{red} @[page:plan|Old name], `@[page:plan|x]`\nby @[date:2025-01-05|r=540;o=usr_1]",
    ),
    text("paragraph", "1. of <all>"),
    text("paragraph", "[Anna]: yes"),
    text("bulleted", "a", { children: [text("numbered", "in"), text("paragraph", "held")] }),
    text("todo", "b", { children: [text("paragraph", "below")] }),
    text("numbered", "c"),
    text("paragraph", ""),
    text("numbered", "d"),
    text("callout", "e", { children: [text("bulleted", "f")] }),
    text("code", "```js\nx\n```"),
    { id: "t", type: "table", rows: [["{red}1{red}", "2"]] },
    { id: "l", type: "divider" },
    {
      id: "c",
      type: "columns",
      columns: ["left", "right"].map((id) => ({ id, blocks: [text("numbered", id)] })),
    },
    { ...image, dataUrl: "norvi-file:x", caption: "sea" },
    { ...image, dataUrl: "data:image/png;base64,AA==", caption: "" },
    { ...image, dataUrl: "https://a.example/b.png", caption: "" },
    { ...image, dataUrl: "", caption: "" },
  ];
  const file = markdownFile("", blocks, pages);
  expect(file.leftOut).toBe(2);
  expect(file.text.split("\n\n")).toEqual([
    "# Untitled",
    "Ask Plan, `@[page:plan|x]`  \nby Jan 5, 2025",
    "1\\. of \\<all>",
    "\\[Anna]: yes",
    "- a\n    1. in",
    "    held\n- [ ] b",
    "    below",
    "1. c",
    "<!-- -->",
    "1. d",
    "> 💡 e\n>\n> - f",
    "````\n```js\nx\n```\n````",
    "|  |  |\n| --- | --- |\n| 1 | 2 |",
    "---",
    "1. left",
    "<!-- -->",
    "1. right",
    "sea",
    "![](https://a.example/b.png)\n",
  ]);
});
