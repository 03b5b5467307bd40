/*
 * Feeds the parsers pairs of HTML and plain text as browsers, office programs, chats and code
 * editors write them, and compares the blocks that come out. Small builders wrap a row's content
 * in the markup of one program, and "short" turns the blocks into one line. Rows hold name, HTML,
 * text and result, while the parsers take the text before the HTML. The last table goes through
 * the parser for pasting among other text, where a lone cell or word is expected as a plain
 * paragraph.
 */
import { describe, expect, test } from "vitest";
import { parsePasteAmongText, parsePastedBlocks } from "./parsePastedBlocks.ts";
import type { PastedBlock } from "./pastedBlocks.ts";

/*
 * What programs put on the clipboard, in the form in which they write it, and what comes of it. Blocks
 * stand as "kind content", nested ones in braces.
 */

const short = (blocks: readonly PastedBlock[]): string =>
  blocks
    .map((block) => {
      // Cells are split by | and rows by ;, so a line break within a cell stays visible, as in
      // "table one\ntwo|b".
      if (block.type === "table") return `table ${block.rows.map((row) => row.join("|")).join(" ; ")}`;
      if (block.type === "image") return `image ${block.src}`;
      if (block.type === "divider") return "---";
      // Undefined prints nothing, which keeps a block without a tick state apart from a to-do that
      // is not ticked, "[ ]".
      const tick = block.checked === undefined ? "" : block.checked ? "[x]" : "[ ]";
      const inner = block.children?.length ? ` {${short(block.children)}}` : "";
      // The blank after the kind is always there, so an empty paragraph prints as "paragraph " and
      // blanks that lead the content count: "  two" gives three in a row.
      return `${block.type}${tick} ${block.content}${inner}`;
    })
    .join(" / ");

/** Browsers give what they copy the styles that it had on the page. */
const chromium = (more = "") =>
  `style="color: rgb(0, 0, 0); font-family: Georgia; font-style: normal; white-space: normal; ` +
  `text-decoration-thickness: initial; text-decoration-style: initial; ${more}"`;
const word = (content: string) =>
  `<html xmlns:o="urn:schemas-microsoft-com:office:office"><head><meta name=Generator content="Microsoft Word 15">` +
  `<style><!-- p.MsoNormal {margin:0cm;} --></style></head><body lang=EN-US style='word-wrap:break-word'>` +
  `<!--StartFragment-->${content}<!--EndFragment--></body></html>`;
/**
 * The fragment markers stand inside the table, so what is passed in must be whole rows.
 */
const excel = (rows: string) =>
  `<html xmlns:x="urn:schemas-microsoft-com:office:excel"><body link="#0563C1"><table border=0 cellpadding=0 ` +
  `width=64 style='border-collapse:collapse;width:48pt'><!--StartFragment--><col width=64>${rows}<!--EndFragment-->` +
  `</table></body></html>`;
/**
 * The outer "b" has a normal weight and holds whole paragraphs and lists; read by its tag alone it
 * would make everything bold.
 */
const docs = (content: string) =>
  `<meta charset='utf-8'><b style="font-weight:normal;" id="docs-internal-guid-1">${content}</b>`;
/**
 * The given style comes last, so its background wins over the transparent one and "c" ends up
 * marked as ==c==. It replaces the default weight and decoration instead of adding to them.
 */
const docsText = (text: string, style = "font-weight:400;text-decoration:none") =>
  `<span style="font-family:Arial,sans-serif;background-color:transparent;white-space:pre;white-space:pre-wrap;${style}">${text}</span>`;
/**
 * The item itself is the checkbox, so markChecklists reads aria-checked from it and removes the
 * picture that is its first child. A ticked item is struck through as well, but the result should
 * show only the tick.
 */
const docsBox = (text: string, isTicked: boolean) =>
  `<li role="checkbox" aria-checked="${isTicked}" style="list-style-type:none" aria-level="1"><img ` +
  `src="data:image/png;base64,iVBORw0KGgo=" width="17.6px" height="17.6px" alt="" aria-roledescription="checkbox">` +
  `<p style="display:inline-block">${docsText(text, isTicked ? "text-decoration:line-through" : "")}</p></li>`;
/**
 * There is no "pre" here: gatherEditorLines has to know the code by its kept white space and its
 * letters of one width.
 */
const codeEditor = (lines: string) =>
  `<meta charset='utf-8'><div style="color: #d4d4d4;background-color: #1e1e1e;font-family: Menlo, Monaco, ` +
  `'Courier New', monospace;font-weight: normal;white-space: pre;">${lines}</div>`;

