import { expect, test } from "vitest";
import { createColumn, createDatabase, createRow } from "../../../src/model/constructors.ts";
import { indexDatabases } from "../../../src/model/databaseIndex.ts";
import { atOnce } from "../../frame/turns.ts";
import { page } from "../integrationFixture.ts";
import { RowReading, type RowWish } from "./rowRecords.ts";

const name = createColumn("Name", "text");
const people = createDatabase("People", [name], "table");
const ids = ["Zoe", "adam", "Mia"].map((who) => createRow(people, { [name.id]: who }, undefined, 1).id);
const [place, team] = [
  createColumn("Place", "number"),
  createColumn("Team", "relation", { relationDatabaseId: people.id }),
];
const tasks = createDatabase("Tasks", [place, team], "table");
/** Every fourth row has no team, and every third of the others two. */
for (let at = 0; at < 2500; at++) {
  const linked = at % 3 === 0 ? [ids[2], ids[0]] : [ids[at % 3]];
  createRow(
    tasks,
    { [place.id]: (at * 7) % 2500, ...(at % 4 && { [team.id]: linked as string[] }) },
    undefined,
    1,
  );
}
const index = indexDatabases({ page: page("page", { blocks: [tasks, people] }) });

function find(wish: RowWish): [string, number][] {
  const held: number[] = [];
  const reading = new RowReading(tasks, index, [], (bytes) => held.push(bytes));
  const records = atOnce(reading.records(atOnce(reading.find(wish))));
  const titles = records.map(({ properties }) => (properties.Team ?? []) as { title: string }[]);
  expect(held).toHaveLength(titles.flat().length);
  return records.map(({ properties }, at) => [
    (titles[at] ?? []).map(({ title }) => title).join(", "),
    properties.Place as number,
  ]);
}

test("thousands of rows are sorted by one property after the other, those without a value last", () => {
  const all = find({});
  const order = ["adam", "Mia", "Mia, Zoe", "Zoe", ""];
  const expected = all.toSorted(([one, a], [other, b]) => order.indexOf(one) - order.indexOf(other) || b - a);
  const byTeam = { property: team, direction: "asc" } as const;
  const byPlace = { property: place, direction: "desc" } as const;
  expect(find({ sort: [byTeam, byPlace, { ...byTeam, direction: "desc" }] })).toEqual(expected);
});

test("rows meet all that is asked of one property", () => {
  const both = (...wishes: unknown[]) =>
    find({ filter: wishes.map((equals) => ({ property: team, equals })) }).map(([who]) => who);
  expect(new Set(both("MIA", "zoe"))).toEqual(new Set(["Mia, Zoe"]));
  expect(both("Mia", ids[0])).toEqual(both(["zoe", "mia"]));
  expect(new Set(both(""))).toEqual(new Set([""]));
  expect(both("Mia", null)).toEqual([]);
});
