/*
 * Follows one page through its life: it is made, written on, moved under another page, marked as a
 * favorite, thrown away and restored. The steps find it by its title, which a helper gives in the
 * reader's language, so they have to run in order. The template step in between works on a page of
 * its own.
 */
import type { Reader, Walk } from "../../scripts/guide/Reader.ts";

const trip = (reader: Reader) => reader.own("Trip to the coast", "رحلة إلى الساحل");

export const walk: Walk = {
  "Make a page": async (reader) => {
    // The page does not exist yet. A locator is looked up each time it is used, so this one can be
    // made early and still finds the entry later.
    const entry = reader.entry(trip(reader));
    await reader.control("Private").hover();
    await reader.clicks("Add a page");
    await reader.writes(trip(reader));
    await reader.sees(entry);
    await reader.picture("new-page", {
      size: [680, 400],
      marks: [
        ["after", reader.control("Add a page")],
        ["before", reader.control("Page title")],
        ["within", entry],
      ],
    });
    const line = reader.own("We leave at seven.", "ننطلق في السابعة.");
    await reader.presses("Enter");
    await reader.writes(line);
    await reader.sees(reader.tab.locator(".page-document").getByText(line));
    // Dropping the entry on another page puts it inside that page, and the breadcrumbs of the open
    // page show the new parent.
    await entry.dragTo(reader.entry(reader.says("Projects")));
    await reader.sees(reader.tab.locator(".breadcrumbs").getByText(reader.says("Projects")));
  },

  "Begin with a template": async (reader) => {
    await reader.clicks("Add new");
    await reader.clicks("Reading list");
    await reader.clicks("Page");
    await reader.clicks("Save as template");
    // Opens the dialog a second time only to see that the template is listed, then leaves without
    // adding a page.
    await reader.clicks("Add new");
    await reader.sees("My templates");
    await reader.presses("Escape");
  },

  "Keep a page at hand": async (reader) => {
    await reader.entry(trip(reader)).click();
    await reader.clicks("Page");
    await reader.clicks("Favorite");
    await reader.presses("Escape");
    // Searches only this region, because the page keeps its entry elsewhere in the list too.
    const favorites = reader.tab.getByRole("region", { name: reader.says("Favorites") });
    await reader.sees(favorites.getByText(trip(reader)));
  },

  "Throw a page away, and bring it back": async (reader) => {
    const entry = reader.entry(trip(reader));
    await entry.hover();
    await reader.clicks("Page actions", entry);
    await reader.clicks("Move to Trash");
    await reader.clicks("Trash");
    const panel = reader.tab.getByRole("dialog", { name: reader.says("Trash") });
    await reader.sees(panel.getByText(trip(reader)));
    // Kept to the panel, and used both for the mark in the picture and for the click after it.
    const restore = reader.control("Restore", panel);
    await reader.picture("trash", {
      of: [panel, reader.control("Trash")],
      margin: 8,
      marks: [["before", restore]],
    });
    await restore.click();
    await reader.sees(entry);
  },
};
