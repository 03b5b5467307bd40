/*
 * Drives the map in a browser by keys, pointer and wheel, and reads the outcome from the document
 * and two shared mocks. Before each test `openMap` mounts a fresh map on page p0 and waits until
 * it has focus and has drawn back; `root` holds the latest one for unmounting. The camera travels
 * and names are sorted after a delay, so such outcomes are polled.
 */
import { createRoot, type Root } from "react-dom/client";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page as screen, userEvent } from "vitest/browser";
import { page, workspace } from "../../model/workspaceFixture.ts";
import { ZenMap } from "./ZenMap.tsx";

let root: Root;
const onOpen = vi.fn();
const onClose = vi.fn();

/** They stand around the centre like the corners of a square, clockwise from the right above it. */
const pages = ["Home", "Harbour", "مَدرسة", "Sea"].map((title, index) => page(`p${index}`, [], { title }));

async function openMap(shown = pages): Promise<void> {
  const element = document.createElement("div");
  document.body.replaceChildren(element);
  root = createRoot(element);
  root.render(<ZenMap workspace={workspace(shown)} pageId="p0" onOpen={onOpen} onClose={onClose} />);
  await expect.poll(() => document.activeElement?.getAttribute("aria-label")).toBe("Go to a page");
  // Until the drawing exists `zoom` gives NaN, which fails this comparison too, so the poll goes
  // on.
  await expect.poll(zoom).toBeLessThanOrEqual(1);
}
beforeEach(() => {
  // The tests compare whole call lists, so calls from an earlier test must be gone.
  vi.clearAllMocks();
  return openMap();
});
// This also takes the map's key listener off the window; otherwise old maps would answer the next
// test's keys.
afterEach(() => root.unmount());

const card = () => document.querySelector(".map-card-title")?.textContent;
const zoom = () =>
  Number(
    /scale\((.+)\)/.exec(document.querySelector(".map-drawing > g")?.getAttribute("transform") ?? "")?.[1],
  );
const dot = (id: string) => document.querySelector(`[data-page-id="${id}"] .map-dot`) as Element;

test("arrows walk to the next page in their direction, and Enter opens it", async () => {
  expect(card()).toBe("Home");
  // Nothing lies below Harbour, so the second press stays there.
  await userEvent.keyboard("{ArrowDown}{ArrowDown}");
  await expect.poll(card).toBe("Harbour");
  await userEvent.keyboard("{ArrowRight}{ArrowLeft}");
  await expect.poll(card).toBe("مَدرسة");
  // The first Enter starts leaving; the second falls into the camera's travel and must not open
  // the page again.
  await userEvent.keyboard("{Enter}{Enter}");
  await expect.poll(() => onOpen.mock.calls).toEqual([["p2"]]);
  expect(onClose).not.toHaveBeenCalled();
});

test("Escape leads back to the page", async () => {
  await userEvent.keyboard("{Escape}");
  await expect.poll(() => onClose.mock.calls.length).toBe(1);
  expect(onOpen).not.toHaveBeenCalled();
});

test("typing finds pages whatever their spelling, and Escape takes the search back", async () => {
  await userEvent.keyboard("مدرسه");
  await expect.poll(card).toBe("مَدرسة");
  await userEvent.keyboard("x");
  await expect.element(screen.getByText("No page by that name")).toBeVisible();
  // Enter does nothing without a match, and Escape leaves the map only when the field is empty.
  await userEvent.keyboard("{Enter}{Escape}");
  await expect.element(screen.getByRole("textbox")).toHaveValue("");
  expect(onClose).not.toHaveBeenCalled();
  expect(onOpen).not.toHaveBeenCalled();
  // Enter may come before Harbour is selected; the map then looks up the field's text itself.
  await userEvent.keyboard("harb{Enter}");
  await expect.poll(() => onOpen.mock.calls).toEqual([["p1"]]);
});

test("a press on a page opens it, moving while pressed does not, and the wheel has its limits", async () => {
  const area = document.querySelector(".map-area") as Element;
  const turn = (deltaY: number) => area.dispatchEvent(new WheelEvent("wheel", { deltaY, cancelable: true }));
  const whole = zoom();
  for (let count = 0; count < 30; count++) turn(-400);
  expect(zoom()).toBe(5);
  for (let count = 0; count < 30; count++) turn(400);
  expect(zoom()).toBeLessThan(whole);
  expect(zoom()).toBeGreaterThan(whole * 0.5);

  await userEvent.dragAndDrop(dot("p3"), dot("p1"));
  await userEvent.hover(dot("p1"));
  await expect.poll(card).toBe("Harbour");
  expect(onOpen).not.toHaveBeenCalled();
  await userEvent.click(dot("p1"));
  await expect.poll(() => onOpen.mock.calls).toEqual([["p1"]]);
});

test("of names that lie over each other one is shown, and the others when somebody points at them", async () => {
  root.unmount();
  await openMap(
    Array.from({ length: 30 }, (_, index) =>
      page(`p${index}`, [], { title: `A name of some length ${index}` }),
    ),
  );
  // Without the option, names with `visibility: hidden` would count as shown.
  const shownNames = () =>
    [...document.querySelectorAll<SVGTextElement>(".map-page text")].filter((name) =>
      name.checkVisibility({ visibilityProperty: true }),
    );
  // Looks only at the middle of a name, so names that merely touch at their edges pass.
  const isCovered = (name: SVGTextElement, _index: number, all: SVGTextElement[]) => {
    const { left, right, top, bottom } = name.getBoundingClientRect();
    const [x, y] = [(left + right) / 2, (top + bottom) / 2];
    return all.some((other) => {
      const box = other.getBoundingClientRect();
      return other !== name && box.left < x && x < box.right && box.top < y && y < box.bottom;
    });
  };
  // Has to run before any wait: covered names are hidden only 150 ms after the last movement.
  expect(shownNames().some(isCovered)).toBe(true);
  await expect.poll(() => shownNames().some(isCovered)).toBe(false);
  const names = () => shownNames().map((name) => name.textContent);
  // Page 0 is both selected and the open one, so its name outweighs that of page 1 beside it.
  expect(names()).toContain("A name of some length 0");
  expect(names()).not.toContain("A name of some length 1");
  await userEvent.hover(dot("p1"));
  await expect.poll(names).toContain("A name of some length 1");
  expect(names()).toContain("A name of some length 15");
});
