/*
 * Writes the first page of the guide, from plain lines over the block menu to formatting words and
 * turning a block into another kind. The steps work on one page and rely on where the caret was
 * left, so their order matters. Two of the lines are kept as functions, because later steps find
 * the blocks again by the same text.
 */
import type { Locator } from "playwright-core";
import type { Reader, Walk } from "../../scripts/guide/Reader.ts";
import { beginPage, block } from "./newPage.ts";

const beds = (reader: Reader) => reader.own("Dig the beds", "عزق الأحواض");
const soil = (reader: Reader) => reader.own("Water everything in the evening.", "اسقِ كل شيء في المساء.");

/** Selects the first word of a line by a double click. */
async function selectsFirstWord(reader: Reader, line: Locator): Promise<void> {
  const { width } = (await line.boundingBox()) ?? { width: 0 };
  await line.dblclick({ position: { x: reader.language === "en" ? 12 : width - 12, y: 12 } });
}

export const walk: Walk = {
  "Write the first lines": async (reader) => {
    await beginPage(reader, reader.own("Garden", "الحديقة"));
    await reader.writes(reader.own("What to plant in spring", "ما نزرعه في الربيع"));
    await reader.presses("Enter");
  },

  "Choose a block": async (reader) => {
    const menu = reader.tab.locator(".slash-menu");
    await reader.writes("/");
    // The full menu is awaited before the filter word is typed, so the word goes into an open
    // menu.
    await reader.sees(menu.getByText(reader.says("Text"), { exact: true }));
    await reader.writes(reader.own("list", "قائمة"));
    await reader.sees(menu.getByText(reader.says("Bulleted list"), { exact: true }));
    await reader.picture("menu", {
      of: [reader.tab.locator(".page-title"), menu],
      size: [460, 392],
      margin: 16,
    });
    await reader.presses("Enter");
    const order = reader.own("Order seeds", "طلب البذور");
    await reader.writes(order, beds(reader));
    await reader.sees(block(reader, order).getByRole("checkbox"));
    // These leave the caret past the checklist, where the next step types its heading.
    await reader.presses("Enter", "Enter");
  },

  "Format words": async (reader) => {
    await reader.writes(`## ${reader.own("Notes", "ملاحظات")}`, soil(reader));
    await reader.sees(reader.tab.getByRole("heading", { name: reader.own("Notes", "ملاحظات") }));
    await selectsFirstWord(reader, reader.tab.getByText(soil(reader)));
    await reader.clicks("Highlight");
    await reader.sees(reader.tab.locator(".page-document mark"));
    await reader.picture("toolbar", {
      of: [block(reader, beds(reader))],
      size: [460, 130],
      margin: 5,
    });
  },

  "Change what a block is": async (reader) => {
    const line = block(reader, beds(reader));
    // The handle belongs to the line and is reached by hovering over it first.
    await line.hover();
    await line.locator(".drag-handle").click();
    await reader.clicks("Heading 3");
    await reader.sees(reader.tab.getByRole("heading", { name: beds(reader) }));
  },
};
