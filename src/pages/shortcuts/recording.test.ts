/*
 * Checks what a key press makes of a recording, and how the list of shortcuts is built, grouped
 * and searched. One helper turns words such as "ctrl shift z" into a key event, and another judges
 * it as the first press of a new recording, with the list as it is outside the desktop app. The
 * slot for add-on views is shared state, so the test that fills it also empties it.
 */
import { expect, onTestFinished, test } from "vitest";
import { slots } from "../../seams/slots.ts";
import type { KeyPress } from "../../ui/shortcuts/keyCombos.ts";
import { findShortcut, type ShortcutDef } from "../../ui/shortcuts/shortcutTable.ts";
import { judgePress, startRecording } from "./recording.ts";
import { groupShortcuts, listShortcuts, searchShortcuts } from "./shortcutList.ts";

/** "ctrl shift z" as a key event. */
function press(keys: string): KeyPress {
  // The last word is the key, the ones before it are modifiers: "ctrl shift z" gives the key "Z"
  // with the code "KeyZ", and "shift Shift" is the Shift key itself going down.
  const held = keys.split(" ");
  const key = held.pop() ?? "";
  return {
    key: key.length === 1 && held.includes("shift") ? key.toUpperCase() : key,
    code: /^[a-z]$/.test(key) ? `Key${key.toUpperCase()}` : key,
    ctrlKey: held.includes("ctrl"),
    shiftKey: held.includes("shift"),
    altKey: held.includes("alt"),
    metaKey: false,
  };
}

/**
 * altGraph is passed on even when it is false, so that the judge does not ask for the real state
 * of the keyboard.
 */
const judge = (id: string, keys: string, overrides = {}, altGraph = false) =>
  judgePress(startRecording(id), findShortcut(id) as ShortcutDef, press(keys), {
    list: listShortcuts(false),
    overrides,
    altGraph,
  }).recording;

// Only the named fields are compared. The keys of Redo are a clash without an error when pressed
// for Undo, but an error when pressed for Redo itself.
test.each([
  ["undo", "ctrl shift z", { combo: "Mod+Shift+Z", error: null, clashes: [{ id: "redo" }] }],
  ["newPage", "ctrl shift p", { combo: "Mod+Shift+P", error: null, clashes: [] }],
  ["newPage", "ctrl Enter", { error: "Ctrl Enter is taken by Leave a code block, which can't be changed." }],
  ["newPage", "ctrl c", { error: "Ctrl C is needed for copying, pasting and selecting text." }],
  ["newPage", "ctrl t", { error: expect.stringMatching(/^Browsers keep Ctrl T/) }],
  ["redo", "ctrl shift z", { error: "Ctrl Shift Z is already the shortcut for Redo." }],
  ["redo", "ctrl y", { combo: "Mod+Y", error: null }],
  ["newPage", "shift Shift", { held: "Shift", combo: null, error: null }],
])("new keys for %s: %s", (id, keys, expected) => {
  expect(judge(id, keys)).toMatchObject(expected);
});

test("a shortcut can go back to default keys that browsers keep", () => {
  // The override makes Mod+N differ from the present binding, and as the shortcut's default it
  // skips the check for reserved keys.
  expect(judge("newPage", "ctrl n", { newPage: "Mod+Shift+P" })).toMatchObject({
    combo: "Mod+N",
    error: null,
  });
});

test("keys pressed with AltGr are refused", () => {
  expect(judge("newPage", "ctrl alt n", {}, true).error).toMatch(/^AltGr types characters/);
});

test("views of add-ons are listed, found, and keep their keys", () => {
  const emptySlot = slots.addonViews.fill(() => [
    { key: "graph:view", title: "Graph", keys: "Mod+G" },
    { key: "a:b", title: "No keys" },
  ]);
  // Runs when the test fails, too, so the filled slot can't leak into the next test.
  onTestFinished(emptySlot);
  const list = listShortcuts(false);
  // The view without keys makes no entry. The other is found by the name of its group.
  expect(searchShortcuts(list, {}, "add-ons").map((entry) => entry.label)).toEqual(["Graph"]);
  expect(groupShortcuts(list).at(-1)?.[0]).toBe("Add-ons");
  expect(judge("newPage", "ctrl g").error).toBe("Ctrl G is taken by Graph, which can't be changed.");
});

test("shortcuts are found by their keys, however they are written", () => {
  const find = (query: string) => searchShortcuts(listShortcuts(false), {}, query).map((entry) => entry.id);
  expect(find("ctrl+shift+z")).toEqual(["redo"]);
  expect(find(" Ctrl  Shift Z ")).toEqual(["redo"]);
  expect(find("nothing like it")).toEqual([]);
});
