/*
 * Tests the shortcuts from the key event to the hint on the screen: which combinations an event
 * stands for, whether they match a shortcut, how overrides change that, and which combinations
 * clash or are refused. Most tests feed plain objects in place of real key events. Overrides and
 * the recording switch live in module state that all tests share, so they are reset after each
 * one.
 */
import { afterEach, describe, expect, test, vi } from "vitest";
import { eventCombos, keyLetter, watchAltGraph } from "./keyCombos.ts";
import {
  matchesShortcut,
  resetAllShortcuts,
  saveShortcutOverrides,
  setShortcutRecording,
  withAssignedShortcut,
} from "./shortcutOverrides.ts";
import { findShortcutClashes, reservedComboReason } from "./shortcutRules.ts";
import { findShortcut, shortcutTable } from "./shortcutTable.ts";
import { shortcutHint, shortcutText, withShortcutHint } from "./shortcutText.ts";

/** A key event in short: modifiers as "C", "M", "A", "S", then the key typed and the physical key. */
function press(modifiers: string, key: string, code = "") {
  return {
    key,
    code,
    ctrlKey: modifiers.includes("C"),
    metaKey: modifiers.includes("M"),
    altKey: modifiers.includes("A"),
    shiftKey: modifiers.includes("S"),
  };
}

// Recording left on would make matchesShortcut answer false in the tests that follow.
afterEach(() => {
  resetAllShortcuts();
  setShortcutRecording(false);
});

// The number has to change with the table. A repeated id would make the set smaller than the list.
test("the list has 68 shortcuts with ids of their own", () => {
  expect(shortcutTable).toHaveLength(68);
  expect(new Set(shortcutTable.map((row) => row.id)).size).toBe(68);
});

// Order counts in the expected lists. Ctrl+Shift with the German 7 key types "/", so it gives
// "Mod+Shift+7" for the physical key and then "Mod+/" for the sign typed.
test.each([
  ["Ctrl alone", press("C", "Control"), []],
  ["a dead key", press("C", "Dead", "Quote"), []],
  ["a letter", press("CS", "z", "KeyZ"), ["Mod+Shift+Z"]],
  ["a letter where the layout moved it", press("C", "a", "KeyQ"), ["Mod+A"]],
  ["a Cyrillic letter", press("C", "ф", "KeyA"), ["Mod+A"]],
  ["a key that types two letters", press("C", "لا", "KeyB"), ["Mod+B"]],
  ["a shifted digit", press("CS", "!", "Digit1"), ["Mod+Shift+1", "Mod+!"]],
  ["plus", press("CS", "+", "Equal"), ["Mod+Shift+=", "Mod+="]],
  ["a German slash", press("CS", "/", "Digit7"), ["Mod+Shift+7", "Mod+/"]],
  ["an arrow", press("A", "ArrowLeft", "ArrowLeft"), ["Alt+ArrowLeft"]],
  ["space", press("C", " ", "Space"), ["Mod+Space"]],
  ["a key of an input method", { ...press("C", "k", "KeyK"), isComposing: true }, []],
])("%s", (_name, event, combos) => expect(eventCombos(event)).toEqual(combos));

// Windows reports AltGr as Ctrl+Alt, so the modifiers alone cannot tell the two apart;
// watchAltGraph has to follow the key itself.
test("typing with AltGr is typing; plain Ctrl+Alt still works", () => {
  const target = new EventTarget();
  const stop = watchAltGraph(target);
  const send = (type: string) => target.dispatchEvent(Object.assign(new Event(type), { key: "AltGraph" }));
  send("keydown");
  expect(matchesShortcut(press("CA", "\\", "Minus"), "clearFormat")).toBe(false);
  send("keyup");
  expect(matchesShortcut(press("CA", "\\", "Backslash"), "clearFormat")).toBe(true);
  // If the window loses the focus while AltGr is down, its keyup never arrives here, so a blur
  // must count as letting go.
  send("keydown");
  target.dispatchEvent(new Event("blur"));
  expect(matchesShortcut(press("CA", "\\", "Backslash"), "clearFormat")).toBe(true);
  stop();
});

