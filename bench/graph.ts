/*
 * Measures what the graph add-on costs in a workspace of 5000 linked pages, and answers with each
 * figure beside its limit. Counters put on the window of a tab are read by the later steps, so
 * watchWork must run there before the graph is opened. The first tab gives the opening, the typing
 * on two pages alike but for the block, and the wake-ups of a block scrolled out of sight. A
 * second tab, with reduced motion, gives the wake-ups at rest.
 */
import type { Page as Tab } from "playwright-core";
import type { AddonBlock, Page } from "../src/model/records.ts";
import { page, paragraph } from "../src/model/workspaceFixture.ts";
import { linkedPages } from "./linkedPages.ts";
import { atMost, type Measurement } from "./measurement.ts";
import {
  blockSelector,
  inWorkspace,
  openPage,
  scriptSeconds,
  sentence,
  shortPage,
  typingTimes,
} from "./openWorkspace.ts";

const pageCount = 5000;

/** The same page with a Connections block and without. */
function writtenPages(): Page[] {
  const map: AddonBlock = {
    ...{ id: "map", type: "addon", addon: "graph", kind: "local", schemaVersion: 1, text: "" },
    data: { depth: 2 },
  };
  // Ids run from `plain_0` to `plain_39`. The typing goes into the first, and the last is scrolled
  // to when the block has to leave the view.
  const lines = (name: string) =>
    Array.from({ length: 40 }, (_, line) => paragraph(`${name}_${line}`, `${sentence} ${line}`));
  // Both pages carry this link, so that the block alone makes the difference. The title is that of
  // the second branch in linkedPages.
  const link = (name: string) => paragraph(`${name}_link`, "See @[page:linked_1|Marine biology].");
  return [
    page("plain", [link("plain"), ...lines("plain")], { title: "Plain notes" }),
    page("mapped", [link("mapped"), map, ...lines("mapped")], { title: "Mapped notes" }),
  ];
}

/** Counts from now on how often the add-on draws a frame, and how often it wakes the page. */
async function watchWork(tab: Tab): Promise<void> {
  await tab.evaluate(() => {
    // Zero in `firstDrawn` stands for "not drawn yet"; openGraph waits for it to rise.
    const work = { frames: 0, wakeUps: 0, firstDrawn: 0 };
    Object.assign(window, { work });
    const graph = {
      isCalling() {
        // The caller is known by the path of its script in the stack. That works only during the
        // call itself, since a callback that runs later has another stack.
        return /bundled-addons\/graph/.test(new Error().stack ?? "");
      },
    };
    // Both are kept before they are replaced: looked up on the window later, the replacements
    // would call themselves.
    const requestFrame = window.requestAnimationFrame.bind(window);
    const setTimer = window.setTimeout.bind(window);
    Object.assign(window, {
      requestAnimationFrame(draw: FrameRequestCallback) {
        if (!graph.isCalling()) return requestFrame(draw);
        // Counted when the frame runs and not when it is asked for, so a cancelled request adds
        // nothing. The browser's own id is returned, which keeps cancelling possible.
        return requestFrame((time) => {
          work.frames++;
          work.wakeUps++;
          draw(time);
        });
      },
      setTimeout(act: () => void, delay?: number) {
        // Asked now, because inside the timer the add-on would no longer be found in the stack.
        const isOwn = graph.isCalling();
        return setTimer(() => {
          if (isOwn) work.wakeUps++;
          act();
        }, delay);
      },
    });
    const { fill } = CanvasRenderingContext2D.prototype;
    CanvasRenderingContext2D.prototype.fill = function (this: CanvasRenderingContext2D, ...path: unknown[]) {
      Reflect.apply(fill, this, path);
      // Keeps the time of the first fill alone. Whose canvas it was is not asked.
      work.firstDrawn ||= performance.now();
    };
  });
}

/** Waits in the page, which allows nobody to evaluate a text there. */
async function until(tab: Tab, condition: string): Promise<void> {
  // The condition is looked at about every 20 ms. `first` does not suffer from that, as the page
  // notes the time itself, but `rest` includes the wait.
  while (!(await tab.evaluate(condition))) await tab.waitForTimeout(20);
}

interface Opening {
  /** In milliseconds from the key. */
  first: number;
  /**
   * Script time for one frame, in milliseconds.
   */
  frame: number;
  /**
   * Mean time from one frame to the next, in milliseconds.
   */
  interval: number;
  rest: number;
}

