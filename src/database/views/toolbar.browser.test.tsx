/*
 * Measures the bar above a database, with its tabs and tools, at several widths in a browser.
 * `show` draws the database in a box of fixed width and answers the function that closes it, which
 * each test calls at its end. Most measurements are polled, since the bar may settle only after
 * the first drawing.
 */
import { expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { DatabaseBlock } from "../../model/records.ts";
import { TestDatabases } from "../cells/hostFixture.tsx";
import { database, property, row } from "../engine/databaseFixture.ts";
import { DatabaseBlockView } from "./DatabaseBlockView.tsx";

const columns = [property("Name", "text"), property("Status", "status", { options: ["Done"] })];
const board = { view: "board", boardColumnId: "status" } as const;
/**
 * Undefined when nothing matches, hence the fallbacks in the comparisons below.
 */
const boxOf = (selector: string) => document.querySelector(selector)?.getBoundingClientRect();

/** A database of a given width; the answer takes it away. */
async function show(width: number, more: Partial<DatabaseBlock>): Promise<() => void> {
  // The window stays wide in every test; only the box around the database gets narrow, so the bar
  // has to go by its own room.
  await page.viewport(1400, 800);
  const host = new TestDatabases(database("Tasks", columns, [row("r1", { name: "First" })], more));
  host.show(() => (
    <div style={{ width }}>
      <DatabaseBlockView
        block={host.get("Tasks")}
        onUpdate={(change) => host.update("Tasks", change)}
        onRemove={() => {}}
      />
    </div>
  ));
  return () => host.close();
}

test("beside an open row the views of a board stay in reach, on one line with its tools", async () => {
  const close = await show(314, board);
  await expect.element(page.getByRole("button", { name: /Status/ }).first()).toBeVisible();
  await expect.poll(() => boxOf(".database-tabs")?.width).toBeGreaterThanOrEqual(60);
  // Two lines of tools would be taller than this.
  expect(boxOf(".database-bar")?.height).toBeLessThan(45);
  close();
});

test.each([
  ["whole tools", 1000, "full"],
  ["compact ones", 700, "compact"],
])("with %s, another view moves nothing below", async (_, width, place) => {
  const views = [
    { id: "all", name: "All of my tasks", view: "table" },
    { id: "status", name: "By their status", ...board },
    { id: "list", name: "As a list", view: "list" },
  ] as const;
  const close = await show(width, { views: [...views], activeViewId: "all" });
  await expect.element(page.getByRole("tab", { name: "As a list" })).toBeVisible();
  const height = () => boxOf(".database-bar")?.height;
  // Taken on the table view, before the board brings its additional Status button.
  const before = height();
  expect(document.querySelector<HTMLElement>(".database-bar")?.dataset.tools).toBe(place);
  await page.getByRole("tab", { name: "By their status" }).click();
  await expect.element(page.getByRole("button", { name: /Status/ }).first()).toBeVisible();
  expect(height()).toBe(before);
  const tabs = document.querySelector(".database-tabs") as HTMLElement;
  // Equal widths mean that no tab is out of sight and the line has nothing to scroll.
  expect(tabs.scrollWidth).toBe(tabs.clientWidth);
  close();
});

test.each([314, 570])(
  "%i pixels wide, one line has the shown view's whole name and all tools",
  async (width) => {
    const names = ["By their status", "All of my tasks", "As a list", "What is late"];
    const views = names.map((name) => ({ id: name, name, view: "table" }) as const);
    const sort = { columnId: "name", direction: "asc" } as const;
    // The active view is the second one, so showing the start of the line is not enough by itself.
    // The sort adds one more tool to the bar.
    const close = await show(width, { views, activeViewId: "All of my tasks", sort });
    await expect.element(page.getByRole("button", { name: "Name" }).first()).toBeVisible();
    const bar = () => boxOf(".database-bar");
    await expect.poll(() => bar()?.height).toBeLessThan(45);
    // How far the buttons stick out of the bar on the right; half a pixel is left for rounding.
    await expect
      .poll(() => (boxOf(".new-row-buttons")?.right ?? 0) - (bar()?.right ?? 0))
      .toBeLessThanOrEqual(0.5);
    // The shown tab must lie between both edges of the line, so that its name is not cut off.
    const [tabs, shown] = [boxOf(".database-tabs"), boxOf(".database-tab[data-active]")];
    expect(shown?.left).toBeGreaterThanOrEqual((tabs?.left ?? 0) - 0.5);
    expect(shown?.right).toBeLessThanOrEqual((tabs?.right ?? 0) + 0.5);
    close();
  },
);

test("in little room the wheel of a mouse leads to every view, keys to every layout, and tools stay within the table", async () => {
  const names = ["All of my tasks", "By their status", "As a list", "What is late"];
  const views = names.map((name) => ({ id: name, name, view: "table" }) as const);
  const sort = { columnId: "name", direction: "asc" } as const;
  const close = await show(252, { views, activeViewId: "All of my tasks", sort });
  await expect.element(page.getByRole("button", { name: "Name" }).first()).toBeVisible();
  await expect
    .poll(() => (boxOf(".new-row-buttons")?.right ?? 0) - (boxOf(".database-bar")?.right ?? 0))
    .toBeLessThanOrEqual(0.5);
  const line = document.querySelector(".database-tabs") as HTMLElement;
  // `dispatchEvent` answers false when a listener cancelled the event, so false means that the
  // line used the wheel itself and true that it left it to the page. The distance is large enough
  // to reach the end in one turn.
  const wheel = () => line.dispatchEvent(new WheelEvent("wheel", { deltaY: 2000, cancelable: true }));
  expect(wheel()).toBe(false);
  const last = page.getByRole("tab", { name: "What is late" });
  const { left, right } = last.element().getBoundingClientRect();
  // The middle of the part that can be seen: a tab from 100 to 200 in a line that begins at 140
  // gives 170.
  const middle = (Math.max(left, line.getBoundingClientRect().left) + right) / 2;
  const { top = 0 } = boxOf(".database-tabs") ?? {};
  // Being within the line is not enough; the topmost element at that point must belong to the tab,
  // so nothing covers it.
  expect(last.element().contains(document.elementFromPoint(middle, top + 18))).toBe(true);
  // Where the line ends, the page scrolls on.
  expect(wheel()).toBe(true);

  const search = page.getByRole("textbox", { name: "Search", exact: true });
  await search.fill("first");
  // The filled search field must not push the buttons out of the bar either.
  expect(boxOf(".new-row-buttons")?.right).toBeLessThanOrEqual((boxOf(".database-bar")?.right ?? 0) + 0.5);
  await search.fill("");
  await userEvent.keyboard("{Tab}{Tab}");
  // Two steps on from the search field, the keyboard stands on a button for a layout, even in this
  // little room.
  expect(document.activeElement).toBe(page.getByRole("button", { name: "Board", exact: true }).element());
  close();
});
