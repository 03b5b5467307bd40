/*
 * Checks which pages and places are offered as targets of a move, and how the path above a page is
 * written, on a small set of nested, untitled and locked pages.
 */
import { describe, expect, test } from "vitest";
import { createPageRecord } from "../../model/constructors.ts";
import type { Page } from "../../model/records.ts";
import { ancestorPath, moveTargets } from "./moveTargets.ts";

const page = (id: string, title: string, rest: Partial<Page> = {}): Page => ({
  ...createPageRecord(title, "", null, []),
  id,
  ...rest,
});
const pages = Object.fromEntries(
  [
    page("notes", "Personal notes"),
    page("plans", "Plans"),
    page("blank", "", { parentId: "plans" }),
    page("deep", "Ideas", { parentId: "blank" }),
    page("shut", "Personal diary", { locked: true }),
  ].map((entry) => [entry.id, entry]),
);
const places = [
  { id: "top", label: "Private" },
  { id: "w", label: "Personal workspace" },
];

describe("targets of a move", () => {
  test("leave out locked pages and the place the thing comes from, in the order of titles", () => {
    const found = moveTargets(pages, places, { query: "", fromPageId: "deep" });
    // The untitled page comes last, in line with the name "Untitled" it has in paths, and not
    // first as an empty title would.
    expect(found.pages.map((entry) => entry.id)).toEqual(["notes", "plans", "blank"]);
    expect(found.places).toEqual(places);
  });

  test("are found by a part of their name", () => {
    // Spaces around the query and its case do not count. "Personal diary" matches too but is
    // locked.
    const found = moveTargets(pages, places, { query: " PERS", fromPageId: "" });
    expect(found.places.map((entry) => entry.id)).toEqual(["w"]);
    expect(found.pages.map((entry) => entry.id)).toEqual(["notes"]);
  });

  test("say where they stand", () => {
    // Outermost first, without the page itself.
    expect(ancestorPath(pages, "deep")).toBe("Plans / Untitled");
    expect(ancestorPath(pages, "plans")).toBe("");
  });
});
