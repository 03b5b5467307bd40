import { afterEach, expect, test } from "vitest";
import { page } from "vitest/browser";
import type { Row } from "../../../model/records.ts";
import { TestDatabases } from "../../cells/hostFixture.tsx";
import { database, property, row } from "../../engine/databaseFixture.ts";
import { DatabaseBlockView } from "../../views/DatabaseBlockView.tsx";

let host: TestDatabases;
afterEach(() => host.close());

const show = () =>
  host.show(() => (
    <DatabaseBlockView
      block={host.get("Plan")}
      onUpdate={(change) => host.update("Plan", change)}
      onRemove={() => {}}
    />
  ));

const find = (selector: string) => document.querySelector(selector) as HTMLElement;

/** Tells what lies there of a drag at a share of its height, as a mouse does. */
function drag(type: string, selector: string, dataTransfer: DataTransfer, share = 0.5): void {
  const { left, top, height } = find(selector).getBoundingClientRect();
  const place = { clientX: left + 5, clientY: top + share * height };
  find(selector).dispatchEvent(
    new DragEvent(type, { bubbles: true, cancelable: true, dataTransfer, ...place }),
  );
}

test("a card lands in the room that opened for it, and first when it comes in over the name of a column", async () => {
  const status = property("Status", "status", { options: ["Now", "Later"] });
  const rows = ["1", "2", "3", "4"].map((id) => row(id, { name: id, status: id === "4" ? "Later" : "Now" }));
  host = new TestDatabases(database("Plan", [property("Name", "text"), status], rows, { view: "board" }));
  show();
  await expect.element(page.getByRole("button", { name: "4" })).toBeVisible();
  const order = () =>
    host
      .get("Plan")
      .rows.map(({ id, cells }) => `${id} ${cells.status}`)
      .join(", ");

  const first = new DataTransfer();
  drag("dragstart", '[data-live-row="1"]', first);
  await expect.poll(() => find(".board-slot")).toBeTruthy();
  drag("dragover", '[data-live-row="2"]', first, 0.8);
  await expect.poll(() => find(".board-slot").nextElementSibling).toBe(find('[data-live-row="3"]'));
  drag("dragover", ".board-slot", first);
  drag("drop", ".board-slot", first);
  await expect.poll(order).toBe("2 Now, 1 Now, 3 Now, 4 Later");

  const second = new DataTransfer();
  drag("dragstart", '[data-live-row="4"]', second);
  await expect.poll(() => find(".board-slot")).toBeTruthy();
  drag("dragover", ".board-column-name", second);
  await expect.poll(() => find(".board-slot").nextElementSibling).toBe(find('[data-live-row="2"]'));
  drag("drop", ".board-column-name", second);
  await expect.poll(order).toBe("4 Now, 2 Now, 1 Now, 3 Now");

  // Carried on to the edge of the board it keeps the room that it has.
  const third = new DataTransfer();
  drag("dragstart", '[data-live-row="3"]', third);
  await expect.poll(() => find(".board-slot")).toBeTruthy();
  const later = ".board-column:nth-child(2)";
  await expect.element(page.getByRole("region", { name: "Later" })).toHaveClass("board-column");
  drag("dragover", later, third);
  await expect.poll(() => find(`${later} .board-slot`)).toBeTruthy();
  drag("dragover", ".database-board", third);
  drag("drop", ".database-board", third);
  await expect.poll(order).toContain("3 Later");

  // Somebody else moves a card that is being dragged: the browser tells nobody when it is let go.
  drag("dragstart", '[data-live-row="2"]', new DataTransfer());
  await expect.poll(() => find("[data-dragged]")).toBeTruthy();
  const moveAway = (one: Row) => (one.id === "2" ? { ...one, cells: { name: "2", status: "Later" } } : one);
  host.update("Plan", (latest) => ({ ...latest, rows: latest.rows.map(moveAway) }));
  const markAfterMove = () => {
    document.dispatchEvent(new PointerEvent("pointermove"));
    return find("[data-dragged], .board-slot");
  };
  await expect.poll(markAfterMove).toBeNull();
});

test("a board that gets its first status shows it, and no settings of it in the table later", async () => {
  host = new TestDatabases(database("Plan", [property("Name", "text")], [], { view: "board" }));
  show();
  await page.getByRole("button", { name: "Add status" }).click();
  await expect.element(page.getByRole("region", { name: "No status" })).toBeVisible();
  host.update("Plan", (latest) => ({ ...latest, view: "table" }));
  await expect.element(page.getByRole("columnheader", { name: "Status" })).toBeVisible();
  expect(find('[role="dialog"]')).toBeNull();
});

test("a card shows what stands in a cell for a number or a date, even where it is none", async () => {
  const price = property("Price", "number", { number: { format: "USD" } });
  const rows = ["n/a", 5].map((cell) => row(String(cell), { name: "x", price: cell, due: "soon" }));
  const columns = [property("Name", "text"), property("Status", "status"), price, property("Due", "date")];
  host = new TestDatabases(database("Plan", columns, rows, { view: "board" }));
  show();
  await expect.element(page.getByText("$5.00")).toBeVisible();
  await expect.element(page.getByText("n/a")).toBeVisible();
  await expect.element(page.getByText("soon").first()).toBeVisible();
});
