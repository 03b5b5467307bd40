/*
 * Links two pages, finds one on the map, pictures what surrounds another, changes what is shown,
 * and puts a small map on a page. The first walk makes both pages, and the last returns to the one
 * with the link. The third walk needs the map that the second leaves open.
 */
import type { Reader, Walk } from "../../scripts/guide/Reader.ts";
import { beginPage, choosesBlock } from "./newPage.ts";

const map = (reader: Reader) => reader.tab.locator(".graph");

/**
 * The titles depend on the reader's language, so they are worked out on each call. Writing and
 * finding a page use the same function and can't drift apart.
 */
const trip = (reader: Reader) => reader.own("Trip to the coast", "رحلة إلى الساحل");
const packing = (reader: Reader) => reader.own("What to pack", "ما نأخذه معنا");

export const walk: Walk = {
  "Find a page on the map": async (reader) => {
    await beginPage(reader, packing(reader));
    await reader.writes(reader.own("A hat", "قبعة"));
    await beginPage(reader, trip(reader));
    await reader.writes("@");
    // A page can be offered here once it exists, which is why the packing page is made first.
    await reader.tab
      .getByRole("option", { name: packing(reader) })
      .first()
      .click();
    await reader.clicks("Graph");
    await reader.sees(map(reader));
    await reader.sees("Everything");
    await reader.presses("/");
    await reader.writes(packing(reader));
    await reader.presses("Enter");
    // The count shows that the search has found its one page. Only then does the second Enter open
    // it, and "A hat" proves that it is the right one.
    await reader.sees(reader.tab.getByText("1/1"));
    await reader.presses("Enter");
    await reader.sees(reader.tab.locator(".page-document").getByText(reader.own("A hat", "قبعة")));
  },

  "See what surrounds one page": async (reader) => {
    await reader.entry(reader.says("Projects")).click();
    await reader.clicks("Graph");
    await reader.clicks("This page");
    await reader.clicks("More steps");
    // The picture is 836 wide, so the window is widened for it and set back at the end for the
    // walks that follow.
    await reader.tab.setViewportSize({ width: 1140, height: 720 });
    // The dots come to rest.
    await reader.tab.waitForTimeout(3000);
    // Fitted after the dots have settled, since dots still moving could drift out of the view. The
    // second pause lets the view itself come to rest.
    await reader.clicks("Fit everything (F)");
    await reader.tab.waitForTimeout(1000);
    await reader.picture("map", { of: [map(reader)], size: [836, 600] });
    await reader.tab.setViewportSize({ width: 1024, height: 720 });
  },

  "Choose what the map shows": async (reader) => {
    await reader.clicks("Graph settings");
    const panel = reader.tab.locator(".graph-panel");
    await panel.getByRole("switch", { name: reader.says("People") }).click();
    await reader.clicks("Close", panel);
  },

  "Keep a small map on a page": async (reader) => {
    await reader.entry(trip(reader)).click();
    await reader.tab.locator(".page-document .editable-text").last().click();
    // End and Enter make a new line after the last text, so the block is added below it and splits
    // nothing.
    await reader.presses("End", "Enter");
    await choosesBlock(reader, "Connections");
    await reader.sees(reader.tab.getByRole("region", { name: reader.says("Connections") }));
  },
};
