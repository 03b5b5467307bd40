/*
 * Drives the whole graph view in a browser by keys and clicks, over a small fixed workspace. What
 * the view shows is read from the screen; what it keeps or asks for is read from the storage and
 * the requests of the fake context. Both are made anew before each test, and open waits for the
 * search field, so that keys are pressed only once the view is there.
 */
import { createRoot, type Root } from "react-dom/client";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page as screen, userEvent } from "vitest/browser";
import { page, paragraph, workspace } from "../../../model/workspaceFixture.ts";
import { type FakeContext, fakeContext } from "../../api/contextFixture.ts";
import { type GraphParams, GraphView } from "./GraphView.tsx";
import { layoutKey } from "./storedLayouts.ts";

const mention = (id: string) => `@[page:${id}|${id}]`;
/**
 * Garden lies above pond and pond above frogs; kitchen lies above soup and bread. That makes 4
 * links to subpages and 2 mentions, but garden and pond are linked both ways and count once: 5
 * connections, or 2 without subpages.
 */
const notes = workspace([
  page("garden", [paragraph("g", `${mention("pond")} ${mention("kitchen")}`)], { title: "Garden" }),
  page("pond", [], { title: "Pond", parentId: "garden" }),
  page("frogs", [], { title: "Frogs", parentId: "pond" }),
  page("kitchen", [], { title: "Kitchen" }),
  page("soup", [], { title: "Soup", parentId: "kitchen" }),
  page("bread", [], { title: "Bread", parentId: "kitchen" }),
]);

let root: Root;
let context: FakeContext;
const close = vi.fn();
beforeEach(async () => {
  // On a phone there is no legend.
  await screen.viewport(1000, 700);
  const box = document.body.appendChild(document.createElement("div"));
  box.style.cssText = "display: flex; width: 900px; height: 600px";
  root = createRoot(box);
  context = fakeContext();
  // A repel in words doesn't fit and gives way to the default, which is why the slider further
  // down starts at 0.55.
  context.storage.set("settings", { motion: false, repel: "much" });
  context.show({ workspace: notes, currentPageId: "garden" });
  close.mockClear();
});
afterEach(() => {
  root.unmount();
  document.body.replaceChildren();
});

async function open(params?: GraphParams): Promise<void> {
  root.render(<GraphView context={context} theme="light" close={close} params={params} />);
  await expect.element(screen.getByPlaceholder("Find a page or record")).toBeVisible();
}
const sees = (text: string) => expect.element(screen.getByText(text, { exact: true })).toBeVisible();
/**
 * Not exact, unlike sees: the text may not be part of a longer one either.
 */
const isMissing = (text: string) => expect.element(screen.getByText(text)).not.toBeInTheDocument();
const button = (name: string) => screen.getByRole("button", { name });
const stored = (key: string) => context.storage.get<Record<string, unknown>>(key);

test("a search goes through what it found, and the only one opens", async () => {
  await open();
  // Kitchen is found by its name, soup and bread by what is above them.
  await userEvent.keyboard("/kitchen");
  await sees("3 found");
  await userEvent.keyboard("{ArrowUp}");
  await sees("1/3");
  // Three steps through three nodes lead round to the same one: step 4 reads 1/3 again.
  await userEvent.keyboard("{Enter}{Enter}{Enter}");
  await sees("1/3");
  await userEvent.keyboard("{Control>}{Enter}{/Control}");
  // Which of the three opens doesn't matter here, only that it is in a new tab.
  expect(context.requests.at(-1)).toEqual(["navigate", expect.any(String), { newTab: true }]);
  // The whole search is replaced, and nothing is sought on the page behind.
  await userEvent.keyboard("{Control>}f{/Control}sou{Enter}");
  await sees("1/1");
  // Still the request from before: the first Enter only goes to the node, and the second one opens
  // it.
  expect(context.requests).toHaveLength(1);
  await userEvent.keyboard("{Enter}");
  expect(context.requests.at(-1)).toEqual(["navigate", "soup", { newTab: false }]);
  // The field still has the focus, so the search is now "soux".
  await userEvent.keyboard("x");
  await sees("None");
  await userEvent.keyboard("{ArrowDown}{Enter}");
  await sees("None");
});

