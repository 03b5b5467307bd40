/*
 * Puts four pairings of visibility setting and relation cell through propertiesOnPage, each for a
 * row and for a template.
 */
import { expect, test } from "vitest";
import { database, property, row } from "../../database/engine/databaseFixture.ts";
import { propertiesOnPage } from "./propertiesOnPage.ts";

test.each([
  ["always", undefined, [], true],
  ["hidden", "hide", ["x"], false],
  ["hidden while empty, with links", "hide_empty", ["x"], true],
  ["hidden while empty, without", "hide_empty", [], false],
] as const)("a property shown %s", (_name, pageVisibility, cell, isShown) => {
  // The text column comes first because the function skips the first one.
  const column = property("C", "relation", { ...(pageVisibility && { pageVisibility }) });
  const block = database("db", [property("Name", "text"), column], []);
  const shown = (isTemplate: boolean) => propertiesOnPage(block, row("r", { c: [...cell] }), isTemplate);
  expect(shown(false)).toEqual(isShown ? [column] : []);
  // A template lists no relation, whatever its visibility setting.
  expect(shown(true)).toEqual([]);
});
