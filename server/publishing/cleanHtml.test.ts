/*
 * Checks the HTML cleaner from both sides: what the block renderer writes must survive, and
 * foreign markup must come out as known elements or text. Samples of each block kind go through
 * the real renderer first, so a new tag or attribute there fails here until the cleaner knows it.
 * Further tests step through the generator by hand to count its pauses, push long input across its
 * internal cuts, and feed it random fragments.
 */
import fc from "fast-check";
import { expect, test } from "vitest";
import { renderBlocksHtml } from "../../src/model/export/html.ts";
import type { BlockOf } from "../../src/model/kinds/blockKind.ts";
import { blockKinds } from "../../src/model/kinds/blockKinds.ts";
import { createBlock } from "../../src/model/kinds/textKinds.ts";
import type { Block, BlockType } from "../../src/model/records.ts";
import { atOnce } from "../frame/turns.ts";
import { cleanHtml } from "./cleanHtml.ts";
import { pictureBytes } from "./inlinePictures.ts";

/**
 * Pictures leave the cleaner as objects between the buffers; they are turned back into data
 * addresses here, so that a result can be compared as one string.
 */
const clean = (html: string) =>
  atOnce(cleanHtml(html))
    .map((piece) =>
      Buffer.isBuffer(piece) ? piece.toString() : `data:image/${piece.type};base64,${piece.base64}`,
    )
    .join("");

const picture = "data:image/png;base64,AA==";
const row = { id: "r", cells: { name: "Tea & <cake>" } };

/** Something to write of every kind; what a kind writes of nothing would tell nothing. */
const samples: { readonly [Type in BlockType]: Partial<BlockOf<Type>> } = {
  paragraph: { content: "{red}a{red} **b** _c_ ++d++ ~~e~~ `f < g` ==h== [i](https://a.example/?x=1&y=2)" },
  heading1: { content: "**Hello** _there_ https://a.example/?x=1&y=2" },
  heading2: { content: "Two" },
  heading3: { content: "Three" },
  quote: { content: "one" },
  bulleted: { content: "a", children: [createBlock("paragraph", "b")] },
  numbered: { content: "a" },
  todo: { content: "done", checked: true },
  toggle: { content: "More", children: [createBlock("code", "a < b")] },
  callout: { content: "Look", calloutIcon: "💡", backgroundColor: "blue" },
  code: { content: "a < b" },
  divider: {},
  toc: {},
  breadcrumb: {},
  page: { pageId: "plan" },
  image: { dataUrl: picture, caption: 'a "b" & <c>', width: 50, alignment: "left" },
  embed: { url: "https://b.example/x", caption: "B" },
  file: { name: "a & b.pdf", transcript: "said" },
  equation: { expression: "a < b" },
  table: { rows: [["a", "b"]], headerRow: true, headerColumn: true },
  button: { label: "Go", actions: [{ id: "o", kind: "open", pageId: "", url: "https://b.example/" }] },
  columns: {
    columns: [
      { id: "1", width: 2, blocks: [createBlock("quote", "one")] },
      { id: "2", blocks: [createBlock("paragraph", "two")] },
    ],
  },
  database: { title: "Food", columns: [{ id: "name", name: "Name", type: "text" }], rows: [row] },
  view: {},
  addon: { preview: picture },
};
const writesNothing = ["toc", "breadcrumb", "view"];

test.each(Object.keys(samples) as BlockType[])("whatever a site has of the kind %s is kept", (type) => {
  const block = { ...blockKinds[type].make(), ...samples[type] } as Block;
  const html = renderBlocksHtml([block], {}, (id) => `./${id}`);
  // The cleaner adds these two attributes itself, so the expected text is the rendered HTML plus
  // them. Only bare tags are matched, as the renderer writes them.
  const expected = html
    .replace(/<(p|h1|h2|h3|li|summary|td|th|figcaption)>/g, '<$1 dir="auto">')
    .replaceAll("<img ", '<img loading="lazy" ');
  // Without this, a kind that suddenly renders nothing would still pass, since empty input gives
  // empty output.
  expect(html === "").toBe(writesNothing.includes(type));
  expect(clean(html)).toBe(expected);
  // A second pass drops the dir and loading it is given and writes its own, so they must not pile
  // up.
  expect(clean(clean(html))).toBe(clean(html));
});

