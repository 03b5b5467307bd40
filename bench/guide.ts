/*
 * Visits an article of the guide five times and reports the median of each figure, along with the
 * size of all pictures on the disk. A visit loads the article, searches in it and opens its map,
 * all in one tab. Each has a browser context of its own, closed before the next visit begins, so
 * nothing cached by one helps another.
 */
import { statSync } from "node:fs";
import { join } from "node:path";
import { gzipSync } from "node:zlib";
import { type Browser, chromium, type Page as Tab } from "playwright-core";
import { filesIn, root } from "../scripts/addons/buildAddon.ts";
import { requireChromium } from "../scripts/chromium.mjs";
import { withServer } from "./measuredServer.ts";
import { atMost, type Measurement, quantile } from "./measurement.ts";

/**
 * Four letters: the first gives one figure, the slowest of the other three the second.
 */
const word = "page";

/** Opens an article in a browser that never saw the guide. */
async function openArticle(browser: Browser, url: string) {
  const tab = await (await browser.newContext()).newPage();
  const sizes: Promise<number>[] = [];
  // Listens before the page is asked for, or the first answers would be missed.
  tab.on("response", (answer) => {
    // Only addresses that end so are counted. The bodies are compressed here, so the size does not
    // depend on how the server sent them.
    if (/\.(html|css|js)$/.test(answer.url()))
      sizes.push(answer.body().then((body) => gzipSync(body).length / 1024));
  });
  await tab.goto(`${url}/guide/pages.html`, { waitUntil: "networkidle" });
  // Until the page has drawn it, as keys are timed elsewhere: what follows is the work of a graphics card, which
  // machines that measure seldom have.
  const readable = await tab.evaluate(() => {
    const [drawing] = performance.getEntriesByName("first-contentful-paint") as PerformancePaintTiming[];
    // Undefined if the browser reports no such drawing. It then becomes infinity below, which
    // exceeds the limit instead of passing as zero.
    return drawing?.paintTime;
  });
  return {
    tab,
    readable: readable ?? Number.POSITIVE_INFINITY,
    size: (await Promise.all(sizes)).reduce((sum, size) => sum + size, 0),
  };
}

/** Types a word, and answers how long its first letter and the slowest of the others took to show results. */
function search(tab: Tab): Promise<{ first: number; further: number }> {
  // The function runs in the page, where the constants of this module do not exist; the word is
  // therefore handed over.
  return tab.evaluate(async (text) => {
    const field = document.querySelector<HTMLInputElement>(".find input");
    const results = document.querySelector(".results");
    if (!field || !results) throw new Error("The guide has no search");
    const times: number[] = [];
    for (let length = 1; length <= text.length; length++) {
      // Emptied, so that a link found afterwards answers this letter and not the one before.
      results.replaceChildren();
      const start = performance.now();
      field.value = text.slice(0, length);
      // Setting the value by script fires no event, so the search has to be told.
      field.dispatchEvent(new Event("input"));
      while (!results.querySelector("a")) await new Promise((resolve) => setTimeout(resolve));
      times.push(performance.now() - start);
    }
    // Times of 120, 8, 6 and 9 ms give 120 as `first` and 9 as `further`.
    const [first = 0, ...others] = times;
    return { first, further: Math.max(...others) };
  }, word);
}

const openMap = (tab: Tab) =>
  tab.evaluate(async () => {
    const start = performance.now();
    document.querySelector<HTMLElement>(".map-open")?.click();
    while (!document.querySelector(".map svg")) await new Promise((resolve) => setTimeout(resolve));
    // A frame and a task behind it, so that drawing the map is part of the time.
    await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
    return performance.now() - start;
  });

async function visit(browser: Browser, url: string) {
  const { tab, readable, size } = await openArticle(browser, url);
  // Evaluated in the order written: the search is over before the map opens.
  const times = { readable, size, ...(await search(tab)), map: await openMap(tab) };
  await tab.context().close();
  return times;
}

/** How soon the guide can be read and searched. */
export function benchGuide(): Promise<Measurement[]> {
  return withServer([], async (url) => {
    const browser = await chromium.launch({ executablePath: requireChromium() });
    try {
      const visits = [await visit(browser, url)];
      while (visits.length < 5) visits.push(await visit(browser, url));
      // Of five sorted values this takes index 2, the one in the middle.
      const median = (what: keyof (typeof visits)[number]) =>
        quantile(
          visits.map((visit) => visit[what]),
          0.5,
        );
      const pictures = filesIn(join(root, "guide/img")).reduce((sum, path) => sum + statSync(path).size, 0);
      return [
        atMost("until an article of the guide can be read", median("readable"), 100, "ms"),
        atMost("its page, style and script, compressed", median("size"), 60, "KB"),
        atMost("first answer of the guide's search, with all articles to fetch", median("first"), 500, "ms"),
        atMost("every further letter of a search", median("further"), 20, "ms"),
        atMost("the map of the guide", median("map"), 100, "ms"),
        atMost("all pictures of the guide", pictures / 1024, 8 * 1024, "KB"),
      ];
    } finally {
      await browser.close();
    }
  });
}
