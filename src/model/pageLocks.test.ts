import { expect, test } from "vitest";
import { createDatabase } from "./constructors.ts";
import { withLocksOf } from "./pageLocks.ts";
import type { Page, Row } from "./records.ts";
import { page, paragraph } from "./workspaceFixture.ts";

const withRow = (row: Partial<Row>, id = "db"): Page =>
  page("home", [createDatabase("Tasks", [], "table", { id, rows: [{ id: "row", cells: {}, ...row }] })]);
const written = { blocks: [paragraph("words")] };

test("rows keep the locks that they have now", () => {
  const now = withRow({ passwordLocked: true });
  const kept = withLocksOf({ home: now }, { home: withRow({ ...written, locked: true }) });
  expect(kept.home?.blocks[0]).toMatchObject({ rows: [{ ...written, passwordLocked: true }] });
  expect(kept.home?.blocks[0]).not.toMatchObject({ rows: [{ locked: true }] });
});