// Unquoted attributes and capital tag names aren't in the form that is read, so their "<" becomes
// text. "&#106;" isn't decoded and leaves no parsable address, while the line break in
// "java\nscript:" is removed by the URL parser, which reveals the scheme. Elements left open are
// closed at the end.
test.each([
  ["<script>alert(1)</script>", "alert(1)"],
  ['<img src="https://a.b/c.png" onerror="alert(1)">', '<img loading="lazy" src="https://a.b/c.png">'],
  ["<img src=x onerror=alert(1)>", "&lt;img src=x onerror=alert(1)>"],
  ['<a href="javascript:alert(1)">x</a>', "<a>x</a>"],
  ['<a href="&#106;avascript:alert(1)">x</a>', "<a>x</a>"],
  ['<a href=" java\nscript:alert(1)">x</a>', "<a>x</a>"],
  ['<a href="./../../api">x</a>', "<a>x</a>"],
  ['<div class="columns evil" style="position:fixed">', '<div class="columns"></div>'],
  ['<figure style="width:50%;margin-inline:auto;background:url(x)">', "<figure></figure>"],
  ['<img src="data:text/html,x">', '<img loading="lazy">'],
  ["<svg><style><p>x</style></svg>", '<p dir="auto">x</p>'],
  ["</div></main><p>x</p></p>", '<p dir="auto">x</p>'],
  ["<!--<p>--><P>x", '&lt;!--<p dir="auto">-->&lt;P>x</p>'],
  ["a < b <", "a &lt; b &lt;"],
])("%s is made harmless", (html, expected) => expect(clean(html)).toBe(expected));

// Titles use the index, as one of the pieces is 100,000 letters long.
test.each(["<", "<x>", "<p>", "</p>", "<br>", "x".repeat(100_000)])(
  "others have their turns between many pieces of one kind, %#",
  (piece) => {
    const count = 1000;
    const work = cleanHtml(piece.repeat(count));
    // Each piece must cost at least one pause, even if nothing is written for it, such as a "</p>"
    // with nothing open or a "<p>" nested too deep. The long text makes 100,000,000 letters, which
    // at 65,536 a stretch is 1526 pauses.
    for (let pause = 0; pause < count; pause++) expect(work.next().done).toBe(false);
  },
);

test("long texts and pictures come through whole", () => {
  // Text is cut every 65,536 UTF-16 units. Emoji alone take two units and never straddle a cut;
  // with the "x" a repeat takes three, so the second cut would fall inside one and has to move
  // back a unit.
  for (const letters of ["x", "é", "😀", "x😀"]) {
    const text = letters.repeat(70_000);
    expect(clean(`<u>${text}</u>`)).toBe(`<u>${text}</u>`);
  }
  const bytes = Buffer.from(Array.from({ length: 1_000_001 }, (_, index) => index % 251));
  // Line breaks shift the decoder's cuts off multiples of four: its third stretch ends after
  // 776,219 letters, three too many, which must carry over to the next.
  const picture = { type: "png", base64: bytes.toString("base64").replace(/.{76}/g, "$&\n") };
  expect(Buffer.concat(atOnce(pictureBytes(picture))).equals(bytes)).toBe(true);
});

test("nothing but known elements and safe addresses ever comes out, and quickly", () => {
  const piece = fc.constantFrom(
    ...'<,>,",\',/,=, ,&,script,img,a,p,svg,src,href,style,onload,javascript:,data:,x,\n,<!--,-->,<a href=",<img src="'.split(
      ",",
    ),
  );
  // The only tags that these fragments may produce, spelled as the cleaner writes them. Once they
  // are taken out, a remaining "<" is one that slipped through.
  const tag =
    /<(?:\/?(?:p|a|img)|p dir="auto"|a href="(?:https?:|mailto:|tel:|\.\/)[^"<>]*"|img loading="lazy"(?: src="(?:https?:|data:image\/)[^"<>]*")?)>/g;
  fc.assert(
    fc.property(fc.array(piece, { maxLength: 40 }), (pieces) => {
      expect(clean(pieces.join("")).replace(tag, "")).not.toContain("<");
    }),
  );
  // Each of these repeats something unfinished or unbalanced 100,000 times, so that a search
  // starting over from every "<" would grow with the square of the length. The limit holds for all
  // of them together.
  const start = performance.now();
  for (const hostile of ["<", "<a ", '<a href="', "<p>", "<a b c", "</p>", '="'])
    clean(hostile.repeat(100_000));
  expect(performance.now() - start).toBeLessThan(5000);
});
