/*
 * Runs the layout on the real English contents with a few links, and checks the distances between
 * titles, the place of four sections and that a second run gives the same result. `settle` writes
 * x and y into the nodes it is given, so `layOut` builds new ones for each run.
 */
import { expect, test } from "vitest";
import { SECTIONS_EN } from "../../contents.ts";
import { settle } from "./settle.ts";

const linked = ["interface pages", "pages writing", "databases views", "agent databases"];

function layOut() {
  const nodes = SECTIONS_EN.flatMap(([, articles], group) =>
    articles.map(([slug, title]) => ({ slug, title, group, x: 0, y: 0 })),
  );
  const edges = nodes.flatMap((a) =>
    nodes.flatMap((b) => (linked.includes(`${a.slug} ${b.slug}`) ? [[a, b] as const] : [])),
  );
  settle(nodes, edges, SECTIONS_EN.length);
  return nodes;
}

test("no title covers another, sections stand around their homes, and all of it comes out the same", () => {
  const nodes = layOut();
  for (const [index, a] of nodes.entries()) {
    for (const b of nodes.slice(index + 1)) {
      // Same measure as in `makeRoom`: titles of 10 and 20 characters need (6.3 * 30 + 20) / 2 =
      // 104.5 between their middles, or 36 in height. The 0.01 forgives rounding.
      const across = (6.3 * (a.title.length + b.title.length) + 20) / 2 - Math.abs(a.x - b.x);
      const isCovered = across > 0.01 && 36 - Math.abs(a.y - b.y) > 0.01;
      expect([a.slug, b.slug, isCovered]).toEqual([a.slug, b.slug, false]);
    }
  }
  const middleOf = (group: number) => {
    const own = nodes.filter((node) => node.group === group);
    return own.reduce((sum, { x, y }) => ({ x: sum.x + x / own.length, y: sum.y + y / own.length }), {
      x: 0,
      y: 0,
    });
  };
  // The first section stands at the top, the third on the right, the fifth at the bottom, the seventh on the left.
  expect(middleOf(0).y).toBeLessThan(-150);
  expect(middleOf(2).x).toBeGreaterThan(250);
  expect(middleOf(4).y).toBeGreaterThan(150);
  expect(middleOf(6).x).toBeLessThan(-250);
  expect(layOut()).toEqual(nodes);
});
