/*
 * Measures the interface in a browser with two workspaces: one with a page of 2,000 blocks, one
 * with 5,000 small pages. Typing in the long page is judged against plain editable paragraphs with
 * the same text in the same browser, so those limits move with the speed of the machine. The
 * second workspace shows how fast a page opens among many, and whether typing redraws anything
 * beside it.
 */
import type { Browser, Page as Tab } from "playwright-core";
import { page, paragraph } from "../src/model/workspaceFixture.ts";
import { atMost, type Measurement, quantile } from "./measurement.ts";
import { blockSelector, inWorkspace, openPage, sentence, shortPage, typingTimes } from "./openWorkspace.ts";

const blockCount = 2000;
const pageCount = 5000;

/** A page that is nothing but text, as fast as a browser can be. */
async function plainTyping(browser: Browser) {
  // A tab of its own, closed again afterwards, so that it takes no time from the measurements that
  // follow.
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
  // The box is null when the handle is not visible, so the pointer has to be over the block first.
  const handle = await block.locator(".drag-handle").boundingBox();
  if (!handle) throw new Error("The block shows no handle to drag it by.");
  const [x, y] = [handle.x + handle.width / 2, handle.y + handle.height / 2];
  await tab.mouse.move(x, y);
  await tab.mouse.down();
  // These few steps come before the frames are counted, so the start of the drag is not among
  // them.
  await tab.mouse.move(x + 10, y + 10, { steps: 3 });
  await tab.evaluate(() => {
    const frames: number[] = [];
    Object.assign(window, { frames });
    // This loop runs until the page is gone. It must not be returned or awaited, or evaluate would
    // never finish.
    void (async () => {
      while (true) frames.push(await new Promise(requestAnimationFrame));
    })();
  });
  for (let step = 0; step < 120; step++) {
    // The pointer swings between 10 and 290 pixels below where it began. 120 steps of 0.1 make 12
    // radians, nearly two full swings.
    await tab.mouse.move(x + 40, y + 150 + 140 * Math.sin(step / 10));
    await tab.waitForTimeout(8);
  }
  const times = (await tab.evaluate("frames")) as number[];
  await tab.keyboard.press("Escape");
  await tab.mouse.up();
  // Counts the gaps, not the stamps: 61 stamps across 1000 ms are 60 frames a second.
  return ((times.length - 1) * 1000) / ((times.at(-1) as number) - (times[0] as number));
}

/** Measures the interface: the first screen, a page of thousands of blocks, a workspace of thousands of pages. */
export async function benchEditor(): Promise<Measurement[]> {
  const blocks = Array.from({ length: blockCount }, (_, index) => paragraph(`block_${index}`, sentence));
  const longPage = page("long", blocks, { title: "Long" });
  const writing = await inWorkspace([shortPage, longPage], async ({ tab, browser, firstScreen }) => {
    const lastBlock = blockSelector(`block_${blockCount - 1}`);
    const openings: number[] = [];
    // The short page in between makes each round open the long one anew. The wait is for its last
    // block, so a page that shows only its beginning does not count as open.
    for (let round = 0; round < 5; round++) {
      openings.push(await openPage(tab, "Long", lastBlock));
      await openPage(tab, "Short", blockSelector("first"));
    }
    const plain = await plainTyping(browser);
    await openPage(tab, "Long", lastBlock);
    await tab.locator('[data-block-id="block_3"] [contenteditable]').click();
    const typing = await typingTimes(tab);
    // Backspace joins again what Enter has split. The limit is twice a plain key: 16 ms if that
    // takes 8.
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
  const reading = await inWorkspace([shortPage, ...others], async ({ tab }) => {
    // Here it is the other way round: the short page is timed, and Page 0 is only there to leave
    // it.
    const openings: number[] = [];
    for (let round = 0; round < 5; round++) {
      await openPage(tab, "Page 0", blockSelector("text_0"));
      openings.push(await openPage(tab, "Short", blockSelector("first")));
    }
    await tab.locator('[data-block-id="first"] [contenteditable]').click();
    // The watch starts after the click, so only what the typing itself causes is counted. The
    // times are not used here, as the limit is no change at all.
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
    // The observer adds to this same array, so its length can be read later through window.
    const changes: MutationRecord[] = [];
    Object.assign(window, { panelChanges: changes });
    const watch = new MutationObserver((records) => changes.push(...records));
    // The panels are looked up once. One that is put in later would not be watched, but changes
    // anywhere inside these are.
    for (const panel of document.querySelectorAll(".sidebar, .title-bar")) {
      watch.observe(panel, { attributes: true, characterData: true, childList: true, subtree: true });
    }
  });
  return () => tab.evaluate("panelChanges.length");
}
