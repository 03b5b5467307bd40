import { expect, test } from "vitest";
import type { Column, DatabaseBlock, Page } from "../records.ts";
import { page, workspace } from "../workspaceFixture.ts";
import { applyDrafts } from "./mergeWorkspaces.ts";

/** Rows of one database that are linked with each other, such as "a:bc b:a c:a". */
function linked(rows: string): Page {
  const database: DatabaseBlock = {
    id: "people",
    type: "database",
    title: "People",
    view: "table",
    columns: [
      { id: "name", name: "Name", type: "text" },
      { id: "friends", name: "Friends", type: "relation", relationDatabaseId: "people" },
    ],
    rows: rows.split(" ").map((row) => {
      const [id = "", friends = ""] = row.split(":");
      return { id, cells: { friends: [...friends] } };
    }),
  };
  return page("page", [database]);
}

const linksOf = ({ blocks }: Page) =>
  (blocks[0] as DatabaseBlock).rows.map(({ id, cells }) => `${id}:${(cells.friends as string[]).join("")}`);

test.each([
  // A row that one side linked and deleted lives on because the other linked it, too.
  ["a: b: c:", "a:c b:", "a: b:c c:b", "a:c b:c c:ba"],
  // Each side deleted a row that the other linked.
  ["a: b: c:", "a:b b:a", "a: c:b", "a:b b:ac c:b"],
])("links %s that became %s here and %s there are %s", (before, here, there, after) => {
  const draft = { page: linked(here), base: linked(before) };
  const merged = applyDrafts(workspace([linked(there)]), [draft]);
  expect(linksOf(merged.pages.page as Page).sort()).toEqual(after.split(" "));
});

/** Two databases on one page whose rows link to each other: those of "a" have one link at most. */
function paired(...links: Record<string, string[]>[]): Page {
  const blocks = ["a", "b"].map((id, at): DatabaseBlock => {
    const other = at === 0 ? "b" : "a";
    const relation: Column = {
      ...{ id: `to-${other}`, name: other, type: "relation" },
      ...{ relationDatabaseId: other, relationPairColumnId: `to-${id}` },
      ...(at === 0 && { relationLimit: "one" }),
    };
    const rows = Object.entries(links[at] ?? {}).map(([row, ids]) => ({
      id: row,
      cells: { [relation.id]: ids },
    }));
    return { id, type: "database", title: "", view: "table", columns: [relation], rows };
  });
  return page("page", blocks);
}

test("a link that only one side shows stays when two people link other rows", () => {
  const base = paired({ a1: [], a2: [], a3: [] }, { b1: [], b2: [], b3: ["a3"] });
  const here = paired({ a1: ["b1"], a2: [], a3: [] }, { b1: ["a1"], b2: [], b3: ["a3"] });
  const there = paired({ a1: [], a2: ["b2"], a3: [] }, { b1: [], b2: ["a2"], b3: ["a3"] });
  const merged = applyDrafts(workspace([there]), [{ page: here, base }]);
  expect(merged.pages.page).toMatchObject(
    paired({ a1: ["b1"], a2: ["b2"], a3: [] }, { b1: ["a1"], b2: ["a2"], b3: ["a3"] }),
  );
});

test("links one way whose other side was deleted stay when two people link other rows", () => {
  const lessons = (rows: string) => {
    const linkedRows = linked(rows);
    const [database] = linkedRows.blocks as [DatabaseBlock];
    const columns = database.columns.map((column) => ({ ...column, relationLimit: "one" as const }));
    return { ...linkedRows, blocks: [{ ...database, columns }] };
  };
  const draft = { page: lessons("a:b b:c c: d:e e:d f: g:"), base: lessons("a:b b:c c: d: e: f: g:") };
  const merged = applyDrafts(workspace([lessons("a:b b:c c: d: e: f:g g:f")]), [draft]);
  expect(linksOf(merged.pages.page as Page)).toEqual("a:b b:c c: d:e e:d f:g g:f".split(" "));
});
