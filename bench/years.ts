/*
 * Compares the notes of five years with those of some weeks, once as a team's workspace and once
 * as private notes that are sealed and have to be unlocked. For each size one server holds the
 * documents, and each kind of workspace gets a browser context of its own. There the same series
 * of actions runs in two tabs and fills one set of figures. Some limits are fixed, while those for
 * letters and for the private start are derived from the small workspace, which is therefore
 * measured as well.
 */
import { type Browser, type BrowserContext, chromium, type Page as Tab } from "playwright-core";
import { requireChromium } from "../scripts/chromium.mjs";
import { testTeamId } from "../server/sync/teamFixture.ts";
import { documentsIn } from "../src/model/merge/trashedPages.ts";
import type { Workspace } from "../src/model/records.ts";
import { withServer } from "./measuredServer.ts";
import { atMost, type Measurement } from "./measurement.ts";
import { blockSelector, typingTimes } from "./openWorkspace.ts";
import { answerTime, countSent, prepare, seenIn } from "./yearsBrowser.ts";
import { bringNotes, sealNotes, unlockNotes } from "./yearsCloud.ts";
import { fiveYears, someWeeks, yearsWorkspace } from "./yearsWorkspace.ts";

const written = `${blockSelector("page_0_3")} [contenteditable]`;
/** A tab has work of its own when it starts. */
const startTime = 3000;
/** In which what was written is on the device and on its way. */
const pause = 4000;
const slowing = 4;

/**
 * Times are in milliseconds, stored and sent in bytes. The keys of sent are the names of the
 * actions and end up in the result labels.
 */
interface Figures {
  start: number;
  letter: number;
  slowLetter: number;
  lateLetter: number;
  slowLateLetter: number;
  freeze: number;
  stored: number;
  sent: Record<string, number>;
  otherTab: number;
  search: number;
  newPage: number;
  trash: number;
  /** From another workspace back to this one. */
  back: number;
}

async function openNotes(context: BrowserContext, address: string, isPrivate: boolean): Promise<Tab> {
  const tab = await context.newPage();
  // Two minutes, since years of notes may need longer than Playwright's default of 30 seconds.
  const shown = () => tab.locator(written).waitFor({ timeout: 120_000 });
  await tab.goto(address);
  await shown();
  if (!isPrivate) return tab;
  await unlockNotes(tab);
  // As it begins on all other days.
  await tab.reload();
  // The reload threw the page away, so the block has to be awaited again. The clock of the page
  // starts anew too, which keeps the unlocking out of the start time.
  await shown();
  return tab;
}

/** The longest time for which a tab answered nothing, from a moment on. */
const longestFreeze = async (tab: Tab, since: number): Promise<number> =>
  Math.max(0, ...(await seenIn(tab)).freezes.flatMap(([start, time]) => (start > since ? time : [])));

/** How long another tab takes to show a word. */
async function timeUntilSeen(tab: Tab, other: Tab): Promise<number> {
  const word = "Quincewood";
  // A locator would look only twice a second.
  const seen = other.evaluate(
    ([selector, word]) =>
      new Promise<void>((resolve) => {
        // Stops its own timer once the word is there, as it would otherwise go on looking through
        // all later measurements.
        const look = () => {
          if (!document.querySelector(selector)?.textContent.includes(word)) return;
          clearInterval(timer);
          resolve();
        };
        // Looking every 10 ms can add about that much to the time. The first look comes after this
        // assignment, so it can clear the timer.
        const timer = setInterval(look, 10);
      }),
    [written, word] as const,
  );
  // The other tab is already asked to look, but not awaited: the word does not exist yet, and
  // waiting here would never end. Typing the eleven characters is part of the time.
  const start = performance.now();
  await tab.keyboard.type(` ${word}`);
  await seen;
  return performance.now() - start;
}

