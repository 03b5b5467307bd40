/** A number in its shortest form that reads back as the same number. */
export function writeNumber(number: number): string {
  if (number === Number.POSITIVE_INFINITY) return "∞";
  return number === Number.NEGATIVE_INFINITY ? "-∞" : String(number);
}

/** A number as people read it: 12 digits, so that 0.1 + 0.2 is 0.3. */
export function numberToText(number: number): string {
  // Most numbers are short and whole, and rounding takes ten times as long as writing.
  if (Number.isInteger(number) && Math.abs(number) < 1e12) return String(number);
  return writeNumber(Number.isFinite(number) ? Number(number.toPrecision(12)) : number);
}
