/*
 * Types the signs that open the mention menu and checks what they insert: a person, a reminder and
 * a link to a page, and then opens a daily note with a template. The steps lean on each other: the
 * first makes the page that the third links to, and the third writes on the page that the second
 * left open.
 */
import type { Walk } from "../../scripts/guide/Reader.ts";
import { beginPage } from "./newPage.ts";

export const walk: Walk = {
  "Mention people, pages and days": async (reader) => {
    await reader.shareWorkspace("Workshop", "الورشة");
    // This page is made only to be linked to in a later step. The one begun after it stays open
    // and takes the mention.
    await beginPage(reader, reader.own("Offers", "العروض"));
    await beginPage(reader, reader.own("Kitchen", "المطبخ"));
    await reader.writes(`${reader.own("For the drawings ask", "للرسومات اسأل")} @`);
    const menu = reader.tab.locator(".mention-menu");
    const omar = menu.getByText(reader.own("Omar", "عمر"), { exact: true });
    await reader.sees(omar);
    await reader.picture("menu", {
      of: [reader.tab.locator(".page-title"), menu],
      size: [480, 412],
      margin: 14,
    });
    await omar.click();
    await reader.sees(reader.tab.locator(".inline-chip[data-kind=user]"));
  },

  "Be reminded": async (reader) => {
    await beginPage(reader, reader.own("Passport", "جواز السفر"));
    await reader.writes(reader.own("Call the office ", "الاتصال بالمكتب "));
    await reader.writes(`@${reader.own("remind", "ذكر")}`);
    await reader.sees("Remind me…");
    await reader.clicks("Remind me tomorrow");
    await reader.sees(reader.tab.locator(".inline-chip[data-remind]"));
  },

  "Link to a page": async (reader) => {
    // Moves to a fresh line below the reminder, still on the page of the step before.
    await reader.presses("Enter");
    const offers = reader.own("Offers", "العروض");
    await reader.writes(`[[${offers}`);
    await reader.tab.locator(".mention-menu").getByText(offers, { exact: true }).click();
    // Clicking the inserted link has to open the other page, which the title then proves.
    await reader.tab.locator(".page-document").getByRole("button", { name: offers }).click();
    await reader.sees(reader.tab.locator(".page-title", { hasText: offers }));
  },

  "Write every day": async (reader) => {
    // Daily notes are private.
    await reader.tab.locator(".workspace-switcher").click();
    // The first step went into a shared workspace, so this picks the first one in the menu again.
    await reader.tab.getByRole("menuitemradio").first().click();
    await reader.clicks("Today");
    await reader
      .control("What new daily notes start with")
      .selectOption({ label: reader.says("Journal template") });
    // A checkbox in the note is the sign that the chosen template was applied.
    await reader.sees(reader.tab.locator(".page-document").getByRole("checkbox"));
  },
};
