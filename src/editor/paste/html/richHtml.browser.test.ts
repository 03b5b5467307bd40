/*
 * Pins down which blocks pasted HTML turns into, by comparing a one-line rendering of the result
 * with an expected string. `read` sends HTML through `parsePastedBlocks`, and `short` writes the
 * blocks down, calling itself for nested ones. The cases go from HTML with a structure of its own,
 * through list items written as paragraphs, to HTML whose plain text decides. The last test
 * watches for side effects of parsing, for which it needs the `window` and resource timing of a
 * browser.
 */
import { describe, expect, test } from "vitest";
import { parsePasteAmongText, parsePastedBlocks } from "../parsePastedBlocks.ts";
import type { PastedBlock } from "../pastedBlocks.ts";

/** Pasted blocks as one line: "kind:text", nested ones in braces. */
const short = (blocks: readonly PastedBlock[]): string =>
  blocks
    .map((block) => {
      if (block.type === "table") {
        // Commas part cells and semicolons part rows. `table!:A,B*C*;1,` is a header row over a
        // row whose last cell is empty, because `1` spans both columns.
        return `table${block.headerRow ? "!" : ""}:${block.rows.map((row) => row.join(",")).join(";")}`;
      }
      if (block.type === "image") return `image:${block.src}(${block.caption})`;
      if (block.type === "divider") return "---";
      const tick = block.checked === undefined ? "" : block.checked ? "[x]" : "[]";
      return `${block.type}:${tick}${block.content}${block.children?.length ? `{${short(block.children)}}` : ""}`;
    })
    .join(" / ");
/**
 * The HTML comes first here but second in `parsePastedBlocks`. With the plain text left empty,
 * what a case expects can only come from its HTML.
 */
const read = (html: string, text = "") => short(parsePastedBlocks(text, html));

describe("rich HTML", () => {
  // Each pair is the HTML, which also names the test, and the expected line. `h5` expects
  // `heading3` because `parseRichElement` caps the level with `Math.min(5, 3)`.
  test.each([
    [
      "<h1>One</h1><h5>Five</h5><p>a <b>bold</b> word</p>",
      "heading1:One / heading3:Five / paragraph:a **bold** word",
    ],
    ['<p><b style="font-weight: normal">not bold</b></p>', "paragraph:not bold"],
    ["<p><b>a</b><b>b <i>c</i></b>d</p>", "paragraph:**ab _c_**d"],
    ["<p>un<i>believ</i>able</p>", "paragraph:un*believ*able"],
    [
      '<p><span style="font-weight:700">key</span> and <span style="font-style:italic">more</span></p>',
      "paragraph:**key** and _more_",
    ],
    [
      '<p>see <a href="https://a.io/x_(y)">the <b>site</b> </a>!</p>',
      "paragraph:see [the **site**](https://a.io/x_%28y%29) !",
    ],
    [
      '<p><a href="https://a.io/">https://a.io</a> <a href="javascript:alert(1)">run</a></p>',
      "paragraph:https://a.io run",
    ],
    ["<p>a<br>b <span hidden>no</span><script>x()</script></p><p> </p>", "paragraph:a\nb"],
    [
      "<ul><li>a<ul><li>b</li></ul></li><li><input type=checkbox checked>c</li></ul>",
      "bulleted:a{bulleted:b} / todo:[x]c",
    ],
    ["<ol><li><p>a</p></li><ol><li>b</li></ol></ol>", "numbered:a{numbered:b}"],
    ["<details><summary>More</summary><p>x</p>y</details>", "toggle:More{paragraph:x / paragraph:y}"],
    ["<blockquote><p>q</p><h2>H</h2></blockquote><hr>", "quote:q / heading2:H / ---"],
    ["<pre>  a\n  <b>b</b>\n</pre>", "code:  a\n  b"],
    [
      '<figure><img src="https://a.io/s.png"><figcaption>Sunset</figcaption></figure>',
      "image:https://a.io/s.png(Sunset)",
    ],
    ['<p>x</p><img src="/here.png"><img src="file:///etc/passwd">', "paragraph:x"],
    ["<table><tr><th>A<th>B*C*</tr><tr><td colspan=2>1</table>", "table!:A,B*C*;1,"],
    ["<p>x</p><table><tr><td> </td></tr></table>", "paragraph:x"],
    ["<table><tr><td>a<table><tr><td>in</td></tr></table></td><td>b</td></tr></table>", "table:a\nin,b"],
    ["<table><tr><td rowspan=2>a<td>b</tr><tr><td>c</tr><tr><td>d<td>e</tr></table>", "table:a,b;,c;d,e"],
  ])("%s", (html, expected) => expect(read(html)).toBe(expected));
});

test("lists that a word processor writes as paragraphs become lists", () => {
  const item = (level: number, marker: string, text: string) =>
    `<p class=MsoListParagraph style='mso-list:l0 level${level} lfo1'><span style='mso-list:Ignore'>${marker}<span>&nbsp; </span></span>${text}</p>`;
  // `oat` and `soy` are on level 2 and so belong inside `milk`; `bread` goes back to level 1.
  // `cook` has the same style as `milk`, so its marker `1.` has to make it numbered.
  const html = `<p>Buy</p>${item(1, "·", "milk")}${item(2, "o", "oat")}${item(2, "o", "soy")}${item(1, "·", "bread")}<p>Then</p>${item(1, "1.", "cook")}`;
  expect(read(html)).toBe(
    "paragraph:Buy / bulleted:milk{bulleted:oat / bulleted:soy} / bulleted:bread / paragraph:Then / numbered:cook",
  );
});

test("HTML without structure leaves the lines to the plain text", () => {
  // A `div` is not in the `structure` selector of `parseRichHtml`, so the `# ` of the plain text
  // has to make the heading.
  expect(read("<div># Title</div>", "# Title")).toBe("heading1:Title");
  // Items without a list around them are no structure either. The tick still has to come from the
  // HTML, since the plain text has no trace of it.
  const boxes = "<div><li><input type=checkbox checked>one</li><li>two</li></div>";
  expect(read(boxes, "one\ntwo")).toBe("todo:[x]one / bulleted:two");
  // Among other text the same characters stay a paragraph and do not start a list.
  expect(short(parsePasteAmongText("- 5", "<span>- 5</span>"))).toBe("paragraph:- 5");
});

test("nothing in pasted HTML runs or loads", async () => {
  const marker = "__pastedCodeRan";
  parsePastedBlocks(
    "",
    `<p>x</p><img src="https://127.0.0.1:1/x" onerror="window.${marker}=1"><script>window.${marker}=1</script>`,
  );
  // A picture fails to load some time after parsing has returned. Without this pause the checks
  // would run before its `onerror` could.
  await new Promise((done) => setTimeout(done, 50));
  expect(marker in window).toBe(false);
  expect(performance.getEntriesByName("https://127.0.0.1:1/x")).toHaveLength(0);
});
