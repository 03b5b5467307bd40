/*
 * Runs the Arabic spelling check in a browser, with an in-memory desktop whose checker is a mock.
 * The listeners are started once on the document and serve every test, so verdicts, mock calls and
 * shell calls are shared state that is emptied after each one. The tests type, focus or blur, then
 * poll, because checks run from timers and answer asynchronously.
 */
import { afterEach, beforeAll, expect, test, vi } from "vitest";
import {
  closePage,
  contents,
  firstSurface,
  markedText,
  openBlocks,
  openText,
  press,
  subscribe,
} from "../../editor/testing/pageFixture.tsx";
import { createBlock } from "../../model/kinds/textKinds.ts";
import { memoryDesktop } from "../../platform/memoryDesktop.ts";
import { spellingVerdicts } from "./checkArabicSpelling.ts";
import { startArabicSpelling } from "./startArabicSpelling.ts";

const misspelled = ["كتااب", "مدرثة", "روڤل"];
const shell = memoryDesktop();
/**
 * Answers as the desktop does: out of the words asked about, those that are misspelled.
 */
const check = vi.fn(async (words: string[]) => words.filter((word) => misspelled.includes(word)));

// The bridge has to stand before the start, which returns without listeners if it finds no
// `arabicSpell`. Only `check` is replaced, so the shell still answers and records `menu`.
beforeAll(() => {
  const bridge = shell.window();
  window.norvi = { ...bridge, arabicSpell: { ...bridge.arabicSpell, check } };
  startArabicSpelling();
});
afterEach(() => {
  closePage();
  // Verdicts outlive a page of the editor: a word judged in one test would not be asked about in
  // the next.
  spellingVerdicts.clear();
  check.mockClear();
  shell.calls.length = 0;
});

/**
 * Each call holds its arguments, and the first argument is a list of words; two levels come off,
 * so [[["a", "b"]], [["c"]]] gives a, b, c.
 */
const asked = () => check.mock.calls.flat(2);
const menus = () => shell.calls.map(({ args }) => args[0]);
/**
 * A range turns into the text it covers. Before the first painting there is no highlight, which
 * counts as nothing underlined.
 */
const underlined = () => [...(CSS.highlights.get("arabic-spelling") ?? [])].map(String);
/** Presses the right mouse button on a word; answers whether the browser's own menu opens. */
function openMenuOver(word: string, surface: Element = firstSurface()): boolean {
  const walker = document.createTreeWalker(surface, NodeFilter.SHOW_TEXT);
  while (walker.nextNode()) {
    const at = walker.currentNode.nodeValue?.indexOf(word) ?? -1;
    if (at < 0) continue;
    const range = document.createRange();
    range.setStart(walker.currentNode, at);
    range.setEnd(walker.currentNode, at + word.length);
    // The listener finds the word by its coordinates, so the event has to point at the middle of
    // the drawn word.
    const { left, top, width, height } = range.getBoundingClientRect();
    const point = { clientX: left + width / 2, clientY: top + height / 2 };
    const press = new MouseEvent("contextmenu", { ...point, bubbles: true, cancelable: true });
    // `dispatchEvent` gives false once a listener has prevented the default, which here means that
    // the spelling menu took over.
    return walker.currentNode.parentElement?.dispatchEvent(press) ?? true;
  }
  throw new Error(`${word} is not there`);
}

test("a misspelled word is underlined once it is written, and a suggestion takes its place as one step", async () => {
  await openText("|");
  await press("هذا كتااب مدرثة");
  await expect.poll(underlined).toEqual(["كتااب"]);
  // The word at the caret waits until the text is left.
  expect(asked()).toEqual(["هذا", "كتااب"]);
  // Leaving the text schedules a check that no longer skips the word at the caret.
  firstSurface().blur();
  await expect.poll(underlined).toEqual(["كتااب", "مدرثة"]);

  expect(openMenuOver("هذا")).toBe(true);
  const changed = vi.fn();
  const stop = subscribe(changed);
  shell.answer("arabicSpell.menu", { replace: "كتاب" });
  expect(openMenuOver("كتااب")).toBe(false);
  await expect.poll(markedText).toBe("هذا كتاب| مدرثة");
  stop();
  // The store reports one change, so the replacement did not arrive as a deletion followed by an
  // insertion.
  expect(changed).toHaveBeenCalledOnce();
  expect(menus()).toEqual(["كتااب"]);
  firstSurface().blur();
  // The caret stood right behind the new word, so it is asked about only after the blur; the other
  // words already have verdicts.
  await expect.poll(asked).toEqual(["هذا", "كتااب", "مدرثة", "كتاب"]);
  await expect.poll(underlined).toEqual(["مدرثة"]);
});

test("a word added to the dictionary loses its underline everywhere, and is asked about once", async () => {
  await openBlocks([createBlock("paragraph", "**روڤل** one"), createBlock("paragraph", "two روڤل")]);
  const surfaces = [...document.querySelectorAll<HTMLElement>(".editable-text")];
  for (const [index, surface] of surfaces.entries()) {
    surface.focus();
    // Waiting for each surface in turn lets the first verdict be stored, so the second surface is
    // underlined without another question.
    await expect.poll(underlined).toHaveLength(index + 1);
  }
  shell.answer("arabicSpell.menu", { added: true });
  expect(openMenuOver("روڤل", surfaces[1])).toBe(false);
  await expect.poll(underlined).toEqual([]);
  expect(asked()).toEqual(["روڤل"]);
  expect(contents()).toEqual(["**روڤل** one", "two روڤل"]);
});

test("mentions, and texts without spelling, are not asked about", async () => {
  await openBlocks([createBlock("paragraph", "@[user:u.1|سليم] قال"), createBlock("paragraph", "كتااب")]);
  const [mention, code] = document.querySelectorAll<HTMLElement>(".editable-text");
  if (!mention || !code) throw new Error("Both texts are on the screen");
  code.spellcheck = false;
  // This text takes the focus first: if it were checked, its word would be asked about ahead of
  // the other.
  code.focus();
  mention.focus();
  await expect.poll(asked).toEqual(["قال"]);
  // With this verdict the word counts as misspelled, so only the switched-off spelling can leave
  // the browser's menu in place.
  spellingVerdicts.set("كتااب", true);
  expect(openMenuOver("كتااب", code)).toBe(true);
});

test("a checker that fails or does not answer underlines nothing, and typing goes on", async () => {
  await openText("|");
  // The failure stores the word as correct, which is why typing it again below asks only about the
  // word after it.
  check.mockRejectedValueOnce(new Error("The program has ended"));
  await press("كتااب ");
  await expect.poll(asked).toEqual(["كتااب"]);
  // A promise that never settles holds this check at its await: it stores no verdict and paints
  // nothing.
  check.mockReturnValueOnce(new Promise(() => {}));
  await press("كتااب مدرثة ");
  await expect.poll(asked).toEqual(["كتااب", "مدرثة"]);
  await press("ثم");
  await expect.poll(markedText).toBe("كتااب كتااب مدرثة ثم|");
  expect(underlined()).toEqual([]);
});
