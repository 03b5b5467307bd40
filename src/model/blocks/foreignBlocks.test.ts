/*
 * Checks how pages, trashes and pasted blocks of unknown shape are received. What is sound comes
 * back as the very same object, and the rest is mended until it can be read, without losing the
 * texts around it. `isBlock` is stricter: it mends nothing and just says yes or no.
 */
import { expect, test } from "vitest";
import type { Block, Page } from "../records.ts";
import { isBlock, soundPage, soundTrash } from "./foreignBlocks.ts";
import { blockSearchEntries, blocksToPlainText } from "./plainText.ts";

const text = (id: string, more: object = {}) => ({ id, type: "paragraph", content: id, ...more });
/**
 * Takes anything for `blocks`, while the other fields are sound, so that whatever gets mended is
 * due to the blocks.
 */
const page = (blocks: unknown): unknown => ({
  id: "p",
  parentId: null,
  title: "Plan",
  icon: "",
  blocks,
  createdAt: 1,
  updatedAt: 1,
  invented: { later: true },
});
const mended = (...blocks: unknown[]) => soundPage("p", page(blocks)).blocks;

test("a page that holds is taken as it is, with what later versions put into it", () => {
  const sound = page([
    text("a", { glow: 5 }),
    { id: "t", type: "toggle", content: "", children: [text("b")] },
  ]);
  expect(soundPage("p", sound)).toBe(sound);
});

/**
 * Each value is put into each field listed below, and also stands as a block by itself.
 */
const junk = [null, 5, "x", [], {}, [null], [5], [{}], { a: 1 }, true, Number.NaN];
/**
 * "constructor" is a name that every plain object inherits, so a kind looked up without care would
 * seem to exist.
 */
const fields: Record<string, string[]> = {
  paragraph: ["id", "content", "children"],
  toggle: ["content", "children"],
  columns: ["columns"],
  table: ["rows"],
  database: ["title", "columns", "rows", "views", "templates"],
  view: ["layout"],
  button: ["label", "template", "actions"],
  image: ["dataUrl", "width"],
  unheardOf: ["content", "children"],
  constructor: ["content"],
};

test.each(Object.entries(fields))(
  "whatever stands in a block of kind %s, its page can be read",
  (type, names) => {
    // One block per field and value: a toggle's two fields and eleven values make 22. They all
    // share the id "x".
    const broken = names.flatMap((name) => junk.map((value) => ({ id: "x", type, [name]: value })));
    const blocks = mended(text("first"), { type }, ...broken, ...junk, text("last"));
    expect(blocksToPlainText(blocks)).toEqual(expect.arrayContaining(["first", "last"]));
    expect(() => blockSearchEntries(blocks)).not.toThrow();
    // Holds even for `{ type }`, which came without an id.
    expect(blocks.every((block) => typeof block.id === "string" && block.id)).toBe(true);
    // Once mended, it holds.
    expect(mended(...blocks)).toEqual(blocks);
  },
);

test("blocks nested without end keep their texts, in order", () => {
  // Built from the inside out, so "t0" ends up outermost with 2000 toggles around "t2000".
  let nested: object = text("t2000");
  for (let level = 1999; level >= 0; level--) {
    nested = { id: `t${level}`, type: "toggle", content: `t${level}`, open: true, children: [nested] };
  }
  const texts = Array.from({ length: 2001 }, (_unused, level) => `t${level}`);
  expect(blocksToPlainText(mended(nested, text("last")))).toEqual([...texts, "last"]);
  // The same nesting that a page can be mended from is refused as a block to paste.
  expect(isBlock(nested)).toBe(false);
});

test("fields of the page itself hold, too", () => {
  const strange = {
    title: 5,
    icon: {},
    cover: 7,
    coverPosition: "x",
    dailyDate: 9,
    comments: [null, { text: 1 }],
  };
  // The id comes from the first argument. Numbers become text where text is expected, an unusable
  // cover or date is left out, and the comment that is null disappears.
  expect(soundPage("p", strange)).toEqual({
    id: "p",
    parentId: null,
    title: "5",
    icon: "",
    blocks: [],
    createdAt: 0,
    updatedAt: 0,
    comments: [{ id: "", authorId: "", authorName: "", text: "1", createdAt: 0 }],
  });
});

test("a trash keeps the entries that hold a page", () => {
  const entry = { page: page([]) as Page, descendants: [] as Page[], rootIndex: 0, trashedAt: 1 };
  const sound = [entry];
  expect(soundTrash(sound)).toBe(sound);
  // Entries without a usable page are dropped, `{ page: {} }` among them. The last one stays,
  // loses its null descendant and gets 0 for the missing time.
  expect(soundTrash([null, {}, { page: {} }, { page: entry.page, descendants: [null] }])).toEqual([
    { ...entry, trashedAt: 0 },
  ]);
  expect(soundTrash("none")).toEqual([]);
});

// An unknown kind is refused, and so is a set of columns whose fault lies a level down.
test.each<[block: unknown, holds: boolean]>([
  [text("a"), true],
  [{ ...text("a"), content: 5 }, false],
  [{ id: "a", type: "unheardOf", content: "" }, false],
  [{ id: "a", type: "columns", columns: [{ id: "c", blocks: [{}] }] }, false],
])("%j may be pasted: %s", (block, holds) => {
  expect(isBlock(block as Block)).toBe(holds);
});
