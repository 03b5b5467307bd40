import "./spelling.css";
import type { ArabicSpelling } from "../../platform/desktopBridge.ts";
import { desktop } from "../../platform/shell.ts";
import { scheduleSpellingCheck, spellingVerdicts } from "./checkArabicSpelling.ts";
import { forgetMisspelled } from "./misspelledRanges.ts";
import { arabicWordAt, type PlacedWord, spellcheckHost } from "./spellcheckHost.ts";

function restoreSelectionRange(range: Range): void {
  const selection = document.getSelection();
  selection?.removeAllRanges();
  selection?.addRange(range.cloneRange());
}

/** Types the new word over the old one, so that the text takes it as typing, with its step of undo. */
function replaceWord(range: Range, text: string): void {
  const host = spellcheckHost(range.startContainer);
  if (range.collapsed || !host) return;
  host.focus();
  restoreSelectionRange(range);
  document.execCommand("insertText", false, text);
}

async function openMenu(spelling: ArabicSpelling, { word, range }: PlacedWord, x: number, y: number) {
  // A menu that fails changes nothing.
  const answer = await spelling.menu(word, x, y).catch(() => null);
  if (!answer) return;
  if ("replace" in answer) replaceWord(range, answer.replace);
  else if (answer.added) {
    spellingVerdicts.set(word, false);
    forgetMisspelled(word);
  }
}

/** Underlines misspelled Arabic and offers other words for it, where the desktop program can check it. */
export function startArabicSpelling(): void {
  const spelling = desktop()?.arabicSpell;
  if (!spelling) return;
  const check = (delay: number, typing: boolean) => (event: Event) =>
    scheduleSpellingCheck(spellcheckHost(event.target), delay, typing);
  // Ahead of the page's own handlers, which may keep the event to themselves.
  document.addEventListener("input", check(400, true), { capture: true });
  document.addEventListener("focusin", check(0, false));
  document.addEventListener("focusout", check(300, false));
  // Somebody may be writing before this code is here.
  scheduleSpellingCheck(spellcheckHost(document.activeElement), 0, true);
  document.addEventListener("contextmenu", (event) => {
    if (event.defaultPrevented) return;
    const { clientX, clientY } = event;
    const found = arabicWordAt(clientX, clientY);
    // The browser's own menu has copy and paste: what is not underlined keeps it.
    if (!found || !spellingVerdicts.get(found.word)) return;
    event.preventDefault();
    void openMenu(spelling, found, clientX, clientY);
  });
}
