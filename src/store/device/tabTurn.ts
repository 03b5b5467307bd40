/** What a tab does while it is its turn. */
export interface TurnHandler<News> {
  begin(): void;
  /** Another tab goes on from here as soon as this returns. */
  end(): void;
  /** The tab whose turn it is told how things stand. */
  hear(news: News): void;
}

type Message<News> = { name: string; wants: true } | { name: string; news: News | null };

/** A tab that says nothing for so long was put to sleep by the system. */
const patience = 3000;

type Screen = Pick<Document, "visibilityState" | "addEventListener" | "removeEventListener">;

/**
 * Of all tabs of a browser that show the same, one at a time does something for them all: the first one,
 * until it is hidden and another that is looked at wants the turn.
 */
export class TabTurn<News> {
  readonly #name: string;
  readonly #handler: TurnHandler<News>;
  /** Absent where nothing can be hidden, or hidden tabs do it as well. */
  readonly #screen: Screen | null | undefined;
  readonly #channel = new BroadcastChannel("norvi-turns");
  #waiting: AbortController | null = null;
  #losingPatience: ReturnType<typeof setTimeout> | undefined;
  /** Gives the turn back; there while it is this tab's. */
  #giveBack: (() => void) | null = null;
  #news: News | null = null;
  #isClosed = false;

  constructor(
    name: string,
    handler: TurnHandler<News>,
    screen: Screen | null | undefined = globalThis.document,
  ) {
    this.#name = `norvi-turn:${name}`;
    this.#handler = handler;
    this.#screen = screen;
    this.#channel.addEventListener("message", this.#hear);
    screen?.addEventListener("visibilitychange", this.#look);
    this.#look();
  }

  /** Tells the other tabs how things stand, now and whenever one opens. */
  tell(news: News): void {
    this.#news = news;
    this.#post({ name: this.#name, news });
  }

  close(): void {
    this.#isClosed = true;
    this.#channel.close();
    this.#screen?.removeEventListener("visibilitychange", this.#look);
    this.#stopWaiting();
    this.#giveBack?.();
    this.#giveBack = null;
  }

  get #isHidden(): boolean {
    return this.#screen?.visibilityState === "hidden";
  }

  readonly #look = (): void => {
    if (this.#giveBack) {
      if (this.#isHidden) void this.#letOthers();
    } else if (this.#isHidden) this.#stopWaiting();
    else if (!this.#waiting) this.#wait();
  };

  readonly #hear = ({ data }: MessageEvent<Message<News>>): void => {
    if (data.name !== this.#name) return;
    if ("wants" in data) {
      if (!this.#giveBack) return;
      if (this.#isHidden) void this.#letOthers();
      else this.#post({ name: this.#name, news: this.#news });
    } else {
      clearTimeout(this.#losingPatience);
      if (data.news && !this.#giveBack) this.#handler.hear(data.news);
    }
  };

  #post(message: Message<News>): void {
    if (!this.#isClosed) this.#channel.postMessage(message);
  }

  #wait(): void {
    // Without locks, which pages from insecure addresses lack, each tab is on its own.
    if (typeof navigator === "undefined" || !navigator.locks) {
      queueMicrotask(() => {
        if (!this.#isClosed) this.#begin(() => {});
      });
      return;
    }
    this.#waiting = new AbortController();
    this.#request({ signal: this.#waiting.signal });
    this.#post({ name: this.#name, wants: true });
    this.#losingPatience = setTimeout(() => this.take(), patience);
  }

  /** Does not wait for the tab whose turn it is. */
  take(): void {
    if (this.#giveBack || this.#isClosed) return;
    this.#stopWaiting();
    this.#request({ steal: true });
  }

  #stopWaiting(): void {
    clearTimeout(this.#losingPatience);
    this.#waiting?.abort();
    this.#waiting = null;
  }

  #request(options: LockOptions): void {
    let isMine = false;
    navigator.locks
      .request(this.#name, options, () => {
        isMine = true;
        return new Promise<void>((giveBack) => this.#begin(giveBack));
      })
      .catch(() => {
        // No longer waited for, or taken away while this page slept.
        if (!isMine || !this.#giveBack) return;
        this.#end();
        this.#look();
      });
  }

  #begin(giveBack: () => void): void {
    clearTimeout(this.#losingPatience);
    this.#waiting = null;
    this.#giveBack = giveBack;
    this.#handler.begin();
  }

  #end(): void {
    const giveBack = this.#giveBack;
    this.#giveBack = null;
    this.#handler.end();
    giveBack?.();
  }

  /** Only tabs that are looked at wait for the turn. */
  async #letOthers(): Promise<void> {
    const { pending = [] } = await navigator.locks.query();
    if (this.#giveBack && pending.some((lock) => lock.name === this.#name)) this.#end();
  }
}
