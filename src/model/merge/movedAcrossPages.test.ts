/*
 * Merges workspaces in which a block left one page for another while the other side edited it,
 * split it, joined it or moved it too. The helpers build a base and two sides as plain values,
 * `rebaseWorkspace` takes them as local, base, remote, and the result is flattened to short
 * strings per page for comparison. Most cases run with the sides swapped as well, since neither
 * side may lose words by being the remote one. The last test takes another path: one set of pages
 * that already holds the same block twice, settled without any base.
 */
import { expect, test } from "vitest";
import type { Block, Page, Workspace } from "../records.ts";
import { page, paragraph, workspace } from "../workspaceFixture.ts";
import { rebaseWorkspace } from "./rebase.ts";
import { findRepeatedBlocks, settleRepeatedBlocks } from "./repeatedBlocks.ts";

/**
 * Shows top-level blocks only, in page order; a block without content gives its type. Nested
 * blocks need `linesOf` or a check of their own.
 */
const textsOf = ({ pages }: Pick<Workspace, "pages">) =>
  Object.fromEntries(
    Object.values(pages).map((one) => [
      one.id,
      one.blocks.map((block) => `${block.id}=${"content" in block ? block.content : block.type}`).join(" "),
    ]),
  );
/**
 * Copies the workspace, the page map and the page, so `from` stays intact and can still serve as
 * the base. The page must exist already, as the cast hides a missing one.
 */
const write = (from: Workspace, pageId: string, blocks: Block[]): Workspace => ({
  ...from,
  pages: { ...from.pages, [pageId]: { ...(from.pages[pageId] as Page), blocks } },
});

const start = workspace([
  page("old", [paragraph("x", "Hello"), paragraph("y")]),
  page("new", [paragraph("z")]),
]);
/**
 * The block keeps its id `x` on the new page; that id is what ties the two places together.
 */
const moved = write(write(start, "old", [paragraph("y")]), "new", [paragraph("z"), paragraph("x", "Hello")]);

test("an edit follows a block that was moved to another page meanwhile, whichever side moved it", () => {
  const edited = write(start, "old", [paragraph("x", "Hello Ann"), paragraph("y")]);
  const joined = { old: "y=y", new: "z=z x=Hello Ann" };
  expect(textsOf(rebaseWorkspace(edited, start, moved))).toEqual(joined);
  expect(textsOf(rebaseWorkspace(moved, start, edited))).toEqual(joined);
});

// Page "new" has no `x` in the base, so the common text "Hello" has to come from page "old".
// Against it one side added " Ann" at the end and the other "Oh " in front, which gives "Oh Hello
// Ann".
test("a block that both moved to the same page keeps what both wrote in it", () => {
  const mine = write(moved, "new", [paragraph("z"), paragraph("x", "Hello Ann")]);
  const theirs = write(moved, "new", [paragraph("z"), paragraph("x", "Oh Hello")]);
  expect(textsOf(rebaseWorkspace(mine, start, theirs)).new).toBe("z=z x=Oh Hello Ann");
});

const holding = (inner: Block[], id = "holder"): Block =>
  ({ id, type: "toggle", content: "Plan", open: true, children: inner }) as Block;
/** The lines of all pages, sorted: where a block stands that came from both sides depends on who merges. */
const linesOf = ({ pages }: Workspace) => {
  // Goes into children too, so a line counts wherever it is nested.
  const read = (blocks: Block[]): string[] =>
    blocks.flatMap((block) => [
      `${block.id}=${"content" in block ? block.content : ""}`,
      ...read(block.children ?? []),
    ]);
  return Object.fromEntries(Object.values(pages).map((one) => [one.id, read(one.blocks).sort().join(" / ")]));
};

const [one, two] = [paragraph("x", "one two"), paragraph("y", "three")];
/**
 * A split of "one two": `x` keeps "one " with its trailing blank, and the rest gets the new id
 * `n`. That blank is why the expected strings have two blanks before a slash.
 */
const [begun, rest] = [paragraph("x", "one "), paragraph("n", "two")];
const joinedLine = paragraph("x", "one two three");
/**
 * `old` is page a, while page b starts empty. Each side is given as its blocks on a and on b, and
 * the two strings are the lines expected on a and on b. An id ending in "-gone" is the empty line
 * left on a page whose last block was taken out.
 */
const carried: Record<
  string,
  [old: Block[], mine: [Block[], Block[]], theirs: [Block[], Block[]], string, string]
