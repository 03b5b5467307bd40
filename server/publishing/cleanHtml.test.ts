import fc from "fast-check";
import { expect, test } from "vitest";
import { renderBlocksHtml } from "../../src/model/export/html.ts";
import type { Block } from "../../src/model/records.ts";
import { atOnce } from "../frame/turns.ts";
import { cleanHtml } from "./cleanHtml.ts";
import { pictureBytes } from "./inlinePictures.ts";

const clean = (html: string) =>
  atOnce(cleanHtml(html))
    .map((piece) =>
      Buffer.isBuffer(piece) ? piece.toString() : `data:image/${piece.type};base64,${piece.base64}`,
    )
    .join("");

test("whatever the interface writes for a site is kept", () => {
  const picture = {
    id: "i",
    type: "image" as const,
    dataUrl: "data:image/png;base64,AA==",
    fileName: "",
    caption: 'a "b" & <c>',
    alt: "",
    width: 50,
    alignment: "left" as const,
  };
  const blocks: Block[] = [
    { id: "h", type: "heading1", content: "**Hello** _there_ https://a.example/?x=1&y=2" },
    { id: "t", type: "todo", content: "done", checked: true },
    { id: "g", type: "toggle", content: "More", children: [{ id: "c", type: "code", content: "a < b" }] },
    { id: "o", type: "callout", content: "Look", icon: "💡" },
    picture,
    { id: "e", type: "embed", url: "https://b.example/x", caption: "B" },
    { id: "p", type: "page", pageId: "plan" },
    {
      id: "l",
      type: "columns",
      columns: [
        { id: "1", width: 2, blocks: [{ id: "q", type: "quote", content: "one" }] },
        { id: "2", blocks: [{ id: "x", type: "table", rows: [["a", "b"]], headerRow: true }] },
      ],
    },
  ] as Block[];
  const html = renderBlocksHtml(blocks, {}, (id) => `./${id}`);
  const expected = html
    .replace(/<(p|h1|li|summary|td|th|figcaption)>/g, '<$1 dir="auto">')
    .replaceAll("<img ", '<img loading="lazy" ');
  expect(clean(html)).toBe(expected);
  expect(clean(clean(html))).toBe(clean(html));
});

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

test.each(["<", "<x>", "<p>", "</p>", "<br>", "x".repeat(100_000)])(
  "others have their turns between many %s",
  (piece) => {
    const count = 1000;
    const work = cleanHtml(piece.repeat(count));
    for (let pause = 0; pause < count; pause++) expect(work.next().done).toBe(false);
  },
);

test("long texts and pictures come through whole", () => {
  for (const letters of ["x", "é", "😀", "x😀"]) {
    const text = letters.repeat(70_000);
    expect(clean(`<u>${text}</u>`)).toBe(`<u>${text}</u>`);
  }
  const bytes = Buffer.from(Array.from({ length: 1_000_001 }, (_, index) => index % 251));
  const picture = { type: "png", base64: bytes.toString("base64").replace(/.{76}/g, "$&\n") };
  expect(Buffer.concat(atOnce(pictureBytes(picture))).equals(bytes)).toBe(true);
});

test("nothing but known elements and safe addresses ever comes out, and quickly", () => {
  const piece = fc.constantFrom(
    ...'<,>,",\',/,=, ,&,script,img,a,p,svg,src,href,style,onload,javascript:,data:,x,\n,<!--,-->,<a href=",<img src="'.split(
      ",",
    ),
  );
  const tag =
    /<(?:\/?(?:p|a|img)|p dir="auto"|a href="(?:https?:|mailto:|tel:|\.\/)[^"<>]*"|img loading="lazy"(?: src="(?:https?:|data:image\/)[^"<>]*")?)>/g;
  fc.assert(
    fc.property(fc.array(piece, { maxLength: 40 }), (pieces) => {
      expect(clean(pieces.join("")).replace(tag, "")).not.toContain("<");
    }),
  );
  const start = performance.now();
  for (const hostile of ["<", "<a ", '<a href="', "<p>", "<a b c", "</p>", '="'])
    clean(hostile.repeat(100_000));
  expect(performance.now() - start).toBeLessThan(5000);
});
