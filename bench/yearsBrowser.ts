import type { BrowserContext, Page as Tab } from "playwright-core";

/** Runs in each tab before anything else, and keeps what the measurements ask for. */
function watchTab(): void {
  const seen = {
    freezes: [] as [start: number, time: number][],
    written: 0,
    isCounting: false,
    writableAt: 0,
  };
  Object.assign(window, { seen });
  new PerformanceObserver((list) => {
    for (const { startTime, duration } of list.getEntries()) seen.freezes.push([startTime, duration]);
  }).observe({ type: "longtask" });

  const put = IDBObjectStore.prototype.put;
  IDBObjectStore.prototype.put = function (value, key) {
    if (seen.isCounting) seen.written += JSON.stringify(value)?.length ?? 0;
    return put.call(this, value, key);
  };

  const look = () => {
    if (document.querySelector("[data-block-id] [contenteditable]")) seen.writableAt = performance.now();
    else requestAnimationFrame(look);
  };
  look();
}

interface Seen {
  freezes: [start: number, time: number][];
  written: number;
  writableAt: number;
}

export const seenIn = (tab: Tab): Promise<Seen> => tab.evaluate("seen");

/** Somebody's browser, signed in. */
export async function prepare(context: BrowserContext, url: string, token: string): Promise<void> {
  // What compiles this file gives functions their names by a function that the page lacks.
  await context.addInitScript("globalThis.__name = (named) => named");
  await context.addInitScript(watchTab);
  const tab = await context.newPage();
  await tab.goto(`${url}/theme.js`);
  await tab.evaluate((value) => localStorage.setItem("norvi-token", value), token);
  await tab.close();
}

/** How long it takes from the next key or press until the frame that shows something. */
export async function answerTime(tab: Tab, selector: string, act: () => Promise<unknown>): Promise<number> {
  await tab.evaluate((selector) => {
    const stop = new AbortController();
    const answer = new Promise((resolve) => {
      const follow = () => {
        stop.abort();
        const start = performance.now();
        const look = () => {
          if (!document.querySelector(selector)) requestAnimationFrame(look);
          else scheduler.postTask(() => resolve(performance.now() - start), { priority: "user-blocking" });
        };
        requestAnimationFrame(look);
      };
      for (const event of ["keydown", "pointerdown"])
        window.addEventListener(event, follow, { capture: true, signal: stop.signal });
    });
    Object.assign(window, { answer });
  }, selector);
  await act();
  return tab.evaluate("answer");
}

/** How much a browser has sent until now to keep notes in step. */
export function countSent(context: BrowserContext): () => number {
  let sent = 0;
  context.on("requestfinished", async (request) => {
    const isPush = request.method() === "POST" && new URL(request.url()).pathname.endsWith("/sync");
    if (isPush) sent += (await request.sizes()).requestBodySize;
  });
  return () => sent;
}
