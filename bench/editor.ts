import { once } from "node:events";
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { gzipSync } from "node:zlib";
import { type Browser, type CDPSession, chromium, type Page as Tab } from "playwright-core";
import { requireChromium } from "../scripts/chromium.mjs";
import { openSession } from "../server/accounts/sessions.ts";
import { startServer } from "../server/start.ts";
import { startServerProgram } from "../server/sync/serverProgram.ts";
import { insertTestTeam, testPush, testTeamId } from "../server/sync/teamFixture.ts";
import type { Page } from "../src/model/records.ts";
import { page, paragraph } from "../src/model/testWorkspaces.ts";
import type { Measurement } from "./server.ts";

const blockCount = 2000;
const pageCount = 5000;
const keyCount = 120;
const sentence = "A sentence as people write them, neither short nor long, with a thought in it.";

const quantile = (values: number[], part: number) =>
  values.toSorted((one, other) => one - other)[Math.floor(values.length * part)] as number;

async function scriptSeconds(session: CDPSession): Promise<number> {
  const { metrics } = await session.send("Performance.getMetrics");
  return metrics.find(({ name }) => name === "ScriptDuration")?.value ?? 0;
}

/** Types where the caret is. The time runs from a key until the frame that shows it is done. */
async function typingTimes(tab: Tab, keys = ["a"]) {
  const session = await tab.context().newCDPSession(tab);
  await session.send("Performance.enable");
  await tab.evaluate(() => {
    const times: number[] = [];
    Object.assign(window, { keyTimes: times });
    window.onkeydown = () => {
      const start = performance.now();
      requestAnimationFrame(() => setTimeout(() => times.push(performance.now() - start)));
    };
  });
  const before = await scriptSeconds(session);
  for (let key = 0; key < keyCount; key++) {
    await tab.keyboard.press(keys[key % keys.length] as string);
    await tab.waitForTimeout(30 + (key % 7));
  }
  const script = ((await scriptSeconds(session)) - before) * 1000;
  await session.detach();
  const times = (await tab.evaluate("keyTimes")) as number[];
  return { median: quantile(times, 0.5), slow: quantile(times, 0.95), script: script / keyCount };
}

/** A page that is nothing but text, as fast as a browser can be. */
async function plainTyping(browser: Browser) {
  const tab = await browser.newPage();
  const text = `<p>${sentence}</p>`.repeat(blockCount);
  await tab.setContent(`<div contenteditable style="overflow: auto; height: 90vh">${text}</div>`);
  await tab.locator("p").nth(3).click();
  const times = await typingTimes(tab);
  await tab.close();
  return times;
}

/** Drags a block up and down over others; answers how many frames were drawn in a second. */
async function draggingFrames(tab: Tab): Promise<number> {
  const block = tab.locator('[data-block-id="block_3"]');
  await block.hover();
  const handle = await block.locator(".drag-handle").boundingBox();
  if (!handle) throw new Error("The block shows no handle to drag it by.");
  const [x, y] = [handle.x + handle.width / 2, handle.y + handle.height / 2];
  await tab.mouse.move(x, y);
  await tab.mouse.down();
  await tab.mouse.move(x + 10, y + 10, { steps: 3 });
  await tab.evaluate(() => {
    const frames: number[] = [];
    Object.assign(window, { frames });
    void (async () => {
      while (true) frames.push(await new Promise(requestAnimationFrame));
    })();
  });
  for (let step = 0; step < 120; step++) {
    await tab.mouse.move(x + 40, y + 150 + 140 * Math.sin(step / 10));
    await tab.waitForTimeout(8);
  }
  const times = (await tab.evaluate("frames")) as number[];
  await tab.keyboard.press("Escape");
  await tab.mouse.up();
  return ((times.length - 1) * 1000) / ((times.at(-1) as number) - (times[0] as number));
}

/** Opens a workspace with these pages in a browser, served by a server of its own. */
async function inWorkspace<Result>(
  pages: Page[],
  measure: (tab: Tab, browser: Browser, firstScreen: number) => Promise<Result>,
): Promise<Result> {
  const dataFolder = mkdtempSync(join(tmpdir(), "ruvel-bench-"));
  const prepared = await startServer({ port: 0, dataFolder, printLog: false });
  insertTestTeam(prepared.context.db);
  const changes = pages.map((data) => ({ kind: "page" as const, id: data.id, baseVersion: 0, page: data }));
  testPush(prepared.context.db, changes);
  const token = openSession(prepared.context, "usr_owner");
  await prepared.close();

  const { url, program } = await startServerProgram(dataFolder);
  const browser = await chromium.launch({ executablePath: requireChromium() });
  try {
    const tab = await browser.newPage();
    let scriptBytes = 0;
    tab.on("response", async (answer) => {
      if (!answer.url().endsWith(".js")) return;
      const body = await answer.body().catch(() => null);
      if (body) scriptBytes += gzipSync(body).length;
    });
    await tab.addInitScript((value) => localStorage.setItem("norvi-token", value), token);
    await tab.goto(`${url}/?page=short&ws=${testTeamId}`);
    await tab.locator('[data-block-id="first"]').waitFor();
    await tab.waitForTimeout(1000);
    const firstScreen = scriptBytes / 1024;
    // What else the interface has is fetched once the first screen stands.
    await tab.waitForTimeout(5000);
    return await measure(tab, browser, firstScreen);
  } finally {
    await browser.close();
    const ended = once(program, "exit");
    program.kill();
    await ended;
    rmSync(dataFolder, { recursive: true });
  }
}

