import type { Locator } from "playwright-core";
import type { Reader } from "../../scripts/guide/Reader.ts";

/** Opens a new page with a title, ready for its first line. */
export async function beginPage(reader: Reader, title: string): Promise<void> {
  await reader.presses("Control+n");
  await reader.writes(title);
  await reader.sees(reader.entry(title));
  await reader.presses("Enter");
}

/** The block of the page on which a text stands, and none that it is nested in. */
export const block = (reader: Reader, text: string): Locator =>
  reader.tab.locator(".page-document .block-shell", { hasText: text }).last();

/** Chooses a block from the menu that "/" opens, by the first word of its name. */
export async function choosesBlock(reader: Reader, name: string): Promise<void> {
  const text = reader.says(name);
  await reader.writes(`/${text.toLowerCase().split(" ")[0]}`);
  await reader.tab.locator(".slash-menu").getByText(text, { exact: true }).click();
}
