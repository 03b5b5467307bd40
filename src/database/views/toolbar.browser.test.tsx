import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { TestDatabases } from "../cells/hostFixture.tsx";
import { database, property, row } from "../engine/databaseFixture.ts";
import { DatabaseBlockView } from "./DatabaseBlockView.tsx";

test("beside an open row the views of a board stay in reach, on one line with its tools", async () => {
  await page.viewport(1200, 800);
  const columns = [property("Name", "text"), property("Status", "status", { options: ["Done"] })];
  const host = new TestDatabases(
    database("Tasks", columns, [row("r1", { name: "First" })], { view: "board", boardColumnId: "status" }),
  );
  host.show(() => (
    <div style={{ width: 314 }}>
      <DatabaseBlockView
        block={host.get("Tasks")}
        onUpdate={(change) => host.update("Tasks", change)}
        onRemove={() => {}}
      />
    </div>
  ));
  await expect.element(page.getByRole("button", { name: /Status/ }).first()).toBeVisible();
  const boxOf = (selector: string) => document.querySelector(selector)?.getBoundingClientRect();
  await expect.poll(() => boxOf(".database-tabs")?.width).toBeGreaterThanOrEqual(60);
  expect(boxOf(".database-bar")?.height).toBeLessThan(45);
  host.close();
});
