/*
 * Draws a table that is too wide and too long for the window, then checks its width, its rows and
 * its cells as they would be printed. Print styles come from the emulated medium, the remaining
 * rows from the print events.
 */
import { afterEach, expect, test } from "vitest";
import { cdp, page } from "vitest/browser";
import { TestDatabases } from "../cells/hostFixture.tsx";
import { database, property, row } from "../engine/databaseFixture.ts";
import { DatabaseBlockView } from "./DatabaseBlockView.tsx";

/**
 * An empty string ends the emulation, so the next test is back on screen.
 */
const setMedia = (media: string) => cdp().send("Emulation.setEmulatedMedia", { media });
afterEach(() => setMedia(""));

test("a wide table is on paper with all its properties, and without what there is to press", async () => {
  await page.viewport(718, 800);
  const names = ["Name", "Status", "Owner", "Notes", "Place", "Price", "Last"];
  const columns = names.map((name) => property(name, "text", { width: 240 }));
  const notes = "More words than one line of a cell has room for, which nobody can scroll to on paper";
  // More rows than the 50 that are drawn on screen at first.
  const rows = Array.from({ length: 70 }, (_, index) => row(`r${index}`, { name: "First", notes }));
  const host = new TestDatabases(database("Tasks", columns, rows));
  host.show(() => (
    <DatabaseBlockView
      block={host.get("Tasks")}
      onUpdate={(change) => host.update("Tasks", change)}
      onRemove={() => {}}
    />
  ));
  const last = page.getByRole("textbox", { name: "Last" }).first();
  const end = () => last.element().getBoundingClientRect().right;
  await expect.poll(end).toBeGreaterThan(718);
  await setMedia("print");
  await expect.poll(end).toBeLessThanOrEqual(718);
  await expect.element(page.getByRole("button", { name: "New", exact: true })).not.toBeInTheDocument();

  // Emulating the medium fires no print events, so the test sends them itself.
  window.dispatchEvent(new Event("beforeprint"));
  const lines = () => document.querySelectorAll("tr[data-row-id]").length;
  // Read without polling: a browser prints right after the event, so all rows must be there by the
  // time it returns.
  expect(lines()).toBe(70);
  const note = page.getByRole("textbox", { name: "Notes" }).first().element();
  expect(note.clientHeight).toBeGreaterThan(40);
  // Nothing of the note is cut off: its content is no taller than its box.
  expect(note.scrollHeight).toBeLessThanOrEqual(note.clientHeight);
  window.dispatchEvent(new Event("afterprint"));
  await expect.poll(lines).toBe(50);
  host.close();
});
