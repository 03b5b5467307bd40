const letters = "0123456789abcdefghijklmnopqrstuvwxyz";

/** Random lower-case letters and digits, also where a page has no secure origin. */
export function randomTail(length: number): string {
  const numbers = crypto.getRandomValues(new Uint8Array(length));
  return Array.from(numbers, (number) => letters[number % letters.length]).join("");
}

/** A new id such as "page_mb2k3x1a_9f3k2q". Nothing reads its parts back. */
export function newId(prefix = "id", now = Date.now()): string {
  return `${prefix}_${now.toString(36)}_${randomTail(6)}`;
}
