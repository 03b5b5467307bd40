/*
 * Renders the block of connections in a browser over a fixed workspace and checks its depth,
 * height, wheel and locked state. The block and its callback form a loop: onChange patches the
 * shared block and draws again, so a click can be followed up to the screen. Root, context and
 * block are made anew for each test.
 */
import { createRoot, type Root } from "react-dom/client";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page as screen, userEvent } from "vitest/browser";
import { page, paragraph, workspace } from "../../../model/workspaceFixture.ts";
import type { AddonBlockOf, AddonBlockProps } from "../../api/addonApi.ts";
import { type FakeContext, fakeContext, patched } from "../../api/contextFixture.ts";
import { ConnectionsBlock, type ConnectionsData } from "./ConnectionsBlock.tsx";

/**
 * A chain and one page apart: garden mentions kitchen, and kitchen mentions cellar. From garden
 * one step reaches 1 page and two steps reach 2, while attic has no connections.
 */
const notes = workspace([
  page("garden", [paragraph("g", "@[page:kitchen|Kitchen]")], { title: "Garden" }),
  page("kitchen", [paragraph("k", "@[page:cellar|Cellar]")], { title: "Kitchen" }),
  page("cellar", [], { title: "Cellar" }),
  page("attic", [], { title: "Attic" }),
]);

let root: Root;
let context: FakeContext;
let block: AddonBlockOf<ConnectionsData>;
const onChange = vi.fn((patch) => {
  block = patched(block, patch);
  draw();
});
beforeEach(() => {
  root = createRoot(document.body.appendChild(document.createElement("div")));
  context = fakeContext();
  context.storage.set("settings", { motion: false });
  context.show({ workspace: notes });
  // Drops the recorded calls but keeps the implementation, which the tests need for drawing.
  onChange.mockClear();
  block = { id: "map", type: "addon", addon: "graph", kind: "local", schemaVersion: 1, text: "", data: null };
});
afterEach(() => {
  root.unmount();
  document.body.replaceChildren();
});

/**
 * Drawing again goes into the same root, so the component keeps its state. What is in rest wins
 * over the usual props, but onChange draws without it: a test with props of its own loses them at
 * the first change.
 */
function draw(rest: Partial<AddonBlockProps<ConnectionsData>> = {}): void {
  const props = { block, pageId: "garden", theme: "light", readOnly: false, onChange, ...rest };
  root.render(<ConnectionsBlock {...(props as AddonBlockProps<ConnectionsData>)} context={context} />);
}
/**
 * A locator looks the region up anew with each use, so it can be made before anything is drawn.
 */
const map = screen.getByRole("region", { name: "Connections" });
const sees = (text: string | RegExp) => expect.element(map.getByText(text)).toBeInTheDocument();

test("a block reaches as far from its page as somebody wants, and is as high", async () => {
  draw();
  await sees("1 page");
  await expect.element(screen.getByRole("button", { name: "Fewer steps" })).toBeDisabled();
  await screen.getByRole("button", { name: "More steps" }).click();
  await sees("2 pages");
  const grip = screen.getByRole("separator").element() as HTMLElement;
  grip.focus();
  await userEvent.keyboard("{ArrowDown}");
  // The depth from the click has to survive the height from the key: neither patch may replace the
  // other.
  expect(block).toMatchObject({ data: { depth: 2 }, height: 360 });
  await expect.poll(() => map.element().getBoundingClientRect().height).toBe(360);
});

test("the wheel scrolls the page, with a word on how to zoom", async () => {
  draw();
  await sees("1 page");
  // It has to be cancelable, or defaultPrevented would stay false whatever the block did.
  const turn = new WheelEvent("wheel", { deltaY: 40, bubbles: true, cancelable: true });
  document.querySelector("canvas")?.dispatchEvent(turn);
  expect(turn.defaultPrevented).toBe(false);
  await sees("Hold Ctrl and scroll to zoom");
  // Nothing is done in between, so the hint has to leave by itself; the check is repeated until it
  // has.
  await expect.element(map.getByText("Hold Ctrl and scroll to zoom")).not.toBeInTheDocument();
});

test("on a locked page it shows and leads on, and changes nothing", async () => {
  draw({ readOnly: true, pageId: "attic" });
  await sees(/^No connections yet/);
  await sees("0 pages");
  expect(screen.getByRole("separator").query()).toBeNull();
  // The only button left is the one clicked below; those for the steps are gone.
  expect(screen.getByRole("button").elements()).toHaveLength(1);
  await screen.getByRole("button", { name: "Open in the graph view" }).click();
  expect(context.requests).toEqual([["openView", "graph", { page: "attic", mode: "local" }]]);
});
