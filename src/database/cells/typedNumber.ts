/** Whether people of this device write "1,5" for one and a half. */
const hasDecimalComma = () => (1.5).toLocaleString().includes(",");

/** The text with the digits that every program reads, whatever the keyboard writes. */
export const latinDigits = (text: string): string =>
  text
    .replace(/[٠-٩]/g, (digit) => String(digit.charCodeAt(0) - 0x660))
    .replace(/[۰-۹]/g, (digit) => String(digit.charCodeAt(0) - 0x6f0));

/**
 * A number as somebody types it, in the form in which texts are read as numbers: with a point for its decimals
 * and Latin digits, whatever the keyboard and the country write.
 */
export function plainNumberText(typed: string, decimalComma = hasDecimalComma()): string {
  const text = latinDigits(typed).replaceAll("٫", ".").replaceAll("٬", "").replaceAll("−", "-");
  // In every country a comma before other than three digits is one for decimals.
  const isDecimal = /^[^,]*,[^,.]*$/.test(text) && (decimalComma || !/,\d{3}(?!\d)/.test(text));
  return isDecimal ? text.replaceAll(".", "").replace(",", ".") : text;
}
