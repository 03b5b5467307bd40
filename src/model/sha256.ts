// biome-ignore-all lint/style/noNonNullAssertion: every index lies within its array.
import { bytesToHex } from "./bytes.ts";

const blockLength = 64;

/** The first bits of the fractional parts of the roots of the first primes, from which the hash has its constants. */
function rootBits(count: number, root: (prime: number) => number): Int32Array {
  const bits = new Int32Array(count);
  for (let found = 0, number = 2; found < count; number++) {
    let divisor = 2;
    while (divisor * divisor <= number && number % divisor !== 0) divisor++;
    if (divisor * divisor > number) bits[found++] = (root(number) % 1) * 2 ** 32;
  }
  return bits;
}

const constants = rootBits(64, Math.cbrt);

/** SHA-256 of bytes that come in pieces. The browser's own wants them all at once, which large files are too large for. */
export class Sha256 {
  readonly #state = rootBits(8, Math.sqrt);
  readonly #words = new Int32Array(64);
  /** The begin of a block whose rest is still to come. */
  readonly #rest = new Uint8Array(blockLength);
  #restLength = 0;
  #length = 0;

  update(bytes: Uint8Array): this {
    this.#length += bytes.length;
    let at = 0;
    if (this.#restLength > 0) {
      at = Math.min(blockLength - this.#restLength, bytes.length);
      this.#rest.set(bytes.subarray(0, at), this.#restLength);
      this.#restLength += at;
      if (this.#restLength < blockLength) return this;
      this.#mix(this.#rest, 0);
    }
    for (; at + blockLength <= bytes.length; at += blockLength) this.#mix(bytes, at);
    this.#rest.set(bytes.subarray(at));
    this.#restLength = bytes.length - at;
    return this;
  }

  /** Two lower-case digits for each byte. Nothing can be added afterwards. */
  digest(): string {
    const length = new DataView(new ArrayBuffer(8));
    length.setBigUint64(0, BigInt(this.#length) * 8n);
    const zeros = (2 * blockLength - 9 - this.#restLength) % blockLength;
    this.update(new Uint8Array([0x80]))
      .update(new Uint8Array(zeros))
      .update(new Uint8Array(length.buffer));
    const result = new DataView(new ArrayBuffer(32));
    this.#state.forEach((word, index) => {
      result.setInt32(index * 4, word);
    });
    return bytesToHex(new Uint8Array(result.buffer));
  }

  /** Works a block into the state; the letters are those of the standard. */
  #mix(bytes: Uint8Array, at: number): void {
    const state = this.#state;
    const words = this.#words;
    for (let t = 0; t < 16; t++, at += 4)
      words[t] = (bytes[at]! << 24) | (bytes[at + 1]! << 16) | (bytes[at + 2]! << 8) | bytes[at + 3]!;
    for (let t = 16; t < 64; t++) {
      const x = words[t - 15]!;
      const y = words[t - 2]!;
      const sigma0 = ((x >>> 7) | (x << 25)) ^ ((x >>> 18) | (x << 14)) ^ (x >>> 3);
      const sigma1 = ((y >>> 17) | (y << 15)) ^ ((y >>> 19) | (y << 13)) ^ (y >>> 10);
      words[t] = words[t - 16]! + sigma0 + words[t - 7]! + sigma1;
    }
    let a = state[0]!;
    let b = state[1]!;
    let c = state[2]!;
    let d = state[3]!;
    let e = state[4]!;
    let f = state[5]!;
    let g = state[6]!;
    let h = state[7]!;
    for (let t = 0; t < 64; t++) {
      const sum1 = ((e >>> 6) | (e << 26)) ^ ((e >>> 11) | (e << 21)) ^ ((e >>> 25) | (e << 7));
      const sum0 = ((a >>> 2) | (a << 30)) ^ ((a >>> 13) | (a << 19)) ^ ((a >>> 22) | (a << 10));
      const next = (h + sum1 + ((e & f) ^ (~e & g)) + constants[t]! + words[t]!) | 0;
      const majority = (a & b) ^ (a & c) ^ (b & c);
      h = g;
      g = f;
      f = e;
      e = (d + next) | 0;
      d = c;
      c = b;
      b = a;
      a = (next + sum0 + majority) | 0;
    }
    state[0]! += a;
    state[1]! += b;
    state[2]! += c;
    state[3]! += d;
    state[4]! += e;
    state[5]! += f;
    state[6]! += g;
    state[7]! += h;
  }
}
