/*
 * Mounts lists in a browser and measures where their values end up, which only real layout can
 * tell. Each test sets the viewport first, then shows the list, waits for a name to be visible and
 * only then reads positions, since earlier ones could be those of an unfinished page. The host is
 * closed at the end of each test.
 */
import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { TestDatabases } from "../cells/hostFixture.tsx";
import { database, property, row } from "../engine/databaseFixture.ts";
import { DatabaseBlockView } from "../views/DatabaseBlockView.tsx";

const columns = [
  property("Name", "text"),
  property("Status", "status", { options: ["Not started", "Done"] }),
  property("Client", "text"),
  property("Budget", "number"),
];
/**
 * The first row has a text that must be cut to fit, and the second lacks a status and a client, so
 * a column has to hold its place without a value.
 */
const rows = [
  row("r1", {
    name: "Short",
    status: "Not started",
    client: "A name that is far too long for a list",
    budget: 5,
  }),
  row("r2", { name: "A longer title of a row", budget: 12000 }),
  row("r3", { name: "Third", status: "Done", client: "Kestrel", budget: 70 }),
];

// By the sums in useListLines, Status, Client and Budget need 95 + 75 + 60 and four gaps of 12,
// which is 278, or 478 with the titles. A width of 760 has room for both; 400 has room for the
// values alone.
test.each([
  ["behind the titles", 760, "behind"],
  ["below them", 400, "below"],
])("values of a property stand in one column %s", async (_, width, values) => {
  await page.viewport(1000, 700);
  const host = new TestDatabases(database("Tasks", columns, rows, { view: "list" }));
  host.show(() => (
    <div style={{ width }}>
      <DatabaseBlockView
        block={host.get("Tasks")}
        onUpdate={(change) => host.update("Tasks", change)}
        onRemove={() => {}}
      />
    </div>
  ));
  await expect.element(page.getByText("Kestrel")).toBeVisible();
  // useListLines writes this attribute after measuring the list.
  expect(document.querySelector<HTMLElement>(".database-list")?.dataset.values).toBe(values);
  const lines = [...document.querySelectorAll(".list-row")].map((line) =>
    [...line.querySelectorAll(".list-value")].map((value) => value.getBoundingClientRect()),
  );
  expect(lines).toHaveLength(3);
  for (const line of lines) {
    // Every line is held against the first. A line that left out its empty values would have fewer
    // edges and fail here.
    expect(line.map(({ left }) => left)).toEqual(lines[0]?.map(({ left }) => left));
    // The last value may not stick out of the view. Were the view not found, the limit would be 0
    // and the check would fail.
    expect(line.at(-1)?.right).toBeLessThanOrEqual(
      document.querySelector(".database-view")?.getBoundingClientRect().right ?? 0,
    );
  }
  host.close();
});

test("linked names stand whole as far as there is room", async () => {
  await page.viewport(1000, 700);
  const names = ["Studio Nord", "Kestrel & Partners", "A name that is far too long for a list"];
  const clients = database(
    "Clients",
    [property("Name", "text")],
    names.map((name) => row(name, { name })),
  );
  const client = property("Client", "relation", { relationDatabaseId: "Clients" });
  // The same name stands alone in one row and next to two others in the other.
  const linked = [row("r1", { client: names.slice(0, 1) }), row("r2", { client: names })];
  const tasks = database("Tasks", [property("Name", "text"), client], linked, { view: "list" });
  const host = new TestDatabases(tasks, clients);
  host.show(() => (
    <DatabaseBlockView
      block={host.get("Tasks")}
      onUpdate={(change) => host.update("Tasks", change)}
      onRemove={() => {}}
    />
  ));
  const studios = page.getByText("Studio Nord");
  // Waiting for the last match makes sure that a later one than the first is on the page before
  // both are measured.
  await expect.element(studios.last()).toBeVisible();
  const [alone, withOthers] = studios.elements().map((name) => name.getBoundingClientRect().width);
  // Equal widths mean that the long name beside it took no room from the short one.
  expect(withOthers).toBe(alone);
  host.close();
});
