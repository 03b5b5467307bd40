/*
 * Drives the command palette in a real browser, by keyboard, over a workspace of two pages:
 * "Harbour", whose text mentions ships, and "Ship". The tests follow the selected option and check
 * which callback a press of Enter reaches. The mocks are shared, so they are cleared before each
 * test, and the root is unmounted after it.
 */
import { createRoot, type Root } from "react-dom/client";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page as screen, userEvent } from "vitest/browser";
import { page, paragraph, workspace } from "../../model/workspaceFixture.ts";
import { CommandPalette } from "./CommandPalette.tsx";

let root: Root;
const calls = { onSelectPage: vi.fn(), onClose: vi.fn(), zen: vi.fn() };

beforeEach(async () => {
  vi.clearAllMocks();
  const element = document.createElement("div");
  document.body.replaceChildren(element);
  root = createRoot(element);
  const nothing = () => {};
  root.render(
    <CommandPalette
      open
      workspace={workspace([page("Harbour", [paragraph("b", "Ships and sails")]), page("Ship")])}
      onClose={calls.onClose}
      onSelectPage={calls.onSelectPage}
      onCreatePage={nothing}
      onToggleTheme={nothing}
      onOpenSettings={nothing}
      onOpenDailyNote={nothing}
      onUndo={nothing}
      onRedo={nothing}
      canUndo={false}
      canRedo
      extraActions={[{ key: "zen", title: "Enter Zen", keywords: "zen focus", run: calls.zen }]}
    />,
  );
  // Keys go to whatever has the focus, so no test may type before the search field has it.
  await expect.poll(() => document.activeElement?.getAttribute("role")).toBe("combobox");
});
afterEach(() => root.unmount());

/**
 * The title of the selected option, or undefined when none is selected, as while results are still
 * being drawn.
 */
const active = () => document.querySelector('[aria-selected="true"] .palette-title')?.textContent;

test("words inside a page lead to their block", async () => {
  // The space in front must not count: the query handed on below is "Ship" without it.
  await userEvent.keyboard(" Ship");
  await expect.poll(active).toBe("Ship");
  await userEvent.keyboard("{ArrowDown}");
  await expect.poll(active).toBe("Harbour");
  await userEvent.keyboard("{Enter}");
  // A match in the text passes the block and the query along, while a match in the title, tested
  // further down, passes an empty object.
  expect(calls.onSelectPage).toHaveBeenCalledExactlyOnceWith("Harbour", { blockId: "b", query: "Ship" });
  expect(calls.onClose).toHaveBeenCalledOnce();
});

test("actions are found by what they are about, and only those that can run", async () => {
  await expect.element(screen.getByText("Redo")).toBeVisible();
  expect(screen.getByText("Undo").query()).toBeNull();
  // The word is not in the title "Switch appearance", so the action must be found by something
  // else.
  await userEvent.keyboard("colour");
  await expect.poll(active).toBe("Switch appearance");
  // Selecting everything lets the new word replace the old one. "focus" stands only in the
  // keywords of the extra action, not in its title.
  await userEvent.keyboard("{ArrowUp}{Control>}a{/Control}focus");
  await expect.poll(active).toBe("Enter Zen");
  await userEvent.keyboard("{Enter}");
  expect(calls.zen).toHaveBeenCalledOnce();
});

test("Enter right after the last letter opens what was typed", async () => {
  const field = document.activeElement as HTMLInputElement;
  // Both in one go: no drawing comes between them.
  Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, "value")?.set?.call(field, "Ship");
  // The setter of the prototype goes past the one React puts on the field, so React takes this
  // event for a real change.
  field.dispatchEvent(new InputEvent("input", { bubbles: true }));
  field.dispatchEvent(new KeyboardEvent("keydown", { key: "Enter", bubbles: true }));
  expect(calls.onSelectPage).toHaveBeenCalledExactlyOnceWith("Ship", {});
});

test("without any match Enter does nothing", async () => {
  await userEvent.keyboard("qqq");
  const answer = screen.getByText("Nothing matches “qqq”");
  await expect.element(answer).toBeVisible();
  // On a phone the keyboard covers the rest.
  const field = screen.getByRole("combobox").element().getBoundingClientRect();
  // The answer has to begin less than 60 pixels below the field.
  expect(answer.element().getBoundingClientRect().top - field.bottom).toBeLessThan(60);
  await userEvent.keyboard("{Enter}");
  expect(calls.onClose).not.toHaveBeenCalled();
});
