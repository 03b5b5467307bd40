import { expect, test } from "vitest";
import type { Block } from "../../../model/records.ts";
import { studyPages } from "../cards/studyFixture.ts";
import { highlightReminders } from "./highlightReminders.ts";
import { collectPassages, passageOf } from "./passages.ts";
import { type HighlightPreferences, pickHighlights, todaysHighlights } from "./pickHighlights.ts";

const at = (text: string) => new Date(text).getTime();
const block = (type: string, content: string) => ({ id: "b", type, content }) as Block;

test.each([
  [
    block("paragraph", "The ==sun== rises"),
    {
      kind: "highlight",
      text: "The sun rises",
      segs: [{ text: "The " }, { text: "sun", gap: true }, { text: " rises" }],
    },
  ],
  [block("quote", "**Be** ==kind== "), { kind: "quote", text: "Be kind", segs: [{ text: "Be kind" }] }],
  [block("callout", "Ask @[user:u1|Ali]"), { kind: "callout", text: "Ask @Ali" }],
  [block("paragraph", "Who? :: ==Ali=="), { kind: "highlight", text: "Who? :: Ali" }],
  [block("paragraph", "plain"), undefined],
  [block("quote", " "), undefined],
  [block("code", "==code=="), undefined],
  [{ id: "d", type: "divider" } as Block, undefined],
])("%j", (one, passage) =>
  passage ? expect(passageOf(one)).toMatchObject(passage) : expect(passageOf(one)).toBeUndefined(),
);

const items = (count: number) => Array.from({ length: count }, (_, index) => ({ id: `p${index}` }));
const none: HighlightPreferences = new Map();
const pick = (count: number, day: number, preferences = none) =>
  pickHighlights(items(count), day, preferences).map(({ id }) => id);

test("passages have their turns", () => {
  expect(new Set(pick(3, 20_000)).size).toBe(3);
  expect(pick(0, 20_000)).toEqual([]);
  // Days 20,004 and 20,005 lie in one round of twelve.
  expect(new Set([...pick(12, 20_004), ...pick(12, 20_005)]).size).toBe(10);
  expect(pick(12, 20_004)).toEqual(pick(12, 20_004));
  const counts = new Map<string, number>();
  for (let day = 0; day < 120; day++)
    for (const id of pick(12, day)) counts.set(id, (counts.get(id) ?? 0) + 1);
  for (const { id } of items(12)) expect(counts.get(id)).toBeGreaterThan(40);
});

test("passages can come back less often, or never", () => {
  const preferences: HighlightPreferences = new Map([
    ["p0", "hide"],
    ["p1", "less"],
  ]);
  const picks = Array.from({ length: 110 }, (_, day) => pick(12, day, preferences)).flat();
  const count = (id: string) => picks.filter((one) => one === id).length;
  expect(count("p0")).toBe(0);
  expect(count("p1")).toBeGreaterThan(10);
  expect(count("p1")).toBeLessThan(count("p2") / 2);
  const less: HighlightPreferences = new Map(items(12).map(({ id }) => [id, "less"]));
  expect(Array.from({ length: 8 }, (_, day) => pick(12, day, less).length)).toContain(0);
});

const long = `==${"a".repeat(178)}😀${"b".repeat(20)}==`;

test("the first passage of each of the next seven days can be a reminder", () => {
  const { notes } = studyPages({}, [long]);
  const reminders = highlightReminders(notes, at("2026-10-22T08:30"), "07:00");
  expect(reminders.map(({ key }) => key)).toEqual([23, 24, 25, 26, 27, 28].map((day) => `hl:2026-10-${day}`));
  for (const reminder of reminders)
    expect([new Date(reminder.at).getHours(), new Date(reminder.at).getMinutes()]).toEqual([7, 0]);
  expect(reminders[0]).toMatchObject({
    title: "Today's highlight",
    text: `${"a".repeat(178)}…`,
    place: "Course › Note",
    pageId: "Note",
    blockId: "b0",
  });
  expect(highlightReminders(notes, at("2026-10-22T06:00"), "07:00")).toHaveLength(7);
  const locked = studyPages({}, [long], { passwordLocked: true }).notes;
  expect([highlightReminders(locked, 0, "07:00"), todaysHighlights(locked, 0, true).length]).toEqual([[], 1]);
});

test("a reminder is what heads that day's list", () => {
  const { notes } = studyPages({ hl: { b1: "hide" } }, ["==a==", "==b==", "==c==", "==d=="]);
  expect(collectPassages(notes)).toHaveLength(4);
  for (const reminder of highlightReminders(notes, at("2026-03-27T12:00"), "20:00")) {
    expect(todaysHighlights(notes, reminder.at)[0]?.blockId).toBe(reminder.blockId);
  }
});
