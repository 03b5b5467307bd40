/*
 * Shows a database as a board, as a calendar and as a linked list on another page, and takes a
 * picture of the board. The steps share one tab and build on each other: the board step opens
 * nothing itself and needs the view that the first step leaves open. Drags are checked by looking
 * for the card's text in the place it was dropped.
 */
import type { Walk } from "../../scripts/guide/Reader.ts";
import { openReadingList } from "./readingList.ts";

export const walk: Walk = {
  "Add a view": async (reader) => {
    await openReadingList(reader);
    await reader.clicks("Add a view");
    await reader.clicks("Board");
    // A locator is resolved anew at each use, so this means the last tab at that moment, also
    // after the renaming.
    const tab = reader.tab.getByRole("tab").last();
    const name = reader.own("On the shelf", "على الرف");
    await tab.dblclick();
    await reader.writes(name);
    await reader.presses("Enter");
    await reader.sees(tab.getByText(name));
  },

  "Move cards on a board": async (reader) => {
    const { tab } = reader;
    await tab.locator(".board-group").click();
    await tab.getByRole("menuitemcheckbox").nth(1).click();
    const [toRead, reading] = [0, 1].map((place) => tab.locator(".board-column").nth(place));
    if (!toRead || !reading) throw new Error("The board has no columns");
    const card = toRead.locator(".board-card");
    // The pointer goes to the corner so that no hover effect shows in the picture.
    await tab.mouse.move(0, 0);
    await reader.picture("board", {
      of: [tab.locator(".database-view")],
      size: [860, 330],
      margin: 5,
      marks: [
        ["after", reader.control("Add a view")],
        ["before", tab.locator(".board-group")],
        ["within", card],
      ],
    });
    // The title is read before the drag, since card is looked up again at each use and would no
    // longer find the moved card in the first column.
    const moved = await card.locator(".board-card-title").innerText();
    await card.dragTo(reading.locator(".board-card").first());
    await reader.sees(reading.getByText(moved));
  },

  "Plan on a calendar": async (reader) => {
    await reader.clicks("Calendar");
    await reader.clicks("Add date");
    // A month grid can show the same number twice when it runs into the next month; first()
    // settles on the earlier one.
    const day = (date: number) =>
      reader.tab.locator(".calendar-day", { has: reader.tab.locator(`[data-day="${date}"]`) }).first();
    await day(2).hover();
    await reader.clicks("Add a page on this day", day(2));
    const title = reader.own("Book club", "نادي الكتاب");
    await reader.writes(title);
    await reader.clicks("Close");
    await reader.sees(day(2).getByText(title));
    await day(2).getByText(title).dragTo(day(4));
    await reader.sees(day(4).getByText(title));
  },

  "Show a database on another page": async (reader) => {
    await reader.clicks("Open pages");
    await reader.entry(reader.says("Archive")).click();
    await reader.tab.locator(".page-document [contenteditable]").last().click();
    await reader.presses("Control+End", "Enter");
    await reader.writes("/");
    await reader.clicks("Linked view of database");
    await reader.tab.locator(".linked-view-choice").getByRole("option").last().click();
    await reader.sees(reader.tab.locator(".database-source"));
    await reader.clicks("List");
    await reader.sees(reader.tab.locator(".database-list"));
  },
};
