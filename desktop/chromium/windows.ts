import type { Host, HostRooms } from "../operations/hostOperations.ts";
import type { PageEvents, PageSettings, WindowOperations } from "../page/wire.ts";
import { AppWindow } from "./appWindow.ts";
import type { WebAnswer } from "./interfaceFiles.ts";
import type { BrowserEvent } from "./pipe.ts";
import type { Chromium } from "./startChromium.ts";

/** Each call of `Browser.grantPermissions` takes back what the former gave: all of them stand here. */
const permissions = [
  "notifications",
  "audioCapture",
  "clipboardReadWrite",
  "clipboardSanitizedWrite",
  "durableStorage",
  // Without these the server of `npm start` never answers.
  "localNetworkAccess",
  "localNetwork",
  "loopbackNetwork",
];

interface Attached {
  sessionId: string;
  waitingForDebugger: boolean;
  targetInfo: { targetId: string; type: string; openerId?: string };
}

interface WindowPlace {
  windowId: number;
  bounds: { left: number; top: number; windowState: string };
}

/** How far a new window stands from the one before, in pixels. */
const aside = 28;

interface Paused {
  requestId: string;
  frameId: string;
  request: { url: string; method: string };
}

export interface WindowsSettings {
  chromium: Chromium;
  host: Host;
  rooms: HostRooms;
  /** Runs in each page before anything else. */
  pageScript: string;
  page: PageSettings;
  answer(address: string): Promise<WebAnswer>;
  /** The interface has started in a window, and says what it goes by. */
  onStart(news: { language: "en" | "ar"; server: string | null }): void;
}

/** The program's windows: what they show, where their links lead, and which of them is in front. */
export class Windows {
  readonly #settings: WindowsSettings;
  readonly #windows = new Map<string, AppWindow>();
  /** Windows that pages opened, by their target: they exist only until they say where they lead. */
  readonly #openedByPages = new Set<string>();
  /** Windows that are about to appear, with what their pages are to hear. */
  readonly #coming: { event?: [keyof PageEvents, unknown[]] }[] = [];
  /** Called when the last window is gone and all that it asked for is done. */
  onEmpty: () => void = () => {};

  constructor(settings: WindowsSettings) {
    this.#settings = settings;
    settings.chromium.pipe.onEvent = (event) => {
      this.#hear(event).catch((error) => settings.host.log(event.method, error));
    };
  }

