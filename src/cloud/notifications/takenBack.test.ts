import { expect, test } from "vitest";
import { createColumn, createDatabase, createPageRecord, createRow } from "../../model/constructors.ts";
import { createBlock } from "../../model/kinds/textKinds.ts";
import { isTakenBack } from "./takenBack.ts";

test("what is made in a row is looked for there, on whatever page it is shown", () => {
  const who = createColumn("Who", "person");
  const database = createDatabase("Tasks", [createColumn("Name", "text"), who], "table");
  const row = createRow(database, { [who.id]: ["bob"] }, undefined, 1);
  row.blocks = [createBlock("paragraph", "Ask @[user:bob.first|Bob]")];
  const pages = { p: { ...createPageRecord("Plan", "", null, [{ ...database, rows: [row] }]), id: "p" } };
  const entry = { teamId: "t", pageId: "another", blockId: database.id, rowId: row.id };
  const assigned = (userId: string, rowId = row.id) =>
    isTakenBack(pages, { ...entry, rowId, kind: "assign", userIds: [userId], key: "assign" });
  const mentioned = (nonce: string) =>
    isTakenBack(pages, { ...entry, kind: "mention", userIds: ["bob"], key: `mention:b:${nonce}` });

  expect([assigned("bob"), assigned("eve"), assigned("bob", "gone")]).toEqual([false, true, true]);
  expect([mentioned("first"), mentioned("second")]).toEqual([false, true]);
  const button = {
    ...entry,
    kind: "mention" as const,
    userIds: ["bob"],
    key: "button:b:1",
    rowId: undefined,
  };
  expect(isTakenBack({}, button)).toBe(false);
});
