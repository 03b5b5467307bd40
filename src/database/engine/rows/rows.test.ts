import { expect, test } from "vitest";
import { database, property, row } from "../databaseFixture.ts";
import { moveById } from "./moveById.ts";
import { insertRow, insertRowBelow, newRow } from "./newRow.ts";

const status = property("Status", "status", { options: ["Not started", "In progress", "Done"] });
const columns = [property("Name", "text"), status, property("Due", "date"), property("Who", "person")];
const numbered = (numbers: (number | undefined)[], nextRowNumber?: number) =>
  database(
    "d",
    columns,
    numbers.map((number, index) => row(`r${index}`, {}, { number })),
    { nextRowNumber },
  );

test.each([
  [[1, 2, 7], 4, 8],
  [[undefined, undefined, undefined], undefined, 4],
  [[1, 2], 9, 9],
  [[], undefined, 1],
])("after rows %j, with %j noted as the next, comes %i", (numbers, next, number) => {
  const block = numbered(numbers, next);
  const added = newRow(block);
  expect([added.number, insertRow(block, added).nextRowNumber]).toEqual([number, number + 1]);
});

test("a template fills what the row does not say itself", () => {
  const block = numbered([]);
  const template = row("t", { status: "Done", due: "@today", who: ["@me", "u2", "u1"] }, { icon: "★" });
  const making = { userId: "u1", now: new Date(2024, 4, 3).getTime() };
  const plain = newRow(block, {}, template, making);
  expect(plain).toMatchObject({ createdBy: "u1", icon: "★", createdAt: making.now });
  expect(plain.cells).toEqual({ status: "Done", due: "2024-05-03", who: ["u1", "u2"] });
  for (const asked of ["In progress", "Not started"]) {
    expect(newRow(block, { status: asked }, template, making).cells.status).toBe(asked);
  }
  expect(newRow(block, {}, null, making).cells).toEqual({ status: "Not started" });
});

test("rows go below the one they belong to", () => {
  const block = numbered([1, 2]);
  const ids = (above: string) => insertRowBelow(block, row("new"), above).rows.map(({ id }) => id);
  expect([ids("r0"), ids("gone")]).toEqual([
    ["r0", "new", "r1"],
    ["new", "r0", "r1"],
  ]);
});

test.each([
  ["a", "c", true, "bca"],
  ["a", "c", false, "bac"],
  ["c", "a", false, "cab"],
  ["a", "a", true, undefined],
  ["x", "a", true, undefined],
  ["a", "x", true, undefined],
])("%s moved to %s", (id, target, after, order) => {
  const list = [..."abc"].map((letter) => ({ id: letter }));
  expect(
    moveById(list, id, target, after)
      ?.map((item) => item.id)
      .join(""),
  ).toBe(order);
});
