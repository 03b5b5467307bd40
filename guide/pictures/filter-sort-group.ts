/*
 * Narrows, orders, groups and sums up the reading list. The first walk opens the list and the
 * others go on with the same table. The filter is taken off again before sorting, while the
 * grouping stays, since the last picture shows the group titles together with the average.
 */
import type { Reader, Walk } from "../../scripts/guide/Reader.ts";
import { heading, openReadingList } from "./readingList.ts";

const table = (reader: Reader) => reader.tab.locator(".database-view");
const titles = (reader: Reader) => reader.tab.locator(".database-table .row-title");

export const walk: Walk = {
  "Show only some rows": async (reader) => {
    await openReadingList(reader);
    await reader.clicks("Filter");
    await reader.clicks("Add a filter");
    const [property, condition, value] = ["Property", "Condition", "Value"].map((name) =>
      reader.control(name),
    );
    // Taking entries out of a mapped array can give undefined as far as the types know, so this
    // settles it before the fields are used.
    if (!property || !condition || !value) throw new Error("The filter has no fields");
    // Options are chosen by place, not by label, so the same lines work in both languages. Places
    // count from zero: 2 is the third option.
    await property.selectOption({ index: 2 });
    await value.selectOption({ index: 3 });
    // A third title present and a fourth one gone mean that exactly three rows pass the filter.
    await reader.sees(titles(reader).nth(2));
    await titles(reader).nth(3).waitFor({ state: "detached" });
    await reader.picture("filter", {
      of: [table(reader)],
      size: [860, 240],
      margin: 5,
      marks: [property, condition, value].map((field) => ["within", field]),
    });
    await reader.clicks("Remove all filters");
    await reader.presses("Escape");
  },

  "Sort rows": async (reader) => {
    await heading(reader, 4).click();
    await reader.clicks("Descending");
    await reader.presses("Escape");
    await reader.tab.locator(".sort-chip").click();
  },

  "Group rows": async (reader) => {
    await heading(reader, 2).click();
    await reader.clicks("Group");
    await reader.sees(reader.tab.locator(".group-title"));
  },

  Calculate: async (reader) => {
    await reader.tab.setViewportSize({ width: 1024, height: 1060 });
    // The sixth cell of the footer, counted from zero. It is hovered before its button is used.
    const cell = reader.tab.locator("tfoot td").nth(5);
    await cell.hover();
    await cell.getByRole("button").click();
    await reader.clicks("Average");
    // The text may be part of a longer one, so an average such as 4.2 would pass as well.
    await reader.sees(cell.getByText("4"));
    await reader.tab.mouse.move(0, 0);
    // Named next to the table so that the picture reaches far enough to take in the arrow.
    const arrow = reader.tab.locator(".group-title button").first();
    await reader.picture("groups", { of: [table(reader), arrow], margin: 5 });
  },
};
