/*
 * Checks where `layoutMap` puts pages by turning each node into a short text of id, depth and
 * angle. `layout` also asserts that every node lies on the ring of its depth, so each test that
 * calls it covers that. Tests about order or depth alone strip the angles.
 */
import { expect, test } from "vitest";
import type { Page } from "../../model/records.ts";
import { page, workspace } from "../../model/workspaceFixture.ts";
import { layoutMap } from "./layoutMap.ts";

const below = (id: string, parentId: string | null, rest: Partial<Page> = {}) =>
  page(id, [], { parentId, ...rest });

const withoutAngles = (places: string[]) => places.map((place) => place.replace(/ \d+°/, ""));

/** The pages as they are placed: name, depth, angle clockwise from the top. */
function layout(pages: Page[], rootPageIds?: string[]) {
  const all = workspace(pages);
  const { nodes, rings } = layoutMap(all.pages, rootPageIds ?? all.rootPageIds);
  const places = nodes.map(({ id, x, y, depth }) => {
    expect(Math.hypot(x, y)).toBeCloseTo(rings[depth] ?? 0);
    // As `y` grows downward, this is 0 at the top and grows clockwise; halfway between left and
    // top gives -45, which becomes 315.
    return `${id} ${depth} ${Math.round(((Math.atan2(x, -y) * 180) / Math.PI + 360) % 360)}°`;
  });
  return { places, rings, nodes };
}

test("gives each branch a sector by its leaves, clockwise from the top", () => {
  const { places, nodes } = layout([
    page("a"),
    below("a2", "a", { createdAt: 3 }),
    below("a1", "a", { createdAt: 2, title: "" }),
    below("a3", "a", { createdAt: 4 }),
    page("b"),
    below("deep", "a1"),
  ]);
  // Four leaves get 90° each: a holds three, from 0° to 270°, and stands in the middle at 135°.
  expect(places).toEqual(["a 0 135°", "a1 1 45°", "deep 2 45°", "a2 1 135°", "a3 1 225°", "b 0 315°"]);
  expect(nodes[2]?.path).toEqual(["a", "Untitled"]);
});

// Each page takes 30 units of circumference: 35 pages need a radius of only 167.11, so 170 holds,
// while 36 need 171.89.
test.each([
  [0, 170],
  [1, 170],
  [35, 170],
  [36, 171.89],
  [40, 190.99],
])("%i pages make a first ring of %f", (count, radius) => {
  const { rings, places } = layout(Array.from({ length: count }, (_, index) => page(`p${index}`)));
  expect(rings).toEqual([expect.closeTo(radius, 2)]);
  expect(places).toHaveLength(count);
});

test("one page stands straight above the centre, and its only sub-page above it", () => {
  // The middle of a full circle would be 180°, so a branch with all the leaves stands at its start
  // instead.
  expect(layout([page("a"), below("b", "a")]).places).toEqual(["a 0 0°", "b 1 0°"]);
});

test("pages without a place of their own follow the others in the order in which they were made", () => {
  const lost = [below("later", "gone", { createdAt: 9 }), below("sooner", "gone", { createdAt: 8 })];
  expect(withoutAngles(layout([...lost, page("a"), below("kid", "a")], ["missing", "a"]).places)).toEqual([
    "a 0",
    "kid 1",
    "sooner 0",
    "later 0",
  ]);
  // One that is listed and a child as well stands where it is reached first.
  expect(withoutAngles(layout([page("a"), below("kid", "a")], ["a", "kid"]).places)).toEqual([
    "a 0",
    "kid 1",
  ]);
  // Here kid is placed before a is reached, so a no longer takes it in.
  expect(withoutAngles(layout([page("a"), below("kid", "a")], ["kid", "a"]).places)).toEqual([
    "kid 0",
    "a 0",
  ]);
});

test("pages that name each other as parent stay on the map, with what is below them", () => {
  const ring = [
    below("under", "x", { createdAt: 1 }),
    below("x", "y", { createdAt: 2 }),
    below("y", "x", { createdAt: 3 }),
    below("own", "own"),
  ];
  const { places } = layout([page("a"), ...ring]);
  // Walking up from under passes x and y and meets x again, so x begins the branch, although under
  // is older.
  expect(withoutAngles(places).sort()).toEqual(["a 0", "own 0", "under 1", "x 0", "y 1"]);
});