/** Goes to another workspace and back. */
async function comeBack(tab: Tab): Promise<number> {
  // The row of a page that belongs to this workspace: its disappearance shows that the tab has
  // left, its return that it is back.
  const row = '[data-page-id="page_1"]';
  // Opens the switcher and takes the first entry with the wanted state. From the other workspace,
  // the first unchecked entry is taken to be this one.
  const choice = async (isChosen: boolean) => {
    await tab.locator(".workspace-switcher").click();
    return tab.locator(`[role="menuitemradio"][aria-checked="${isChosen}"]`).first();
  };
  const other = await choice(false);
  await other.click();
  await tab.locator(row).waitFor({ state: "detached" });
  const first = await choice(false);
  // The menu is open already, so only the click and what follows it are timed.
  return answerTime(tab, row, () => first.click());
}

/** Writes and works in notes that are open in two tabs. */
async function work(context: BrowserContext, address: string, isPrivate = false): Promise<Figures> {
  const sentSoFar = countSent(context);
  const other = await openNotes(context, address, isPrivate);
  // The start is read from this second tab, which opens while the first already has the notes.
  const tab = await openNotes(context, address, isPrivate);
  const { writableAt: start } = await seenIn(tab);
  await tab.waitForTimeout(startTime);
  // Each tab counts time from its own load, so each needs a starting point of its own. A freeze
  // that began before it is left out: from 1000 on, one at 900 is dropped and one at 1200 counts.
  const since = await Promise.all([tab, other].map((one) => one.evaluate(() => performance.now())));

  await tab.locator(written).click();
  const typing = await typingTimes(tab);
  const session = await context.newCDPSession(tab);
  await session.send("Emulation.setCPUThrottlingRate", { rate: slowing });
  // One key after the other: a slowed browser would otherwise count how they wait for each other.
  const slowTyping = await typingTimes(tab, undefined, () => 120);
  // Without this reset all later figures would be those of a slowed processor.
  await session.send("Emulation.setCPUThrottlingRate", { rate: 1 });
  const otherTab = await timeUntilSeen(tab, other);
  // Lets both tabs finish with what was typed, so that late freezes are seen and old traffic does
  // not count for the next action.
  await tab.waitForTimeout(pause);
  const freezes = await Promise.all([tab, other].map((one, index) => longestFreeze(one, since[index] ?? 0)));

  const sent: Figures["sent"] = {};
  // Takes the difference of a running count around an action and the pause after it: 50,000 bytes
  // before and 53,072 after give 3,072, or 3 KB. The pause is not part of a time that the action
  // itself returns.
  const sending = async <Result>(what: string, act: () => Promise<Result>): Promise<Result> => {
    const before = sentSoFar();
    const result = await act();
    await tab.waitForTimeout(pause);
    sent[what] = sentSoFar() - before;
    // Zero would pass every upper limit, though it means that the action had no effect or was sent
    // too late.
    if (sent[what] === 0) throw new Error(`Nothing was sent for ${what}`);
    return result;
  };
  await tab.evaluate("seen.isCounting = true");
  await sending("a letter", () => tab.keyboard.type("x"));
  // Read after the pause inside sending, so what is stored with a delay is included.
  const { written: stored } = await seenIn(tab);
  await tab.evaluate("seen.isCounting = false");

  const search = await (async () => {
    await tab.keyboard.press("Control+k");
    await tab.getByRole("combobox").waitFor();
    const time = await answerTime(tab, '[role="option"]:nth-of-type(1)', () => tab.keyboard.press("g"));
    await tab.keyboard.press("Escape");
    return time;
  })();
  const newPage = await sending("a new page", () =>
    answerTime(tab, ".page-title-input:placeholder-shown", () => tab.keyboard.press("Control+n")),
  );
  // A locator is resolved anew at each use, so the positions count in the tree as it stands after
  // the new page and the drag.
  const rows = tab.getByRole("treeitem");
  await sending("a drag", () => rows.nth(3).dragTo(rows.nth(1)));
  await sending("a deletion", async () => {
    await rows.nth(5).click({ button: "right" });
    await tab.getByRole("menuitem", { name: "Move to Trash" }).click();
  });
  // Comes after the deletion, which makes sure that there is a row to wait for.
  const trash = await answerTime(tab, ".footer-panel-row", () =>
    tab.getByRole("button", { name: "Trash" }).last().click(),
  );
  await tab.keyboard.press("Escape");
  // Last of the actions, because it leaves the workspace that the others need.
  const back = await comeBack(tab);
  await Promise.all([tab, other].map((one) => one.close()));
  return {
    start,
    letter: typing.median,
    slowLetter: slowTyping.median,
    lateLetter: typing.slow,
    slowLateLetter: slowTyping.slow,
    freeze: Math.max(...freezes),
    stored,
    sent,
    otherTab,
    search,
    newPage,
    trash,
    back,
  };
}

