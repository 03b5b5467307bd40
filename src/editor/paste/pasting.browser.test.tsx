import { afterEach, beforeAll, expect, test } from "vitest";
import { page } from "vitest/browser";
import { writeList } from "../testing/listFixture.ts";
import { closePage, currentBlocks, markedText, openBlocks, openText } from "../testing/pageFixture.tsx";
import { htmlReader } from "./htmlReader.ts";

beforeAll(() => htmlReader.fetch());
afterEach(closePage);

/** Pastes as browsers do, into what has the focus. */
function paste(text: string, html: string, file?: File): void {
  const clipboardData = new DataTransfer();
  if (text) clipboardData.setData("text/plain", text);
  if (file) clipboardData.items.add(file);
  clipboardData.setData("text/html", html);
  document.activeElement?.dispatchEvent(
    new ClipboardEvent("paste", { clipboardData, bubbles: true, cancelable: true }),
  );
}

const nested = "<ul><li>one<ul><li>deep</li></ul></li></ul>";
const code = "<pre>a = 1\n*b*</pre>";
const tasks = '<ul><li><input type="checkbox" checked>done</li><li>more</li></ul>';
const toggle = "<details><summary>More</summary><p>x</p></details>";
const cell = "<table><tr><td>Total</td></tr></table>";

test.each([
  ["a nested list before text", "see |that", "one\ndeep", nested, "see one / - deepthat", "deep|that"],
  ["a nested list at the start", "|that", "one\ndeep", nested, "- one {- deepthat}", "deep|that"],
  [
    "a word with its blank",
    "Hello |world",
    "big ",
    "<span>big </span>",
    "Hello big world",
    "Hello big |world",
  ],
  ["a cell into a sentence", "The |: 5", "Total\n", cell, "The Total: 5", "The Total|: 5"],
  ["code into a sentence", "see |that", "a = 1\n*b*", code, "see  / ``` a = 1\n*b* / that", "|that"],
  ["code at the end", "see|", "a = 1\n*b*", code, "see / ``` a = 1\n*b*", "a = 1\n*b*|"],
  ["a ticked task at the start", "|that", "", tasks, "[x] done / - morethat", "more|that"],
  ["a closed toggle before text", "|that", "", toggle, "> More {x} / that", "|that"],
  ["italics in front of a letter", "un|able", "do", "<i>do</i>", "un*do*able", "un*do*|able"],
  ["a word of a title at the start", "| word", "One", "<h2>One</h2>", "One word", "One| word"],
  [
    "a paragraph and a picture",
    "a|b",
    "x",
    '<p>x</p><img src="data:image/png;base64,AA==">',
    "ax / (image) / b",
    "|b",
  ],
])("pasting %s", async (_name, before, text, html, blocks, caret) => {
  await openText(before);
  paste(text, html);
  await expect.poll(() => writeList(currentBlocks())).toBe(blocks);
  await expect.poll(markedText).toBe(caret);
});

test("a picture whose HTML names a file of another device comes from the clipboard itself", async () => {
  await openText("a|b");
  paste("", '<img src="file:///C:/Temp/clip_image001.png">', new File(["x"], "p.png", { type: "image/png" }));
  await expect.poll(() => writeList(currentBlocks())).toBe("a / (image) / b");
});

test("what is copied here looks like text elsewhere, not like its block", async () => {
  await openText("Big |title|", { type: "heading1" });
  const clipboardData = new DataTransfer();
  document.activeElement?.dispatchEvent(new ClipboardEvent("copy", { clipboardData, bubbles: true }));
  expect(clipboardData.getData("text/plain")).toBe("title");
  expect(clipboardData.getData("text/html")).toBe("title");
});

const column = "<table><tr><td>1</td></tr><tr><td>2<br>3</td></tr></table>";
const list = "<ul><li>one</li><li>two</li></ul>";

test.each([
  ["one cell", "Total\n", cell, "a Totalb|c / d|e"],
  ["a column of cells", '1\n"2\n3"\n', column, "1|c / 2\n3|e"],
  ["a column without its HTML", "1\r\n2\r\n", "", "1|c / 2|e"],
  ["lines of text", "1\n2", "", "a b|c / d|e"],
  ["a list", "·\tone\n·\ttwo", list, "a b|c / d|e"],
])("pasting into a table: %s", async (_name, text, html, after) => {
  await openBlocks([{ id: "t", type: "table", rows: ["a b|c", "d|e"].map((row) => row.split("|")) }]);
  const field = page.getByRole("textbox", { name: "Row 1, column 1" });
  await field.click();
  const textarea = field.element() as HTMLTextAreaElement;
  textarea.setSelectionRange(2, 2);
  paste(text, html);
  const rows = () => currentBlocks().flatMap((block) => (block.type === "table" ? block.rows : []));
  await expect
    .poll(() =>
      rows()
        .map((row) => row.join("|"))
        .join(" / "),
    )
    .toBe(after);
});
