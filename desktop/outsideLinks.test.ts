/*
 * Holds `readOutsideLink` to a table of links, each with the place that it leads to, or null where
 * it is refused.
 */
import { expect, test } from "vitest";
import { readOutsideLink } from "./outsideLinks.ts";

// Scheme and kind may be in any case. A missing `ws` and an empty one both give "", but only a
// page may have one.
test.each([
  ["norvi://page/page_1?ws=team_2", { kind: "page", pageId: "page_1", ws: "team_2" }],
  ["NORVI://Page/page_1/", { kind: "page", pageId: "page_1", ws: "" }],
  ["norvi://page/page_1/?ws=", { kind: "page", pageId: "page_1", ws: "" }],
  ["norvi://shared/aB-1", { kind: "shared", token: "aB-1" }],
  ["norvi://template/t1", { kind: "template", id: "t1" }],
  ["norvi://", { kind: "front" }],
  ["norvi://page/../x", null],
  ["norvi://page/a%2Fb", null],
  ["norvi://page/a?ws=b&x=1", null],
  ["norvi://page/a?ws=b/c", null],
  ["norvi://shared/a?ws=b", null],
  ["norvi://settings/a", null],
  ["https://example.org/page/a", null],
  ["--flag", null],
])("the link %s leads to %j", (link, place) => {
  expect(readOutsideLink(link)).toEqual(place);
});