// Styles passed to chromium come after its own and win: my_var_x gets a monospace font in place of
// Georgia and becomes code.
describe("web pages", () => {
  // Some rows have HTML and text that disagree. The card's text includes "Result", which the page
  // hides from view, and the formula stands there twice, as MathML and as drawn letters, of which
  // only the first may count. In the row about kept lines the HTML has just a bare line break,
  // which would normally fold into a blank, yet two paragraphs are expected.
  test.each([
    [
      "part of a paragraph, from Chromium",
      `<span ${chromium("display: inline !important;")}>some </span><b ${chromium()}>bold</b><span ${chromium()}> and </span><a href="https://a.io/x" ${chromium()}>link</a>`,
      "some bold and link",
      "paragraph some **bold** and [link](https://a.io/x)",
    ],
    [
      "part of a paragraph, from Firefox",
      'some <b>bold</b> <a href="https://a.io/x">link</a>',
      "some bold link",
      "paragraph some **bold** [link](https://a.io/x)",
    ],
    [
      "a single link",
      '<a href="https://a.io/x">the site</a>',
      "the site",
      "paragraph [the site](https://a.io/x)",
    ],
    [
      "a piece of code within a sentence",
      `<span ${chromium("font-family: monospace;")}>my_var_x</span>`,
      "my_var_x",
      "paragraph `my_var_x`",
    ],
    [
      "lines that a style keeps apart, which Firefox does not copy",
      "line <b>one</b>\n  two",
      "line one\n  two",
      "paragraph line **one** / paragraph   two",
    ],
    [
      "items of a list without the list, from Firefox",
      "<li>one</li><li>two <i>b</i></li>",
      "one\ntwo b",
      "bulleted one / bulleted two _b_",
    ],
    [
      "a link around a whole card, and what only screen readers are told",
      '<h5 class="sr-only">Result</h5><a href="https://a.io/x"><h3>The <i>site</i></h3><div>a.io/x</div></a>',
      "Result\nThe site\na.io/x",
      "heading3 [The _site_](https://a.io/x) / paragraph a.io/x",
    ],
    [
      "raised digits, small pictures and formulas",
      '<p>10<sup>6</sup> <img src="https://a.io/flag.png" width="23" height="15"> so <span class="katex"><math><semantics><mfrac><mi>a</mi><msup><mi>b</mi><mn>2</mn></msup></mfrac></semantics></math><span aria-hidden="true">ab2</span></span></p>',
      "106 so ab2",
      "paragraph 10⁶ so $$\\frac{a}{b^2}$$",
    ],
    [
      "a paragraph whose style makes it bold, and a word that is not",
      `<p ${chromium("font-weight: 700;")}>all <span style="font-weight: 400;">but</span> this</p>`,
      "all but this",
      "paragraph **all** but **this**",
    ],
  ])("%s", (_name, html, text, expected) => expect(short(parsePastedBlocks(text, html))).toBe(expected));
});

describe("word processors and mail", () => {
  // Nesting is written in different ways: the web document puts the inner list beside its item
  // rather than in it, and the lists of one item each are separate, with only data-aria-level to
  // tell their depth. Both must give "bulleted one {bulleted deep}". In the newsletter the tables
  // are mere layout, so no table block may come out, nor an image for the picture of one pixel.
  test.each([
    [
      "styles for other scripts are not those of the text",
      word(
        "<p class=MsoNormal><b style='mso-bidi-font-weight:normal'>Bold</b> and <span\nstyle='mso-bidi-font-weight:bold'>plain</span><o:p></o:p></p>",
      ),
      "Bold and plain\r\n",
      "paragraph **Bold** and plain",
    ],
    [
      "paragraphs in a cell",
      word(
        "<table class=MsoTableGrid><tr><td><p class=MsoNormal>one<o:p></o:p></p><p class=MsoNormal>two</p></td><td><p>b</p></td></tr></table>",
      ),
      "one\r\ntwo\tb\r\n",
      "table one\ntwo|b",
    ],
    [
      "a document on the web",
      docs(
        `<p dir="ltr">${docsText("a ")}${docsText("b", "font-weight:700")}${docsText(" c", "background-color:#ffff00")}</p><ul><li aria-level="1"><p role="presentation">${docsText("one")}</p></li><ul><li aria-level="2"><p>${docsText("deep")}</p></li></ul></ul>`,
      ),
      "a b c\none\ndeep",
      "paragraph a **b** ==c== / bulleted one {bulleted deep}",
    ],
    [
      "a checklist of a document on the web",
      docs(`<ul>${docsBox("done", true)}${docsBox("open", false)}</ul>`),
      "done\nopen",
      "todo[x] done / todo[ ] open",
    ],
    [
      "lists of one item each that say how deep they stand",
      '<div class="ListContainerWrapper"><ul><li data-aria-level="1"><p>one<span class="EOP">&nbsp;</span></p></li></ul></div><div class="ListContainerWrapper"><ul><li data-aria-level="2"><p>deep</p></li></ul></div>',
      "one\ndeep",
      "bulleted one {bulleted deep}",
    ],
    [
      "a mail made of lines, with a list",
      '<div dir="ltr">Hi <b>Ann</b>,<div><br></div><div>bring <a href="https://a.io/x">this</a>:</div><ul><li>tea</li></ul></div>',
      "Hi Ann,\n\nbring this:\n- tea",
      "paragraph Hi **Ann**, / paragraph  / paragraph bring [this](https://a.io/x): / bulleted tea",
    ],
    [
      "a newsletter that is laid out with tables",
      '<table role="presentation"><tr><td><table><tr><td><h1>News</h1></td></tr><tr><td><p>Hello</p><img src="https://a.io/t.gif" width=1 height=1></td></tr></table></td></tr></table>',
      "News\nHello",
      "heading1 News / paragraph Hello",
    ],
  ])("%s", (_name, html, text, expected) => expect(short(parsePastedBlocks(text, html))).toBe(expected));
});

