/*
 * Checks without a browser which text opens an inline menu and which options it then offers. The
 * first table feeds readMenuTrigger, the other tests ask the option lists directly with fixed
 * dates, people and pages. People are module state, so they are emptied after each test.
 */
import { afterEach, expect, test } from "vitest";
import { setPeople } from "../../../model/people.ts";
import type { Page } from "../../../model/records.ts";
import { firstChoice, foldMentionText, mentionOptions, pageLinkOptions } from "./menuOptions.tsx";
import { readMenuTrigger } from "./menuTrigger.ts";

test.each([
  ["@", "mention", ""],
  ["Hi @an", "mention", "an"],
  ["Hi @ann lee", "mention", "ann lee"],
  ["Hi @ann lee x", null],
  ["ann@example", null],
  ["@a[", null],
  ["+", "page", ""],
  ["see +Road map 2", "page", "Road map 2"],
  ["see [[Plan", "page", "Plan"],
  ["[[[", null],
  ["1+1", null],
  ["+ x", null],
])("%s opens %s", (before, kind, query?: string) => {
  const trigger = readMenuTrigger(before);
  expect(trigger?.kind ?? null).toBe(kind);
  if (trigger) {
    expect(trigger.query).toBe(query);
    expect(before.slice(trigger.start)).toMatch(/^(?:@|\+|\[\[)/);
  }
});

afterEach(() => setPeople([], null));

/**
 * Months count from zero, so 2 is March.
 */
const monday = new Date(2025, 2, 10, 15, 30);
const sunday = new Date(2025, 2, 9, 15, 30);
const labels = (query: string, now = monday) => mentionOptions(query, now).map((option) => option.label);
/**
 * An option may give a bare string or an object with a token; both come out as the token. An
 * unknown label gives undefined.
 */
const tokenOf = (label: string, now: Date) => {
  const picked = mentionOptions("", now)
    .find((option) => option.label === label)
    ?.pick();
  return typeof picked === "object" ? picked.token : picked;
};

test("dates and reminders are found by their words", () => {
  expect(labels("date")).toEqual(["Today", "Tomorrow", "Next week", "Pick a date…", "Remind me…"]);
  expect(labels("remind")).toHaveLength(4);
  // Next week means the coming Monday, not seven days on: Monday the 10th leads to the 17th,
  // Sunday the 9th to the 10th.
  expect(tokenOf("Next week", monday)).toBe("@[date:2025-03-17]");
  expect(tokenOf("Next week", sunday)).toBe("@[date:2025-03-10]");
  expect(tokenOf("Remind me in 1 hour", monday)).toBe("@[date:2025-03-10T16:30|r=0]");
  expect(tokenOf("Remind me tomorrow", monday)).toBe("@[date:2025-03-11T09:00|r=0]");
});

test("people are offered only where there are others, and found without Arabic vowel signs", () => {
  const me = { id: "u1", name: "Sara" };
  setPeople([me], me);
  // With nobody else around, even one's own name is not offered.
  expect(labels("sara")).toEqual([]);
  setPeople([me, { id: "u2", name: "أَحْمَد" }], me);
  // The stored name has vowel signs and a hamza on its first letter, the query neither.
  expect(labels("احمد")).toEqual(["أَحْمَد"]);
  expect(mentionOptions("sara")[0]).toMatchObject({ hint: "You", userId: "u1" });
  expect(foldMentionText("Ann")).toBe("ann");
});

test("pages come newest first, then the new one, which a number does not make by itself", () => {
  const page = (id: string, title: string, updatedAt: number): Page => ({
    id,
    parentId: null,
    title,
    icon: "",
    blocks: [],
    createdAt: 0,
    updatedAt,
  });
  // The index is also the time of the last change, so "Plan 8" is the newest.
  const list = Array.from({ length: 9 }, (_unused, index) => page(`p${index}`, `Plan ${index}`, index));
  // The template is newer than all the others and matches the query, yet must not be listed.
  const pages = Object.fromEntries(
    [...list, { ...page("t", "Plan", 99), template: true }].map((one) => [one.id, one]),
  );
  const options = pageLinkOptions("plan", pages, true);
  // Nine pages match, but only the six newest are offered.
  expect(options.map((option) => option.label)).toEqual([
    ...[8, 7, 6, 5, 4, 3].map((index) => `Plan ${index}`),
    "New subpage “plan”",
  ]);
  const lecture = { tissue: { ...page("tissue", "محاضرة الأنسجة", 1) } };
  // The query writes a bare alef and a different last letter, and still finds the title. Without
  // leave to create pages, no further option follows.
  expect(pageLinkOptions("الانسجه", lecture, false)).toHaveLength(1);
  // No title matches, so only the new page is offered. It is not chosen beforehand for a number,
  // but it is for a word such as "Ideas".
  expect(firstChoice(pageLinkOptions("49 170", pages, true), "49 170")).toBe(-1);
  expect(firstChoice(pageLinkOptions("Ideas", pages, true), "Ideas")).toBe(0);
});
