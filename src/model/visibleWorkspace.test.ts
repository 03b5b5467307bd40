import { expect, test } from "vitest";
import { indexDatabases } from "./databaseIndex.ts";
import { moveToTrash } from "./operations/trash.ts";
import { withPage } from "./pageMap.ts";
import type { DatabaseBlock, Page, Row, Workspace } from "./records.ts";
import { isWithheld, visibleWorkspace } from "./visibleWorkspace.ts";
import { deepFreeze, page, paragraph, workspace } from "./workspaceFixture.ts";

const secretText = "what nobody may read";
const secret = () => [paragraph("s", secretText)];

function database(id: string, rows: Row[], rest: Partial<DatabaseBlock> = {}): DatabaseBlock {
  const columns = [{ id: "name", name: "Name", type: "text" as const }];
  return { id, type: "database", title: id, view: "table", columns, rows, ...rest };
}

const row = (id: string, rest: Partial<Row> = {}): Row => ({ id, cells: { name: id }, ...rest });

const deals = database("deals", [row("d1", { cells: { name: secretText }, blocks: secret() })], {
  templates: [row("t1", { cells: { name: secretText } })],
});
const tasks = database("tasks", [
  row("open", { blocks: [paragraph("p")] }),
  row("shut", {
    ...{ passwordLocked: true, icon: "🔑", blocks: secret(), cover: secretText },
    comments: [{ id: "c", authorId: "u", authorName: "U", text: secretText, createdAt: 1 }],
  }),
  row("nested", { blocks: [database("inner", [row("deep", { passwordLocked: true, blocks: secret() })])] }),
]);
const notes: Workspace = deepFreeze(
  workspace([
    page("plain", [paragraph("a"), database("cities", [row("c1", { blocks: [paragraph("b")] })])]),
    page("vault", [...secret(), deals], {
      passwordLocked: true,
      icon: "🔒",
      cover: secretText,
      sortOrder: 3,
    }),
    page("below", secret(), { parentId: "vault", locked: true }),
    page("work", [paragraph("w"), tasks]),
  ]),
);
const seen = visibleWorkspace(notes, false);
const rowsOf = (pages: Workspace["pages"], id: string) => indexDatabases(pages).get(id)?.block.rows ?? [];

test("nothing behind the notes password is left, and everything else is", () => {
  const trashed = visibleWorkspace(moveToTrash(notes, "below"), false);
  expect(JSON.stringify([seen, trashed])).not.toContain(secretText);
  expect(trashed.trash[0]?.page).toMatchObject({ title: "below", blocks: [] });

  const { vault, below, plain } = seen.pages as Record<string, Page>;
  expect(vault).toMatchObject({ title: "vault", icon: "🔒", sortOrder: 3, passwordLocked: true });
  expect(below).toMatchObject({ title: "below", parentId: "vault", locked: true, blocks: [] });
  expect([vault, below, plain].map((one) => isWithheld(one as Page))).toEqual([true, true, false]);
  expect(rowsOf(seen.pages, "deals")).toEqual([{ id: "d1", cells: { name: "Locked" } }]);
  expect(rowsOf(seen.pages, "tasks")[1]).toEqual({
    ...{ id: "shut", cells: { name: "shut" }, icon: "🔑", passwordLocked: true },
  });
});

test("what hides nothing is the same object", () => {
  expect(visibleWorkspace(notes, true)).toBe(notes);
  const open = workspace([page("a", [paragraph("b")]), page("t", [database("d", [row("r")])])]);
  expect(visibleWorkspace(open, false)).toBe(open);
  expect(seen.pages.plain).toBe(notes.pages.plain);
  expect(rowsOf(seen.pages, "tasks")[0]).toBe(tasks.rows[0]);
  expect(visibleWorkspace(notes, false)).toBe(seen);
  expect(visibleWorkspace(seen, false)).toBe(seen);
});

test("after an edit in one page everything else is the same object as before", () => {
  const plain = { ...(notes.pages.plain as Page), blocks: [paragraph("a", "ab")], updatedAt: 2 };
  const typed = visibleWorkspace(withPage(notes, plain), false);
  expect(typed.pages.plain).toBe(plain);
  const others = ({ plain: _typed, ...rest }: Workspace["pages"]) => Object.values(rest);
  for (const [index, one] of others(typed.pages).entries()) expect(one).toBe(others(seen.pages)[index]);

  const renamed = { ...tasks, rows: tasks.rows.with(0, row("open", { cells: { name: "new" } })) };
  const work = { ...(notes.pages.work as Page), blocks: [paragraph("w"), renamed] };
  const after = visibleWorkspace(withPage(notes, work), false);
  const [first, ...rest] = rowsOf(after.pages, "tasks");
  expect(first?.cells.name).toBe("new");
  for (const [index, one] of rest.entries()) expect(one).toBe(rowsOf(seen.pages, "tasks")[index + 1]);
});

test("a lock that comes or goes counts at once, for the pages below too", () => {
  const opened = withPage(notes, { ...(notes.pages.vault as Page), passwordLocked: false });
  const view = visibleWorkspace(opened, false);
  expect(view.pages.below).toBe(notes.pages.below);
  const again = visibleWorkspace(withPage(opened, notes.pages.vault as Page), false);
  expect(again.pages.below).toBe(seen.pages.below);
});

test("indexes of the whole workspace and of the visible one keep each other's databases", () => {
  const [whole, visible] = [indexDatabases(notes.pages), indexDatabases(seen.pages)];
  const typed = withPage(notes, { ...(notes.pages.plain as Page), updatedAt: 9 });
  expect(indexDatabases(typed.pages)).toBe(whole);
  expect(indexDatabases(visibleWorkspace(typed, false).pages)).toBe(visible);
});
