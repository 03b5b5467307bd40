/*
 * Compares Sha256, fed in pieces, with the hash that Node's own crypto module gives for the same
 * bytes.
 */
import { createHash } from "node:crypto";
import { expect, test } from "vitest";
import { Sha256 } from "./sha256.ts";

test("pieces of any length give the hash of the whole", () => {
  const bytes = Uint8Array.from({ length: 5000 }, (_, index) => index * 31);
  // With 55 bytes the padding still fits into one block (55 + 1 + 8 = 64); with 56 it spills into
  // a second.
  for (const length of [0, 1, 55, 56, 63, 64, 65, 128, 5000]) {
    const whole = bytes.subarray(0, length);
    const expected = createHash("sha256").update(whole).digest("hex");
    for (const piece of [1, 13, 64, 100, 5000]) {
      const hash = new Sha256();
      for (let at = 0; at < length; at += piece) hash.update(whole.subarray(at, at + piece));
      expect(hash.digest(), `${length} in pieces of ${piece}`).toBe(expected);
    }
  }
});
