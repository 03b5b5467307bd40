import type { Bytes } from "../../../model/bytes.ts";

/** Bytes that come in pieces, read from the front. Holds no more than was pulled and not yet taken. */
export class ByteQueue {
  readonly source: AsyncIterator<Bytes>;
  /** The pieces not yet taken, front first. */
  readonly queue: Bytes[] = [];
  /** How many bytes these are. */
  buffered = 0;
  /** The source has nothing more. */
  ended = false;

  constructor(source: AsyncIterator<Bytes>) {
    this.source = source;
  }

  /** Reads one more piece; false once there is none. */
  async pull(): Promise<boolean> {
    if (this.ended) return false;
    const next = await this.source.next();
    if (next.done) {
      this.ended = true;
      return false;
    }
    if (next.value.length > 0) this.queue.push(next.value);
    this.buffered += next.value.length;
    return true;
  }

  /** So many bytes in one piece; fewer only when the source ran dry. */
  async take(count: number): Promise<Bytes> {
    while (this.buffered < count && (await this.pull()));
    const taken = new Uint8Array(Math.min(count, this.buffered));
    for (let length = 0; length < taken.length; ) {
      const piece = this.#front(taken.length - length);
      taken.set(piece, length);
      length += piece.length;
    }
    return taken;
  }

  /** The next run of at most `max` bytes, not copied; null when nothing is left. */
  async chunk(max = Number.POSITIVE_INFINITY): Promise<Bytes | null> {
    while (this.buffered === 0) if (!(await this.pull())) return null;
    return this.#front(max);
  }

  /** Puts bytes back at the front. */
  unread(bytes: Bytes): void {
    if (bytes.length === 0) return;
    this.queue.unshift(bytes);
    this.buffered += bytes.length;
  }

  /** Takes at most `max` bytes from the first piece; there must be one. */
  #front(max: number): Bytes {
    const piece = this.queue[0] as Bytes;
    if (piece.length <= max) this.queue.shift();
    else this.queue[0] = piece.subarray(max);
    const taken = piece.subarray(0, max);
    this.buffered -= taken.length;
    return taken;
  }
}
