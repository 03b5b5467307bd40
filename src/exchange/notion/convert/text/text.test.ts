/*
 * Checks how Notion's inline text is turned into Ruvel markup, plain titles and mention tokens,
 * and which lines count as one link. The tables pair an input with its exact result, blanks
 * included, so a changed order of steps in the conversion tends to show here. The last test feeds
 * the same functions long repetitive texts and looks only at the time they take.
 */
import { expect, test } from "vitest";
import { plainInlineText } from "../../../../model/text/inlineMarks.ts";
import { cleanNotionMarkup, importMentionChip } from "./inlineMarkup.ts";
import { wholeLineLink } from "./markdownLinks.ts";
import { plainNotionText } from "./plainText.ts";

/**
 * Only addresses ending in ".md" lead to a page here. For others null sends the link on to the
 * branches for web addresses and bare labels, so "report.pdf" leaves just its label.
 */
const mention = (label: string, address: string) =>
  address.endsWith(".md") ? importMentionChip("p1", plainNotionText(label)) : null;

// Entities are decoded in a single pass, so "&amp;lt;" ends as "&lt;" and not as "<". In "$5 or
// $6" the second dollar sign follows a blank, which cannot end a formula, so both prices stay.
test.each([
  ["<b>bold</b> and <mark class=x>lit</mark>", "**bold** and ==lit=="],
  ["<strong> wide </strong>word, ** too **.", "**wide** word,  **too** ."],
  ["two<br/>lines  <br>", "two\nlines"],
  ["&amp;lt; a&nbsp;b", "&lt; a b"],
  ["__bold__ but snake__case__name", "**bold** but snake__case__name"],
  ["a \\* star, my\\_file\\_name and 1\\. one", "a * star, my_file_name and 1. one"],
  ["if a == b or c == d, i ++ j ++ k", "if a == b or c == d, i ++ j ++ k"],
  // Code is kept word for word.
  [
    "`__init__` `C:\\Users\\.config` `a == b && c == d`",
    "`__init__` `C:\\Users\\.config` `a == b && c == d`",
  ],
  ["``a`b__c__``", "``a`b__c__``"],
  ["<code>a &lt; __b__</code>", "`a < __b__`"],
  // Formulas, but no prices
  ["$\\frac{a}{b}$ for $5 or $6", "$$\\frac{a}{b}$$ for $5 or $6"],
  // Links
  ["[https://a.example](https://a.example)", "https://a.example"],
  ["[Write](mailto:a@b.example)", "[Write](mailto:a@b.example)"],
  ["[a@b.example](mailto:a@b.example)", "a@b.example"],
  ['[x](https://a.example/__y__/(z) "title")', "[x](https://a.example/__y__/%28z%29)"],
  ["[two\nlines](https://a.example)", "two\nlines — https://a.example"],
  ["see [**The** plan](The%20plan%20(old).md)!", "see @[page:p1|The plan]!"],
  ["[[Draft] Plan](Draft.md)", "@[page:p1|[Draft  Plan]"],
  ["a [report](report.pdf)", "a report"],
  // Dates
  ["@January 5, 2024 → January 7, 2024", "@[date:2024-01-05_2024-01-07]"],
  ["@2024/01/05 3:05 PM, @Noor, @February 30, 2024", "@[date:2024-01-05T15:05], @Noor, @February 30, 2024"],
  ["[@January 5, 2024](https://a.example)", "[@January 5, 2024](https://a.example)"],
])("%s becomes %s", (text, clean) => expect(cleanNotionMarkup(text, mention)).toBe(clean));

test.each([
  "\\*stars\\*",
  "\\*\\*two\\*\\* and *one*",
  "2\\*3\\*4\\*5 \\`code\\`",
  "\\[label\\](https://a.example) \\_low\\_ \\~\\~x\\~\\~ \\=\\=y\\=\\=",
])("what was escaped is read as it stands: %s", (text) => {
  // Escaped characters that would begin a mark get a zero-width U+FEFF behind them, which readers
  // do not see. It is taken out before comparing.
  const shown = plainInlineText(cleanNotionMarkup(text)).replaceAll("\uFEFF", "");
  // Only "*one*" has no backslashes, so it alone is a real mark and loses its asterisks.
  expect(shown).toBe(text.replaceAll("\\", "").replace("*one*", "one"));
});

test.each([
  ["__Word__ \\# 1", "Word # 1"],
  ["my_file_name, my\\_other\\_name and _this_", "my_file_name, my_other_name and this"],
  ["2 * 3 * 4 **b** ~~c~~ `__d__`", "2 * 3 * 4 b c __d__"],
  ["[Site](https://a.example) [Mail](mailto:a@b.example)", "Site — https://a.example Mail — a@b.example"],
  ["<mark>a</mark> <ul>b</ul> vector<uint8>", "a b vector<uint8>"],
])("the title %s reads %s", (text, plain) => expect(plainNotionText(text)).toBe(plain));

// Characters that would break the token become blanks, a label of nothing but markers falls back
// to "Untitled", and long labels are cut at 80 characters.
test("a mention has a label that fits", () => {
  expect(importMentionChip("r1", "a|b]c\nd", "row")).toBe("@[row:r1|a b c d]");
  expect(importMentionChip("p1", "**")).toBe("@[page:p1|Untitled]");
  expect(importMentionChip("p1", "my_file _x_")).toBe("@[page:p1|my_file x]");
  expect(importMentionChip("p1", "a".repeat(90))).toBe(`@[page:p1|${"a".repeat(80)}]`);
});

test("a line is a link only when nothing else stands on it", () => {
  expect(wholeLineLink(" ![a (b)](c%20(d e).png) ")).toMatchObject({
    isPicture: true,
    target: "c%20(d e).png",
  });
  // The first link ends before the line does, so the line is more than a link. In the next case a
  // link inside the label makes the outer one unreadable.
  expect(wholeLineLink("[a](b) and [c](d)")).toBeNull();
  expect(wholeLineLink("[![a](b.png)](https://c.example)")).toBeNull();
});

test("hostile texts are read in no time", () => {
  const length = 100_000;
  const pieces = [
    "[",
    "[a](",
    "![a](b(",
    "<b>",
    "<mark ",
    "** a",
    "__a",
    "_a",
    "*a",
    "$a ",
    "\\",
    "` `` ",
    "@January 5, 2024",
  ];
  const started = performance.now();
  for (const piece of pieces) {
    // A fractional count is rounded down by repeat, so texts may be slightly shorter than the
    // length.
    const text = piece.repeat(length / piece.length);
    cleanNotionMarkup(text, mention);
    plainNotionText(text);
    wholeLineLink(text);
  }
  // A long run of blanks inside a line tests the trimming of line ends, which must not start anew
  // at each blank.
  cleanNotionMarkup(`a${" ".repeat(length)}b`);
  // Each of them would take minutes if its time grew with the square of its length.
  expect(performance.now() - started).toBeLessThan(10_000);
});
