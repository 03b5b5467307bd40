/*
 * Compares the tracker page with a dashboard of twenty tiles against the same page without them.
 * The plain page is measured first, in a workspace of its own, and its times become the limits for
 * text and typing in the second. There the tiles are opened once, then five times more, then
 * letters are typed, hours are changed, and last the wake-ups are counted. The functions given to
 * `evaluate` run in the page and pass results on through its window.
 */
import type { Page as Tab } from "playwright-core";
import type { ModuleConfig } from "../src/database/engine/modules/moduleConfig.ts";
import type { AddonBlock, Block, ColumnsBlock, Page } from "../src/model/records.ts";
import { atMost, type Measurement, quantile } from "./measurement.ts";
import { blockSelector, inWorkspace, openPage, shortPage, typingTimes } from "./openWorkspace.ts";
import { rowCount, trackerPages } from "./trackerPages.ts";

/**
 * The number of tiles must be a multiple of this: 20 make five rows. A tile left over would get no
 * row, and openTracker would wait for it without end.
 */
const columnCount = 4;

/**
 * A choice may leave out its source; configs then fills in the table of tasks.
 */
type Choice = Omit<ModuleConfig, "source"> & Partial<Pick<ModuleConfig, "source">>;

/** Two of each kind, over all rows or some. The last one sums the hours. */
function configs(): ModuleConfig[] {
  const filters = [{ id: "filter", columnId: "tags", operator: "contains", value: "Garden" }];
  const roles = { name: "name", date: "due", done: "status" };
  const agenda = { databaseId: "tasks", dateId: "due" };
  // The place in this list becomes the id of the tile. The sum of hours must stay the twentieth,
  // because followingTime looks for `tile_19`.
  const choices: Choice[] = [
    { module: "countdown", roles },
    { module: "countdown", roles, reduce: "each", narrow: { filters } },
    { module: "number", reduce: "count", narrow: { filters } },
    { module: "progress", roles },
    { module: "progress", roles: { value: "cost" }, options: { target: 20_000_000, style: "tree" } },
    { module: "agenda", source: { kind: "databases", items: [agenda] } },
    { module: "agenda", source: { kind: "databases", items: [{ ...agenda, doneId: "status" }] } },
    { module: "clock" },
    { module: "clock", options: { zone: "Asia/Tokyo" } },
    { module: "timeline", roles },
    { module: "timeline", roles, options: { days: 30 } },
    { module: "habits", roles },
    { module: "habits", roles, narrow: { filters } },
    { module: "breakdown", roles: { group: "status" } },
    { module: "breakdown", roles: { group: "tags", value: "share" }, reduce: "avg" },
    { module: "spotlight", roles },
    { module: "spotlight", roles, options: { pick: "latest", props: ["summary"] } },
    { module: "launcher", source: { kind: "pages", which: "recent" } },
    { module: "launcher", source: { kind: "pages", which: "today" } },
    { module: "number", reduce: "sum", roles: { value: "hours" } },
  ];
  // The common source stands first, so that a choice with its own replaces it.
  return choices.map((choice) => ({ source: { kind: "database", databaseId: "tasks" }, ...choice }));
}

function tile(data: ModuleConfig, index: number): AddonBlock {
  const own = { addon: "modules", kind: "module", schemaVersion: 1, text: data.module };
  return { id: `tile_${index}`, type: "addon", ...own, data };
}

/** The tracker's page with a dashboard above its table. */
function withTiles(pages: Page[]): Page[] {
  const tiles = configs().map(tile);
  const rows = Array.from({ length: tiles.length / columnCount }, (_, row): ColumnsBlock => {
    const inRow = tiles.slice(row * columnCount, (row + 1) * columnCount);
    const columns = inRow.map((block) => ({ id: `column_${block.id}`, blocks: [block as Block] }));
    return { id: `row_${row}`, type: "columns", gap: "tight", columns };
  });
  // Only the tracker changes: the rows go behind its first block, and the other pages are handed
  // on as they are.
  return pages.map((page) =>
    page.id === "tracker"
      ? { ...page, blocks: [...page.blocks.slice(0, 1), ...rows, ...page.blocks.slice(1)] }
      : page,
  );
}

/** Opens the tracker; answers when its text could be read and when every tile showed its value. */
function openTracker(tab: Tab, tileCount: number): Promise<{ text: number; tiles: number }> {
  return tab.evaluate(async (count) => {
    const items = [...document.querySelectorAll<HTMLElement>(".page-tree-item")];
    const start = performance.now();
    items.find(({ textContent }) => textContent?.includes("Tracker"))?.click();
    let text = 0;
    while (true) {
      // A frame and a task behind it, so that each look at the page comes after it was drawn.
      await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
      const line = document.querySelector('[data-block-id="above"]');
      // Text that is there but still wholly transparent does not count as readable.
      const isReadable = line?.checkVisibility({ opacityProperty: true }) === true;
      // Later rounds keep the first time, though the loop goes on for the tiles.
      if (isReadable) text ||= performance.now() - start;
      // Without tiles, a count of 0 holds at once, and the text alone decides when the loop ends.
      const areThere =
        document.querySelectorAll(".tile").length === count && !document.querySelector(".tile-awaited");
      if (text && areThere) return { text, tiles: performance.now() - start };
    }
  }, tileCount);
}

/** Writes where the caret is; answers how long a letter takes, and the longest task that held one up. */
async function writingTimes(tab: Tab) {
  await tab.evaluate(() => {
    // The zero gives `Math.max` an answer when no long task was seen; of an empty list it would be
    // minus infinity.
    const longTasks = [0];
    new PerformanceObserver((list) => {
      for (const { duration } of list.getEntries()) longTasks.push(duration);
    }).observe({ type: "longtask" });
    // Each call puts a new list here, so the paragraph and the cell do not share their longest
    // task.
    Object.assign(window, { longTasks });
  });
  const { median } = await typingTimes(tab);
  return { median, longest: (await tab.evaluate("Math.max(...longTasks)")) as number };
}

