import { afterEach, expect, test } from "vitest";
import { cdp, page } from "vitest/browser";
import { TestDatabases } from "../cells/hostFixture.tsx";
import { database, property, row } from "../engine/databaseFixture.ts";
import { DatabaseBlockView } from "./DatabaseBlockView.tsx";

const setMedia = (media: string) => cdp().send("Emulation.setEmulatedMedia", { media });
afterEach(() => setMedia(""));

test("a wide table is on paper with all its properties, and without what there is to press", async () => {
  await page.viewport(718, 800);
  const names = ["Name", "Status", "Owner", "Notes", "Place", "Price", "Last"];
  const columns = names.map((name) => property(name, "text", { width: 240 }));
  const host = new TestDatabases(database("Tasks", columns, [row("r1", { name: "First", last: "The end" })]));
  host.show(() => (
    <DatabaseBlockView
      block={host.get("Tasks")}
      onUpdate={(change) => host.update("Tasks", change)}
      onRemove={() => {}}
    />
  ));
  const last = page.getByRole("textbox", { name: "Last" });
  const end = () => last.element().getBoundingClientRect().right;
  await expect.poll(end).toBeGreaterThan(718);
  await setMedia("print");
  await expect.poll(end).toBeLessThanOrEqual(718);
  await expect.element(page.getByRole("button", { name: "New", exact: true })).not.toBeInTheDocument();
  host.close();
});
