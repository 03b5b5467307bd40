/*
 * Checks which values count as storable, and how a page that does not is swapped for its earlier
 * stored form while the rest of the workspace goes on.
 */
import { expect, test } from "vitest";
import { moveToTrash } from "./operations/trash.ts";
import { withPage } from "./pageMap.ts";
import type { AddonBlock, Page } from "./records.ts";
import { isStorable, storablePart } from "./storable.ts";
import { page, paragraph, workspace } from "./workspaceFixture.ts";

const ring: Record<string, unknown> = { name: "ring" };
ring.self = [ring];
/**
 * Not a ring: the walk drops each object from its path when done, so the second place is not taken
 * for a loop.
 */
const twice = { a: 1 };

test.each([
  ["plain data", { text: "a", list: [1, null, true], gone: undefined }, true],
  ["the same object in two places", [twice, { twice }], true],
  ["a ring", ring, false],
  ["a big number", { count: 10n }, false],
  ["a function", { tools: { run() {} } }, false],
])("%s", (_name, value, isFine) => {
  expect(isStorable(value)).toBe(isFine);
});

test("a page that cannot be stored stays as it was, also in the trash, and all others go on", () => {
  const before = workspace([page("a", [paragraph("a1", "kept")]), page("b")]);
  const block: AddonBlock = { id: "x", type: "addon", addon: "x", kind: "x", schemaVersion: 1, data: ring };
  const written = withPage(before, { ...(before.pages.b as Page), title: "Written" });
  const spoilt = withPage(written, { ...(written.pages.a as Page), blocks: [block] });
  const [stored, broken] = storablePart(before, spoilt);
  expect([stored.pages.a, stored.pages.b]).toEqual([before.pages.a, written.pages.b]);
  expect(broken).toEqual([spoilt.pages.a]);

  // The entry is new to the trash, so its page is tested there and takes the form that `before`
  // holds.
  const [thrownAway] = storablePart(before, moveToTrash(spoilt, "a"));
  expect([thrownAway.pages.a, thrownAway.trash[0]?.page]).toEqual([undefined, before.pages.a]);
  // With nothing broken the very same object comes back, not a copy.
  expect(storablePart(before, written)[0]).toBe(written);
});