  get #pipe() {
    return this.#settings.chromium.pipe;
  }

  /** The open windows, as the browser names them. */
  get sessions(): Iterable<string> {
    return this.#windows.keys();
  }

  async start(): Promise<void> {
    const { host, page } = this.#settings;
    const { origin } = page;
    // It takes the browser longer than all else here, and only pages that run already need it.
    this.#pipe
      .send("Browser.grantPermissions", { origin, permissions })
      .catch((error) => host.log("permissions", error));
    await Promise.all([
      this.#pipe.send("Fetch.enable", {
        patterns: [{ urlPattern: `${origin}/*` }, { urlPattern: "*", resourceType: "Document" }],
      }),
      this.#pipe.send("Target.setAutoAttach", {
        autoAttach: true,
        waitForDebuggerOnStart: true,
        flatten: true,
      }),
    ]);
  }

  /** Opens one more window, on a page of a workspace when these are given. */
  async open(pageId = "", ws = "", event?: [keyof PageEvents, unknown[]]): Promise<void> {
    const query = new URLSearchParams(
      [
        ["page", pageId],
        ["ws", ws],
      ].filter(([, value]) => value) as string[][],
    );
    const coming = { event };
    this.#coming.push(coming);
    try {
      await this.#settings.chromium.openWindow(
        `${this.#settings.page.origin}/${query.size > 0 ? `?${query}` : ""}`,
      );
    } catch (error) {
      this.#coming.splice(this.#coming.indexOf(coming), 1);
      throw error;
    }
  }

  /** Tells the window that was last in front, and brings it there; opens one when there is none. */
  async tellFront<Event extends keyof PageEvents>(
    event?: Event,
    ...args: PageEvents[Event] | []
  ): Promise<void> {
    const front = this.#inFront();
    if (!front) return this.open("", "", event && [event, args]);
    if (event) front.tell(event, ...(args as PageEvents[Event]));
    await this.#pipe.send("Page.bringToFront", {}, front.sessionId);
  }

  /**
   * Lets all windows save, and closes one after the other; each leaves what it has to say since. Stops when somebody
   * wants to stay in one.
   */
  async closeAll(): Promise<void> {
    const windows = [...this.#windows.values()];
    await Promise.all(windows.map((window) => window.prepareClosing()));
    for (const window of windows) if (!(await window.close())) return;
  }

  async #hear(event: BrowserEvent): Promise<void> {
    const { method, params, sessionId } = event;
    if (method === "Target.attachedToTarget") await this.#attach(params as unknown as Attached);
    else if (method === "Target.detachedFromTarget") await this.#detach(String(params.sessionId));
    else if (method === "Fetch.requestPaused") await this.#answerRequest(params as unknown as Paused);
    else if (sessionId) this.#windows.get(sessionId)?.hear(event);
  }

  async #attach({ sessionId, targetInfo, waitingForDebugger }: Attached): Promise<void> {
    let isMet: Promise<unknown> | undefined;
    if (targetInfo.type === "page" && targetInfo.openerId) this.#openedByPages.add(targetInfo.targetId);
    else if (targetInfo.type === "page") isMet = this.#meet(targetInfo.targetId, sessionId);
    // A window does what it is told in order: what comes before counts from its first page on.
    if (waitingForDebugger) await this.#pipe.send("Runtime.runIfWaitingForDebugger", {}, sessionId);
    await isMet;
    const window = this.#windows.get(sessionId);
    if (window) await this.#moveAside(window);
  }

  async #meet(targetId: string, sessionId: string): Promise<void> {
    const { page, pageScript, rooms, host } = this.#settings;
    const window = new AppWindow(targetId, sessionId, {
      pipe: this.#pipe,
      origin: page.origin,
      rooms,
      ownOperations: (asking) => this.#ownOperations(asking),
      log: host.log,
    });
    this.#windows.set(sessionId, window);
    const event = this.#coming.shift()?.event;
    if (event) window.tell(event[0], ...(event[1] as [never, never]));
    const source = `((pageSettings) => {${pageScript}})(${JSON.stringify(page)})`;
    await Promise.all([
      this.#pipe.send("Runtime.enable", {}, sessionId),
      this.#pipe.send("Page.enable", {}, sessionId),
      this.#pipe.send("Runtime.addBinding", { name: "ruvelCall" }, sessionId),
      this.#pipe.send("Page.addScriptToEvaluateOnNewDocument", { source }, sessionId),
    ]);
  }

  /** Right over another window a new one would not be seen. */
  async #moveAside(window: AppWindow): Promise<void> {
    const front = this.#inFront(window);
    if (!front) return;
    const [old, { windowId }] = await Promise.all([this.#placeOf(front), this.#placeOf(window)]);
    if (old.bounds.windowState !== "normal") return;
    const bounds = { left: old.bounds.left + aside, top: old.bounds.top + aside };
    await this.#pipe.send("Browser.setWindowBounds", { windowId, bounds });
  }

  #placeOf({ targetId }: AppWindow): Promise<WindowPlace> {
    return this.#pipe.send("Browser.getWindowForTarget", { targetId });
  }

  /** The window that was last in front, of all others. */
  #inFront(except?: AppWindow): AppWindow | undefined {
    const others = [...this.#windows.values()].filter((window) => window !== except);
    return others.sort((a, b) => b.frontAt - a.frontAt)[0];
  }

  async #detach(sessionId: string): Promise<void> {
    const window = this.#windows.get(sessionId);
    await window?.end();
    this.#windows.delete(sessionId);
    if (window && this.#windows.size === 0 && this.#coming.length === 0) this.onEmpty();
  }

  #ownOperations(window: AppWindow): WindowOperations {
    const { sessionId } = window;
    return {
      open: (pageId, ws) => this.open(String(pageId ?? ""), String(ws ?? "")),
      close: async () => void (await this.#pipe.send("Page.close", {}, sessionId)),
      capture: async () => {
        const options = { format: "jpeg", quality: 80 };
        return (await this.#pipe.send<{ data: string }>("Page.captureScreenshot", options, sessionId)).data;
      },
      front: async (bring) => {
        window.frontAt = Date.now();
        if (bring) await this.#pipe.send("Page.bringToFront", {}, sessionId);
      },
      reportLanguage: async (language) =>
        this.#settings.onStart({
          language: language === "ar" ? "ar" : "en",
          server: await window.server(),
        }),
    };
  }

  async #answerRequest({ requestId, frameId, request }: Paused): Promise<void> {
    const { page, host, answer } = this.#settings;
    const isOwn = request.url.startsWith(`${page.origin}/`);
    const isOpenedByPage = this.#openedByPages.has(frameId);
    const window = [...this.#windows.values()].find(({ targetId }) => targetId === frameId);
    if (isOwn && !isOpenedByPage) {
      const { status, headers, body } = await answer(request.url);
      const responseHeaders = Object.entries(headers).map(([name, value]) => ({ name, value }));
      const response = { requestId, responseCode: status, responseHeaders, body: body.toString("base64") };
      // A page that has gone on meanwhile wants it no more.
      await this.#pipe.send("Fetch.fulfillRequest", response).catch(() => {});
    } else if (!window && !isOpenedByPage) {
      // What a page shows in a frame, such as a video.
      await this.#pipe.send("Fetch.continueRequest", { requestId });
    } else {
      // A window shows these notes and nothing else.
      await this.#pipe.send("Fetch.failRequest", { requestId, errorReason: "Aborted" });
      // A page can also open a window without saying that it was the one.
      if (isOpenedByPage || !window?.hasPage)
        await this.#pipe.send("Target.closeTarget", { targetId: frameId });
      this.#openedByPages.delete(frameId);
      if (isOwn) await this.#openOwnAddress(request.url);
      else await host.system.openAddress(request.url);
    }
  }

  #openOwnAddress(address: string): Promise<void> {
    const { pathname, searchParams } = new URL(address);
    const [, pageId] = /^\/page\/([^/]+)/.exec(pathname) ?? [];
    return this.open(pageId ?? searchParams.get("page") ?? "", searchParams.get("ws") ?? "");
  }
}
