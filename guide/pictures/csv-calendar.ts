/*
 * Imports a row from CSV, exports the table as CSV, and follows a calendar link from a database of
 * meetings. The first two walks share the reading list, while the third shares a workspace of its
 * own. Downloads and new tabs are waited for from before the click that causes them, so a quick
 * one isn't missed.
 */
import type { Walk } from "../../scripts/guide/Reader.ts";
import { importRows, openReadingList } from "./readingList.ts";

export const walk: Walk = {
  "Bring in a CSV file": async (reader) => {
    await openReadingList(reader);
    const title = reader.own("Cranford", "المقامات");
    // Two lines make the file: the headings, then "Cranford,240". The title has to turn up as a
    // row and "Pages" as a column.
    await importRows(reader, [reader.own("Title,Pages", "العنوان,الصفحات"), `${title},240`]);
    await reader.sees(reader.tab.locator(".database-table").getByText(title));
    await reader.sees(reader.tab.locator("th").getByText(reader.own("Pages", "الصفحات")));
  },

  "Take rows along as CSV": async (reader) => {
    await reader.tab.locator(".database-title").hover();
    await reader.clicks("Database settings");
    const download = reader.tab.waitForEvent("download");
    await reader.clicks("Export as CSV");
    // The ending of the suggested name is checked, not what the file holds.
    if (!(await download).suggestedFilename().endsWith(".csv")) throw new Error("No CSV file came");
  },

  "See dates in Google Calendar": async (reader) => {
    const { tab } = reader;
    // Nobody is asked outside.
    await tab.context().route("https://calendar.google.com/**", (route) => route.fulfill({ body: "" }));
    await reader.shareWorkspace("Choir", "الجوقة");
    await reader.clicks("Add new");
    await reader.clicks("Meetings");
    const add = reader.control("Add to Google Calendar");
    await reader.sees(add);
    await reader.clicks("Close pages");
    await tab.setViewportSize({ width: 1024, height: 1100 });
    // The pointer rests in the corner, so nothing in the picture looks hovered.
    await tab.mouse.move(0, 0);
    await reader.picture("calendar", {
      of: [tab.locator(".database-view")],
      margin: 5,
      marks: [["after", add]],
    });
    const google = tab.context().waitForEvent("page");
    await add.click();
    // The link opens a tab of its own, which is closed again so that the walk goes on in the first
    // one.
    await (await google).close();
    await reader.clicks("Turn off link");
  },
};
