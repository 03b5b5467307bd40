/*
 * Shows a menu of suggestions over a misspelled word and turns the choice into what the caller
 * shall do: replace the word, note that it was added, or nothing. The suggestions are fetched
 * first, then the menu is built, shown, placed and focused. A choice and a plain closing both end
 * in the same promise, where the first answer counts.
 */
import type { ArabicSpelling } from "../../src/platform/desktopBridge.ts";
import { spellingTexts } from "../../src/platform/spellingTexts.ts";
import type { PageOperations } from "./wire.ts";

const style = `
.spelling-menu {
  position: fixed; inset: auto; margin: 0; padding: 6px; border: 0; border-radius: 10px;
  min-inline-size: 180px;
  background: var(--raised, Canvas); color: var(--text, CanvasText); box-shadow: var(--shadow-menu, 0 2px 12px #0004);
}
.spelling-menu [role="group"] { max-block-size: min(310px, 100vh - 80px); overflow-y: auto; }
.spelling-menu button {
  display: block; inline-size: 100%; min-block-size: 31px; padding: 4px 9px; border: 0; border-radius: 6px;
  background: none; color: inherit; font: inherit; text-align: start;
}
.spelling-menu button:is(:hover, :focus):not(:disabled) { outline: none; background: var(--hover, #8883); }
.spelling-menu button:disabled { opacity: 0.6; }
.spelling-menu hr { margin: 6px 0; border: 0; border-block-start: 1px solid var(--line, #8884); }`;

const margin = 8;

/** Moves through the menu as through every other one. */
function moveFocus(event: KeyboardEvent, menu: HTMLElement): void {
  // The disabled line for "no suggestions" is left out, so the arrows skip it.
  const buttons = [...menu.querySelectorAll<HTMLButtonElement>("button:enabled")];
  const at = buttons.indexOf(document.activeElement as HTMLButtonElement);
  const next = { ArrowDown: at + 1, ArrowUp: at - 1, Home: 0, End: -1 }[event.key];
  if (next === undefined) return;
  event.preventDefault();
  // Wraps at both ends. With three buttons, down from the last gives 3 % 3 = 0, the first; up from
  // the first gives -1, which `at` counts from the end.
  buttons.at(next % buttons.length)?.focus();
}

/** Shows suggestions at a point: answers the one that was chosen, "" for adding the word, null for neither. */
function choose(suggestions: readonly string[], x: number, y: number): Promise<string | null> {
  const menu = document.createElement("div");
  menu.className = "spelling-menu";
  // With "auto" the browser itself closes the menu on Escape or a click outside; both arrive at
  // the toggle listener below.
  menu.popover = "auto";
  menu.setAttribute("role", "menu");
  return new Promise((resolve) => {
    const entry = (label: string, answer: string | null) => {
      const button = document.createElement("button");
      button.setAttribute("role", "menuitem");
      button.textContent = label;
      button.disabled = answer === null;
      button.addEventListener("click", () => {
        // The answer has to come before the closing: the toggle listener then resolves with null,
        // which no longer changes anything.
        resolve(answer);
        menu.hidePopover();
      });
      return button;
    };
    const words = suggestions.map((word) => {
      const button = entry(word, word);
      // A word stays as it is, whatever the interface's language makes of it.
      button.translate = false;
      return button;
    });
    const sheet = document.createElement("style");
    sheet.textContent = style;
    // However many there are, the word can be added without looking for the end of the list.
    const list = document.createElement("div");
    list.setAttribute("role", "group");
    list.append(...(words.length > 0 ? words : [entry(spellingTexts.none.label, null)]));
    menu.append(sheet, list, document.createElement("hr"), entry(spellingTexts.add.label, ""));
    menu.addEventListener("keydown", (event) => moveFocus(event, menu));
    menu.addEventListener("toggle", (event) => {
      // The event also comes when the menu opens, and then the menu has to stay.
      if ((event as ToggleEvent).newState !== "closed") return;
      menu.remove();
      resolve(null);
    });
    document.body.append(menu);
    menu.showPopover();
    // A popover has no size until it is shown, so it can be measured and placed only now.
    const { width, height } = menu.getBoundingClientRect();
    const left = document.documentElement.dir === "rtl" ? x - width : x;
    // Keeps the menu within the window. At a width of 1000, a menu of 180 asked for at 950 goes to
    // 1000 - 180 - 8 = 812. If it is wider than the window, the outer `max` wins and its left edge
    // stays at 8.
    menu.style.left = `${Math.max(margin, Math.min(left, innerWidth - width - margin))}px`;
    menu.style.top = `${Math.max(margin, Math.min(y, innerHeight - height - margin))}px`;
    menu.querySelector<HTMLButtonElement>("button:enabled")?.focus();
  });
}

/** Arabic spelling, with the menu over a word. */
export function spellingBridge(spelling: PageOperations["spelling"]): ArabicSpelling {
  return Object.freeze({
    check: (words: string[]) => spelling.check(words),
    async menu(word: string, x: number, y: number) {
      const chosen = await choose(await spelling.suggest(word), x, y);
      if (chosen === null) return null;
      // The empty text is the answer for adding the word. It counts as false here and so goes on
      // to the lines below; null has to be sorted out before.
      if (chosen) return { replace: chosen };
      await spelling.add(word);
      return { added: true as const };
    },
  });
}