async function measureNotes(browser: Browser, notes: Workspace) {
  // The server takes one flat list, so pages in the trash are added to those in the tree.
  const documents = [...Object.values(notes.pages), ...documentsIn(notes.trash).values()];
  let newDevice = 0;
  return withServer(documents, async (url, token) => {
    const open = async (use: (context: BrowserContext) => Promise<Figures>) => {
      // A new context shares no storage with earlier ones, so it behaves like a device that has
      // never held the notes.
      const context = await browser.newContext({ viewport: { width: 1360, height: 900 } });
      await prepare(context, url, token);
      try {
        return await use(context);
      } finally {
        await context.close();
      }
    };
    // The properties are evaluated in this order. newDevice has to stay below own, whose callback
    // sets it; above it, the value would still be 0.
    return {
      team: await open((context) => work(context, `${url}/?page=page_0&ws=${testTeamId}`)),
      own: await open(async (context) => {
        // The notes have to lie sealed on the server before a device can fetch them.
        await sealNotes(url, token, notes);
        newDevice = await bringNotes(context, url);
        return work(context, `${url}/?page=page_0&ws=personal`, true);
      }),
      newDevice,
    };
  });
}

const kilobyte = 1024;

function compare(whose: string, many: Figures, few: Figures): Measurement[] {
  // The small workspace sets the limit: if a letter takes 4 ms there, it may take 8 ms among many
  // notes. This way a slow machine does not fail by itself.
  const twice = (what: string, figure: (figures: Figures) => number) =>
    atMost(`${whose}: ${what}, against few notes`, figure(many), 2 * figure(few), "ms");
  return [
    twice("a letter, median", ({ letter }) => letter),
    twice("the slowest twentieth of letters", ({ lateLetter }) => lateLetter),
    twice("a letter with a slow processor, median", ({ slowLetter }) => slowLetter),
    twice("the slowest twentieth of those", ({ slowLateLetter }) => slowLateLetter),
    atMost(`${whose}: the longest freeze while somebody writes`, many.freeze, 100, "ms"),
    atMost(`${whose}: stored for a letter`, many.stored / kilobyte, 200, "KB"),
    ...Object.entries(many.sent).map(([what, sent]) =>
      atMost(`${whose}: sent for ${what}`, sent / kilobyte, 30, "KB"),
    ),
    atMost(`${whose}: until another tab shows a word`, many.otherTab, 1000, "ms"),
    atMost(`${whose}: the first letter of a search`, many.search, 100, "ms"),
    atMost(`${whose}: make a page`, many.newPage, 100, "ms"),
    atMost(`${whose}: open the trash`, many.trash, 100, "ms"),
  ];
}

/** Measures the notes of somebody who has written every day for five years, beside those of some weeks. */
export async function benchYears(): Promise<Measurement[]> {
  // Started without withoutScreenClock, so the times of letters include the wait for the next
  // frame.
  const browser = await chromium.launch({ executablePath: requireChromium() });
  try {
    // One size after the other, so that they do not compete for the processor.
    const few = await measureNotes(browser, yearsWorkspace(someWeeks));
    const many = await measureNotes(browser, yearsWorkspace(fiveYears));
    return [
      atMost(
        "years of private notes, until they can be written in",
        many.own.start,
        few.own.start + 1500,
        "ms",
      ),
      atMost("all of them on a new device", many.newDevice, 10_000, "ms"),
      ...compare("private", many.own, few.own),
      atMost("years of a team's notes, first opened in a tab", many.team.start, 4000, "ms"),
      atMost("back to them from another workspace", many.team.back, 1500, "ms"),
      ...compare("a team's", many.team, few.team),
    ];
  } finally {
    await browser.close();
  }
}
