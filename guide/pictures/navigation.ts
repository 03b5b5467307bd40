/*
 * Gets around between pages: by search, by words within a page, with several tabs, and back and
 * forth through the history. The search ends by opening the reading list, and the later steps
 * start from there, so it must come first: the tab in the picture and the place that Back returns
 * to are both that page.
 */
import type { Walk } from "../../scripts/guide/Reader.ts";

export const walk: Walk = {
  "Find a page": async (reader) => {
    const { tab } = reader;
    await reader.clicks("Search");
    await reader.writes(reader.own("milestone", "مرحلة"));
    const found = tab.getByRole("option").filter({ hasText: reader.says("Reading list") });
    await reader.sees(found);
    await reader.picture("search", { of: [tab.locator(".command-palette")], margin: 14 });
    await reader.presses("Enter");
    await reader.sees(tab.locator(".breadcrumbs").getByText(reader.says("Reading list")));
    // Pairs a word typed in the reader's language with the command it must offer. Escape closes
    // the palette without running anything, so looking for "print" finds the print command but
    // does not print.
    for (const [word, command] of [
      [reader.own("dark", "السمة"), "Switch appearance"],
      [reader.own("today", "اليوم"), "Open today's daily note"],
      [reader.own("print", "طباعة"), "Print or save as PDF"],
    ] as const) {
      await reader.presses("Control+k");
      await reader.writes(word);
      await reader.sees(tab.getByRole("option").getByText(reader.says(command)));
      await reader.presses("Escape");
    }
  },

  "Find words on this page": async (reader) => {
    await reader.presses("Control+f");
    await reader.writes(reader.own("the", "ال"));
    const count = reader.tab.locator(".find-count");
    await reader.sees(count.getByText(/1/));
    await reader.presses("Enter");
    // Enter moves from the first hit to the second, so the word has to stand on the page at least
    // twice.
    await reader.sees(count.getByText(/2/));
    await reader.presses("Shift+Enter", "Escape");
    await count.waitFor({ state: "hidden" });
  },

  "Keep several pages open": async (reader) => {
    const { tab } = reader;
    // Holding Control opens the page in a tab of its own and keeps the current one.
    await reader.entry(reader.says("Projects")).click({ modifiers: ["Control"] });
    const tabs = tab.getByRole("tab", { name: reader.says("Projects") });
    await reader.sees(tabs);
    await reader.picture("tabs", {
      of: [tab.locator(".tab-dock")],
      size: [480, 40],
      margin: 8,
      marks: [
        ["within", tab.getByRole("tab", { name: reader.says("Reading list") })],
        ["after", reader.control("Close tab")],
      ],
    });
    await reader.clicks("Close tab");
    await tabs.waitFor({ state: "hidden" });
  },

  "Go back": async (reader) => {
    // The breadcrumbs tell which page is open, whereas a name in the list of pages would be found
    // wherever the reader is.
    const place = (name: string) => reader.tab.locator(".breadcrumbs").getByText(reader.says(name));
    await reader.entry(reader.says("Archive")).click();
    await reader.sees(place("Archive"));
    await reader.clicks("Back");
    await reader.sees(place("Reading list"));
    // Goes forward again by keyboard, which works only because Back was used just before.
    await reader.presses("Alt+ArrowRight");
    await reader.sees(place("Archive"));
  },
};
