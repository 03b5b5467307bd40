import { latinText } from "../engine/reading/latinText.ts";
import { readNumber } from "../engine/reading/readNumber.ts";
import { regionOf } from "../engine/reading/region.ts";

/**
 * A number as somebody types it, with a point for its decimals, whatever the keyboard and the country write. A
 * point is never taken for one between thousands: the field shows stored numbers with it.
 */
export function plainNumberText(typed: string, decimalComma = regionOf().decimals === ","): string {
  const text = latinText(typed).replaceAll("٫", ".").replaceAll("٬", "");
  // In every country a comma before other than three digits is one for decimals.
  const isDecimal = /^[^,]*,[^,.]*$/.test(text) && (decimalComma || !/,\d{3}(?!\d)/.test(text));
  return isDecimal ? text.replaceAll(".", "").replace(",", ".") : text;
}

/** The number that a field holds for this text; nothing when it says none. */
export function readTypedNumber(typed: string): number | "" | undefined {
  return typed.trim() === "" ? "" : readNumber(plainNumberText(typed), ".", () => true);
}
