import type { ToolText } from "../tool.ts";
import { arrayOf, boolean, object, string } from "./schema.ts";

const database = string("Database id from list_databases.");

export const deleteRowsTool: ToolText = {
  description:
    "Deletes rows from a database: the rows whose titles are listed, or every row with all: true (for clearing sample data).",
  parameters: {
    type: "object",
    properties: {
      database,
      titles: arrayOf(string(), "Every row with one of these titles goes."),
      ids: arrayOf(string(), "Ids of rows, for one of several rows with the same title."),
      all: boolean(),
    },
    required: ["database"],
  },
};

export const updateRowsTool: ToolText = {
  description:
    "Changes values in existing rows, found by their title. A property set to empty text is cleared; a relation gets the full new list of related row titles. Formulas and rollups update by themselves.",
  parameters: {
    type: "object",
    properties: {
      database,
      rows: arrayOf(
        object(
          {
            title: string("The row's current title."),
            id: string("The row's id, for one of several rows with the same title."),
            set: object(
              {},
              [],
              'The new values by property name. Set the title property to rename. "_icon" (one emoji) and "_cover" (an https link to an image, or to a page such as the title\'s Wikipedia article, whose preview image is used) set the row\'s icon and cover; empty text clears them.',
            ),
          },
          ["title", "set"],
        ),
      ),
    },
    required: ["database", "rows"],
  },
};
