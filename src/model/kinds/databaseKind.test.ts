import { afterEach, expect, test } from "vitest";
import { blockSearchEntries, blocksToPlainText } from "../blocks/plainText.ts";
import { createDatabase } from "../constructors.ts";
import { setPeople } from "../people.ts";
import { databaseKind } from "./databaseKind.ts";

afterEach(() => setPeople([], null));

test("the first rows of a new database tell who made them, and when", () => {
  setPeople([], { id: "me", name: "Mia" });
  const before = Date.now();
  const { rows } = databaseKind.make();
  expect(rows).toHaveLength(3);
  for (const { createdBy, createdAt = 0 } of rows) {
    expect(createdBy).toBe("me");
    expect(createdAt).toBeGreaterThanOrEqual(before);
  }
});

test("cells are read by the names of people, and never by ids", () => {
  const database = createDatabase("Projects", [], "table", {
    columns: [
      { id: "name", name: "Name", type: "text" },
      { id: "lead", name: "Lead", type: "person" },
      { id: "client", name: "Client", type: "relation" },
    ],
    rows: [{ id: "r", cells: { name: "Rebrand", lead: ["usr_1", "usr_gone"], client: ["row_1"] } }],
  });
  const blocks = [database];
  const texts = () => blockSearchEntries(blocks).map(({ text }) => text);
  expect(texts()).toEqual(["Projects", "Rebrand"]);
  // The members of a workspace are known a moment after its pages.
  setPeople([{ id: "usr_1", name: "Sara Winter" }], null);
  expect(texts()).toEqual(["Projects", "Rebrand · Sara Winter"]);
  expect(blocksToPlainText(blocks)).toEqual(["Projects", "Rebrand · Sara Winter"]);
});

test("the search shows dates as cells do", () => {
  const columns = [
    { id: "name", name: "Name", type: "text" as const },
    { id: "due", name: "Due", type: "date" as const },
  ];
  const rows = [{ id: "r", cells: { name: "Call", due: "2026-12-27T13:30" } }];
  const [, row] = blockSearchEntries([createDatabase("Plan", [], "table", { columns, rows })]);
  expect(row?.text).toMatch(/^Call · Dec 27, 2026 1:30\sPM$/);
});
