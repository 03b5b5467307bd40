import { afterEach, expect, test } from "vitest";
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
