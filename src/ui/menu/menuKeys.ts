/*
 * Turns a key press into a focus move among a menu's enabled entries. The entries are read from
 * the DOM at each press, so added or disabled ones need no bookkeeping. A key that leads nowhere
 * is left untouched for the browser and outer handlers.
 */
import type { KeyboardEvent } from "react";
import { entrySelector } from "../focus.ts";
import { isImeKey } from "../shortcuts/keyCombos.ts";

const itemSelector = `:is(${entrySelector}):not([disabled])`;
let typed = { text: "", at: 0 };

/** The entry that a key leads to, if any. */
function keyTarget(
  key: string,
  items: HTMLElement[],
  current: number,
  isTyping: boolean,
): HTMLElement | undefined {
  if (key === "ArrowDown") return items[(current + 1) % items.length];
  // When no entry has the focus, current is -1: up leads to the last entry, and down to (-1 + 1) =
  // 0, the first.
  if (key === "ArrowUp") return items.at(current <= 0 ? -1 : current - 1);
  if (isTyping) return undefined;
  if (key === "Home") return items[0];
  if (key === "End") return items.at(-1);
  if (key.length !== 1 || key === " ") return undefined;

  const now = Date.now();
  // Letters less than 700 ms apart add up, so "m" and "o" search for "mo"; a longer pause starts
  // anew.
  typed = { text: (now - typed.at < 700 ? typed.text : "") + key.toLowerCase(), at: now };
  const begins = (item: HTMLElement) => item.textContent?.trim().toLowerCase().startsWith(typed.text);
  return [...items.slice(current + 1), ...items.slice(0, current + 1)].find(begins);
}

/** Arrows, Home, End and typed letters move between the entries of a menu. */
export function moveInMenu(event: KeyboardEvent<HTMLElement>): void {
  if (event.ctrlKey || event.metaKey || event.altKey || isImeKey(event.nativeEvent)) return;
  const { target: from } = event;
  if (!(from instanceof HTMLElement)) return;
  // There the arrows choose the value.
  if (from.matches("select, [type=radio], [type=number], [type=date]")) return;
  const isTyping = from.matches("input, textarea");
  const items = [...event.currentTarget.querySelectorAll<HTMLElement>(itemSelector)];
  const current = items.indexOf(document.activeElement as HTMLElement);
  const target = items.length > 0 ? keyTarget(event.key, items, current, isTyping) : undefined;
  if (!target) return;
  event.preventDefault();
  event.stopPropagation();
  target.focus();
}
