/*
 * Checks what a mention's element says through its attributes: label, tooltip, and the flags for a
 * missing page and a past reminder. Each test parses a token and passes it with its chip to
 * `createChipElement`. The translation and the clock are shared state, so the tests that change
 * them set them back before they compare.
 */
import { expect, test, vi } from "vitest";
import { inArabic } from "../../../i18n/arabicDictionary.ts";
import { documentTranslator } from "../../../i18n/documentTranslator.ts";
import { setTranslation } from "../../../i18n/localize.ts";
import { createPageRecord } from "../../../model/constructors.ts";
import { parseMentionChip } from "../../../model/text/mentionChips.ts";
import { createChipElement } from "./chipElement.ts";
import { followDates } from "./followDates.ts";

// Every plain object inherits these names, so a bare `pages[id]` would find something although the
// map holds only `home`.
test.each(["constructor", "__proto__", "toString"])(
  "a mention of the page %s, which is none, says so",
  (id) => {
    const token = `@[page:${id}|Plan]`;
    const chip = parseMentionChip(token);
    if (!chip) throw new Error("This is a mention");
    const pages = { home: createPageRecord("Home", "", null, []) };
    expect(createChipElement(token, chip, pages).dataset).toMatchObject({ label: "Plan", missing: "" });
  },
);

test("in Arabic a mention says in Arabic what it does, and its name as it was written", () => {
  setTranslation(inArabic);
  const chipOf = (token: string, title: string) => {
    const chip = parseMentionChip(token);
    if (!chip) throw new Error("This is a mention");
    const element = createChipElement(token, chip, {
      home: { ...createPageRecord(title, "", null, []), id: "home" },
    });
    documentTranslator(inArabic).translateSubtree(element);
    return element;
  };
  const page = chipOf("@[page:home|Open source]", "Open source");
  const reminder = chipOf("@[date:2026-12-24T10:00|r=-10]", "Home");
  setTranslation(() => undefined);
  expect([page.ariaLabel, page.title]).toEqual(["Open source", "فتح الصفحة"]);
  expect(reminder.title.split("\n")[1]).toBe("تذكير: قبل 10 دقائق");
});

test("a date that stays on the screen over night says Today in the morning", () => {
  // Only `Date` is faked; timers keep running. Month 2 is March, so the token's day is tomorrow at
  // first, and its reminder at 09:00 is past by 10:00.
  vi.useFakeTimers({ toFake: ["Date"], now: new Date(2027, 2, 10, 22) });
  const token = "@[date:2027-03-11T09:00|r=0]";
  const chip = parseMentionChip(token);
  if (!chip) throw new Error("This is a mention");
  const element = document.body.appendChild(createChipElement(token, chip));
  const stopFollowing = followDates();
  const said = () => [
    element.dataset.label?.split(" ")[0],
    element.dataset.past,
    element.ariaLabel?.split(" ")[0],
  ];
  expect(said()).toEqual(["Tomorrow", undefined, "Tomorrow"]);
  vi.setSystemTime(new Date(2027, 2, 11, 10));
  // Nothing is awaited after this event, so the label and the past flag must be rewritten while it
  // is dispatched.
  document.dispatchEvent(new Event("visibilitychange"));
  vi.useRealTimers();
  stopFollowing();
  expect(said()).toEqual(["Today", "", "Today"]);
  element.remove();
});