describe("chats", () => {
  // An emoji picture is read from its alt text when that is the emoji itself; where it only says
  // :+1:, the 1f44d in the file name gives 👍. The three lists side by side get their nesting from
  // data-indent alone.
  test.each([
    [
      "emoji as pictures",
      '<span style="white-space: pre-wrap;">Bravo </span><img src="data:image/gif;base64,R0lGODlhAQABAAAAACw=" alt="👏🏽" class="emoji"><span> all</span>',
      "Bravo 👏🏽 all",
      "paragraph Bravo 👏🏽 all",
    ],
    [
      "emoji that only their file names",
      'Nice <img src="https://a.io/emoji-assets/14.0/1f44d@2x.png" alt=":+1:" style="width: 22px; height: 22px;"> work',
      "Nice :+1: work",
      "paragraph Nice 👍 work",
    ],
    [
      "nested lists side by side",
      '<ul data-indent="0"><li>one</li></ul><ul data-indent="1"><li>deep <b>er</b></li></ul><ol data-indent="0"><li>two</li></ol>',
      "one\ndeep er\ntwo",
      "bulleted one {bulleted deep **er**} / numbered two",
    ],
    [
      "lines that look like Markdown keep their marks",
      '<div>- <a href="https://a.io/x">this</a></div><div>and <b>that</b></div>',
      "- this\nand that",
      "bulleted [this](https://a.io/x) / paragraph and **that**",
    ],
  ])("%s", (_name, html, text, expected) => expect(short(parsePastedBlocks(text, html))).toBe(expected));
});

describe("code", () => {
  // The class gives the language "bash", by which isHeader knows the label "Bash" and removes it.
  // "Run" stays, since dropHeader stops at the first element it finds in front of the box or its
  // frame.
  const shell = '<code class="hljs language-bash">npm i\nnpm start\n</code>';
  // In the editor row each "div" ends its line and the "br" between two of them adds one more
  // break, hence the empty line before "deep". "- name" must stay code and not turn into a list
  // item. Numbered lines lose the cells with the numbers, and each other cell becomes a line that
  // keeps its indent.
  test.each([
    ["line breaks as elements", "<pre>a=1<br>b=2</pre>", "a=1\nb=2", "code a=1\nb=2"],
    [
      "a box with its header inside",
      `<pre><div><div><span>bash</span><button><svg></svg>Copy code</button></div><div>${shell}</div></div></pre>`,
      "bash\nCopy code\nnpm i\nnpm start",
      "code npm i\nnpm start",
    ],
    [
      "a box under its header",
      `<p>Run</p><div><div>Bash</div><div><pre>${shell}</pre></div></div>`,
      "Run\nBash\nnpm i\nnpm start",
      "paragraph Run / code npm i\nnpm start",
    ],
    [
      "an editor program",
      codeEditor(
        '<div><span style="color: #6a9955;"># install</span></div><div><span>- name: </span>x</div><br><div>    deep: 1</div>',
      ),
      "# install\n- name: x\n\n    deep: 1",
      "code # install\n- name: x\n\n    deep: 1",
    ],
    [
      "a terminal",
      "<DIV STYLE=\"display:inline-block;white-space:pre;font-family:'Cascadia Mono',monospace;\"><SPAN>dir</SPAN><BR><SPAN>a  b</SPAN></DIV>",
      "dir\r\na  b",
      "code dir\na  b",
    ],
    [
      "numbered lines",
      '<table><tr><td data-line-number="1"></td><td><span>a</span> = 1</td></tr><tr><td data-line-number="2"></td><td>  b</td></tr></table>',
      "a = 1\n  b",
      "code a = 1\n  b",
    ],
  ])("%s", (_name, html, text, expected) => expect(short(parsePastedBlocks(text, html))).toBe(expected));
});

// The same markup gives less structure here: one cell is no table, a word of a heading is no
// heading, and a word from a code editor becomes code within the line instead of a block. Two
// cells still make a table. The blank behind "big " has to survive, or the word would run into the
// text after it.
test.each([
  [
    "a cell of a spreadsheet",
    excel("<tr height=20><td class=xl65>Total</td></tr>"),
    "Total\r\n",
    "paragraph Total",
  ],
  ["a word of a title", `<h2 ${chromium()}>second</h2>`, "second", "paragraph second"],
  [
    "a word with its blank",
    word("<p class=MsoNormal><span lang=EN-US>big </span></p>"),
    "big ",
    "paragraph big ",
  ],
  ["a word of code", codeEditor("<div><span>my_var_x</span></div>"), "my_var_x", "paragraph `my_var_x`"],
  ["several cells", excel("<tr><td>a</td><td>b</td></tr>"), "a\tb\r\n", "table a|b"],
])("among other text: %s", (_name, html, text, expected) =>
  expect(short(parsePasteAmongText(text, html))).toBe(expected),
);
