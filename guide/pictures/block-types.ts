/*
 * Fills one page with a callout, a toggle, a table, code and an equation. The first walk begins
 * the page and each later one goes on from where the cursor was left, so their order matters. That
 * is why the walks end by leaving their block: the table by an arrow key, the code and the
 * equation by Control+Enter.
 */
import type { Walk } from "../../scripts/guide/Reader.ts";
import { beginPage, block, choosesBlock } from "./newPage.ts";

export const walk: Walk = {
  "Hide what is not always needed": async (reader) => {
    await beginPage(reader, reader.own("Bread", "الخبز"));
    await choosesBlock(reader, "Callout");
    await reader.writes(reader.own("Feed the starter the evening before.", "غذِّ الخميرة في المساء السابق."));
    await reader.presses("Enter");
    await choosesBlock(reader, "Toggle list");
    const title = reader.own("When the dough is too wet", "إن كان العجين رخواً");
    const hidden = reader.own("Add a spoon of flour.", "أضف ملعقة طحين.");
    await reader.writes(title);
    await reader.presses("ArrowDown");
    await reader.writes(hidden);
    const toggle = reader.tab.locator(".page-document .block-toggle");
    // The button is looked up by its state, so closing and opening need two different lookups. The
    // wait between them makes sure that the text has really gone before it is asked for again.
    await toggle.getByRole("button", { expanded: true }).click();
    await toggle.getByText(hidden).waitFor({ state: "hidden" });
    await toggle.getByRole("button", { expanded: false }).click();
    await reader.sees(block(reader, hidden));
  },

  "Make a table": async (reader) => {
    // The toggle was used last, so the cursor is put at the end of the page before the next block
    // is chosen.
    await reader.tab.locator(".page-document .end-cap").last().click();
    await choosesBlock(reader, "Table");
    const table = reader.tab.locator(".table-block");
    await table.locator("textarea").first().click();
    // Nine texts fill three rows of three from the top, and the empty one is the corner. Index 4,
    // "250 g", lands in the second row and second column, since 4 = 1 × 3 + 1.
    const cells = {
      en: ["", "Small", "Large", "Flour", "250 g", "500 g", "Water", "170 g", "340 g"],
      ar: ["", "صغير", "كبير", "طحين", "250 غ", "500 غ", "ماء", "170 غ", "340 غ"],
    };
    for (const [index, cell] of cells[reader.language].entries()) {
      // Tab comes before each cell but the first, so nine cells take eight Tabs and the cursor
      // stays in the last one.
      if (index > 0) await reader.presses("Tab");
      await reader.writes(cell);
    }
    await reader.picture("kinds", {
      of: [reader.tab.locator(".page-title"), table],
      size: [560, 400],
      margin: 14,
    });
    await reader.clicks("Add a row", table);
    // Three rows come before it, so `nth(3)` is the row just added. Arrow down from this last row
    // leaves the table.
    await table.locator("tr").nth(3).locator("textarea").first().click();
    await reader.presses("ArrowDown");
    await reader.sees(reader.tab.locator(".end-cap:focus"));
  },

  "Write code": async (reader) => {
    await choosesBlock(reader, "Code");
    await reader.writes("SELECT name FROM breads;");
    await reader.control("Language").selectOption("SQL");
    // Choosing the language took the focus away from the code, and Control+Enter has to be pressed
    // inside it.
    await reader.tab.locator("textarea.code-area").click();
    await reader.presses("Control+Enter");
  },

  "Write an equation": async (reader) => {
    await choosesBlock(reader, "Block equation");
    // Each backslash is doubled for the string, so the page gets \frac{340}{500} = 68\%. The sum
    // is true: 340 / 500 = 0.68.
    await reader.writes("\\frac{340}{500} = 68\\%");
    await reader.presses("Control+Enter");
    await reader.sees(reader.control("Edit equation"));
  },
};
