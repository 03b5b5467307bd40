import type { Bytes } from "../../../model/bytes.ts";
import { ArchiveError } from "./archiveReport.ts";

const gigabyte = 1024 ** 3;
/** No export comes near these; an archive made to explode passes them within a minute. */
const freeBytes = 4 * gigabyte;
const largestGrowth = 200;
const mostEntries = 500_000;

/** Lets the interface draw and listen, when it is time for that. */
export type Breathe = () => Promise<void> | undefined;

/**
 * Watches over all that a picked archive unpacks to, with the archives inside it: it must not hold up the
 * interface, and ends when it grows to more than any export does.
 */
export class Unpacking {
  #packed = 0;
  #unpacked = 0;
  #entries = 0;

  constructor(private readonly breathe: Breathe) {}

  async *countPacked(source: AsyncIterable<Bytes>): AsyncGenerator<Bytes> {
    for await (const piece of source) {
      this.#packed += piece.length;
      yield piece;
    }
  }

  async *countUnpacked(pieces: AsyncIterable<Bytes>): AsyncGenerator<Bytes> {
    for await (const piece of pieces) {
      this.#unpacked += piece.length;
      if (this.#unpacked > freeBytes + this.#packed * largestGrowth) refuse();
      await this.breathe();
      yield piece;
    }
  }

  countEntry(): void {
    if (++this.#entries > mostEntries) refuse();
  }
}

function refuse(): never {
  throw new ArchiveError("damaged", "The archive unpacks to more than it can hold");
}
