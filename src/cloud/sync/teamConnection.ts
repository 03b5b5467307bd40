import type { Id, Presence } from "../../api/contract/records.ts";
import { sendEvent } from "../../platform/windowEvents.ts";
import type { CursorAnchor, SyncEngineOptions } from "../../store/syncContract.ts";
import { EventStream } from "./eventStream.ts";
import type { SyncTiming } from "./syncTiming.ts";

interface ConnectionHandler {
  /** Connected; `again` when an earlier connection was lost. */
  onHello(again: boolean): void;
  /** Others changed documents. */
  onChanged(): void;
  onLost(): void;
}

/** The line by which the server tells what happens in a workspace, and by which this person is seen there. */
export class TeamConnection {
  readonly #options: Pick<SyncEngineOptions, "api" | "host">;
  readonly #path: string;
  readonly #handler: ConnectionHandler;
  readonly #stream: EventStream;
  readonly #presenceDelay: number;
  #presenceTimer: ReturnType<typeof setTimeout> | undefined;
  #page: Id | null = null;
  #wasLost = false;
  /** By this the server knows whom it need not tell about a push. */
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
    this.#stream = new EventStream(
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
    void this.#stream.run();
  }

  /** The network may be back. */
  wake(): void {
    this.#stream.wake();
  }

  close(): void {
    clearTimeout(this.#presenceTimer);
    this.#stream.stop();
    this.id = null;
  }

  #hear(name: string, data: Record<string, unknown>): void {
    const { host } = this.#options;
    switch (name) {
      case "hello":
        this.id = typeof data.connectionId === "string" ? data.connectionId : null;
        host.onPresence?.((data.presence ?? []) as Presence[]);
        this.#handler.onHello(this.#wasLost);
        this.#wasLost = false;
        if (this.#page) this.#sendPresence();
        break;
      case "changed":
        this.#handler.onChanged();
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

  setPage(pageId: Id | null): void {
    if (pageId === this.#page) return;
    this.#page = pageId;
    clearTimeout(this.#presenceTimer);
    this.#presenceTimer = setTimeout(() => this.#sendPresence(), this.#presenceDelay);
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
