import { expect, test } from "vitest";
import type { DatabaseBlock, Page } from "../records.ts";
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
