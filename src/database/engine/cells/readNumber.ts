/** Such as "$1,234.50", "-5 €" and "45%": spreadsheets write numbers as they show them. */
const shownNumber = /^-?(\p{Sc} ?)?-?(\d{1,3}(,\d{3})+|\d+)(\.\d+)?( ?\p{Sc}|%)?$/u;

/** The number that a text says as programs and spreadsheets write it; not-a-number for any other. */
export function readNumber(written: string): number {
  // Bookkeepers put what is owed in parentheses.
  const text = written.trim().replace(/^\((.+)\)$/, "-$1");
  if (text === "") return Number.NaN;
  return Number(shownNumber.test(text) ? text.replace(/[^\d.-]/g, "") : text.replaceAll(",", ""));
}
