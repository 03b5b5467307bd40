/*
 * Mounts a small component around useEscapeTwice in a real browser page and reads its state from
 * the text "armed" or "calm". The last test runs the veil on the same page, with a change that
 * throws.
 */
import { flushSync } from "react-dom";
import { createRoot, type Root } from "react-dom/client";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { useEscapeTwice } from "./useEscapeTwice.ts";
import { runWithZenVeil } from "./zenVeil.ts";

let root: Root;
const leave = vi.fn();

function Armed() {
  return useEscapeTwice(leave, false) ? "armed" : "calm";
}

beforeEach(() => {
  leave.mockClear();
  const place = document.createElement("div");
  // Replacing all children also removes what an earlier test appended, such as an element that
  // claims Escape.
  document.body.replaceChildren(place);
  root = createRoot(place);
  // Keys are heard from here on.
  flushSync(() => root.render(<Armed />));
  expect(document.body.textContent).toBe("calm");
});
afterEach(() => {
  root.unmount();
  vi.useRealTimers();
});

test("Escape leaves when it is pressed twice in a row, not twice a while apart", async () => {
  // Only these are faked, so the pause between presses passes through advanceTimersByTime alone.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"] });
  const pressEscape = () => window.dispatchEvent(new KeyboardEvent("keydown", { key: "Escape" }));
  const shown = () => expect.poll(() => document.body.textContent);
  pressEscape();
  await shown().toBe("armed");
  vi.advanceTimersByTime(2600);
  await shown().toBe("calm");
  // After 2600 ms this press counts as a first one again: it arms but does not leave. The one
  // after it leaves.
  pressEscape();
  await shown().toBe("armed");
  expect(leave).not.toHaveBeenCalled();
  pressEscape();
  expect(leave).toHaveBeenCalledOnce();
});

test.each(["find-bar", "row-peek", "modal-backdrop"])("Escape belongs to a %s first", async (owner) => {
  const element = document.createElement("div");
  element.className = owner;
  document.body.append(element);
  await userEvent.keyboard("{Escape}{Escape}");
  expect([document.body.textContent, leave.mock.calls.length]).toEqual(["calm", 0]);
});

test("the veil covers the change, and goes also when that fails", async () => {
  const veil = () => document.querySelector(".zen-veil");
  const change = vi.fn(() => {
    // The change runs after the fade in has ended. That animation is still listed because it fills
    // forwards. Should this check fail, its error would replace "No such page" and the test would
    // fail below.
    expect(veil()?.getAnimations()[0]?.playState).toBe("finished");
    throw new Error("No such page");
  });
  await expect(runWithZenVeil(change, false)).rejects.toThrow("No such page");
  // One call, no veil and no zenShift mark: the cleanup ran although the change threw.
  expect([change.mock.calls.length, veil(), document.documentElement.dataset.zenShift]).toEqual([
    1,
    null,
    undefined,
  ]);
});
