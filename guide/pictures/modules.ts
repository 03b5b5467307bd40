/*
 * Builds a dashboard of three tiles on a page begun after a reading list, then restyles the middle
 * tile and takes the picture. The second step finds its tile by position on the page left open, so
 * it needs the first to have filled all three.
 */
import type { Reader, Walk } from "../../scripts/guide/Reader.ts";
import { openReadingList } from "./readingList.ts";

const tiles = (reader: Reader) => reader.tab.locator(".tile");
const gallery = (reader: Reader) => reader.tab.locator(".module-gallery");

export const walk: Walk = {
  "Lay out a dashboard": async (reader) => {
    await openReadingList(reader);
    await reader.presses("Control+n");
    await reader.writes(reader.own("My year in books", "عامي مع الكتب"));
    await reader.presses("Enter");
    await reader.writes("///");
    await reader.clicks("Layouts");
    await gallery(reader).getByRole("option", { name: "⅓ ⅓ ⅓" }).click();
    for (const name of ["Number", "Progress", "Breakdown"])
      await gallery(reader)
        .locator("[role=option] > span:last-child")
        .getByText(reader.says(name), { exact: true })
        .click();
    const offers = tiles(reader).locator(".tile-ways");
    await reader.sees(offers.nth(2));
    // Goes from last to first because a choice removes its offer from the page. Starting with 0
    // would move the others down, so that place 1 would hold the old third offer and place 2
    // nothing, and the wait for place 0 to empty would not end.
    for (const left of [2, 1, 0]) {
      await offers.nth(left).getByRole("button").first().click();
      await offers.nth(left).waitFor({ state: "detached" });
    }
  },

  "Change a tile": async (reader) => {
    const tile = tiles(reader).nth(1);
    await tile.hover();
    await reader.clicks("Module options", tile);
    await reader.clicks("Growing tree");
    await reader.presses("Escape");
    // Takes the pointer off the tile, so that nothing shown on hover gets into the picture.
    await reader.tab.mouse.move(0, 0);
    await reader.picture("dashboard", {
      of: [reader.control("Page title"), tiles(reader).first(), tiles(reader).last()],
      margin: 20,
    });
  },
};
