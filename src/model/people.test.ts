import { afterEach, expect, test, vi } from "vitest";
import {
  followPeople,
  getMembers,
  getPeople,
  personAvatar,
  personName,
  setNamedPeople,
  setPeople,
} from "./people.ts";

const me = { id: "me", name: "Ann", avatar: "new.png" };
const members = [
  { id: "u1", name: "Bo" },
  { id: "u2", name: "" },
  { id: "u3", name: "Cy" },
];
afterEach(() => setPeople([], null));

test("the signed-in person is in the list once", () => {
  setPeople(members, me);
  expect(getPeople().map(({ id }) => id)).toEqual(["me", "u1", "u2", "u3"]);
  setPeople([...members, { ...me, avatar: "old.png" }], me);
  expect(getPeople().map(({ id }) => id)).toEqual(["u1", "u2", "u3", "me"]);
  expect([personAvatar("me"), personName("u2"), personName("gone"), personName("Dee Ray")]).toEqual([
    "new.png",
    "",
    "Former member",
    "Dee Ray",
  ]);
});

test("whoever shows names hears of a change, and only of a change", async () => {
  const heard = vi.fn();
  const stop = followPeople(heard);
  setPeople(members, me);
  const list = getPeople();
  setPeople(
    members.map((person) => ({ ...person })),
    { ...me },
  );
  expect(getPeople()).toBe(list);
  await Promise.resolve();
  expect(heard).toHaveBeenCalledOnce();
  stop();
  setPeople([], null);
  await Promise.resolve();
  expect(heard).toHaveBeenCalledOnce();
});

test("a page of another workspace brings its own people for as long as it is on screen", () => {
  setPeople(members, me);
  const before = getPeople();
  setNamedPeople([{ id: "u9", name: "Di" }]);
  // Meanwhile the account is looked up again.
  setPeople(members, me);
  expect([personName("u9"), personName("me"), personName("u1")]).toEqual(["Di", "Ann", "Former member"]);
  expect(getMembers()).toBe(before);
  setNamedPeople(null);
  expect(getPeople()).toBe(before);
});