> = {
  "splits a line in a block that they carry away": [
    [holding([one, two])],
    [[holding([begun, rest, two])], []],
    [[], [holding([one, two])]],
    "holder-gone=",
    "holder=Plan / n=two / x=one  / y=three",
  ],
  "joins two lines in a block that they carry away": [
    [holding([one, two])],
    [[holding([joinedLine])], []],
    [[], [holding([one, two])]],
    "holder-gone=",
    "holder=Plan / x=one two three",
  ],
  "joins a line to one that they carry away and write in": [
    [one, two],
    [[joinedLine], []],
    [[two], [paragraph("x", "zero one two")]],
    "x-gone=",
    "x=zero one two three",
  ],
  "splits a line before both carry it away": [
    [one, two],
    [[rest, two], [begun]],
    [[two], [one]],
    "n=two / y=three",
    "x=one ",
  ],
  "takes a line out of a block that both carry away": [
    [holding([one, two])],
    [[], [one, holding([two])]],
    [[], [holding([one, two])]],
    "",
    "holder=Plan / x=one two / y=three",
  ],
};
test.each(Object.entries(carried))(
  "no line is lost when somebody %s",
  (_name, [old, mine, theirs, left, right]) => {
    const [before, here, there] = [[old, []], mine, theirs].map(([a = [], b = []]) =>
      workspace([page("a", a), page("b", b)]),
    ) as [Workspace, Workspace, Workspace];
    // One expectation serves both directions, so the outcome must not depend on who merges.
    for (const [local, remote] of [
      [here, there],
      [there, here],
    ] as const) {
      expect(linesOf(rebaseWorkspace(local, before, remote))).toEqual({ a: left, b: right });
    }
  },
);

test("a table that was carried away and written in stands once, with what others wrote in it meanwhile", () => {
  const table = (first: string, second: string): Block => ({
    id: "table",
    type: "database",
    title: "Tasks",
    view: "table",
    columns: [
      { id: "name", name: "Name", type: "text" },
      { id: "state", name: "State", type: "status", options: ["Open", "Done"] },
    ],
    rows: [first, second].map((cells, at) => {
      // "Call Ann: Open" becomes the name "Call Ann" and the state "Open". Row ids come from the
      // position, so rows match across versions only while their order is the same.
      const [name = "", state = ""] = cells.split(": ");
      return { id: `row${at}`, cells: { name, state } };
    }),
  });
  // One side carries the table to b, drops "old" and sets the first row to Done; the other leaves
  // it on a and changes the second row. Both states and "soon" arrive on b, and "old" comes back.
  const [before, here, there] = [
    [[table("Buy old bread: Open", "Call Ann: Open")], []],
    [[], [table("Buy bread: Done", "Call Ann: Open")]],
    [[table("Buy old bread: Open", "Call Ann soon: Done")], []],
  ].map(([a, b]) => workspace([page("a", a), page("b", b)])) as [Workspace, Workspace, Workspace];
  for (const [local, remote] of [
    [here, there],
    [there, here],
  ] as const) {
    const { a, b } = rebaseWorkspace(local, before, remote).pages;
    expect(a?.blocks.map(({ id }) => id)).toEqual(["table-gone"]);
    // The copy without a word may be the older one.
    expect(b?.blocks).toEqual([table("Buy old bread: Done", "Call Ann soon: Done")]);
  }
});

test("a block that stands on two pages stays on the first by id, with what the other copy has", async () => {
  const toggle = (text: string, inner: string): Block =>
    ({ id: "x", type: "toggle", content: text, children: [paragraph("in", inner)] }) as Block;
  // Page c is listed first, so keeping `x` on a shows that the id decides and not the order of the
  // list.
  const { pages } = workspace([
    page("c", [toggle("Plan", "two")]),
    page("a", [toggle("Plan", "one"), paragraph("same")]),
    page("b", [paragraph("same")]),
  ]);
  // Only b and c are named, yet `x` and `same` also stand on a: the search has to look beyond the
  // named pages for the other copies.
  const repeated = await findRepeatedBlocks(pages, ["b", "c"], async () => {});
  expect([...repeated.keys()].sort()).toEqual(["in", "same", "x"]);
  const settled = settleRepeatedBlocks(pages, repeated);
  expect(textsOf({ pages: settled })).toEqual({
    a: "x=Plan same=same",
    b: "same-gone=",
    c: "x-gone=",
  });
  // `textsOf` does not show children, so the joined text of the nested line is checked here: "one"
  // from a, then "two" from c.
  expect(settled.a?.blocks[0]).toMatchObject({ children: [{ id: "in", content: "one two" }] });
  // `toBe` asks for the very same map: settling pages without repeated blocks must not make a
  // copy.
  expect(settleRepeatedBlocks(settled, await findRepeatedBlocks(settled, ["a"], async () => {}))).toBe(
    settled,
  );
});
