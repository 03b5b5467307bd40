import { expect, test } from "vitest";
import type { Block, Page, Workspace } from "../records.ts";
import { page, paragraph, workspace } from "../testWorkspaces.ts";
import { rebaseWorkspace } from "./rebase.ts";
import { findRepeatedBlocks, settleRepeatedBlocks } from "./repeatedBlocks.ts";

const textsOf = ({ pages }: Pick<Workspace, "pages">) =>
  Object.fromEntries(
    Object.values(pages).map((one) => [
      one.id,
      one.blocks.map((block) => `${block.id}=${"content" in block ? block.content : block.type}`).join(" "),
    ]),
  );
const write = (from: Workspace, pageId: string, blocks: Block[]): Workspace => ({
  ...from,
  pages: { ...from.pages, [pageId]: { ...(from.pages[pageId] as Page), blocks } },
});

const start = workspace([
  page("old", [paragraph("x", "Hello"), paragraph("y")]),
  page("new", [paragraph("z")]),
]);
const moved = write(write(start, "old", [paragraph("y")]), "new", [paragraph("z"), paragraph("x", "Hello")]);

test("an edit follows a block that was moved to another page meanwhile, whichever side moved it", () => {
  const edited = write(start, "old", [paragraph("x", "Hello Ann"), paragraph("y")]);
  const joined = { old: "y=y", new: "z=z x=Hello Ann" };
  expect(textsOf(rebaseWorkspace(edited, start, moved))).toEqual(joined);
  expect(textsOf(rebaseWorkspace(moved, start, edited))).toEqual(joined);
});

test("a block that both moved to the same page keeps what both wrote in it", () => {
  const mine = write(moved, "new", [paragraph("z"), paragraph("x", "Hello Ann")]);
  const theirs = write(moved, "new", [paragraph("z"), paragraph("x", "Oh Hello")]);
  expect(textsOf(rebaseWorkspace(mine, start, theirs)).new).toBe("z=z x=Oh Hello Ann");
});

test("a block that stands on two pages stays on the first by id, and other text follows it", async () => {
  const toggle = (text: string, inner: string): Block =>
    ({ id: "x", type: "toggle", content: text, children: [paragraph("in", inner)] }) as Block;
  const { pages } = workspace([
    page("c", [toggle("Plan", "two")]),
    page("a", [toggle("Plan", "one"), paragraph("same")]),
    page("b", [paragraph("same")]),
  ]);
  const repeated = await findRepeatedBlocks(pages, ["b", "c"], async () => {});
  expect([...repeated.keys()].sort()).toEqual(["in", "same", "x"]);
  const settled = settleRepeatedBlocks(pages, repeated);
  expect(textsOf({ pages: settled })).toEqual({
    a: "x=Plan x-c=Plan same=same",
    b: "same-gone=",
    c: "x-gone=",
  });
  expect(settled.a?.blocks[1]).toMatchObject({ children: [{ id: "in-c", content: "two" }] });
  expect(settleRepeatedBlocks(settled, await findRepeatedBlocks(settled, ["a"], async () => {}))).toBe(
    settled,
  );
});
