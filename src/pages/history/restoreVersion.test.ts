import { expect, test } from "vitest";
import { moveToTrash } from "../../model/operations/trash.ts";
import type { AddonBlock, Block, DatabaseBlock, Page, Row } from "../../model/records.ts";
import { deepFreeze, page, paragraph, workspace } from "../../model/workspaceFixture.ts";
import { withoutLockedRows } from "./lockedRows.ts";
import { restorePageVersion, restoreRowVersion } from "./restoreVersion.ts";

const linkTo = (pageId: string): Block => ({ id: `to-${pageId}`, type: "page", pageId });
const tasks = (...rows: Row[]): DatabaseBlock => ({
  id: "tasks",
  type: "database",
  title: "Tasks",
  view: "table",
  columns: [{ id: "name", name: "Name", type: "text" }],
  rows,
});
const row = (id: string, text: string, rest: Partial<Row> = {}): Row => ({
  id,
  cells: { name: id },
  blocks: [paragraph(`${id}-text`, text)],
  ...rest,
});

/** Restores a version of the page "a" in a workspace that nothing may change in place. */
function restore(version: Page, pages: Page[], change = (all: ReturnType<typeof workspace>) => all) {
  const [{ pages: after }, trashed] = restorePageVersion(deepFreeze(change(workspace(pages))), "a", version);
  expect(trashed).toEqual([]);
  return after;
}
const rowsOf = (shown = page("none")) => (shown.blocks as [DatabaseBlock])[0].rows;

test("brings back title, icon and text, and leaves the rest of the page as it is", () => {
  const now = page("a", [paragraph("new")], { title: "New", icon: "🌊", smallText: true, comments: [] });
  const after = restore(page("a", [paragraph("old")], { title: "Old", fullWidth: true }), [now]);
  expect(after.a).toEqual({
    ...now,
    title: "Old",
    icon: "",
    blocks: [paragraph("old")],
    updatedAt: expect.anything(),
  });
});

test("sub-pages made since stay, and those thrown away since return", () => {
  const later = page("later", [], { parentId: "a" });
  const gone = page("gone", [], { parentId: "a" });
  const now = page("a", [paragraph("new"), linkTo("later")]);
  const after = restore(page("a", [linkTo("gone")]), [now, later, gone], (all) => moveToTrash(all, "gone"));
  expect(Object.keys(after).sort()).toEqual(["a", "gone", "later"]);
  expect(after.a?.blocks.map((block) => block.type === "page" && block.pageId)).toEqual(["gone", "later"]);
});

test("what moved to another page since comes back as a copy", () => {
  const moved = paragraph("moved", "Walked away");
  const after = restore(page("a", [paragraph("stays"), moved]), [
    page("a", [paragraph("stays")]),
    page("b", [moved]),
  ]);
  const [first, second] = after.a?.blocks ?? [];
  expect(first?.id).toBe("stays");
  expect(second).toMatchObject({ content: "Walked away" });
  expect(second?.id).not.toBe("moved");
  expect(after.b?.blocks).toEqual([moved]);
});

test("pages of locked rows are in no version, and none is lost by bringing one back", () => {
  const secret = { passwordLocked: true };
  const before = page("a", [
    tasks(row("was", "hidden then", secret), row("open", "readable"), row("now", "not yet hidden")),
  ]);
  const stored = { ...before, blocks: withoutLockedRows(before.blocks) };
  expect(JSON.stringify(stored)).not.toContain("hidden then");
  const present = [
    row("was", "open now"),
    row("open", "changed"),
    row("now", "hidden now", { ...secret, cells: { name: "renamed" } }),
    row("later", "hidden later", secret),
    row("new", "goes"),
  ];
  const rows = rowsOf(restore(stored, [page("a", [tasks(...present)])]).a);
  expect(rows).toEqual([
    present[0],
    before.blocks[0]?.type === "database" && before.blocks[0].rows[1],
    { ...present[2], cells: { name: "now" } },
    present[3],
  ]);
});

test("a row gets its title, icon and text back and keeps its other values", () => {
  const cells = { name: "New", due: "2026-01-01" };
  const all = workspace([page("a", [tasks(row("r", "new", { cells, icon: "🌊" }), row("other", "same"))])]);
  const version = page("a", [paragraph("old")], { title: "Old" });
  const [after] = restoreRowVersion(deepFreeze(all), "a", { databaseId: "tasks", rowId: "r" }, version);
  const [restored, other] = rowsOf(after.pages.a);
  expect(restored).toEqual({
    id: "r",
    cells: { name: "Old", due: "2026-01-01" },
    blocks: [paragraph("old")],
    updatedAt: expect.any(Number),
  });
  expect(other).toBe(rowsOf(all.pages.a)[1]);
});

test("bringing a version back takes nothing from what was studied since", () => {
  const space = (newPerDay: number, n: number): AddonBlock => ({
    ...{ id: "s", type: "addon", addon: "study", kind: "space", schemaVersion: 1 },
    data: { v: 1, newPerDay, days: { "2026-03-01": { n } } },
  });
  const [then, now] = [page("a", [space(5, 1)]), page("a", [paragraph("new"), space(20, 9)])];
  expect(restore(then, [now]).a?.blocks).toEqual([space(5, 9)]);
  expect(restore(then, [page("a")]).a?.blocks).toEqual([space(5, 1)]);
});
