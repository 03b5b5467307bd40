import { expect, test, vi } from "vitest";
import { page } from "../../../model/workspaceFixture.ts";
import { openScreen } from "../screenFixture.tsx";

/** Whether the browser would still get the key. */
function press(key: string, code: string, more: KeyboardEventInit = {}): boolean {
  const event = { key, code, ctrlKey: true, bubbles: true, cancelable: true, ...more };
  return document.activeElement?.dispatchEvent(new KeyboardEvent("keydown", event)) ?? true;
}

test("size, theme and saving work over a dialog, pages stay as they are, and its own key closes it", async () => {
  const [screen, close] = await openScreen([page("home")]);
  screen.actions.toggleOverlay("shortcuts");
  await expect.poll(() => document.activeElement?.closest('[role="dialog"]')).toBeTruthy();
  const theme = () => screen.store.workspace?.settings.theme;
  const before = theme();
  expect(press("L", "KeyL", { shiftKey: true })).toBe(false);
  expect(theme()).not.toBe(before);
  expect([press("0", "Digit0"), press("s", "KeyS")]).toEqual([false, false]);
  expect(press("n", "KeyN")).toBe(true);
  expect(Object.keys(screen.store.workspace?.pages ?? {})).toEqual(["home"]);
  press("/", "Slash");
  await vi.waitFor(() => expect(screen.memory.state.overlay).toBeNull());
  close();
});
