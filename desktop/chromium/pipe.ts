import type { Readable, Writable } from "node:stream";

/** Something that happened in the browser; `sessionId` names the window, or whatever else, where it did. */
export interface BrowserEvent {
  method: string;
  params: Record<string, unknown>;
  sessionId?: string;
}

interface Answer extends BrowserEvent {
  id?: number;
  result?: unknown;
  error?: { message: string };
}

interface Waiting {
  method: string;
  sessionId: string | undefined;
  resolve(result: never): void;
  reject(error: Error): void;
}

const browserEnded = "the browser has ended";

/**
 * The line to the browser: JSON messages, each ended by a zero byte, on two file descriptors that no other program
 * can reach.
 */
export class Pipe {
  readonly #toBrowser: Writable;
  readonly #waiting = new Map<number, Waiting>();
  #count = 0;
  /** The beginning of a message whose end is still to come. */
  #parts: Buffer[] = [];
  #hasEnded = false;
  onEvent: (event: BrowserEvent) => void = () => {};

  constructor(toBrowser: Writable, fromBrowser: Readable) {
    this.#toBrowser = toBrowser;
    fromBrowser.on("data", (chunk: Buffer) => this.#read(chunk));
    fromBrowser.on("close", () => this.#end());
    // The browser ended: whoever waits hears of it above.
    for (const stream of [toBrowser, fromBrowser]) stream.on("error", () => {});
  }

  /** Sends a command; rejects when it fails, or when the browser or the window ends before it answers. */
  send<Result = Record<string, never>>(
    method: string,
    params: Record<string, unknown> = {},
    sessionId?: string,
  ): Promise<Result> {
    if (this.#hasEnded) return Promise.reject(new Error(`${method}: ${browserEnded}`));
    const id = ++this.#count;
    return new Promise((resolve, reject) => {
      this.#waiting.set(id, { method, sessionId, resolve, reject });
      this.#toBrowser.write(`${JSON.stringify({ id, method, params, sessionId })}\0`);
    });
  }

  #read(chunk: Buffer): void {
    let start = 0;
    for (let end = chunk.indexOf(0); end >= 0; end = chunk.indexOf(0, start)) {
      this.#parts.push(chunk.subarray(start, end));
      const text = Buffer.concat(this.#parts).toString("utf8");
      this.#parts = [];
      start = end + 1;
      this.#take(JSON.parse(text) as Answer);
    }
    if (start < chunk.length) this.#parts.push(chunk.subarray(start));
  }

  #take(message: Answer): void {
    if (message.id === undefined) {
      this.onEvent(message);
      return;
    }
    const waiting = this.#waiting.get(message.id);
    this.#waiting.delete(message.id);
    if (message.error) waiting?.reject(new Error(`${waiting.method}: ${message.error.message}`));
    else waiting?.resolve(message.result as never);
  }

  /** A window is gone: nobody answers what was asked of it. */
  endSession(sessionId: string): void {
    this.#rejectAll((waiting) => waiting.sessionId === sessionId, "the window is gone");
  }

  #end(): void {
    this.#hasEnded = true;
    this.#rejectAll(() => true, browserEnded);
  }

  #rejectAll(isMeant: (waiting: Waiting) => boolean, reason: string): void {
    for (const [id, waiting] of this.#waiting) {
      if (!isMeant(waiting)) continue;
      this.#waiting.delete(id);
      waiting.reject(new Error(`${waiting.method}: ${reason}`));
    }
  }
}
