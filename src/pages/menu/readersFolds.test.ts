/*
 * Checks both directions of the reader's folds: reading them from a changed list of blocks, and
 * laying them over the stored one. A list that differs in more than its open toggles must give
 * null.
 */
import { expect, test } from "vitest";
import type { Block } from "../../model/records.ts";
import { deepFreeze, paragraph } from "../../model/workspaceFixture.ts";
import { noFolds, readFolds, withFolds } from "./readersFolds.ts";

const toggle = (id: string, open: boolean, children: Block[] = []): Block => ({
  id,
  type: "toggle",
  content: id,
  open,
  children,
});
const stored = deepFreeze([paragraph("a"), toggle("t", false, [toggle("inner", true)])]);

test("a reader unfolds a page without changing it, and keeps that over the edits of others", () => {
  const folds = readFolds(stored, [paragraph("a"), toggle("t", true, [toggle("inner", false)])]);
  expect(folds).toEqual(
    new Map([
      ["t", true],
      ["inner", false],
    ]),
  );
  // Folds are kept by block id, so a block put in front does not shift them.
  const edited = [paragraph("new"), ...stored];
  expect(withFolds(edited, folds ?? noFolds)).toMatchObject([
    { id: "new" },
    { id: "a" },
    { id: "t", open: true, children: [{ id: "inner", open: false }] },
  ]);
  // The same list has to come back, not merely an equal one.
  expect(withFolds(stored, noFolds)).toBe(stored);
});

// Each case also opens the toggle "t": a fold that comes together with another change is refused
// as a whole.
test.each([
  ["another text", [paragraph("a", "changed"), toggle("t", true, [toggle("inner", true)])]],
  ["a block less", [toggle("t", true, [toggle("inner", true)])]],
  [
    "a nested text",
    [paragraph("a"), toggle("t", true, [{ ...toggle("inner", true), content: "x" } as Block])],
  ],
])("%s is no fold", (_name, blocks) => {
  expect(readFolds(stored, blocks)).toBeNull();
});