const shortPage = page("short", [paragraph("first", sentence)], { title: "Short" });

const atMost = (name: string, value: number, limit: number, unit: string): Measurement => ({
  name,
  value: `${value.toFixed(unit === "ms" ? 2 : 0)} ${unit}`,
  limit: `${limit.toFixed(unit === "ms" ? 2 : 0)} ${unit}`,
  ok: value <= limit,
});

/** Measures the interface: the first screen, a page of thousands of blocks, a workspace of thousands of pages. */
export async function benchEditor(): Promise<Measurement[]> {
  const blocks = Array.from({ length: blockCount }, (_, index) => paragraph(`block_${index}`, sentence));
  const longPage = page("long", blocks, { title: "Long" });
  const writing = await inWorkspace([shortPage, longPage], async (tab, browser, firstScreen) => {
    const lastBlock = `block_${blockCount - 1}`;
    const openings: number[] = [];
    for (let round = 0; round < 5; round++) {
      openings.push(await openPage(tab, "Long", lastBlock));
      await openPage(tab, "Short", "first");
    }
    const plain = await plainTyping(browser);
    await openPage(tab, "Long", lastBlock);
    await tab.locator('[data-block-id="block_3"] [contenteditable]').click();
    const typing = await typingTimes(tab);
    const splitting = await typingTimes(tab, ["Enter", "Backspace"]);
    const frames = await draggingFrames(tab);
    // One millisecond is within the noise of the measurement.
    return [
      atMost("script of the first screen, compressed", firstScreen, 250, "KB"),
      atMost(`open a page of ${blockCount} blocks`, quantile(openings, 0.5), 250, "ms"),
      atMost("a key in it, against plain paragraphs", typing.median, plain.median + 1, "ms"),
      atMost("the slowest twentieth of keys, likewise", typing.slow, plain.slow + 1, "ms"),
      // What the measurement itself runs is in both.
      atMost("script for a key in it, beyond plain paragraphs", typing.script - plain.script, 1.5, "ms"),
      atMost("Enter and Backspace in it", splitting.median, 2 * plain.median, "ms"),
      { name: "frames a second while dragging", value: frames.toFixed(0), limit: "58", ok: frames >= 58 },
    ];
  });

  const others = Array.from({ length: pageCount }, (_, index) =>
    page(`page_${index}`, [paragraph(`text_${index}`, sentence)], {
      title: `Page ${index}`,
      parentId: index % 10 ? `page_${index - (index % 10)}` : null,
    }),
  );
  const reading = await inWorkspace([shortPage, ...others], async (tab) => {
    const openings: number[] = [];
    for (let round = 0; round < 5; round++) {
      await openPage(tab, "Page 0", "text_0");
      openings.push(await openPage(tab, "Short", "first"));
    }
    await tab.locator('[data-block-id="first"] [contenteditable]').click();
    const countDrawings = await watchPanels(tab);
    await typingTimes(tab);
    return [
      atMost(`open a page among ${pageCount}`, quantile(openings, 0.5), 100, "ms"),
      atMost("changes to sidebar and title bar while typing", await countDrawings(), 0, "times"),
    ];
  });
  return [...writing, ...reading];
}

/** Counts from now on what is drawn anew beside the page; the answer tells the number. */
async function watchPanels(tab: Tab): Promise<() => Promise<number>> {
  await tab.evaluate(() => {
    const changes: MutationRecord[] = [];
    Object.assign(window, { panelChanges: changes });
    const watch = new MutationObserver((records) => changes.push(...records));
    for (const panel of document.querySelectorAll(".sidebar, .title-bar")) {
      watch.observe(panel, { attributes: true, characterData: true, childList: true, subtree: true });
    }
  });
  return () => tab.evaluate("panelChanges.length");
}

/** Presses a page in the tree and waits until its last block was drawn. */
function openPage(tab: Tab, title: string, lastBlock: string): Promise<number> {
  return tab.evaluate(
    async ([title, lastBlock]) => {
      const item = [...document.querySelectorAll<HTMLElement>(".page-tree-item")].find((element) =>
        element.textContent?.includes(title),
      );
      const start = performance.now();
      item?.click();
      for (let isDrawn = false; ; ) {
        await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
        if (isDrawn) break;
        isDrawn = document.querySelector(`[data-block-id="${lastBlock}"]`) !== null;
      }
      return performance.now() - start;
    },
    [title, lastBlock] as const,
  );
}
