import type { Id, Presence } from "../../api/contract/records.ts";
import { sendEvent } from "../../platform/windowEvents.ts";
import type { CursorAnchor, SyncEngineOptions } from "../../store/syncContract.ts";
import { isHidden, SharedStream } from "./sharedStream.ts";
import type { SyncTiming } from "./syncTiming.ts";

interface ConnectionHandler {
  /** Connected; `again` when an earlier connection was lost. */
  onHello(again: boolean): void;
  /** Documents changed, up to this place in the order of changes. */
  onChanged(seq: number): void;
  onLost(): void;
}

/** The line by which the server tells what happens in a workspace, and by which this person is seen there. */
export class TeamConnection {
  readonly #options: Pick<SyncEngineOptions, "api" | "host">;
  readonly #path: string;
  readonly #handler: ConnectionHandler;
  readonly #stream: SharedStream;
  readonly #presenceDelay: number;
  #presenceTimer: ReturnType<typeof setTimeout> | undefined;
  #page: Id | null = null;
  /** Of all tabs, this one was looked at last: colleagues see its page. */
  #isLookedAt = false;
  #wasLost = false;
  /** Names the connection, which is one for all tabs of this browser. */
  id: string | null = null;

  constructor(
    path: string,
    { api, host }: Pick<SyncEngineOptions, "api" | "host">,
    handler: ConnectionHandler,
    timing: SyncTiming,
  ) {
    this.#path = path;
    this.#options = { api, host };
    this.#handler = handler;
    this.#presenceDelay = timing.presence;
    let sentWith: string | null = null;
    this.#stream = new SharedStream(
      // The server takes a page only from the sign-in that connected.
      `${path}:${api.token?.slice(-8)}`,
      {
        connect: (signal) => {
          sentWith = api.token;
          return api.send("GET", `${path}/stream`, { signal });
        },
        onEvent: (name, data) => this.#hear(name, data as Record<string, unknown>),
        onLost: () => {
          this.id = null;
          this.#wasLost = true;
          handler.onLost();
        },
        onRefused: (status) => {
          if (status === 404) host.onRemoved();
          else if (sentWith === api.token) api.onUnauthorized();
        },
      },
      timing.stream,
    );
  }

  open(): void {
    this.#stream.open();
  }

  /** The network may be back, or the person. */
  wake(): void {
    this.#stream.wake();
    if (!this.#isLookedAt) this.#showPage();
  }

  close(): void {
    clearTimeout(this.#presenceTimer);
    this.#stream.close();
    this.id = null;
  }

  #hear(name: string, data: Record<string, unknown>): void {
    const { host } = this.#options;
    switch (name) {
      case "hello":
        this.#greet(typeof data.connectionId === "string" ? data.connectionId : null);
        host.onPresence?.((data.presence ?? []) as Presence[]);
        break;
      case "looked":
        this.#isLookedAt = false;
        break;
      case "changed":
        this.#handler.onChanged(typeof data.seq === "number" ? data.seq : Number.POSITIVE_INFINITY);
        break;
      case "presence":
        host.onPresence?.((data.presence ?? []) as Presence[]);
        break;
      case "team":
        host.onTeamChanged();
        break;
      case "removed":
        host.onRemoved();
        break;
      case "cursor":
        sendEvent("norvi:cursor", data);
        break;
      case "notification":
        sendEvent("norvi:notification");
        break;
    }
  }

  /** Tabs that open later hear the greeting, too, and the others once more. */
  #greet(id: string | null): void {
    if (id === this.id) return;
    const again = this.#wasLost || this.id !== null;
    this.id = id;
    this.#wasLost = false;
    this.#handler.onHello(again);
    if (this.#isLookedAt && this.#page) this.#sendPresence();
  }

  setPage(pageId: Id | null): void {
    if (pageId === this.#page) return;
    this.#page = pageId;
    clearTimeout(this.#presenceTimer);
    this.#presenceTimer = setTimeout(() => this.#showPage(), this.#presenceDelay);
  }

  #showPage(): void {
    if (isHidden()) return;
    this.#isLookedAt = true;
    this.#stream.tell("looked");
    this.#sendPresence();
  }

  #sendPresence(): void {
    this.#sendQuietly("presence", { pageId: this.#page });
  }

  sendCursor(anchor: CursorAnchor): void {
    if (this.#page) this.#sendQuietly("cursor", { ...anchor, pageId: this.#page });
  }

  /** For what is worth nothing a moment later: a failure is ignored. */
  #sendQuietly(what: "presence" | "cursor", content: object): void {
    if (!this.id) return;
    const body = { ...content, connectionId: this.id };
    this.#options.api.post(`${this.#path}/${what}`, body, { quiet: true }).catch(() => {});
  }
}
