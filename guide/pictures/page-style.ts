/*
 * Changes how one page looks: it makes the page, gives it an icon and drags that larger, adds a
 * cover and shifts it, and sets the width and size of the text. The later steps go on with the
 * page that the first one made. Both drags share a helper that is told which element to take hold
 * of and how far to pull it.
 */
import type { Reader, Walk } from "../../scripts/guide/Reader.ts";

/**
 * Presses in the middle of the element and lets go at a distance from there, in pixels. A box of
 * 20 by 20 at 100, 50 pulled by 24, 24 goes from 110, 60 to 134, 84. An element that is not
 * visible has no box and ends in the error.
 */
const drag = async ({ tab }: Reader, from: string, x: number, y: number) => {
  const box = await tab.locator(from).boundingBox();
  if (!box) throw new Error(`${from} is not on the screen`);
  const [startX, startY] = [box.x + box.width / 2, box.y + box.height / 2];
  await tab.mouse.move(startX, startY);
  await tab.mouse.down();
  await tab.mouse.move(startX + x, startY + y, { steps: 4 });
  await tab.mouse.up();
};

export const walk: Walk = {
  "Give it an icon": async (reader) => {
    const { tab } = reader;
    await reader.control("Private").hover();
    await reader.clicks("Add a page");
    await reader.writes(reader.own("Trip to the coast", "رحلة إلى الساحل"));
    await reader.control("Page title").hover();
    await reader.clicks("Add icon");
    await tab.locator(`[data-emoji="🌊"]`).first().click();
    const icon = tab.locator(".placed-icon");
    const before = await icon.locator("button").boundingBox();
    await icon.hover();
    // Outward is to the left in Arabic, so only the sideways part changes sign.
    await drag(reader, ".icon-resizer", reader.language === "ar" ? -24 : 24, 24);
    const after = await icon.locator("button").boundingBox();
    if (!before || !after || after.width <= before.width) throw new Error("The icon did not grow");
  },

  "Give it a cover": async (reader) => {
    const { tab } = reader;
    await reader.control("Page title").hover();
    await reader.clicks("Add cover");
    await tab.locator(".cover-panel .cover-grid").last().getByRole("button").first().click();
    await reader.presses("Escape");
    await tab.locator(".page-cover img").hover();
    await reader.clicks("Reposition");
    // A negative height pulls the picture up by 20 pixels, with no move sideways.
    await drag(reader, ".page-cover", 0, -20);
    await reader.clicks("Save position");
    // Leaves the cover with the pointer, so that nothing shown on hover is in the picture.
    await tab.locator(".sidebar").hover();
    await reader.picture("cover", { of: [tab.locator(".page-scroll")], size: [718, 330] });
  },

  "Set the text": async (reader) => {
    await reader.clicks("Page");
    // The menu stays open after a choice, so several options can be set in a row until Escape
    // closes it.
    await reader.clicks("Small text");
    await reader.clicks("Full width");
    await reader.picture("menu", {
      of: [reader.control("Small text"), reader.control("Table of contents")],
      margin: 3,
    });
    await reader.clicks("Table of contents");
    await reader.presses("Escape");
  },
};
