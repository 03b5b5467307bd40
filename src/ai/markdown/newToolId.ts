/** Drawn in advance: asking for one at a time takes longer than all else about a line of text. */
const numbers = new Uint32Array(1024);
let left = 0;

/** The id of a record that a tool makes, such as "block_mb2k3x1a_9f3a2c4d". */
export function newToolId(kind: string): string {
  if (left === 0) {
    crypto.getRandomValues(numbers);
    left = numbers.length;
  }
  left -= 1;
  const tail = (numbers[left] as number).toString(16).padStart(8, "0");
  return `${kind}_${Date.now().toString(36)}_${tail}`;
}
