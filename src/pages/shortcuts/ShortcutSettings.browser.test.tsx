/*
 * Runs the shortcut settings in a real browser, with real key presses and focus. They sit inside
 * an outer layer whose close function is a mock, which shows whether Escape went further than the
 * recording.
 */
import type { ReactNode } from "react";
import { createRoot, type Root } from "react-dom/client";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page as screen, userEvent } from "vitest/browser";
import { useLayer } from "../../ui/layers.ts";
import { getShortcutOverrides, resetAllShortcuts } from "../../ui/shortcuts/shortcutOverrides.ts";
import { ShortcutSettings } from "./ShortcutSettings.tsx";

let root: Root;
const closeSettings = vi.fn();

function Settings({ children }: { children: ReactNode }) {
  useLayer(closeSettings);
  return children;
}

beforeEach(() => {
  // The overrides live outside the component, so each test clears them before and after itself.
  resetAllShortcuts();
  const element = document.createElement("div");
  document.body.replaceChildren(element);
  root = createRoot(element);
  root.render(
    <Settings>
      <ShortcutSettings />
    </Settings>,
  );
});
afterEach(() => {
  root.unmount();
  resetAllShortcuts();
});

/**
 * Finds the button only while it isn't recording, since its label begins with "Recording" then.
 * Seeing it again proves that the recording has ended.
 */
const change = (label: string) =>
  screen.getByRole("button", { name: new RegExp(`^Change ${label}, currently`) });

test("new keys are recorded, and taken from another shortcut only when asked", async () => {
  await change("Undo").click();
  await userEvent.keyboard("{Control>}{Shift>}z{/Shift}{/Control}");
  await expect.element(screen.getByText(/^Already used for Redo\./)).toBeVisible();
  await userEvent.keyboard("{Enter}");
  // Enter alone saves nothing while Redo has these keys.
  expect(getShortcutOverrides()).toEqual({});
  await screen.getByRole("button", { name: "Replace" }).click();
  // One Replace changes two entries: Undo gets the keys, and Redo is left with Mod+Y. That is why
  // the question below says 2.
  await expect.poll(getShortcutOverrides).toEqual({ undo: "Mod+Shift+Z", redo: "Mod+Y" });
  await expect.poll(() => document.activeElement?.id).toBe("shortcut-undo");

  await screen.getByRole("button", { name: "Reset all" }).click();
  await expect.element(screen.getByText("Reset all 2?")).toBeVisible();
  // Without exact, the name would also match the buttons that reset a single shortcut.
  await screen.getByRole("button", { name: "Reset", exact: true }).click();
  await expect.poll(getShortcutOverrides).toEqual({});
});

test("Escape leaves a shortcut as it was, and so does going elsewhere", async () => {
  await change("New page").click();
  await userEvent.keyboard("{Shift>}");
  await expect.element(screen.getByRole("button", { name: /^Recording/ })).toHaveTextContent("Shift…");
  await userEvent.keyboard("{/Shift}{Escape}");
  await expect.element(change("New page")).toBeVisible();
  // Escape ended the recording and did not reach the layer around it.
  expect(closeSettings).not.toHaveBeenCalled();
  await change("New page").click();
  // The click moves the focus out of the row, which ends the recording without any key.
  await screen.getByRole("searchbox").click();
  await expect.element(change("New page")).toBeVisible();
  expect(getShortcutOverrides()).toEqual({});
});
