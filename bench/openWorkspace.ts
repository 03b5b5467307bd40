import { gzipSync } from "node:zlib";
import { type Browser, type CDPSession, chromium, type Page as Tab } from "playwright-core";
import { requireChromium } from "../scripts/chromium.mjs";
import { testTeamId } from "../server/sync/teamFixture.ts";
import type { Page } from "../src/model/records.ts";
import { page, paragraph } from "../src/model/workspaceFixture.ts";
import { withServer } from "./measuredServer.ts";
import { quantile } from "./measurement.ts";

const keyCount = 120;
export const sentence = "A sentence as people write them, neither short nor long, with a thought in it.";

/** Where every measured workspace opens. */
export const shortPage = page("short", [paragraph("first", sentence)], { title: "Short" });

interface OpenWorkspace {
  tab: Tab;
  browser: Browser;
  /** The script that the first screen fetched, compressed, in KB. */
  firstScreen: number;
  /** Opens the workspace on another device of the same person. */
  openDevice(): Promise<Tab>;
}

/** For browsers in which keys are timed: waiting for a screen's next picture alone would take up to 17 ms. */
export const withoutScreenClock = ["--disable-frame-rate-limit", "--disable-gpu-vsync"];

/** Opens a workspace with these pages in a browser, served by a server of its own. */
export function inWorkspace<Result>(
  pages: readonly Page[],
  measure: (workspace: OpenWorkspace) => Promise<Result>,
): Promise<Result> {
  return withServer(pages, async (url, token) => {
    const browser = await chromium.launch({
      executablePath: requireChromium(),
      args: withoutScreenClock,
    });
    const openDevice = async (onOpened?: (tab: Tab) => void) => {
      const tab = await browser.newPage();
      onOpened?.(tab);
      await tab.addInitScript((value) => localStorage.setItem("norvi-token", value), token);
      await tab.goto(`${url}/?page=short&ws=${testTeamId}`);
      await tab.locator('[data-block-id="first"]').waitFor();
      return tab;
    };
    try {
      let scriptBytes = 0;
      const tab = await openDevice((opened) =>
        opened.on("response", async (answer) => {
          if (!answer.url().endsWith(".js")) return;
          const body = await answer.body().catch(() => null);
          if (body) scriptBytes += gzipSync(body).length;
        }),
      );
      await tab.waitForTimeout(1000);
      const firstScreen = scriptBytes / 1024;
      // What else the interface has is fetched once the first screen stands.
      await tab.waitForTimeout(5000);
      return await measure({ tab, browser, firstScreen, openDevice: () => openDevice() });
    } finally {
      await browser.close();
    }
  });
}

/** Presses a page in the tree and waits until what is named by `shown` was drawn. */
export function openPage(tab: Tab, title: string, shown: string): Promise<number> {
  return tab.evaluate(
    async ([title, shown]) => {
      const item = [...document.querySelectorAll<HTMLElement>(".page-tree-item")].find((element) =>
        element.textContent?.includes(title),
      );
      const start = performance.now();
      item?.click();
      for (let isDrawn = false; ; ) {
        await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
        if (isDrawn) break;
        isDrawn = document.querySelector(shown) !== null;
      }
      return performance.now() - start;
    },
    [title, shown] as const,
  );
}

export const blockSelector = (id: string) => `[data-block-id="${id}"]`;

export async function scriptSeconds(session: CDPSession): Promise<number> {
  const { metrics } = await session.send("Performance.getMetrics");
  return metrics.find(({ name }) => name === "ScriptDuration")?.value ?? 0;
}

/** As somebody types who knows what to write. */
const steadily = (key: number) => 30 + (key % 7);

/**
 * Types where the caret is. The time runs from a key until the frame that shows it is done, which a task tells that
 * no later key overtakes, as it would a timer.
 */
export async function typingTimes(tab: Tab, keys = ["a"], pauseAfter = steadily) {
  const session = await tab.context().newCDPSession(tab);
  // Processor time, which other programs do not lengthen.
  await session.send("Performance.enable", { timeDomain: "threadTicks" });
  await tab.evaluate(() => {
    const times: number[] = [];
    Object.assign(window, { keyTimes: times });
    window.onkeydown = () => {
      const start = performance.now();
      requestAnimationFrame(() =>
        scheduler.postTask(() => times.push(performance.now() - start), { priority: "user-blocking" }),
      );
    };
  });
  const before = await scriptSeconds(session);
  for (let key = 0; key < keyCount; key++) {
    await tab.keyboard.press(keys[key % keys.length] as string);
    await tab.waitForTimeout(pauseAfter(key));
  }
  const script = ((await scriptSeconds(session)) - before) * 1000;
  await session.detach();
  const times = (await tab.evaluate("keyTimes")) as number[];
  return { median: quantile(times, 0.5), slow: quantile(times, 0.95), script: script / keyCount };
}
