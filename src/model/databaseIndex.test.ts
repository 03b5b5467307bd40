import { expect, test } from "vitest";
import { createColumn, createDatabase, createPageRecord } from "./constructors.ts";
import { hideLockedRows, indexDatabases, pageOfDatabase } from "./databaseIndex.ts";
import { createBlock } from "./kinds/textKinds.ts";

test("an edit beside a database keeps the index and its entries the same objects", () => {
  const tasks = createDatabase("Tasks", [createColumn("Task", "text")], "table");
  const notes = createDatabase("Notes", [createColumn("Note", "text")], "table");
  const home = createPageRecord("Home", "", null, [createBlock("paragraph", "a"), tasks]);
  const other = createPageRecord("Other", "", null, [notes]);
  const index = indexDatabases({ [home.id]: home, [other.id]: other });
  expect([...index.keys()]).toEqual([tasks.id, notes.id]);

  const typed = { ...home, blocks: [createBlock("paragraph", "ab"), tasks], updatedAt: 1 };
  expect(indexDatabases({ [home.id]: typed, [other.id]: other })).toBe(index);

  const renamed = indexDatabases({ [home.id]: { ...home, title: "House" }, [other.id]: other });
  expect(renamed).not.toBe(index);
  expect(renamed.get(tasks.id)?.pageTitle).toBe("House");
  expect(renamed.get(notes.id)).toBe(index.get(notes.id));

  const moved = { [home.id]: { ...home, blocks: [] }, [other.id]: { ...other, blocks: [notes, tasks] } };
  expect(pageOfDatabase(moved, tasks.id)?.id).toBe(other.id);
  expect(pageOfDatabase(moved, "gone")).toBeUndefined();
});

test("the rows of a database on the page of a locked row are hidden with that page", () => {
  const columns = [createColumn("Name", "text")];
  const cells = { [columns[0]?.id ?? ""]: "Sara" };
  const pay = createDatabase("Pay", columns, "table", { rows: [{ id: "sara", cells }] });
  const rows = [{ id: "r", cells: {}, blocks: [pay], passwordLocked: true }];
  const staff = createDatabase("Staff", columns, "table", { rows });
  const home = createPageRecord("Home", "", null, [staff]);
  const index = hideLockedRows(indexDatabases({ [home.id]: home }));
  expect(index.get(staff.id)?.block).toBe(staff);
  expect(Object.values(index.get(pay.id)?.block.rows[0]?.cells ?? {})).toEqual(["Locked"]);
});
