import type { Page as Tab } from "playwright-core";
import { page, paragraph } from "../src/model/workspaceFixture.ts";
import { atMost, type Measurement } from "./measurement.ts";
import { blockSelector, inWorkspace, shortPage, typingTimes } from "./openWorkspace.ts";

const line = "جملة كما يكتبها الناس، ليست قصيرة ولا طويلة، وفيها فكرة. ";
const arabicPage = page(shortPage.id, [paragraph("first", line.repeat(20))], { title: "Short" });

const focusText = (tab: Tab) => tab.locator(`${blockSelector("first")} [contenteditable]`).click();

/** A checker that finds one word misspelled, which stands in every sentence, as the desktop program would offer it. */
const offeredSpelling =
  "window.norvi = { arabicSpell: { check: async (words) => words.slice(0, 1), menu: async () => null } };";

/** Measures what underlining misspelled Arabic adds to a letter. */
export function benchSpelling(): Promise<Measurement[]> {
  return inWorkspace([arabicPage], async ({ tab }) => {
    await focusText(tab);
    const off = await typingTimes(tab);
    await tab.addInitScript({ content: offeredSpelling });
    await tab.reload();
    await focusText(tab);
    await tab.waitForFunction(() => (CSS.highlights.get("arabic-spelling")?.size ?? 0) > 10);
    const on = await typingTimes(tab);
    return [
      atMost("a letter in Arabic text with spelling on, against off", on.median - off.median, 1, "ms"),
      atMost("script for it, likewise", on.script - off.script, 1, "ms"),
    ];
  });
}
