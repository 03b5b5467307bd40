/*
 * Tests the slash menu from its catalogue to the parsing of queries. The catalogue is checked for
 * gaps and repeats, the search for what it offers in different places and languages, and the query
 * functions for where a slash counts. Slots filled at the top stay filled for all the tests.
 */
import { expect, test } from "vitest";
import { setTranslation } from "../../i18n/localize.ts";
import { slots } from "../../seams/slots.ts";
import { kindOfEntry } from "../kinds/editorKinds.ts";
import { slashActions } from "../list/operations/changeType.ts";
import { type SlashType, slashCommands } from "./slashCommands.ts";
import { slashItems } from "./slashItems.ts";
import { cutSlashQuery, readSlashQuery } from "./slashQuery.ts";

// Entries whose slot is empty are not offered. Being filled is all that counts, so a function
// returning null will do.
slots.database.fill(() => null);
slots.linkedView.fill(() => null);
const place = { canCreatePages: true, canMoveBlocks: true };

test("the catalogue is complete and names every entry once", () => {
  expect(slashCommands).toHaveLength(41);
  // A set drops repeats, so a type listed twice would make its size fall below the length.
  expect(new Set(slashCommands.map((entry) => entry.type)).size).toBe(41);
});

test("every entry makes a block or does something else", () => {
  // An entry is idle when it has neither a block kind nor an action, and choosing it would do
  // nothing.
  const isIdle = ({ type }: { type: SlashType }) => !kindOfEntry(type) && !slashActions[type];
  expect(slashCommands.filter(isIdle)).toEqual([]);
});

test.each([
  ["hea", {}, ["Heading 1", "Heading 2", "Heading 3", "Table of contents"]],
  ["h1", {}, ["Heading 1"]],
  ["column", {}, ["2 columns", "3 columns"]],
  ["column", { nesting: "column" }, []],
  ["column", { nesting: "toggle", inColumn: true }, []],
  ["database", {}, ["Database", "Linked view of database"]],
  ["database", { nesting: "toggle" }, ["Linked view of database"]],
  ["page", {}, ["Page", "Move to…"]],
  ["page", { canCreatePages: false, canMoveBlocks: false }, []],
  ["dictate", {}, []],
] as const)("/%s with %o", (query, where, labels) => {
  // Each row overrides only what differs from the default place. "dictate" finds nothing because
  // no voice slot is filled here.
  expect(slashItems(query, { ...place, ...where }).map((entry) => entry.label)).toEqual(labels);
});

test("entries are found by the name that the interface shows, and by what it says of them", () => {
  const arabic: Record<string, string> = {
    Quote: "اقتباس",
    "To-do list": "قائمة مهام",
    "Track a task": "تابع مهمة",
  };
  setTranslation((text) => arabic[text]);
  const found = (query: string) => slashItems(query, place).map((entry) => entry.type);
  // The first query is part of a translated label, the second occurs only in a translated
  // description.
  expect([found("اقتب"), found("مهمة")]).toEqual([["quote"], ["todo"]]);
  // The translation is shared by the module, so it is reset for the tests that follow.
  setTranslation(() => undefined);
});

// The position is that of the slash: in "Intro /h1" it is 6. A slash inside a word or before a
// space opens nothing, nor does an overlong query.
test.each([
  ["/", { query: "", at: 0 }],
  ["/two words", { query: "two words", at: 0 }],
  ["Intro /h1", { query: "h1", at: 6 }],
  ["and/or", null],
  ["a / b", null],
  [`/${"x".repeat(41)}`, null],
  [`a /${"x".repeat(25)}`, null],
])("%s opens %o", (text, found) => expect(readSlashQuery(text)).toEqual(found));

test("a query is found again when the text in front of it changed", () => {
  // The slash has moved from 6 to 10. The space in front of it goes too, which leaves nine
  // characters and the caret at 9.
  expect(cutSlashQuery("Oh, intro /h1", { query: "h1", at: 6 }, false)).toEqual({ text: "Oh, intro", at: 9 });
  // With true, both spaces around the query stay and the caret lands between them, at 3.
  expect(cutSlashQuery("ab /eq cd", { query: "eq", at: 3 }, true)).toEqual({ text: "ab  cd", at: 3 });
});