test("Escape takes back one thing after the other, and then leads to the page", async () => {
  await open();
  await button("Graph settings").click();
  await button("Kitchen").click();
  // Takes the place of Kitchen, as one branch is chosen at a time; a single Escape is then enough
  // to clear it.
  await button("Garden").click();
  await expect.element(button("Garden")).toHaveAttribute("aria-pressed", "true");
  await userEvent.keyboard("/soup");
  await userEvent.keyboard("{Escape}");
  await expect.element(screen.getByPlaceholder("Find a page or record")).toHaveValue("");
  await userEvent.keyboard("{Escape}");
  await expect.element(button("Garden")).toHaveAttribute("aria-pressed", "false");
  // The panel is still open, since the last Escape took back the branch alone.
  await sees("Forces");
  await userEvent.keyboard("{Escape}");
  await isMissing("Forces");
  expect(close).not.toHaveBeenCalled();
  await userEvent.keyboard("{Escape}");
  expect(close).toHaveBeenCalledOnce();
});

test("letters act by their place on other keyboards, and around a page the steps count", async () => {
  await open({ page: "frogs", mode: "local" });
  // The default depth. Two steps from frogs reach pond and garden, which makes 3 pages; the third
  // step adds kitchen, which garden mentions.
  await sees("2 steps");
  await sees("3 pages");
  await button("More steps").click();
  await sees("4 pages");
  // The panel is absent because nobody touched it: only what was chosen is stored, not the
  // defaults.
  expect(stored("view")).toEqual({ mode: "local", depth: 3 });
  // The letter says nothing about L, so the press can only be known by its code. L then leads from
  // local to global, with all 6 pages.
  const arabicL = { key: "م", code: "KeyL", bubbles: true, cancelable: true };
  document.activeElement?.dispatchEvent(new KeyboardEvent("keydown", arabicL));
  await sees("6 pages");
  await isMissing("3 steps");
});

test("settings are kept as far as somebody chose them, and each reset is about its own part", async () => {
  await open();
  await button("Graph settings").click();
  await screen.getByRole("switch", { name: "Subpages" }).click();
  await sees("2 connections");
  const slider = screen.getByRole("slider", { name: "Repel" });
  await expect.element(slider).toHaveValue("0.55");
  await slider.click();
  // End goes to 1, and one step of 0.01 back gives 0.99.
  await userEvent.keyboard("{End}{ArrowLeft}");
  await expect.poll(() => stored("settings")?.repel).toBe(0.99);
  const resets = button("Back to the defaults");
  await resets.nth(1).click();
  // The second reset brings back the arrows but leaves the forces and the motion as they were.
  expect(stored("settings")).toMatchObject({ repel: 0.99, motion: false, arrows: true });
  await resets.nth(2).click();
  expect(stored("settings")).toMatchObject({ repel: 0.55 });
  // Neither reset touched the filters, so subpages are still off.
  expect(stored("filters")).toEqual({ child: false });
});

test("the layout is kept, and a new link joins it once the writing pauses", async () => {
  await open();
  await sees("5 connections");
  const key = layoutKey(notes);
  // One place for each of the 6 pages. The view stores them in its own time, hence the polling.
  await expect.poll(() => Object.keys(stored(key) ?? {})).toHaveLength(6);
  // Soup is built anew without a parent, so kitchen is put back below. Otherwise the new link
  // would only make up for the lost one, and the count would stay at 5.
  const pages = { ...notes.pages, soup: page("soup", [paragraph("s", mention("frogs"))], { title: "Soup" }) };
  context.show({
    workspace: { ...notes, pages: { ...pages, soup: { ...pages.soup, parentId: "kitchen" } } },
  });
  await sees("6 connections");
});
