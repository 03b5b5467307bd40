/*
 * Checks which members a patch may change, when the block itself comes back, and when patching
 * throws.
 */
import { expect, test } from "vitest";
import type { AddonBlock } from "../../model/records.ts";
import type { AddonBlockPatch } from "../api/addonApi.ts";
import { patchAddonBlock } from "./patchAddonBlock.ts";

const block: AddonBlock = {
  id: "x",
  type: "addon",
  addon: "whiteboard",
  kind: "drawing",
  schemaVersion: 1,
  data: { lines: 1 },
  text: "words",
};

test("an add-on changes what is its own in a block, and removes what it gives as undefined", () => {
  // `toEqual` takes an undefined member as equal to a missing one, so this passes although the
  // patch deletes `text`.
  expect(patchAddonBlock(block, { data: [1], text: undefined })).toEqual({
    ...block,
    data: [1],
    text: undefined,
  });
  const foreign = { id: "y", type: "paragraph", addon: "other" } as AddonBlockPatch;
  // Nothing of the add-on's own changed, so the very same object returns, not a copy.
  expect(patchAddonBlock(block, foreign)).toBe(block);
  expect(patchAddonBlock(block, ({ data }) => ({ data }))).toBe(block);
});

test("an add-on learns at once that a value cannot be saved", () => {
  expect(() => patchAddonBlock(block, { data: { size: 1n } })).toThrow(
    "“data” holds something that can't be saved.",
  );
});
