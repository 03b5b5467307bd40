/** The id of a record that a tool makes, such as "block_mb2k3x1a_9f3a2c4d". */
export function newToolId(kind: string): string {
  const numbers = crypto.getRandomValues(new Uint8Array(4));
  const tail = Array.from(numbers, (number) => number.toString(16).padStart(2, "0")).join("");
  return `${kind}_${Date.now().toString(36)}_${tail}`;
}