/** What it takes to write in the tracker, in a paragraph and in its table. */
async function measureWriting(tab: Tab) {
  // What is computed ahead in idle moments is done by then.
  await tab.waitForTimeout(3000);
  await tab.locator(`${blockSelector("above")} [contenteditable]`).click();
  const above = await writingTimes(tab);
  // Counts from zero, so this is the note of the fourth row.
  await tab.locator('tr[data-row-id] td[data-live-col="note"] input').nth(3).click();
  const inCell = await writingTimes(tab);
  return { above, inCell, longest: Math.max(above.longest, inCell.longest) };
}

/** Changes the hours of a row; answers the time from leaving the cell until the tile that sums them follows. */
async function followingTime(tab: Tab, row: number): Promise<number> {
  // The figure runs to its new value for a while.
  await tab.waitForTimeout(1500);
  const cell = tab.locator('tr[data-row-id] td[data-live-col="hours"]').nth(row);
  await cell.click();
  // Selects the old figure, so that typing replaces it instead of adding to it.
  await tab.keyboard.press("Control+a");
  await tab.keyboard.type(`${1000 + row}`);
  await tab.evaluate(() => {
    const tile = document.querySelector('[data-block-id="tile_19"] .tile');
    // Read before the cell is left, so that it is the sum without the new hours.
    const before = tile?.textContent;
    const time = new Promise((resolve) => {
      // Ready before Tab is pressed. Capturing starts the clock ahead of the handlers of the
      // table, whose work belongs to the time.
      window.addEventListener(
        "keydown",
        async () => {
          const start = performance.now();
          // Looks once in each frame until the text of the tile differs from the old one.
          while (tile?.textContent === before) await new Promise(requestAnimationFrame);
          setTimeout(() => resolve(performance.now() - start));
        },
        { capture: true, once: true },
      );
    });
    // The promise is put on the window and not returned: `evaluate` would wait for a returned one,
    // and the key that settles it is pressed only afterwards.
    Object.assign(window, { time });
  });
  await tab.keyboard.press("Tab");
  return tab.evaluate("time");
}

/** How often the tiles wake a page in a minute in which nobody touches it. */
async function countWakeUps(tab: Tab): Promise<number> {
  await tab.evaluate(() => {
    const count = { wakeUps: 0 };
    Object.assign(window, { count });
    const setTimer = window.setTimeout.bind(window);
    Object.assign(window, {
      setTimeout(work: () => void, delay?: number) {
        // Asked while the timer is set, since the stack inside its callback no longer shows who
        // did so.
        const isOfTile = /bundled-addons\/modules/.test(new Error().stack ?? "");
        return setTimer(() => {
          // What follows at once is no further wake-up.
          if (isOfTile && delay) count.wakeUps++;
          work();
        }, delay);
      },
    });
  });
  // Leaves the tracker and opens it again, so that its tiles are set up with the replaced timer in
  // place.
  await openPage(tab, "Short", blockSelector("first"));
  await openTracker(tab, configs().length);
  await tab.waitForTimeout(3000);
  // Timers of the opening have had three seconds; only the minute that follows is counted.
  await tab.evaluate("count.wakeUps = 0");
  await tab.waitForTimeout(60_000);
  return tab.evaluate("count.wakeUps");
}

/** Measures a dashboard over thousands of rows against the same page without its tiles. */
export async function benchModules(): Promise<Measurement[]> {
  const tileCount = configs().length;
  // Finished before the second workspace opens, so the two do not compete for the processor.
  const plain = await inWorkspace([shortPage, ...trackerPages()], async ({ tab }) => {
    const first = await openTracker(tab, 0);
    return { text: first.text, ...(await measureWriting(tab)) };
  });
  return inWorkspace([shortPage, ...withTiles(trackerPages())], async ({ tab }) => {
    const first = await openTracker(tab, tileCount);
    const again: number[] = [];
    for (let round = 0; round < 5; round++) {
      // The tracker has to be left before it can be opened again.
      await openPage(tab, "Short", blockSelector("first"));
      again.push((await openTracker(tab, tileCount)).tiles);
    }
    const writing = await measureWriting(tab);
    const following: number[] = [];
    // One after the other, each in another row with another number: 1000, 1001 and so on to 1004.
    for (let row = 0; row < 5; row++) following.push(await followingTime(tab, row));
    // Comes last because it replaces the page's timer, and looking at the stack on each call would
    // lengthen the times above.
    const wakeUps = await countWakeUps(tab);
    // Typing may take 2 ms more than on the plain page: 7 ms there allow 9 here. The longest task
    // may reach 50 ms, or more if the plain page itself had a longer one.
    return [
      atMost(`open ${tileCount} tiles over ${rowCount} rows for the first time`, first.tiles, 1000, "ms"),
      atMost("its text, against the page without tiles", first.text, plain.text + 100, "ms"),
      atMost("open them again", quantile(again, 0.5), 300, "ms"),
      atMost("until the tiles follow a cell that was left", quantile(following, 0.5), 250, "ms"),
      atMost("a letter in that table, likewise", writing.inCell.median, plain.inCell.median + 2, "ms"),
      atMost("a letter in the paragraph above, likewise", writing.above.median, plain.above.median + 2, "ms"),
      atMost("the longest task meanwhile", writing.longest, Math.max(50, plain.longest), "ms"),
      atMost("wake-ups of a page left alone for a minute", wakeUps, 1, "times"),
    ];
  });
}
