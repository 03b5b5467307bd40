const count = (text: string, pattern: RegExp) => text.match(pattern)?.length ?? 0;

/** What spreadsheets call "Unicode text" begins with one of these marks. */
const wideEncodings: Readonly<Record<string, string>> = { "255,254": "utf-16le", "254,255": "utf-16be" };

/**
 * The text of a file, empty when it holds anything else, such as a spreadsheet itself. Some spreadsheets write no UTF-8
 * but only the letters of their country, which the languages of the person tell.
 */
export function decodeCsv(bytes: ArrayBuffer | Uint8Array, languages: readonly string[]): string {
  const wide = wideEncodings[String(new Uint8Array(bytes).subarray(0, 2))];
  const text = new TextDecoder(wide).decode(bytes);
  if (text.includes("\0")) return "";
  if (wide) return text;
  const broken = count(text, /\uFFFD/g);
  // A single broken letter is no reason to read all others otherwise.
  if (broken === 0 || broken < count(text, /[^\0-\x7F\uFFFD]/g)) return text;
  const isArabic = languages.some((language) => language.startsWith("ar"));
  return new TextDecoder(isArabic ? "windows-1256" : "windows-1252").decode(bytes);
}
