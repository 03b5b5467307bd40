import { expect, test } from "vitest";
import { looseCellValue } from "./looseCells.ts";

const people = [
  { id: "u1", name: "Anna", email: "anna@team.test" },
  { id: "u2", name: "anna" },
  { id: "u3", name: "Ben, Jr.", email: "ben@team.test" },
  ...Array.from({ length: 200 }, (_, at) => ({ id: `pupil_${at}`, name: `Pupil ${at}` })),
];

test.each<[string, string[] | undefined]>([
  ["ANNA, u2, Ben@team.test, anna", ["u1", "u2", "u3"]],
  ["ben, jr.", ["u3"]],
  ["anna, nobody", undefined],
  // Nobody else can do anything meanwhile.
  ["x,".repeat(500_000), undefined],
])("finds members by their ids, names and addresses (%#)", (names, ids) => {
  expect(looseCellValue({ type: "person" }, names, people)).toEqual(ids);
});
