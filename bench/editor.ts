import { once } from "node:events";
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { gzipSync } from "node:zlib";
import { type Browser, type CDPSession, chromium, type Page as Tab } from "playwright-core";
import { requireChromium } from "../scripts/chromium.mjs";
import { openSession } from "../server/accounts/sessions.ts";
import { startServer } from "../server/start.ts";
import { pushDocuments } from "../server/sync/documents.ts";
import { startServerProgram } from "../server/sync/serverProgram.ts";
import { insertTestTeam, testTeamId } from "../server/sync/teamFixture.ts";
import { page, paragraph } from "../src/model/testWorkspaces.ts";
import type { Measurement } from "./server.ts";

const blockCount = 2000;
const keyCount = 120;
const sentence = "A sentence as people write them, neither short nor long, with a thought in it.";

const median = (values: number[]) =>
  values.toSorted((one, other) => one - other)[Math.floor(values.length / 2)] as number;

async function scriptSeconds(session: CDPSession): Promise<number> {
  const { metrics } = await session.send("Performance.getMetrics");
  return metrics.find(({ name }) => name === "ScriptDuration")?.value ?? 0;
}

/** Types where the caret is. The time runs from a key until the frame that shows it is done. */
async function typingTimes(tab: Tab): Promise<{ idle: number; script: number }> {
  const session = await tab.context().newCDPSession(tab);
  await session.send("Performance.enable");
  await tab.evaluate(() => {
    const times: number[] = [];
    Object.assign(window, { keyTimes: times });
    window.addEventListener(
      "keydown",
      () => {
        const start = performance.now();
        requestAnimationFrame(() => setTimeout(() => times.push(performance.now() - start)));
      },
      true,
    );
  });
  const before = await scriptSeconds(session);
  for (let key = 0; key < keyCount; key++) {
    await tab.keyboard.press("a");
    await tab.waitForTimeout(30 + (key % 7));
  }
  const script = ((await scriptSeconds(session)) - before) * 1000;
  const times = (await tab.evaluate("keyTimes")) as number[];
  return { idle: median(times), script: script / keyCount };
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

/** Measures the interface on a server of its own: the first screen, opening a long page, and typing in it. */
export async function benchEditor(): Promise<Measurement[]> {
  const dataFolder = mkdtempSync(join(tmpdir(), "ruvel-bench-"));
  const prepared = await startServer({ port: 0, dataFolder, printLog: false });
  insertTestTeam(prepared.context.db);
  const blocks = Array.from({ length: blockCount }, (_, index) => paragraph(`block_${index}`, sentence));
  const pages = [
    page("short", [paragraph("first")], { title: "Short" }),
    page("long", blocks, { title: "Long" }),
  ];
  pushDocuments(prepared.context.db, testTeamId, [
    ...pages.map((data) => ({ kind: "page" as const, id: data.id, baseVersion: 0, page: data })),
  ]);
  const token = openSession(prepared.context, "usr_owner");
  await prepared.close();

  const { url, program } = await startServerProgram(dataFolder);
  const browser = await chromium.launch({ executablePath: requireChromium() });
  try {
    const plain = await plainTyping(browser);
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

    const openings: number[] = [];
    for (let round = 0; round < 5; round++) {
      openings.push(await openPage(tab, "Long", `block_${blockCount - 1}`));
      await openPage(tab, "Short", "first");
    }
    await openPage(tab, "Long", `block_${blockCount - 1}`);
    await tab.locator('[data-block-id="block_3"] [contenteditable]').click();
    const typing = await typingTimes(tab);

    const result = (name: string, value: number, limit: number, unit: string): Measurement => ({
      name,
      value: `${value.toFixed(unit === "KB" ? 0 : 2)} ${unit}`,
      limit: `${limit.toFixed(unit === "KB" ? 0 : 2)} ${unit}`,
      ok: value <= limit,
    });
    return [
      result("script of the first screen, compressed", firstScreen, 250, "KB"),
      result(`open a page of ${blockCount} blocks`, median(openings), 250, "ms"),
      // One millisecond is within the noise of the measurement.
      result("key to idle in it, against plain paragraphs", typing.idle, plain.idle + 1, "ms"),
      result("script for a key in it", typing.script, 1.5, "ms"),
    ];
  } finally {
    await browser.close();
    const ended = once(program, "exit");
    program.kill();
    await ended;
    rmSync(dataFolder, { recursive: true });
  }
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
