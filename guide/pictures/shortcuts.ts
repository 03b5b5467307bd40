/*
 * Opens the list of shortcuts by its own keys and again through the command palette, then gives
 * one shortcut new keys and resets it. The second step ends with the original keys in place, so
 * the change does not outlast it.
 */
import type { Walk } from "../../scripts/guide/Reader.ts";

export const walk: Walk = {
  "See them all": async (reader) => {
    const { tab } = reader;
    const list = tab.locator(".shortcut-dialog");
    // Puts the focus on the page's scroll area, so that the keys are not pressed in a text field.
    await tab.locator(".page-scroll").focus();
    await reader.presses("Control+/");
    await reader.sees(list);
    await reader.presses("Escape");
    // The list must be closed here, or the check after the palette could pass on the first
    // opening.
    await list.waitFor({ state: "hidden" });
    await reader.presses("Control+k");
    await reader.writes(reader.own("shortcuts", "اختصارات"));
    await reader.sees(tab.getByRole("option").getByText(reader.says("Keyboard shortcuts")));
    await reader.presses("Enter");
    await reader.sees(list);
    await reader.picture("list", { of: [list], margin: 10 });
    await reader.presses("Escape");
  },

  "Choose your own keys": async (reader) => {
    const { tab } = reader;
    await reader.clicks("Settings");
    await reader.clicks("Keyboard shortcuts");
    const keys = tab.locator("#shortcut-comments");
    await keys.click();
    // While the entry is recording, these keys are taken down instead of being carried out, and
    // Enter saves them.
    await reader.presses("Control+Shift+k");
    const entry = tab.locator(".shortcut-entry.recording");
    await reader.sees("Press Enter to save, or press other keys to try again.");
    await reader.picture("change", { of: [entry], margin: 3, marks: [["before", keys]] });
    await reader.presses("Enter");
    await reader.sees(keys.getByText("K", { exact: true }));
    await reader.clicks("Reset all");
    await reader.clicks("Reset");
    // The button shows K after saving and M after the reset, so the shortcut is expected to end in
    // M by default.
    await reader.sees(keys.getByText("M", { exact: true }));
  },
};
