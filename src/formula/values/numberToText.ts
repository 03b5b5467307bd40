/** A number in its shortest form that reads back as the same number. */
export function writeNumber(number: number): string {
  if (number === Number.POSITIVE_INFINITY) return "∞";
  return number === Number.NEGATIVE_INFINITY ? "-∞" : String(number);
}

/** A number as people read it: fractions in 12 digits, so that 0.1 + 0.2 is 0.3, and whole numbers as they are. */
export function numberToText(number: number): string {
  if (Number.isSafeInteger(number)) return String(number);
  return writeNumber(Number.isFinite(number) ? Number(number.toPrecision(12)) : number);
}
