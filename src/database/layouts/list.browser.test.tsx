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
  expect(document.querySelector<HTMLElement>(".database-list")?.dataset.values).toBe(values);
  const lines = [...document.querySelectorAll(".list-row")].map((line) =>
    [...line.querySelectorAll(".list-value")].map((value) => value.getBoundingClientRect()),
  );
  expect(lines).toHaveLength(3);
  for (const line of lines) {
    expect(line.map(({ left }) => left)).toEqual(lines[0]?.map(({ left }) => left));
    expect(line.at(-1)?.right).toBeLessThanOrEqual(
      document.querySelector(".database-view")?.getBoundingClientRect().right ?? 0,
    );
  }
  host.close();
});
