/*
 * Links a database of writers to the reading list, averages the ratings of their books through
 * that link, and multiplies a value in a formula. The table of writers feeds both the import and
 * the linking, so rows are addressed by their place in it. The later steps add their columns to
 * the database that the first one leaves open, and cannot run without it.
 */
import type { Walk } from "../../scripts/guide/Reader.ts";
import { importRows, openReadingList } from "./readingList.ts";

/** Writers by the places of their books in the reading list. */
const writers = [
  { en: "Jane Austen", ar: "طه حسين", books: { en: ["Emma", "Persuasion"], ar: ["الأيام", "دعاء الكروان"] } },
  { en: "George Eliot", ar: "الجاحظ", books: { en: ["Middlemarch"], ar: ["البخلاء"] } },
  { en: "Henry David Thoreau", ar: "أبو العلاء المعري", books: { en: ["Walden"], ar: ["رسالة الغفران"] } },
];

export const walk: Walk = {
  "Link two databases": async (reader) => {
    const { tab, language } = reader;
    await openReadingList(reader);
    // Opening the reading list ends with the list of pages closed, and adding a database needs it
    // back.
    await reader.clicks("Open pages");
    await reader.clicks("Add new");
    await reader.clicks("Empty database");
    await reader.sees(tab.locator(".database-title"));
    const title = reader.own("Writers", "المؤلفون");
    await reader.writes(title, title);
    // Sends one column: a heading and then a name on each line, which makes three rows in the
    // order of the table above.
    await importRows(reader, [reader.says("Name"), ...writers.map((writer) => writer[language])]);
    await reader.clicks("Close pages");

    await reader.clicks("Add property");
    await reader.writes(reader.own("Books", "الكتب"));
    await reader.clicks("Relation");
    // The starter has another database on a page of this name, which stands before it.
    const name = reader.says("Reading list");
    await reader.control("Search for a database").fill(name);
    await tab.locator(".side-panel").getByText(name, { exact: true }).last().click();
    await reader.clicks("Two-way relation");
    await reader.clicks("Add relation");
    // The place of a writer is also the number of the row. Place 0 is Jane Austen in English,
    // whose cell gets Emma and Persuasion.
    for (const [place, { books }] of writers.entries()) {
      await tab.locator(".database-table tr[data-row-id]").nth(place).locator("td").nth(2).click();
      // The dialog stays open between books, so a writer can have more than one. Escape closes it
      // before the next row is opened.
      for (const book of books[language]) {
        await tab.getByRole("dialog").getByText(book, { exact: true }).click();
      }
      await reader.presses("Escape");
    }
  },

  "Sum up related rows": async (reader) => {
    await reader.clicks("Add property");
    await reader.writes(reader.own("Average rating", "متوسط التقييم"));
    await reader.clicks("Rollup");
    await reader.control("Relation").selectOption({ index: 1 });
    // Chosen by place, so another order of columns in the reading list would sum up a different
    // property.
    await reader.control("Property").selectOption({ index: 5 });
    await reader.tab
      .getByLabel(reader.says("Calculate"))
      .first()
      .selectOption({ label: reader.says("Average") });
    await reader.presses("Escape");
    const edge = reader.tab.locator(".database-table").getByRole("separator").nth(1);
    await edge.hover();
    await reader.tab.mouse.down();
    // The button is already held down on the edge. The defaults only stand in when the edge has no
    // box.
    const { x = 0, y = 0 } = (await edge.boundingBox()) ?? {};
    // Widens the column by pulling away from where the line begins: an edge at 300 goes to 360 in
    // English and to 240 in Arabic.
    await reader.tab.mouse.move(x + (reader.language === "en" ? 60 : -60), y + 9);
    await reader.tab.mouse.up();
    // Takes pointer and focus away from the table before the picture.
    await reader.tab.locator(".page-title").click();
    await reader.picture("rollup", { of: [reader.tab.locator(".database-view")], margin: 5 });
  },

  "Write a formula": async (reader) => {
    const { tab } = reader;
    await reader.clicks("Add property");
    await reader.clicks("Formula");
    const field = tab.locator(".formula-text");
    await tab.locator(".formula-entry").nth(2).click();
    // Goes on after the entry just clicked, so a rating of 5 would give 100 and one of 3 would
    // give 60.
    await reader.writes(" * 20");
    await reader.picture("formula", {
      of: [tab.locator(".formula-editor")],
      size: [760, 400],
      marks: [
        ["within", field],
        ["within", tab.locator(".formula-entry").nth(2)],
        ["after", tab.locator(".formula-result .formula-hint")],
      ],
    });
    await reader.clicks("Done");
  },
};
