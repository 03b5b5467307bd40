/*
 * Checks which rows count as samples of a first build, which of them may be cleared later, and how
 * suggestions are read from a reply. The helpers make small workspaces whose rows differ only in
 * id and time of change, so that the steps of a build can be set beside what people did meanwhile.
 */
import { expect, test } from "vitest";
import { databasesIn } from "../../../model/databaseIndex.ts";
import type { DatabaseBlock, Row, Workspace } from "../../../model/records.ts";
import { page, workspace } from "../../../model/workspaceFixture.ts";
import { parseSuggestions } from "./parseSuggestions.ts";
import { clearSampleRows, collectSampleRows } from "./sampleRows.ts";

const row = (id: string, updatedAt: number): Row => ({ id, cells: { name: id }, updatedAt });

const database = (id: string, rows: Row[]): DatabaseBlock => ({
  id,
  type: "database",
  title: id,
  view: "table",
  columns: [{ id: "name", name: "Name", type: "text" }],
  rows,
});

/**
 * Replaces one page and keeps the others as the same objects, on which the identity checks below
 * rely.
 */
const withRows = (before: Workspace, pageId: string, id: string, rows: Row[]): Workspace => ({
  ...before,
  pages: { ...before.pages, [pageId]: page(pageId, [database(id, rows)]) },
});

const rowIds = ({ pages }: Workspace, pageId: string) =>
  databasesIn(pages[pageId]?.blocks ?? []).flatMap(({ rows }) => rows.map(({ id }) => id));

test("samples are the rows of the build, and neither what people added nor what they wrote over", () => {
  const old = workspace([page("Old", [database("old", [row("mine", 1)])])]);
  const [one, two, three, theirs] = [row("one", 10), row("two", 10), row("three", 18), row("theirs", 15)];
  const overwritten = { ...two, updatedAt: 15 };
  const built = withRows(old, "New", "new", [one, two]);
  // Somebody writes while it still builds.
  const written = withRows(built, "New", "new", [one, overwritten, theirs]);
  const grown = withRows(written, "New", "new", [one, overwritten, theirs, three]);
  const extended = withRows(grown, "Old", "old", [row("mine", 1), row("added", 20)]);
  // The second change starts from what was written in between, not from the end of the first. So
  // "theirs" is in no change as a new row and is not a sample.
  const changes = [
    { before: old, after: built },
    { before: written, after: grown },
    { before: grown, after: extended },
  ];
  const samples = collectSampleRows(changes, extended);
  // "two" is out because its time went from 10 to 15 after it was built, and "added" because its
  // database was there before the build.
  expect(samples).toEqual({ new: ["one", "three"] });

  const later = withRows(extended, "New", "new", [row("one", 40), theirs, three]);
  const cleared = clearSampleRows(later, { samples, builtAt: 30 });
  // "one" stays, as it was changed at 40, after builtAt 30. "three", last changed at 18, goes.
  expect(rowIds(cleared, "New")).toEqual(["one", "theirs"]);
  expect(cleared.pages.Old).toBe(later.pages.Old);
  // With nothing left to clear, the same workspace comes back and not a copy.
  expect(clearSampleRows(cleared, { samples, builtAt: 30 })).toBe(cleared);
});

test("at most three lines behind arrows become suggestions", () => {
  // The bare arrow and the arrow in the middle of a line give nothing, the bold marks are dropped,
  // and "Sort" would be the fourth.
  const reply = "Done.\n → Add a budget\n→\n→  **Remind** me\nBudget → none\n→ Group\n→ Sort";
  expect(parseSuggestions(reply)).toEqual(["Add a budget", "Remind me", "Group"]);
  expect(parseSuggestions("Done.")).toEqual([]);
});
