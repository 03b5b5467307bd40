/** One event of a stream: its name and the text of its data. */
export interface StreamEvent {
  name: string;
  data: string;
}

/** Takes the complete events out of a text that is still arriving; the rest waits for more. */
function takeEvents(text: string): { events: StreamEvent[]; rest: string } {
  const blocks = text.split("\n\n");
  const rest = blocks.pop() ?? "";
  const events = blocks.map((block) => {
    let name = "message";
    let data = "";
    for (const line of block.split("\n")) {
      if (line.startsWith("event:")) name = line.slice(6).trim();
      else if (line.startsWith("data:")) data += line.slice(5).trim();
    }
    return { name, data };
  });
  return { events: events.filter(({ data }) => data !== ""), rest };
}

export interface StreamTiming {
  /** The server sends something more often than this. */
  idle: number;
  /** How long it may take to answer at all. */
  answer: number;
  firstPause: number;
  longestPause: number;
}

export interface StreamHandler {
  connect(signal: AbortSignal): Promise<Response>;
  onEvent(name: string, data: unknown): void;
  /** The server showed that the connection holds. */
  onPing?(): void;
  /** The server cannot be reached; it is tried again after a pause. One cut is no loss: the next try follows soon. */
  onLost(): void;
  /** The server's answer is final: nothing is tried again. */
  onRefused(status: number): void;
}

/** Keeps an event stream open until it is stopped. */
export class EventStream {
  readonly #handler: StreamHandler;
  readonly #timing: StreamTiming;
  #connection: AbortController | null = null;
  #heardAt = 0;
  #failures = 0;
  #hasStopped = false;
  #endPause: (() => void) | null = null;

  constructor(handler: StreamHandler, timing: StreamTiming) {
    this.#handler = handler;
    this.#timing = timing;
  }

  async run(): Promise<void> {
    while (!this.#hasStopped) {
      const end = await this.#readConnection();
      if (end === "refused" || this.#hasStopped) return;
      if (end === "failed") this.#handler.onLost();
      await this.#pause(Math.min(this.#timing.longestPause, this.#timing.firstPause * 2 ** this.#failures++));
    }
  }

  stop(): void {
    this.#hasStopped = true;
    this.#connection?.abort();
    this.#endPause?.();
  }

  /** The network may be back: a pause ends, and a connection that has been silent is made anew. */
  wake(): void {
    this.#failures = 0;
    this.#endPause?.();
    if (Date.now() - this.#heardAt > this.#timing.idle / 2) this.#connection?.abort();
  }

  #pause(time: number): Promise<void> {
    return new Promise((resolve) => {
      const timer = setTimeout(resolve, time);
      this.#endPause = () => {
        clearTimeout(timer);
        resolve();
      };
    });
  }

  /** Reads one connection to its end. After "refused" no other may follow. */
  async #readConnection(): Promise<"refused" | "failed" | "cut"> {
    const connection = new AbortController();
    let end: "failed" | "cut" = "failed";
    this.#connection = connection;
    let silence: ReturnType<typeof setTimeout> | undefined;
    const hear = (longest = this.#timing.idle) => {
      this.#heardAt = Date.now();
      clearTimeout(silence);
      silence = setTimeout(() => connection.abort(), longest);
    };
    hear(this.#timing.answer);
    try {
      const answer = await this.#handler.connect(connection.signal);
      if (answer.status === 401 || answer.status === 404) {
        if (!this.#hasStopped) this.#handler.onRefused(answer.status);
        return "refused";
      }
      if (!answer.ok || !answer.body) return end;
      end = "cut";
      this.#failures = 0;
      hear();
      await this.#readEvents(answer.body, hear);
    } catch {
      // A connection that breaks is nothing unusual: the next one follows.
    } finally {
      clearTimeout(silence);
      this.#connection = null;
    }
    return end;
  }

  async #readEvents(body: ReadableStream<Uint8Array>, hear: () => void): Promise<void> {
    const reader = body.getReader();
    const decoder = new TextDecoder();
    let text = "";
    for (;;) {
      const { done, value } = await reader.read();
      if (done || this.#hasStopped) return;
      hear();
      const { events, rest } = takeEvents(text + decoder.decode(value, { stream: true }));
      text = rest;
      if (events.length === 0) this.#handler.onPing?.();
      for (const { name, data } of events) {
        const content = parse(data);
        if (content !== undefined) this.#handler.onEvent(name, content);
      }
    }
  }
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}