test("the letter of a key does not depend on the layout", () => {
  expect(keyLetter(press("", "Ф", "KeyA"))).toBe("a");
  expect(keyLetter(press("", "Enter", "Enter"))).toBe("enter");
});

describe("a person's own keys", () => {
  const ctrlK = press("C", "k", "KeyK");

  test("replace every default and show in hints", () => {
    // An empty string removes a shortcut, which is why the label of "redo" stays without a hint
    // below.
    saveShortcutOverrides({ search: "Mod+Shift+K", redo: "" });
    expect(matchesShortcut(ctrlK, "search")).toBe(false);
    expect(matchesShortcut(press("MS", "k", "KeyK"), "search")).toBe(true);
    expect(shortcutHint("search")).toBe("Ctrl Shift K");
    expect(withShortcutHint("Redo", "redo")).toBe("Redo");
  });

  test("are given back with all defaults when the first default is chosen again", () => {
    const changed = withAssignedShortcut({}, "redo", "Mod+Shift+K", []);
    expect(changed).toEqual({ redo: "Mod+Shift+K" });
    // The entry is dropped and not stored as "Mod+Shift+Z", since a stored one would replace
    // "Mod+Y" too.
    expect(withAssignedShortcut(changed, "redo", "Mod+Shift+Z", [])).toEqual({});
  });

  test("leave a displaced shortcut its other keys", () => {
    const redo = findShortcut("redo");
    expect(redo && withAssignedShortcut({}, "search", "Mod+Shift+Z", [redo])).toEqual({
      search: "Mod+Shift+Z",
      redo: "Mod+Y",
    });
  });

  test("do nothing while new keys are recorded", () => {
    setShortcutRecording(true);
    expect(matchesShortcut(ctrlK, "search")).toBe(false);
  });
});

test("clashes are found where two shortcuts could both answer", () => {
  const ids = (id: string, keys: string) => findShortcutClashes(id, keys).map((row) => row.id);
  // "newPage" has no scope and so meets the rows of text, code and table. "tickTodo" counts in
  // text only and does not meet the other two.
  expect(ids("newPage", "Mod+Enter")).toEqual(["tickTodo", "leaveCode", "newRow"]);
  expect(ids("tickTodo", "Mod+Enter")).toEqual([]);
  expect(ids("shortcuts", "Mod+/")).toEqual([]);
});

test.each([
  ["Mod+M", { mac: true }, "Your computer keeps ⌘ M for itself."],
  ["Mod+M", { mac: false }, undefined],
  [
    "Mod+T",
    { isDesktop: false },
    "Browsers keep Ctrl T for themselves. It can only be used in the desktop app.",
  ],
  ["Mod+T", { isDesktop: true }, undefined],
  ["Shift+A", {}, "That key is needed for typing and moving around. Add Ctrl."],
  ["Alt+K", {}, "Alt with a letter or symbol types characters on some keyboards. Add Ctrl."],
  ["Alt+ArrowUp", {}, undefined],
  ["F2", {}, undefined],
])("%s with %o: %s", (keys, where, reason) => {
  // What a row names comes last and wins; the rest stays fixed, so the results do not depend on
  // the machine.
  expect(reservedComboReason(keys, { isDesktop: false, mac: false, ...where })).toBe(reason);
});

test("hints leave out keys that the browser keeps for itself", () => {
  saveShortcutOverrides({ closeTab: "Mod+Shift+K" });
  // A function, so that the hints are worked out again after window is replaced.
  const hints = () => ["newTab", "closeTab", "search"].map(shortcutHint);
  expect(hints()).toEqual(["", "Ctrl Shift K", "Ctrl K"]);
  vi.stubGlobal("window", { norvi: {} });
  expect(hints()).toEqual(["Ctrl T", "Ctrl Shift K", "Ctrl K"]);
  vi.unstubAllGlobals();
});

test("keys read as people know them", () => {
  expect(shortcutText("Mod+Shift+ArrowUp", false)).toBe("Ctrl Shift ↑");
  expect(shortcutText("Mod+Alt+Shift+Z", true)).toBe("⌘ ⌥ ⇧ Z");
});
