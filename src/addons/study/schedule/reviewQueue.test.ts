/*
 * Checks in what order cards are offered, how many new ones a day allows, how spaces take turns
 * and how a walk follows a palace. The fixture gives the texts the ids b0, b1 and so on, and card
 * states and hooks are matched to them by id. The time is fixed, so that due times and day keys
 * can be set against it.
 */
import { expect, test } from "vitest";
import type { CardState, StudySpaceData } from "../cards/spaceData.ts";
import { studyPages } from "../cards/studyFixture.ts";
import { hookPlace, palaceWalk } from "./palaceWalk.ts";
import { buildReviewQueue, interleaveQueues, reviewEstimate } from "./reviewQueue.ts";

const now = new Date("2026-03-02T15:00").getTime();
const hour = 3_600_000;
const texts = (count: number) => Array.from({ length: count }, (_, at) => `q${at} :: a${at}`);
/**
 * Last seen 96 hours, so four days, before `now`, with `s` at 4: the expected recall of 0.9 below
 * rests on these two.
 */
const state = (id: string, due: number, rest: Partial<CardState> = {}): CardState => ({
  id,
  version: 1,
  due,
  s: 4,
  d: 5,
  reps: 1,
  lapses: 0,
  last: now - 96 * hour,
  ...rest,
});

const queueOf = (data: Partial<StudySpaceData>, count: number) => {
  const { notes, space } = studyPages(data, texts(count));
  const { queue, ...figures } = buildReviewQueue(notes, space, now);
  return { ...figures, ids: queue.map(({ card }) => card.id) };
};

test("due cards come first, the longest due before the others, then the new ones", () => {
  const cards = [
    state("b0", now - hour),
    state("b1", now + hour),
    state("b2", now - 2 * hour),
    state("b3", now - hour),
    state("b4", now, { suspended: true }),
    state("b5", 0, { reps: 0 }),
    state("gone", 0),
  ];
  // b1 is due only in an hour, b4 is suspended and `gone` has no note, so they stay out. b5 has a
  // state but no reps and counts as new, like b6. b0 and b3 are due alike and keep the order of
  // the notes.
  expect(queueOf({ cards }, 7)).toEqual({
    total: 7,
    due: 3,
    fresh: 2,
    learned: 4,
    recall: expect.closeTo(0.9),
    ids: ["b2", "b0", "b3", "b5", "b6"],
  });
});

test.each([
  [20, 5, 15],
  [20, 20, 0],
  [10, 25, 0],
  [Number.NaN, 0, 20],
])("with %i new cards a day and %i graded today, %i are offered", (newPerDay, fresh, offered) => {
  // Only today's fresh cards count against the limit: 20 less 5 leaves 15, and 10 less 25 stops at
  // 0.
  const days = { "2026-03-02": { n: 30, fresh }, "2026-03-01": { n: 9, fresh: 9 } };
  expect(queueOf({ newPerDay, days }, 30)).toMatchObject({ fresh: offered, recall: null });
});

test("several spaces take turns", () => {
  expect(interleaveQueues([["a1", "a2", "a3"], ["b1"], ["c1", "c2"]])).toEqual([
    "a1",
    "b1",
    "c1",
    "a2",
    "c2",
    "a3",
  ]);
  expect([interleaveQueues([]), [1, 20, 100].map(reviewEstimate)]).toEqual([[], [1, 3, 13]]);
});

test("a walk leads along the spots of a palace, past every card that hangs there", () => {
  const home = { id: "home", version: 1, name: "Home", spots: ["Door", "Mirror", "Table"] };
  // Spots count from 0, so spot 3 lies past the last of three, and b2 is left out like b4 and b5.
  const hooks = {
    b0: { text: "x", palace: "home", spot: 2 },
    b1: { text: "x", palace: "home", spot: 0 },
    b2: { text: "x", palace: "home", spot: 3 },
    b3: { text: "x", palace: "home", spot: 0 },
    b4: { text: "x", palace: "gone", spot: 0 },
    b5: { text: "x" },
  };
  const cards = [state("b3", now + hour, { suspended: true })];
  const { notes, space } = studyPages({ cards, hooks, palaces: [home] }, texts(7));
  const walk = palaceWalk(notes, space, "home");
  // b1 and b3 share a spot and keep the order of the notes; b3 comes although it is suspended.
  expect(walk.map(({ card, spot, state }) => [card.id, spot, state?.id])).toEqual([
    ["b1", "Door · 1/3", undefined],
    ["b3", "Door · 1/3", "b3"],
    ["b0", "Table · 3/3", undefined],
  ]);
  expect(palaceWalk(notes, space, "gone")).toEqual([]);
  const places = Object.values(hooks).map((hook) => hookPlace(hook, [home]));
  expect(places).toEqual(["Home › Table", "Home › Door", undefined, "Home › Door", undefined, undefined]);
});
