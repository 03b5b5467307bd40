/*
 * Checks where a drop on a tree row lands, from pointer height to the parent and sibling a page
 * moves to, and which drag data is accepted. The move cases share one small page map and build
 * their target rows with a helper, so they run without a DOM.
 */
import { expect, test } from "vitest";
import { readBlockMoveDrag } from "../../editor/blockMoveDrag.ts";
import { page, workspace } from "../../model/workspaceFixture.ts";
import { dragKind } from "./dragData.ts";
import { dropPosition, pageMoveTo } from "./treeDrops.ts";

/**
 * "lost" names a parent that is not in the map, which lets a case check that its neighbours go to
 * the top level.
 */
const { pages } = workspace([
  page("a"),
  page("b"),
  page("b1", [], { parentId: "b" }),
  page("b2", [], { parentId: "b" }),
  page("c"),
  page("lost", [], { parentId: "gone" }),
]);

/** Rows as drawn: "b+" has its sub-pages shown. */
function row(name: string) {
  const id = name.replace("+", "");
  const found = pages[id];
  if (!found) throw new Error(id);
  // "c", "b2" and "lost" have no next sibling, so a drop after "c" gives an empty beforeId.
  const next: Record<string, string> = { a: "b", b: "c", b1: "b2" };
  const depth = id === "b1" || id === "b2" ? 1 : 0;
  return {
    page: found,
    depth,
    firstShownChildId: name.endsWith("+") ? "b1" : undefined,
    nextSiblingId: next[id],
  };
}

// The null cases are a page dropped into itself, a page dropped beside its own sub-page, and an
// empty dragged id.
test.each([
  ["a", "before", "c", { parentId: null, beforeId: "c" }],
  ["a", "after", "b", { parentId: null, beforeId: "c" }],
  ["a", "after", "b+", { parentId: "b", beforeId: "b1" }],
  ["a", "after", "c", { parentId: null, beforeId: "" }],
  ["a", "into", "b", { parentId: "b" }],
  ["a", "before", "b2", { parentId: "b", beforeId: "b2" }],
  ["a", "before", "lost", { parentId: null, beforeId: "lost" }],
  ["b", "into", "b", null],
  ["b", "before", "b1", null],
  ["", "into", "b", null],
] as const)("%j let go %s %s goes to %j", (dragged, position, target, move) => {
  expect(pageMoveTo(pages, dragged, row(target), position)).toEqual(move);
});

// With quarters of 7.5 px, 4 / 30 is about 0.13 and 28 / 30 about 0.93. A block ignores the
// height.
test.each([
  ["page", 4, "before"],
  ["page", 15, "into"],
  ["page", 28, "after"],
  ["block", 4, "into"],
] as const)("a %s at %i px of 30 is dropped %s", (kind, y, position) => {
  expect(dropPosition(kind, 100 + y, { top: 100, height: 30 })).toBe(position);
});

test("only drags that can move pages count, and broken ones carry nothing", () => {
  expect(dragKind({ types: ["Files", "text/plain"] })).toBe(null);
  const carrying = (text: string) => readBlockMoveDrag({ getData: () => text });
  expect(carrying('{"blockId":"b","pageId":"p"}')).toEqual({ blockId: "b", pageId: "p" });
  // Empty text, broken JSON, JSON null and a missing pageId must give null instead of throwing.
  for (const text of ["", "{", "null", '{"blockId":"b"}']) expect(carrying(text)).toBe(null);
});
