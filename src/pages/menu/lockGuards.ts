import { type RefObject, useEffect, useState } from "react";
import { keyLetter } from "../../ui/shortcuts/keyCombos.ts";
import { matchesShortcut } from "../../ui/shortcuts/shortcutOverrides.ts";

/** Keys that would change a text. */
const lockedKeys = ["Enter", "Backspace", "Delete"];

/** Commands that change a page. */
const lockedCommands = [
  "bold",
  "italic",
  "underline",
  "strike",
  "highlight",
  "code",
  "clearFormat",
  "duplicate",
  "undo",
  "redo",
  "turnText",
  "turnH1",
  "turnH2",
  "turnH3",
  "turnTodo",
  "turnBullet",
  "turnNumber",
  "turnToggle",
  "turnCode",
  "turnPage",
  "moveBlockUp",
  "moveBlockDown",
  "blockMenu",
  "ruvelAi",
  "tickTodo",
  "newRow",
  "renameRow",
  "deleteRow",
];

/** What changes a page when it is pressed, unless it only leads or unfolds. */
const controls =
  'button, input, select, textarea, label, [role="button"], [role="checkbox"], [role="switch"], [role="slider"], [role="separator"], .column-resizer, .divider-line, .db-checkbox';
const harmless =
  'a[href], [data-navigates], [aria-expanded]:not([aria-haspopup="menu"], [aria-haspopup="dialog"])';

/** The control of a block that an event would set off; null when nothing would change. */
function changingControl(event: Event): Element | null {
  const { target } = event;
  if (!(target instanceof Element) || !target.closest(".block-editor, .row-properties")) return null;
  const control = target.closest(controls);
  return control &&
    !control.matches(harmless) &&
    !control.closest("a[href], nav, .page-link, [data-navigates]")
    ? control
    : null;
}

export const isTextSurface = (target: EventTarget | null) =>
  target instanceof HTMLElement &&
  (target.isContentEditable ||
    target.matches('textarea, input, [contenteditable]:not([contenteditable="false"])'));

/** A field in which readers look for something: what they write there is not of the page. */
const isReadersField = ({ target }: Event) =>
  target instanceof Element && target.matches("input[data-navigates]");

/** A row of a table opens with a key, wherever the focus is in it. */
const opensRow = (event: KeyboardEvent) =>
  matchesShortcut(event, "openRow") && (event.target as Element).closest("tr[data-row-id]") !== null;

const changesContent = (event: KeyboardEvent) =>
  ((event.ctrlKey || event.metaKey) && keyLetter(event) === "x") ||
  lockedCommands.some((id) => matchesShortcut(event, id));

/**
 * Keeps everything inside an element from being edited; reading, selecting, copying and following links
 * go on. Answers how to lift the lock.
 */
export function lockGuards(element: HTMLElement): () => void {
  const prevent = (event: Event) => event.preventDefault();
  const swallow = (event: Event) => {
    event.preventDefault();
    event.stopPropagation();
  };
  const onKeyDown = (event: KeyboardEvent) => {
    // Tab would indent, but must still lead on: a locked page is no trap for the keyboard.
    if (event.key === "Tab") return event.stopPropagation();
    if (opensRow(event)) return;
    if (changesContent(event)) return swallow(event);
    const isText = isTextSurface(event.target);
    if (isText && lockedKeys.includes(event.key)) return swallow(event);
    // Cells take letters and Delete also where they are no fields.
    const isCommand = event.ctrlKey || event.metaKey || event.altKey;
    const writes = event.key.length === 1 || ["Delete", "Backspace"].includes(event.key);
    if (writes && !isText && !isCommand && changingControl(event)) return swallow(event);
    // On a button, Enter becomes a click, which is judged by itself.
    if (!isText && event.key === "Enter") event.stopPropagation();
    // Sliders and choices change with the arrow keys too.
    if (event.key !== "Escape" && changingControl(event)?.matches("input, select, [role]")) swallow(event);
  };
  const onPress = (event: Event) => {
    if (changingControl(event)) event.stopPropagation();
  };
  const onClick = (event: Event) => {
    if (changingControl(event)) swallow(event);
  };
  const onCompose = (event: Event) => {
    // Input methods cannot be refused a letter, only the field.
    if (event.target instanceof HTMLElement) event.target.blur();
  };

  const guards: [string, (event: never) => void][] = [
    ...["beforeinput", "paste", "cut", "drop", "dragstart"].map((type): [string, typeof prevent] => [
      type,
      prevent,
    ]),
    ["compositionstart", onCompose],
    ["keydown", onKeyDown],
    ["pointerdown", onPress],
    ["mousedown", onPress],
    ["click", onClick],
  ];
  const lifting = new AbortController();
  for (const [type, guard] of guards) {
    const onEvent = (event: Event) => {
      if (!isReadersField(event)) guard(event as never);
    };
    element.addEventListener(type, onEvent, { capture: true, signal: lifting.signal });
  }
  return () => lifting.abort();
}

/** Guards a page for as long as it is locked. Answers whether it was locked while it was on the screen. */
export function useLockGuards(ref: RefObject<HTMLElement | null>, isLocked: boolean): boolean {
  const [wasOpen, setWasOpen] = useState(!isLocked);
  if (!isLocked && !wasOpen) setWasOpen(true);
  useEffect(() => (isLocked && ref.current ? lockGuards(ref.current) : undefined), [ref, isLocked]);
  return isLocked && wasOpen;
}
