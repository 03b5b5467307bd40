import { monthNames } from "../../../formula/dates/formatDatePattern.ts";
import { rememberByLanguage } from "./rememberByLanguage.ts";

/** Hindi ends what it shortens with a sign of its own. */
const word = /\p{L}[\p{L}\p{M}॰]*/gu;
/** "3 de abril de 2025", "3 апр. 2025 г." */
const particles = / (?:de |г\.$)/g;

/** The months as dates show them here, in the language of the interface or of the device, by their English names. */
const monthWords = rememberByLanguage((locale) => {
  const words = new Map<string, string>();
  for (const [index, name] of monthNames.entries()) {
    const day = new Date(2000, index, 1);
    for (const month of ["long", "short"] as const) {
      // Months of another calendar have no English names.
      const style = { month, calendar: "gregory" } as const;
      const parts = new Intl.DateTimeFormat(locale, { ...style, day: "numeric" }).formatToParts(day);
      const inDate = parts.find(({ type }) => type === "month")?.value ?? "";
      // Some languages write a month by itself otherwise than in a date.
      for (const shown of [day.toLocaleDateString(locale, style), inDate]) {
        const [first, second] = shown.toLowerCase().match(word) ?? [];
        if (first && !second && !/\d/.test(shown)) words.set(first, name);
      }
    }
  }
  return words;
});

/** The days of the week as dates begin with them, in English and in the language of the device. */
const weekdays = rememberByLanguage((locale) => {
  const names = new Set<string>();
  for (const language of [locale, "en"]) {
    for (const weekday of ["long", "short"] as const) {
      const format = new Intl.DateTimeFormat(language, { weekday });
      for (let day = 1; day <= 7; day++)
        names.add(
          format
            .format(new Date(2000, 0, day))
            .toLowerCase()
            .replace(/\.$/, ""),
        );
    }
  }
  return [...names];
});

/** A date such as "3. März 2025" or "3 de mar. de 2025" with the English name of its month. */
export function withEnglishMonth(text: string, locale?: string): string {
  if (!/\p{L}/u.test(text)) return text;
  const words = monthWords(locale);
  return text
    .replace(word, (written) => words.get(written.toLowerCase()) ?? written)
    .replace(/^(\d{1,2})\. ?(?=\p{L})/u, "$1 ")
    .replace(particles, " ");
}

/** A date such as "Freitag, 3. April 2026" without the day of the week before it. */
export function withoutWeekday(text: string, locale?: string): string {
  const lower = text.toLowerCase();
  const isFirst = (name: string) => lower.startsWith(name) && /^[.,،\s]/.test(lower.slice(name.length));
  const name = weekdays(locale).find(isFirst);
  return name ? text.slice(name.length).replace(/^[.,،\s]+/, "") : text;
}
