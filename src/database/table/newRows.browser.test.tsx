import { expect, test } from "vitest";
import { cdp, page, userEvent } from "vitest/browser";
import { TestDatabases } from "../cells/hostFixture.tsx";
import { database, property, row } from "../engine/databaseFixture.ts";
import { DatabaseBlockView } from "../views/DatabaseBlockView.tsx";

test("Enter leads from a new row on to another one, and never into the row that somebody else is naming", async () => {
  const now = Date.now();
  const theirs = { ...row("theirs", { name: "" }), createdBy: "somebody", createdAt: now, updatedAt: now };
  const rows = [row("first", { name: "First" }), theirs];
  const host = new TestDatabases(database("Tasks", [property("Name", "text")], rows));
  host.show(() => (
    <DatabaseBlockView
      block={host.get("Tasks")}
      onUpdate={(change) => host.update("Tasks", change)}
      onRemove={() => {}}
    />
  ));
  await userEvent.click(page.getByRole("button", { name: "Insert a row below" }).first());
  await userEvent.keyboard("Second{Enter}Third{Enter}");
  const titles = () => host.get("Tasks").rows.map(({ cells }) => cells.name);
  await expect.poll(titles).toEqual(["First", "Second", "Third", ""]);
  host.close();
});

test("What is typed on the line for new rows begins one, as after the name of an empty database", async () => {
  const host = new TestDatabases(database("Tasks", [property("Name", "text")], []));
  host.show(() => (
    <DatabaseBlockView
      block={host.get("Tasks")}
      onUpdate={(change) => host.update("Tasks", change)}
      onRemove={() => {}}
    />
  ));
  await userEvent.click(page.getByRole("textbox", { name: "Name of the database" }));
  await userEvent.keyboard("{Enter}First{Enter}Second{Enter}");
  const titles = () => host.get("Tasks").rows.map(({ cells }) => cells.name);
  await expect.poll(titles).toEqual(["First", "Second"]);

  // An input method needs a field to compose in, and knows only that one.
  for (const [composed, accepted] of [
    ["にほん", "日本"],
    ["かんこく", "韓国"],
  ]) {
    const text = composed ?? "";
    await cdp().send("Input.imeSetComposition", {
      text,
      selectionStart: text.length,
      selectionEnd: text.length,
    });
    await cdp().send("Input.insertText", { text: accepted ?? "" });
    await userEvent.keyboard("{Enter}");
  }
  await expect.poll(titles).toEqual(["First", "Second", "日本", "韓国"]);
  host.close();
});
