import type { Reader } from "../../scripts/guide/Reader.ts";
import { inArabic } from "../../src/i18n/arabicDictionary.ts";

const books = {
  en: [
    ["The Odyssey", "Reading", "Homer", ""],
    ["Middlemarch", "Finished", "George Eliot", "5"],
    ["Walden", "Finished", "Henry David Thoreau", "3"],
    ["Emma", "To read", "Jane Austen", ""],
    ["Persuasion", "Finished", "Jane Austen", "4"],
  ],
  ar: [
    ["كليلة ودمنة", "Reading", "ابن المقفع", ""],
    ["الأيام", "Finished", "طه حسين", "5"],
    ["البخلاء", "Finished", "الجاحظ", "3"],
    ["دعاء الكروان", "To read", "طه حسين", ""],
    ["رسالة الغفران", "Finished", "أبو العلاء المعري", "4"],
  ],
};

/** Brings lines of a CSV file into the database on the screen. */
export async function importRows(reader: Reader, lines: readonly string[]): Promise<void> {
  await reader.tab.locator(".database-title").hover();
  await reader.clicks("Database settings");
  const chooser = reader.tab.waitForEvent("filechooser");
  await reader.clicks("Import CSV");
  const buffer = Buffer.from(lines.join("\n"));
  await (await chooser).setFiles({ name: "rows.csv", mimeType: "text/csv", buffer });
}

/** Opens a reading list with some books in it, in a table as wide as the window. */
export async function openReadingList(reader: Reader): Promise<void> {
  await reader.clicks("Add new");
  await reader.clicks("Reading list");
  const word = (english: string) => reader.own(english, inArabic(english) ?? "");
  const lines = books[reader.language].map(([title, status = "", author, rating]) =>
    [title, word("Book"), word(status), author, rating].join(),
  );
  const headings = ["Title", "Type", "Status", "Author", "Rating"].map(word).join();
  await importRows(reader, [headings, ...lines]);
  await reader.clicks("Page");
  await reader.clicks("Full width");
  await reader.presses("Escape");
  await reader.clicks("Table");
  await reader.clicks("Close pages");
}

/** The name of a property above its column, where its menu opens. */
export const heading = (reader: Reader, place: number) =>
  reader.tab.locator(".database-table th[data-live-col]").nth(place).getByRole("button").first();
