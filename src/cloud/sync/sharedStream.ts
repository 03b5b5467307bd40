import { TabTurn } from "../../store/device/tabTurn.ts";
import { EventStream, type StreamHandler, type StreamTiming } from "./eventStream.ts";

/** What one tab tells the others. */
interface Message {
  /** An event of the server, or "ping", "lost", "wake", "join" and "looked". */
  name: string;
  data: object;
}

export interface SharedTiming extends StreamTiming {
  /** Whoever is looked at and hears nothing for so long takes the stream over; the server's pings come sooner. */
  silence: number;
}

/** Whether nobody can be looking at this tab. */
export const isHidden = () => globalThis.document?.visibilityState === "hidden";

/**
 * The event stream of one workspace for all tabs of a browser, which allows six connections to a server that speaks
 * HTTP/1.1. One tab holds it and passes on what it hears.
 */
export class SharedStream {
  readonly #name: string;
  readonly #handler: StreamHandler;
  readonly #timing: SharedTiming;
  #channel: BroadcastChannel | null = null;
  #turn: TabTurn<true> | null = null;
  /** In the tab that holds the stream. */
  #stream: EventStream | null = null;
  /** The last event of each name, for tabs that open later: the greeting, and who is present. */
  readonly #latest = new Map<string, object>();
  #silence: ReturnType<typeof setTimeout> | undefined;
  #heardAt = 0;

  constructor(name: string, handler: StreamHandler, timing: SharedTiming) {
    this.#name = name;
    this.#handler = handler;
    this.#timing = timing;
  }

  open(): void {
    this.#channel = new BroadcastChannel(`norvi-stream:${this.#name}`);
    this.#channel.addEventListener("message", this.#hear);
    this.#turn = new TabTurn(
      `stream:${this.#name}`,
      { begin: () => this.#begin(), end: () => this.#end(), hear() {} },
      // Tabs in the background are kept in step as well.
      null,
    );
    this.#expectMore();
    this.tell("join");
  }

  close(): void {
    clearTimeout(this.#silence);
    this.#turn?.close();
    this.#end();
    this.#channel?.close();
    this.#channel = null;
  }

  /** The network may be back, or the person. */
  wake(): void {
    if (this.#stream) this.#stream.wake();
    else if (Date.now() - this.#heardAt >= this.#timing.silence) this.#turn?.take();
    else this.tell("wake");
  }

  /** Tells the other tabs of this workspace. */
  tell(name: string, data: object = {}): void {
    this.#channel?.postMessage({ name, data } satisfies Message);
  }

  #begin(): void {
    clearTimeout(this.#silence);
    this.#latest.clear();
    this.#stream = new EventStream(
      {
        connect: this.#handler.connect,
        onEvent: (name, data) => {
          if (name === "hello" || name === "presence") this.#latest.set(name, data as object);
          this.tell(name, data as object);
          this.#handler.onEvent(name, data);
        },
        onPing: () => this.tell("ping"),
        onLost: () => {
          this.#latest.clear();
          this.tell("lost");
          this.#handler.onLost();
        },
        onRefused: this.#handler.onRefused,
      },
      this.#timing,
    );
    void this.#stream.run();
  }

  /** Another tab holds the stream from now on, or nobody here listens any more. */
  #end(): void {
    this.#stream?.stop();
    this.#stream = null;
  }

  readonly #hear = ({ data: { name, data } }: MessageEvent<Message>): void => {
    if (this.#stream) {
      // Without locks every tab has a stream of its own, and hears the same from the server.
      if (name === "wake") this.#stream.wake();
      else if (name === "join") for (const [event, content] of this.#latest) this.tell(event, content);
      else if (name === "looked") this.#handler.onEvent(name, data);
      return;
    }
    if (name === "join" || name === "wake") return;
    this.#expectMore();
    if (name === "lost") this.#handler.onLost();
    else if (name !== "ping") this.#handler.onEvent(name, data);
  };

  #expectMore(): void {
    this.#heardAt = Date.now();
    clearTimeout(this.#silence);
    this.#silence = setTimeout(() => {
      if (!isHidden() && !this.#stream) this.#turn?.take();
    }, this.#timing.silence);
  }
}
