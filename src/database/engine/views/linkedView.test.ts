import { expect, test } from "vitest";
import type { DatabaseBlock, ViewLayout } from "../../../model/records.ts";
import { database, property, row } from "../databaseFixture.ts";
import { changedLayout, changedSource, linkedDatabase } from "./linkedView.ts";

const source = database("d", [property("Name", "text")], [row("r")], {
  title: "Tasks",
  sort: { columnId: "name", direction: "asc" },
  views: [{ id: "v", name: "All", view: "table" }],
  defaultTemplateId: "t",
  galleryCard: "cover",
});
const layout: ViewLayout = { id: "linked", name: "Mine", view: "board", groupColumnId: "name" };
const shown = linkedDatabase(source, layout);

test("a linked view shows the rows of a database in its own layout", () => {
  const { sort: _sort, views: _views, ...rest } = source;
  expect(shown).toEqual({ ...rest, title: "Mine", view: "board", groupColumnId: "name" });
  expect(linkedDatabase(source, layout)).toBe(shown);
});

test("edits reach the layout or the database, whichever they concern", () => {
  const sorted: DatabaseBlock = { ...shown, title: "Ours", sort: { columnId: "name", direction: "desc" } };
  expect(changedLayout(layout, shown, sorted)).toMatchObject({
    id: "linked",
    name: "Ours",
    sort: sorted.sort,
  });
  expect(changedSource(source, shown, sorted)).toBe(source);

  const { defaultTemplateId: _gone, ...plain } = shown;
  const renamed = { ...plain, columns: [property("Task", "text")], frozenColumnId: "task" };
  expect(changedLayout(layout, shown, renamed)).toBe(layout);
  // Somebody added a row meanwhile.
  const newer = { ...source, rows: [row("r"), row("r2")] };
  const written = changedSource(newer, shown, renamed);
  expect(written).toMatchObject({ title: "Tasks", columns: renamed.columns, rows: newer.rows });
  expect(written.frozenColumnId).toBe("task");
  expect(written).not.toHaveProperty("defaultTemplateId");
});
