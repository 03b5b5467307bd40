import { expect, test } from "vitest";
import { createDatabase } from "./constructors.ts";
import { moveToTrash } from "./operations/trash.ts";
import { findLockedChange, withLocksOf } from "./pageLocks.ts";
import type { Page, Row } from "./records.ts";
import { page, paragraph, workspace } from "./testWorkspaces.ts";

const withRow = (row: Partial<Row>, id = "db"): Page =>
  page("home", [createDatabase("Tasks", [], "table", { id, rows: [{ id: "row", cells: {}, ...row }] })]);
const written = { blocks: [paragraph("words")] };
const lockedPage = (one: Page): Page => ({ ...one, locked: true });

test.each([
  ["words of a row that is locked", withRow({ ...written, locked: true }), withRow({}), true],
  ["words of another row", withRow(written), withRow({ locked: true }), false],
  ["a value of a locked row", withRow({ locked: true, cells: { a: 2 } }), withRow({ updatedAt: 1 }), false],
  ["a database that is not there", withRow({ ...written, locked: true }), page("home"), false],
  ["words of a row on a locked page", lockedPage(withRow(written)), lockedPage(withRow({})), false],
  ["words of a row before its page was locked", lockedPage(withRow(written)), withRow({}), true],
  ["a locked page without its database", lockedPage(withRow({})), lockedPage(page("home")), true],
  ["a locked page that is not there", page("home", [], { locked: true }), page("other"), true],
  [
    "the place of a locked page",
    page("home", [], { locked: true }),
    page("home", [], { parentId: "x" }),
    false,
  ],
])("going back to %s", (_name, before, after, isHeld) => {
  expect(findLockedChange(workspace([before]), workspace([after])) !== null).toBe(isHeld);
});

test("a locked page may go to the trash, where its words are kept", () => {
  const before = workspace([page("home", [], { locked: true })]);
  expect(findLockedChange(before, moveToTrash(before, "home"))).toBeNull();
});

test("rows keep the locks that they have now", () => {
  const now = withRow({ passwordLocked: true });
  const kept = withLocksOf({ home: now }, { home: withRow({ ...written, locked: true }) });
  expect(kept.home?.blocks[0]).toMatchObject({ rows: [{ ...written, passwordLocked: true }] });
  expect(kept.home?.blocks[0]).not.toMatchObject({ rows: [{ locked: true }] });
});
