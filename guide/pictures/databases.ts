/*
 * Makes a small database by keyboard, then uses a reading list to open a row, set a default
 * template, and delete rows and undo it. The last two walks carry on with the list that "Open a
 * row" opens. Rows are found by place, and a place is looked up afresh at each use, so it can mean
 * another row once rows have come or gone.
 */
import type { Reader, Walk } from "../../scripts/guide/Reader.ts";
import { openReadingList } from "./readingList.ts";

/**
 * The attribute keeps headings and other lines of the table out, so counts and places concern rows
 * of data.
 */
const rows = (reader: Reader) => reader.tab.locator(".database-table tr[data-row-id]");
const toolbar = (reader: Reader) => reader.tab.locator(".database-toolbar");

/** Presses a key for each letter, as somebody at a keyboard does; `writes` reports no keys for Arabic ones. */
async function types(reader: Reader, text: string): Promise<void> {
  // Speaks the browser's own debugging protocol, which works in Chromium. The keyboard of the tab
  // knows no keys for Arabic letters and would insert them without key events.
  const session = await reader.tab.context().newCDPSession(reader.tab);
  for (const letter of text) {
    // `text` is what puts the letter in; the release that follows carries none, or it would be
    // typed twice.
    await session.send("Input.dispatchKeyEvent", { type: "keyDown", key: letter, text: letter });
    await session.send("Input.dispatchKeyEvent", { type: "keyUp", key: letter });
  }
}

export const walk: Walk = {
  "Make a database": async (reader) => {
    await reader.clicks("Add new");
    await reader.clicks("Empty database");
    const [first, second] = [reader.own("Bread", "الخبز"), reader.own("Olives", "الزيتون")];
    await reader.sees(reader.tab.locator(".database-title"));
    await reader.writes(reader.own("At home", "في البيت"), reader.own("Shopping", "المشتريات"));
    for (const title of [first, second]) {
      // No cell is clicked: Enter leads to the place for the next title and the letters follow at
      // once. One more Enter after the loop finishes the last title.
      await reader.presses("Enter");
      await types(reader, title);
    }
    await reader.presses("Enter");
    await reader.sees(rows(reader).getByText(first));
    await reader.sees(rows(reader).getByText(second));
  },

  "Open a row": async (reader) => {
    await openReadingList(reader);
    const row = rows(reader).nth(2);
    await row.hover();
    await reader.clicks("Open", row);
    const page = reader.tab.locator(".row-peek");
    const note = reader.own("Lent to Omar until spring.", "أعرته عمر حتى الربيع.");
    // The note belongs in the text of the row's page, so the cursor is put there before anything
    // is written.
    await page.locator(".block-run [contenteditable]").first().click();
    await reader.writes(note);
    await reader.tab.mouse.move(0, 0);
    await reader.picture("row", {
      of: [row.locator(".row-grip button").last(), page],
      size: [880, 560],
      marks: [
        ["before", row.locator(".row-title")],
        ["before", page.locator(".row-property").nth(1)],
        ["before", page.getByText(note)],
      ],
    });
    await reader.presses("Escape");
    await page.waitFor({ state: "hidden" });
  },

  "Begin new rows with a template": async (reader) => {
    // Looked for in the toolbar, so a control of the same name elsewhere isn't taken.
    await reader.clicks("Templates", toolbar(reader));
    await reader.clicks("New template");
    const novel = reader.own("Novel", "رواية");
    await reader.writes(novel);
    await reader.clicks("Close");
    await reader.clicks("Templates", toolbar(reader));
    await reader.clicks("Set as default");
    // The changed label shows that the default has been set, before the menu is closed and a new
    // row is begun.
    await reader.sees("Stop using as default");
    await reader.presses("Escape");
    await reader.clicks("New");
    await reader.clicks("Close");
  },

  "Delete rows": async (reader) => {
    // Counted before anything is deleted, since the checks below reckon from it. With six rows,
    // `nth(3)` present and `nth(4)` gone leave exactly four, and `nth(5)` shows that undo brought
    // both back.
    const count = await rows(reader).count();
    for (const row of [rows(reader).nth(0), rows(reader).nth(1)]) {
      await row.hover();
      await reader.clicks("Select row", row);
    }
    await reader.clicks("Delete");
    await reader.sees(rows(reader).nth(count - 3));
    await rows(reader)
      .nth(count - 2)
      .waitFor({ state: "detached" });
    await reader.presses("Control+z");
    await reader.sees(rows(reader).nth(count - 1));
  },
};
