/** What a byte does to the checksum: alone, and with one, two or three more bytes behind it. */
const tables = Array.from({ length: 4 }, () => new Uint32Array(256));
const [alone, beforeOne, beforeTwo, beforeThree] = tables as [
  Uint32Array,
  Uint32Array,
  Uint32Array,
  Uint32Array,
];
for (let byte = 0; byte < 256; byte++) {
  let value = byte;
  for (let bit = 0; bit < 8; bit++) value = value & 1 ? (value >>> 1) ^ 0xedb88320 : value >>> 1;
  alone[byte] = value;
}
for (let byte = 0; byte < 256; byte++) {
  let value = alone[byte] as number;
  for (const table of [beforeOne, beforeTwo, beforeThree]) {
    value = (value >>> 8) ^ (alone[value & 0xff] as number);
    table[byte] = value;
  }
}

/** The checksum of ZIP archives; pieces can be fed one after another. Four bytes at a time take half as long. */
export function crc32(bytes: Uint8Array, previous = 0): number {
  const byteAt = (at: number) => bytes[at] as number;
  let value = ~previous;
  let at = 0;
  for (; at + 4 <= bytes.length; at += 4) {
    value ^= byteAt(at) | (byteAt(at + 1) << 8) | (byteAt(at + 2) << 16) | (byteAt(at + 3) << 24);
    value =
      (beforeThree[value & 0xff] as number) ^
      (beforeTwo[(value >>> 8) & 0xff] as number) ^
      (beforeOne[(value >>> 16) & 0xff] as number) ^
      (alone[value >>> 24] as number);
  }
  for (; at < bytes.length; at++) value = (value >>> 8) ^ (alone[(value ^ byteAt(at)) & 0xff] as number);
  return ~value >>> 0;
}
