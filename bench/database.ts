import type { Page as Tab } from "playwright-core";
import { atMost, type Measurement, quantile } from "./measurement.ts";
import { blockSelector, inWorkspace, openPage, shortPage, typingTimes } from "./openWorkspace.ts";
import { rowCount, trackerPages } from "./trackerPages.ts";

/** The time from a key or a press until the frame that shows its result is done. */
async function answerTime(tab: Tab, act: () => Promise<void>): Promise<number> {
  await tab.evaluate(() => {
    const answer = new Promise((resolve) => {
      for (const kind of ["keydown", "click"]) {
        window.addEventListener(
          kind,
          () => {
            const start = performance.now();
            requestAnimationFrame(() => setTimeout(() => resolve(performance.now() - start)));
          },
          { capture: true, once: true },
        );
      }
    });
    Object.assign(window, { answer });
  });
  await act();
  return tab.evaluate("answer");
}

const row = "tr[data-row-id]";
const textOf = (tab: Tab, blockId: string) => tab.locator(`${blockSelector(blockId)} [contenteditable]`);
const noteOf = (tab: Tab, line: number) => tab.locator(`${row} td[data-live-col="note"] input`).nth(line);

/** Sorts by a property through its menu. */
async function sortBy(tab: Tab, property: string, direction = "Ascending"): Promise<number> {
  await tab.locator("th .property-heading", { hasText: property }).click();
  const time = await answerTime(tab, () => tab.getByRole("button", { name: direction }).click());
  await tab.keyboard.press("Escape");
  return time;
}

/** Filters by a property through its menu. */
async function filterBy(tab: Tab, property: string, value: string): Promise<number[]> {
  await tab.locator("th .property-heading", { hasText: property }).click();
  await tab.locator(".property-menu").getByRole("button", { name: "Filter" }).click();
  await tab.locator(".filter-rule input").last().click();
  const times = await keyTimes(tab, [...value]);
  await tab.getByRole("button", { name: "Remove all filters" }).click();
  await tab.keyboard.press("Escape");
  return times;
}

/** How long a key takes to answer, for each of some keys. */
async function keyTimes(tab: Tab, keys: readonly string[]): Promise<number[]> {
  const times: number[] = [];
  for (const key of keys) times.push(await answerTime(tab, () => tab.keyboard.press(key)));
  return times;
}

/** With every letter the browser puts together anew what is in sight: some hundred cells take it a millisecond. */
const inSight = 2;

/** Waits until a row shows a note; answers the time of day. */
const seesNote = (tab: Tab, note: string): Promise<number> =>
  tab.evaluate(async (wanted) => {
    while (
      ![...document.querySelectorAll<HTMLInputElement>("td input")].some(({ value }) => value === wanted)
    ) {
      await new Promise(requestAnimationFrame);
    }
    return Date.now();
  }, note);

/** An ordinary line at home: 40 Mbit/s down, 10 up. */
async function useOrdinaryLine(tab: Tab): Promise<void> {
  const session = await tab.context().newCDPSession(tab);
  await session.send("Network.emulateNetworkConditions", {
    offline: false,
    latency: 20,
    downloadThroughput: 5_000_000,
    uploadThroughput: 1_250_000,
  });
}

/** Measures a page with a database of thousands of rows, in a workspace that syncs. */
export async function benchDatabase(): Promise<Measurement[]> {
  return inWorkspace([shortPage, ...trackerPages()], async ({ tab, openDevice }) => {
    const firstOpening = await openPage(tab, "Tracker", row);
    // A hand needs as long to the field and its first letter.
    await tab.waitForTimeout(1000);
    const search = tab.getByRole("textbox", { name: "Search" }).last();
    await search.click();
    const searching = await keyTimes(tab, [..."9 things"]);
    await search.fill("");

    const openings: number[] = [];
    for (let round = 0; round < 5; round++) {
      await openPage(tab, "Short", blockSelector("first"));
      openings.push(await openPage(tab, "Tracker", row));
    }
    const filtering = await filterBy(tab, "Summary", "done");
    const sorting = [await sortBy(tab, "Summary"), await sortBy(tab, "Share"), await sortBy(tab, "Due")];
    sorting.push(await sortBy(tab, "Summary", "Descending"));

    await openPage(tab, "Short", blockSelector("first"));
    await textOf(tab, "first").click();
    const plain = await typingTimes(tab);
    await openPage(tab, "Tracker", row);
    // What is computed ahead in idle moments is done by then.
    await tab.waitForTimeout(2000);
    await textOf(tab, "above").click();
    const above = await typingTimes(tab);
    await noteOf(tab, 3).click();
    const inCell = await typingTimes(tab);
    const leaving: number[] = [];
    for (let line = 4; line < 14; line++) {
      await noteOf(tab, line).click();
      await tab.keyboard.type("new");
      leaving.push(await answerTime(tab, () => tab.keyboard.press("Tab")));
    }

    const other = await openDevice();
    await Promise.all([tab, other].map(useOrdinaryLine));
    await openPage(other, "Tracker", row);
    const following: number[] = [];
    for (let line = 0; line < 5; line++) {
      const seen = seesNote(other, `Written ${line}`);
      await noteOf(tab, line).fill(`Written ${line}`);
      const written = Date.now();
      await tab.keyboard.press("Tab");
      following.push((await seen) - written);
    }
    await textOf(tab, "above").click();
    const whileSending: number[] = [];
    for (let letter = 0; letter < 80; letter++) {
      whileSending.push(await answerTime(tab, () => tab.keyboard.press("a")));
      await tab.waitForTimeout(80);
    }
    return [
      atMost(`open a table of ${rowCount} rows for the first time`, firstOpening, 200, "ms"),
      atMost("open it again", quantile(openings, 0.5), 200, "ms"),
      atMost("its first search, the slowest letter", Math.max(...searching), 100, "ms"),
      atMost("filter it, the slowest letter", Math.max(...filtering), 100, "ms"),
      atMost("sort it, the slowest of four", Math.max(...sorting), 100, "ms"),
      atMost(
        "a letter in a cell, against a page without a table",
        inCell.median,
        plain.median + inSight,
        "ms",
      ),
      atMost("a letter in the paragraph above it, likewise", above.median, plain.median + inSight, "ms"),
      atMost("leave a cell that was written", quantile(leaving, 0.5), 50, "ms"),
      atMost("a slow letter while all of it is sent", quantile(whileSending, 0.95), 50, "ms"),
      // What is written waits for a calm of 700 ms before it is sent.
      atMost("until another device shows a cell", quantile(following, 0.5), 1000, "ms"),
    ];
  });
}
