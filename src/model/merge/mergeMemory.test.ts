import { expect, test } from "vitest";
import type { AddonBlock, Page, Workspace } from "../records.ts";
import { deepFreeze, page, workspace } from "../workspaceFixture.ts";
import { mergeBlock } from "./mergeBlocks.ts";
import { mergeLocalIntoCloud } from "./mergeLocalIntoCloud.ts";
import { changeBetween, replayChanges } from "./rebase.ts";

const space = (data: object): AddonBlock =>
  deepFreeze({
    id: "s",
    type: "addon",
    addon: "study",
    kind: "space",
    schemaVersion: 1,
    data: { v: 1, ...data },
  });
const days = (n: number, rest: object = {}) => ({ days: { "2026-03-02": { n, ...rest } } });
const card = (version: number, last: number, id = "a") => ({ id, version, last });

test.each([
  ["a day gets what both have added", days(5), days(8), days(7), days(10)],
  [
    "the same number on both sides is not the same work",
    days(5),
    { ...days(6), cards: [card(1, 1)] },
    days(6),
    { ...days(7), cards: [card(1, 1)] },
  ],
  [
    "a new day, too",
    { days: {} },
    days(8, { fresh: 1 }),
    days(7, { min: 25 }),
    days(15, { fresh: 1, min: 25 }),
  ],
  ["an older state takes nothing away", days(5), days(2, { fresh: 1 }), days(7), days(7, { fresh: 1 })],
  ["without a common state the larger number stays", undefined, days(8), days(7), days(8)],
  [
    "of a card that both saw first, the state with more grades stays",
    { cards: [] },
    { cards: [card(1, 9)] },
    { cards: [card(3, 5), card(1, 1, "b")] },
    { cards: [card(1, 1, "b"), card(3, 5)] },
  ],
  [
    "of as many grades the later ones",
    { cards: [card(1, 1)] },
    { cards: [card(2, 5)] },
    { cards: [card(2, 9)] },
    { cards: [card(2, 9)] },
  ],
  [
    "a card is never taken away",
    { cards: [card(1, 1)] },
    { cards: [] },
    { cards: [card(1, 1), card(1, 2, "b")] },
    { cards: [card(1, 1), card(1, 2, "b")] },
  ],
  [
    "settings and hooks merge field by field",
    { newPerDay: 20 },
    { newPerDay: 5, hooks: { a: 1 } },
    { newPerDay: 20, exam: "x", hooks: { b: 1 } },
    { newPerDay: 5, exam: "x", hooks: { a: 1, b: 1 } },
  ],
])("%s", (_name, base, local, remote, merged) => {
  expect(mergeBlock(base && space(base), space(local), space(remote))).toEqual(space(merged));
});

test("grades follow a space that somebody else has moved to another page", () => {
  const at = (home: AddonBlock[], other: AddonBlock[]) =>
    workspace([page("Home", home), page("Other", other)]);
  const [start, moved, graded] = [
    at([space(days(1))], []),
    at([], [space(days(2))]),
    at([space(days(4))], []),
  ];
  const both = (result: Workspace) =>
    Object.values(result.pages).flatMap(({ blocks }) => blocks.filter(({ type }) => type === "addon"));
  expect(both(replayChanges(moved, [changeBetween(start, graded)]))).toEqual([space(days(5))]);
  expect(both(replayChanges(graded, [changeBetween(start, moved)]))).toEqual([space(days(5))]);
});

test("what was studied on a device before it met the cloud is kept, however old its page", () => {
  const copy = (updatedAt: number, data: object): Page => page("Home", [space(data)], { updatedAt });
  const cloud = copy(9, { newPerDay: 1, ...days(1), cards: [card(1, 1)] });
  const device = copy(5, { newPerDay: 2, ...days(3), cards: [card(4, 4)] });
  const load = { pages: { Home: cloud }, rootPageIds: ["Home"], trash: [] };
  const { pages } = mergeLocalIntoCloud(workspace([device]), load);
  expect(pages.Home).toEqual(copy(9, { newPerDay: 1, ...days(3), cards: [card(4, 4)] }));
});
