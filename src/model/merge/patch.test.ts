import fc from "fast-check";
import { expect, test } from "vitest";
import { patchJson } from "../../../server/frame/json/patchJson.ts";
import { applyPatch, makePatch, type Patch, PatchMisfit } from "./patch.ts";

const viaJson = <Value>(value: Value): Value => JSON.parse(JSON.stringify(value)) as Value;

const { tree } = fc.letrec((tie) => ({
  record: fc.dictionary(
    fc.constantFrom("id", "a", "__proto__", '"', "constructor", "7"),
    fc.oneof({ weight: 2, arbitrary: fc.constantFrom("r1", "r2", "r3", 5, "\\", null, "ص") }, tie("tree")),
    { maxKeys: 4 },
  ),
  tree: fc.oneof(
    { maxDepth: 4 },
    fc.json({ maxDepth: 2 }).map((text) => JSON.parse(text)),
    tie("record"),
    fc.array(tie("record"), { maxLength: 6 }),
  ),
}));

test("whatever a value becomes, its patch makes the same of it, and of its text", () => {
  fc.assert(
    fc.property(tree, tree, fc.boolean(), (before, after, isSpaced) => {
      const patch = makePatch(before, after);
      if (!patch) {
        expect(after).toEqual(before);
        return;
      }
      const sent = viaJson(patch);
      expect(viaJson(applyPatch(before, sent))).toEqual(after);
      const text = Buffer.from(JSON.stringify(before, null, isSpaced ? 1 : 0));
      expect(JSON.parse(patchJson(text, sent).toString())).toEqual(after);
    }),
    { numRuns: 500 },
  );
});

const row = (id: string, text = "") => ({ id, cells: { name: text } });
const rows = ["a", "b", "c", "d"].map((id) => row(id));

test.each<[string, unknown, Patch | null]>([
  ["nothing", viaJson(rows), null],
  [
    "a cell",
    rows.with(2, row("c", "new")),
    {
      of: 4,
      items: [
        [0, 2],
        [2, { fields: { cells: { fields: { name: { to: "new" } } } } }],
        [3, 1],
      ],
    },
  ],
  [
    "a row moved to the front",
    [3, 0, 1, 2].map((at) => rows[at]),
    {
      of: 4,
      items: [
        [3, 1],
        [0, 3],
      ],
    },
  ],
  ["a row in between", rows.toSpliced(1, 0, row("e")), { of: 4, items: [[0, 1], [row("e")], [1, 3]] }],
])("only what changed stands in a patch: %s", (_, after, patch) => {
  expect(makePatch(rows, after)).toEqual(patch);
});

test("rows that did not change stay the very objects", () => {
  const next = applyPatch(rows, makePatch(rows, rows.toSpliced(1, 1)) as Patch) as unknown[];
  expect(next.map((item) => rows.indexOf(item as (typeof rows)[0]))).toEqual([0, 2, 3]);
});

test.each<[string, unknown]>([
  ["for a longer list", { of: 5, items: [[0, 5]] }],
  ["for an object", { fields: { a: { to: 1 } } }],
  [
    "that takes a row twice",
    {
      of: 4,
      items: [
        [0, 4],
        [1, 2],
      ],
    },
  ],
  ["that begins before the list", { of: 4, items: [[-1, 2]] }],
  ["with half a row", { of: 4, items: [[0.5, 1]] }],
  ["with no rows", { of: 4, items: 7 }],
  [
    "that changes a field of nothing",
    { of: 4, items: [[0, { fields: { x: { fields: { y: { to: 1 } } } } }]] },
  ],
  ["that is none", null],
  ["with a part that is none", { of: 4, items: [[0, null]] }],
])("a patch %s does not fit", (_, patch) => {
  expect(() => applyPatch(rows, patch as Patch)).toThrow(PatchMisfit);
  expect(() => patchJson(Buffer.from(JSON.stringify(rows)), patch as Patch)).toThrow(PatchMisfit);
});
