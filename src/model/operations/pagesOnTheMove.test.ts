/*
 * Plays random sequences of moves, deletions, restores and link edits on a small tree and checks
 * the same rules after every step. Each step feeds its result to the next, so pages often sit in
 * the trash or in odd places when they are picked. No step makes a new page, which is why the ids
 * of the start must always add up.
 */
import fc from "fast-check";
import { expect, test } from "vitest";
import { isPasswordLocked } from "../pageRules.ts";
import { topLevelPages, withDescendants } from "../pageTree.ts";
import type { Block, Workspace } from "../records.ts";
import { deepFreeze, page, paragraph, workspace } from "../workspaceFixture.ts";
import { changePageBlocks } from "./changePages.ts";
import { moveBlockToPage } from "./moveBlock.ts";
import { movePage } from "./movePage.ts";
import { moveToTrash, restoreFromTrash } from "./trash.ts";

const link = (pageId: string, id = `link-${pageId}`): Block => ({ id, type: "page", pageId });

/** safe, behind the notes password > (a > deep, b), open, last */
const start: Workspace = deepFreeze(
  workspace([
    page("safe", [paragraph("x"), link("a"), link("b")], { passwordLocked: true }),
    page("a", [link("deep")], { parentId: "safe" }),
    page("b", [], { parentId: "safe" }),
    page("deep", [], { parentId: "a" }),
    page("open", [paragraph("y")]),
    page("last"),
  ]),
);
/**
 * Only safe carries the flag at the start; the others are locked through their parents.
 */
const secret = ["safe", "a", "b", "deep"];

/** The pages of a step; an id that names none changes nothing. */
type Step = (current: Workspace, one: string, other: string) => Workspace;

const steps: Record<string, Step> = {
  "move below": (current, one, other) => movePage(current, one, other),
  "move to the top": (current, one, other) => movePage(current, one, null, other),
  delete: (current, one) => moveToTrash(current, one),
  restore: (current, one) => restoreFromTrash(current, one),
  "cut the links": (current, one) => {
    const withoutLinks = (blocks: Block[]) => blocks.filter((block) => block.type !== "page");
    return changePageBlocks(current, one, withoutLinks)[0];
  },
  "paste a link": (current, one, other) => {
    // The block count gives a second link to the same page an id of its own, where the default id
    // would repeat.
    const withLink = (blocks: Block[]) => [...blocks, link(other, `link-${blocks.length}-${other}`)];
    return changePageBlocks(current, one, withLink)[0];
  },
  "drag a link": (current, one, other) => {
    const dragged = current.pages[one]?.blocks.find((block) => block.type === "page");
    const move = dragged && moveBlockToPage(current, dragged.id, one, other);
    return move ? move.workspace : current;
  },
};

const ids = Object.keys(start.pages);
/**
 * Both ids are drawn freely, so a step may name the same page twice or one that is in the trash.
 */
const anyStep = fc.tuple(
  fc.constantFrom(...Object.keys(steps)),
  fc.constantFrom(...ids),
  fc.constantFrom(...ids),
);

test("however pages are moved, deleted and brought back, each is there once, within reach and as locked as before", () => {
  fc.assert(
    fc.property(fc.array(anyStep, { maxLength: 12 }), (chosen) => {
      let current = start;
      for (const [name, one, other] of chosen) {
        current = deepFreeze(steps[name]?.(current, one, other) ?? current);
        const { pages, trash } = current;
        const deleted = trash.flatMap((entry) => [entry.page, ...entry.descendants]).map(({ id }) => id);
        // Sorted lists catch a lost page as well as one that is both live and trashed.
        expect([...Object.keys(pages), ...deleted].sort()).toEqual(ids.toSorted());
        // Walking down from the top also finds pages cut off in a ring.
        const shown = topLevelPages(current).flatMap(({ id }) => withDescendants(pages, id));
        expect(shown.map(({ id }) => id).sort()).toEqual(Object.keys(pages).sort());
        // Pages in the trash are skipped and checked again once they are back.
        for (const id of secret) expect(!pages[id] || isPasswordLocked(pages, pages[id])).toBe(true);
      }
    }),
    { numRuns: 500 },
  );
});
