/*
 * Checks the wording of the tiles against the Arabic dictionary: some counted phrases by their
 * exact translation, the rest only for having one. It also holds the add-on's manifest to the list
 * of kinds.
 */
import { expect, test } from "vitest";
import { moduleKinds } from "../../database/engine/modules/moduleConfig.ts";
import { moduleStrings } from "../../database/engine/modules/moduleTexts.ts";
import { inArabic } from "../../i18n/arabicDictionary.ts";
import manifest from "./manifest.json";

// Arabic counts by the last two digits: one and two have words of their own, 3 to 10 take one form
// and 11 to 99 another. So 103 reads like 3, and 365 like 11.
test.each([
  ["1 day", "يوم واحد"],
  ["2 days", "يومان"],
  ["3 days", "3 أيام"],
  ["11 days", "11 يوماً"],
  ["100 days", "100 يوم"],
  ["103 days", "103 أيام"],
  ["365 days", "365 يوماً"],
  ["1 day overdue", "متأخرة يوماً"],
  ["2 days overdue", "متأخرة يومين"],
  ["1 hour", "ساعة واحدة"],
  ["Starts in 2 weeks", "تبدأ بعد أسبوعين"],
  ["Starts in 3 h 20 min", "تبدأ بعد 3 س 20 د"],
  ["In progress · ends in 4 days", "جارية · تنتهي خلال 4 أيام"],
])("%s reads %s in Arabic", (text, arabic) => expect(inArabic(text)).toBe(arabic));

/** They only stand within others, which are translated as a whole. */
const pieces = [
  "unit",
  "daysUnit",
  "dayStreak",
  "endsIn",
  "endsToday",
  "endsTomorrow",
  "startsIn",
  "of",
  "changeTo",
];

// The order has to match too.
test("people are offered every kind of tile", () => {
  expect(manifest.contributes.gallery.map(({ id }) => id)).toEqual([...moduleKinds]);
});

test("everything that tiles say has its Arabic wording", () => {
  // Texts made by functions are tried with 12, except the one that takes the name of a period.
  const said = Object.entries(moduleStrings).flatMap(([name, text]) => {
    if (pieces.includes(name)) return [];
    if (typeof text === "string") return [text];
    return [(text as (value: unknown) => string)(name === "vsPrevious" ? "month" : 12)];
  });
  const { name, description, contributes } = manifest;
  const offered = contributes.gallery.flatMap((item) => [item.label, item.summary, item.needs]);
  const blocks = contributes.blocks.flatMap((block) => [block.label, block.description]);
  const texts = [name, description, ...said, ...offered, ...blocks];
  // Texts without Latin letters need no translation.
  expect(texts.filter((text) => /[A-Za-z]/.test(text) && !inArabic(text))).toEqual([]);
});
