/*
 * Adds a date property to a reading list, then renames, retypes, hides and shows again another
 * one. Columns are found by their place, counted from 0, so both steps rely on the order of the
 * columns that the list is filled with.
 */
import type { Walk } from "../../scripts/guide/Reader.ts";
import { heading, openReadingList } from "./readingList.ts";

export const walk: Walk = {
  "Add a property": async (reader) => {
    await openReadingList(reader);
    await reader.clicks("Add property");
    const name = reader.own("Bought on", "تاريخ الشراء");
    await reader.writes(name);
    const field = reader.control("New property name");
    const types = reader.tab.locator(".property-types");
    await reader.picture("types", {
      of: [field, types],
      margin: 10,
      marks: [
        ["within", field],
        ["within", reader.control("Date", types)],
      ],
    });
    await reader.clicks("Date", types);
    await reader.presses("Escape");
    // The list has five columns, at places 0 to 4, so the new one stands at 5.
    await reader.sees(heading(reader, 5).getByText(name));
  },

  "Change a property": async (reader) => {
    const name = reader.own("Writer", "الكاتب");
    // Place 3 is the author, after title, type and status.
    await heading(reader, 3).click();
    await reader.sees(reader.control("Property name"));
    await reader.control("Property name").fill(name);
    await reader.clicks("Change type");
    await reader.clicks("Number");
    await reader.presses("Escape");
    await reader.sees(heading(reader, 3).getByText(name));
    await heading(reader, 3).click();
    await reader.clicks("Hide in view");
    await reader.tab.locator(".database-title").hover();
    await reader.clicks("Database settings");
    // Hiding takes the column out of the view but keeps the property, so it can still be found
    // here by its new name and returns to place 3.
    await reader.tab.getByRole("menuitem").filter({ hasText: name }).click();
    await reader.presses("Escape");
    await reader.sees(heading(reader, 3).getByText(name));
  },
};
