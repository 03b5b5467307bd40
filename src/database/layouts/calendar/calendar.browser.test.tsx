/*
 * Drags a calendar entry in a real browser and reads the stored cell after the drops. The view and
 * the assertions share one host: a drop goes through onUpdate into it, and the row lookup reads
 * the result back from there.
 */
import { afterEach, expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { formatLocalDay } from "../../../model/dateValues.ts";
import { TestDatabases } from "../../cells/hostFixture.tsx";
import { database, property, row } from "../../engine/databaseFixture.ts";
import { DatabaseBlockView } from "../../views/DatabaseBlockView.tsx";

let host: TestDatabases;
afterEach(() => host.close());

test("an entry that is dropped keeps its time on its own day, and takes another day whole", async () => {
  const dayOfMonth = (day: number) => {
    // The dates lie in the current month, whichever day the test runs on.
    const now = new Date();
    return formatLocalDay(new Date(now.getFullYear(), now.getMonth(), day));
  };
  const timed = `${dayOfMonth(10)}T09:30`;
  const plan = database(
    "Plan",
    [property("Name", "text"), property("When", "date")],
    [row("r1", { name: "Interview", when: timed })],
    { view: "calendar" },
  );
  host = new TestDatabases(plan);
  host.show(() => (
    <DatabaseBlockView
      block={host.get("Plan")}
      onUpdate={(change) => host.update("Plan", change)}
      onRemove={() => {}}
    />
  ));
  const when = () => host.row("Plan", "r1").cells.when;
  const entry = page.getByRole("button", { name: "Interview" });
  await expect.element(entry).toBeVisible();
  const day = (wanted: number) => {
    // The weeks of a month also show days of its neighbours, so a number can stand in the grid
    // twice; cells marked as outside are passed over.
    const number = document.querySelector(`.calendar-day:not([data-outside]) [data-day="${wanted}"]`);
    return page.elementLocator(number as Element);
  };
  // Two drops that must change nothing: on the entry's own day, and on the entry itself.
  await userEvent.dragAndDrop(entry, day(10));
  await userEvent.dragAndDrop(entry, entry);
  expect(when()).toBe(timed);
  await userEvent.dragAndDrop(entry, day(12));
  await expect.poll(when).toBe(dayOfMonth(12));
});
