/*
 * Checks the page rules through whole imports of a single file, so title handling, box separation
 * and nesting are tested along with them. `read` returns the outline of the resulting blocks as
 * one string, with "; " between blocks and braces around nested ones. The table pairs lines with
 * outlines; the tests behind it cover the choice of a title and very large input.
 */
import { expect, test } from "vitest";
import { importTexts, outline } from "../convertFixture.ts";

/** The blocks of a page with these lines below its title. */
function read(...lines: string[]): string {
  // The title line is no part of the outline, so the given lines are the whole body.
  const { pages, rootPageId } = importTexts({ "Page.md": `# Page\n\n${lines.join("\n")}` });
  return outline(pages[rootPageId]?.blocks);
}

// Some cases hold a rule by what is absent: `- [ ] ` without text or children gives no block, an
// `<aside>` that never closes loses its tag but not its words, and column tags leave just their
// content. Others hold a limit, such as `###### Smallest` becoming a heading3.
test.each([
  [["one", "two", "", "three"], "paragraph one\ntwo; paragraph three"],
  [
    ["text", "## Small", "###### Smallest", "> said", ">", "> twice"],
    "paragraph text; heading2 Small; heading3 Smallest; quote said\n\ntwice",
  ],
  [
    ["- a", "", "\tunder a", "\t- b", "- [x]  c", "- [ ] ", "2) d"],
    "bulleted a {paragraph under a; bulleted b}; todo ✓ c; numbered d",
  ],
  [["- ", "    - inner"], "bulleted {bulleted inner}"],
  [["```js", "  # no *title*", "```", "text"], "code   # no *title*; paragraph text"],
  [["$$", "a", "b", "$$", "$$c$$"], "equation a\nb; equation c"],
  [["***", "---", "text", "<!-- note -->", "more"], "divider; divider; paragraph text; paragraph more"],
  [["| a | b |", "| :--- | ---: |", "| c\\|d |"], "table a | b / c|d |"],
  [
    ["https://a.example", "[Film](https://b.example)"],
    "embed https://a.example; embed https://b.example Film",
  ],
  [["![Hills](https://a.example/my%20hills.png?x=1)"], "image https://a.example/my%20hills.png?x=1"],
  // Addresses stay where nothing can be shown for them.
  [
    ["[Write](mailto:a@b.example)", "![Old](http://a.example/b.png)"],
    "paragraph [Write](mailto:a@b.example); paragraph [Old](http://a.example/b.png)",
  ],
  [
    ["<aside>", "⚠️ Careful", "", "- list", "    - deeper", "", "```", "code", "```", "</aside>", "after"],
    "callout ⚠️ Careful\nlist\ndeeper; code code; paragraph after",
  ],
  [['<aside><img src="x" alt="">On one line</aside>', "after"], "callout 💡 On one line; paragraph after"],
  [["text", "<aside>", "never closed"], "paragraph text; paragraph never closed"],
  [
    [
      "<details>",
      "<summary><h2>Plan</h2></summary>",
      "",
      "in",
      "<details>",
      "deeper",
      "</details>",
      "</details>",
      "out",
    ],
    "toggle Plan {paragraph in; toggle Details {paragraph deeper}}; paragraph out",
  ],
  [
    ["<details><summary>All</summary>in one</details>", "out"],
    "toggle All {paragraph in one}; paragraph out",
  ],
  [["<columns>", "\t<column>", "\t\tleft", "\t</column>", "</columns>"], "paragraph left"],
])("%j are the blocks %s", (lines, blocks) => expect(read(...lines)).toBe(blocks));

// `pageTitle` searches the whole text for a `#` line, but `bodyStart` skips one only when it comes
// first. Here "Later" is therefore both the title and a block, and the file name goes unused.
test("a page without a title line keeps its headings and is called by the first of them", () => {
  const { pages, rootPageId } = importTexts({ "Name.md": "first\n\n# Later" });
  expect(pages[rootPageId]).toMatchObject({ title: "Later" });
  expect(outline(pages[rootPageId]?.blocks)).toBe("paragraph first; heading1 Later");
});

test("deep nesting and endless lines neither lose words nor take long", () => {
  // Far beyond the 40 levels at which `notionMarkdownToBlocks` stops nesting; the word inside must
  // still come out as a paragraph.
  const depth = 5_000;
  const started = performance.now();
  const boxes = read(
    ..."<details>\n".repeat(depth).split("\n"),
    "word",
    ..."</details>\n".repeat(depth).split("\n"),
  );
  // Each item is one blank deeper than the one before. The full stop keeps the search for `item1.`
  // from being met by `item10.`.
  const list = read(...Array.from({ length: 400 }, (_, indent) => `${" ".repeat(indent)}- item${indent}.`));
  // One line of 20,000 closing tags with nothing open: none may pair up, show as text or stall the
  // patterns.
  expect(read("</details>".repeat(20_000), "end")).toBe("paragraph end");
  expect(boxes).toContain("paragraph word");
  for (let item = 0; item < 400; item++) expect(list).toContain(`item${item}.`);
  // The time covers all three reads.
  expect(performance.now() - started).toBeLessThan(10_000);
});
