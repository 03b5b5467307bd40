const count = (text: string, pattern: RegExp) => text.match(pattern)?.length ?? 0;

/**
 * The text of a file. Some spreadsheets write no UTF-8 but only the letters of their country, which the
 * languages of the person tell.
 */
export function decodeCsv(bytes: ArrayBuffer | Uint8Array, languages: readonly string[]): string {
  const text = new TextDecoder().decode(bytes);
  const broken = count(text, /\uFFFD/g);
  // A single broken letter is no reason to read all others otherwise.
  if (broken === 0 || broken < count(text, /[^\0-\x7F\uFFFD]/g)) return text;
  const isArabic = languages.some((language) => language.startsWith("ar"));
  return new TextDecoder(isArabic ? "windows-1256" : "windows-1252").decode(bytes);
}
