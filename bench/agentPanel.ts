/*
 * Measures in a real browser how fast the agent's panel opens and how much a streamed answer slows
 * typing in a long page beside it. A fake model on this machine sends the answer, so its pace is
 * set by the script posted to it. Typing is timed twice in the same block, before and during the
 * answer, and the difference of the medians is reported.
 */
import type { Page as Tab } from "playwright-core";
import { startFakeUpstream } from "../server/fakeUpstream.ts";
import { page, paragraph } from "../src/model/workspaceFixture.ts";
import { atMost, type Measurement, quantile } from "./measurement.ts";
import { blockSelector, inWorkspace, openPage, sentence, shortPage, typingTimes } from "./openWorkspace.ts";

const blockCount = 2000;

/** A long answer of 200 tokens a second. */
export const longAnswer = { text: `- ${sentence}\n`.repeat(400), pieceLength: 4, pause: 4 };

/** Presses the launcher and waits until the panel was drawn. */
const openPanel = (tab: Tab): Promise<number> =>
  tab.evaluate(async () => {
    // The clock runs inside the page, so the way between test and browser is not in the time.
    const start = performance.now();
    document.querySelector<HTMLElement>(".agent-launcher")?.click();
    for (let isDrawn = false; !isDrawn; ) {
      // A timeout set in a frame callback runs once that frame has been handled, so the time
      // includes drawing. If the panel never comes, this loop does not end.
      await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
      isDrawn = document.querySelector(".agent-panel") !== null;
    }
    return performance.now() - start;
  });

/**
 * Needs the panel open with its setup form showing. The address comes without /v1, which is added
 * here.
 */
export async function useModel(tab: Tab, address: string): Promise<void> {
  await tab.locator(".agent-setup select").first().selectOption("Other (OpenAI-compatible)");
  await tab.locator('.agent-setup input[type="url"]').fill(`${address}/v1`);
  await tab.locator('.agent-setup input[type="password"]').fill("any");
  await tab.locator(".agent-setup [type=submit]").click();
}

/** Notes from now on how long the page did not answer; the answer tells the longest time. */
export async function watchPauses(tab: Tab): Promise<() => Promise<number>> {
  await tab.evaluate(() => {
    // The 0 is the answer when nothing was reported; Math.max of an empty list would be -Infinity.
    const pauses = [0];
    Object.assign(window, { pauses });
    new PerformanceObserver((list) => {
      // The browser reports a long task only from 50 ms on, so shorter pauses leave no trace here.
      for (const { duration } of list.getEntries()) pauses.push(duration);
    }).observe({ type: "longtask" });
  });
  return () => tab.evaluate("Math.max(...pauses)");
}

/** Measures what the agent's panel takes from somebody who writes beside it. */
export async function benchPanel(): Promise<Measurement[]> {
  const model = await startFakeUpstream();
  const blocks = Array.from({ length: blockCount }, (_, index) => paragraph(`block_${index}`, sentence));
  try {
    return await inWorkspace([shortPage, page("long", blocks, { title: "Long" })], async ({ tab }) => {
      const openings: number[] = [];
      // Each round closes the panel again and waits for the launcher, which the next round
      // presses.
      for (let round = 0; round < 5; round++) {
        openings.push(await openPanel(tab));
        await tab.getByRole("button", { name: "Minimize agent" }).click();
        await tab.locator(".agent-launcher").waitFor();
      }
      await openPanel(tab);
      await useModel(tab, model.url);
      await openPage(tab, "Long", blockSelector(`block_${blockCount - 1}`));
      const text = tab.locator('[data-block-id="block_3"] [contenteditable]');
      await text.click();
      const alone = await typingTimes(tab);

      // The model has to know its script before the message is sent.
      await fetch(`${model.url}/script`, { method: "POST", body: JSON.stringify(longAnswer) });
      await tab.getByRole("textbox", { name: "Message the agent" }).fill("Tell me everything");
      await tab.keyboard.press("Enter");
      await tab.locator(".agent-reply").waitFor();
      // The message box took the focus, so the keys would go there without this click. The watch
      // starts only afterwards, which leaves the sending out of the pauses.
      await text.click();
      const longestPause = await watchPauses(tab);
      const beside = await typingTimes(tab);
      // Had the answer ended while keys were pressed, part of the typing would have been timed
      // without any load.
      if (!(await tab.locator(".agent-step.now").isVisible())) throw new Error("The answer ended too soon");
      return [
        atMost("open the agent's panel", quantile(openings, 0.5), 100, "ms"),
        atMost(
          `a key in ${blockCount} blocks while it takes 200 tokens a second, beyond the same without`,
          beside.median - alone.median,
          // The answer grows on the screen ten times a second, which alone takes a key's frame more than 1 ms.
          2,
          "ms",
        ),
        atMost("the longest pause meanwhile", await longestPause(), 50, "ms"),
      ];
    });
  } finally {
    await model.close();
  }
}