/** Opens the graph by its keys, and waits until its layout was stored, which happens at rest. */
async function openGraph(tab: Tab): Promise<Opening> {
  // Must be in place before the key is pressed. Capturing on the window puts the start ahead of
  // handlers further down, and `once` keeps later typing from moving it.
  await tab.evaluate(() =>
    window.addEventListener("keydown", () => Object.assign(window, { pressed: performance.now() }), {
      capture: true,
      once: true,
    }),
  );
  await tab.keyboard.press("Control+g");
  await until(tab, "work.firstDrawn > 0");
  const first = (await tab.evaluate("work.firstDrawn - pressed")) as number;
  const session = await tab.context().newCDPSession(tab);
  // Processor time, which other programs do not lengthen.
  await session.send("Performance.enable", { timeDomain: "threadTicks" });
  // Frames drawn up to here belong to the opening; the count starts anew for the three seconds
  // that follow.
  await tab.evaluate("Object.assign(work, { frames: 0, since: performance.now() })");
  const before = await scriptSeconds(session);
  await tab.waitForTimeout(3000);
  const script = ((await scriptSeconds(session)) - before) * 1000;
  const [frames, time] = (await tab.evaluate("[work.frames, performance.now() - work.since]")) as [
    number,
    number,
  ];
  await until(tab, 'localStorage.getItem("norvi-addon:graph")?.includes("layout:")');
  const rest = (await tab.evaluate("performance.now() - pressed")) as number;
  // With 1200 ms of script and 150 frames in 3000 ms, a frame costs 8 ms and comes every 20 ms.
  // Without a frame the quotients are no finite numbers, and atMost lets neither pass.
  return { first, frame: script / frames, interval: time / frames, rest };
}

/** How often the add-on wakes the page in some seconds in which nobody touches it. */
async function countWakeUps(tab: Tab): Promise<number> {
  // What the step before has set off may run out first; only then is the counter set to zero.
  await tab.waitForTimeout(2000);
  await tab.evaluate("work.wakeUps = 0");
  await tab.waitForTimeout(5000);
  return (await tab.evaluate("work.wakeUps")) as number;
}

async function writingTime(tab: Tab, name: "plain" | "mapped", title: string): Promise<number> {
  await openPage(tab, title, blockSelector(`${name}_0`));
  // The graph of all pages is made in an idle moment.
  if (name === "mapped") await tab.locator(".connections canvas").waitFor();
  // Work left over from opening would otherwise be counted with the letters.
  await tab.waitForTimeout(3000);
  await tab.locator(`${blockSelector(`${name}_0`)} [contenteditable]`).click();
  return (await typingTimes(tab)).median;
}

/** Measures the graph of a large workspace, and what it costs those who write beside it. */
export async function benchGraph(): Promise<Measurement[]> {
  return inWorkspace(
    [shortPage, ...writtenPages(), ...linkedPages(pageCount)],
    async ({ tab, openDevice }) => {
      await watchWork(tab);
      const opening = await openGraph(tab);
      const plain = await writingTime(tab, "plain", "Plain notes");
      const mapped = await writingTime(tab, "mapped", "Mapped notes");
      // The mapped page is still open from the typing. Its last paragraph comes into view, and the
      // block near the top leaves it.
      await tab.locator(blockSelector("mapped_39")).scrollIntoViewIfNeeded();
      const outOfSight = await countWakeUps(tab);
      await tab.close();

      // A new page has none of the counters, so watchWork has to run again, and before the graph
      // opens.
      const still = await openDevice();
      await still.waitForTimeout(5000);
      await still.emulateMedia({ reducedMotion: "reduce" });
      await watchWork(still);
      await openGraph(still);
      const atRest = await countWakeUps(still);
      return [
        atMost(`the first picture of ${pageCount} pages`, opening.first, 500, "ms"),
        atMost("script in a frame while everything moves", opening.frame, 8, "ms"),
        atMost("time for a frame, drawn without a graphics card", opening.interval, 50, "ms"),
        atMost("until the layout is at rest", opening.rest, 10_000, "ms"),
        atMost("wake-ups in five seconds at rest, without motion", atRest, 0, "times"),
        atMost("the same for a block that is out of sight", outOfSight, 0, "times"),
        atMost("a letter beside a Connections block, against a page without", mapped, plain + 2, "ms"),
      ];
    },
  );
}
