/*
 * Checks how splitPages cuts a list into parts: the order stays, a part may fill the limit
 * exactly, and a page over the limit travels alone.
 */
import { expect, test } from "vitest";
import type { PublishedPage } from "../../api/contract/sharing.ts";
import { splitPages } from "./sites.ts";

test.each([
  [
    [3, 3, 3],
    [[3, 3], [3]],
  ],
  [
    [20, 1, 6, 1],
    [[20], [1, 6], [1]],
  ],
  [[1], [[1]]],
])("pages of %j letters travel as %j where seven fit", (lengths, parts) => {
  // One letter of html and the rest as cover add up to the wanted length.
  const pages = lengths.map(
    (length): PublishedPage => ({
      id: "page",
      title: "",
      icon: "",
      cover: "c".repeat(length - 1),
      fullWidth: false,
      preview: "",
      html: "h",
    }),
  );
  expect(splitPages(pages, 7).map((part) => part.map(({ cover }) => cover.length + 1))).toEqual(parts);
});
