/*
 * Checks how a database switches, orders, edits and deletes its views, given that the settings of
 * the view shown lie on the database itself and those of the others in its list. `fresh` has
 * filters but no list, so its single view is derived from the block. `three` shows B as a board
 * although its list still calls B a table, which reveals whether present settings win over stored
 * ones. Many checks use `toBe`, since a call that changes nothing must return the same database.
 */
import { expect, test } from "vitest";
import type { Column, DatabaseBlock, ViewLayout } from "../records.ts";
import {
  activeViewIdOf,
  addView,
  applyViews,
  changeInView,
  deleteView,
  listViews,
  moveView,
  renameView,
  selectView,
  setColumnHidden,
  showLayout,
  shownProperties,
} from "./savedViews.ts";

const columns: Column[] = [
  { id: "name", name: "Name", type: "text" },
  { id: "tag", name: "Tag", type: "select", hidden: true },
  { id: "due", name: "Due", type: "date" },
];
const database = (settings: Partial<DatabaseBlock>): DatabaseBlock => ({
  id: "d",
  type: "database",
  title: "",
  view: "table",
  columns,
  rows: [],
  ...settings,
});
const filters = [{ id: "f", columnId: "tag", operator: "is", value: "A" }];
const fresh = database({ filters });
const layout = (id: string): ViewLayout => ({ id, name: id, view: "table" });
const three = database({
  views: ["A", "B", "C"].map(layout),
  activeViewId: "B",
  view: "board",
});
const ids = (block: DatabaseBlock) =>
  listViews(block)
    .map(({ id }) => id)
    .join("");

test("a database without saved views has one, named after its layout", () => {
  expect(listViews(fresh)).toEqual([{ id: "default", name: "Table", view: "table", filters }]);
  expect(deleteView(fresh, "default")).toBe(fresh);
  const renamed = renameView(fresh, "default", "Mine");
  // Naming puts the view into the list without choosing it; the first of the list counts as shown
  // anyway.
  expect(renamed).not.toHaveProperty("activeViewId");
  expect(listViews(renamed)[0]?.name).toBe("Mine");
});

test("a new view is a plain table, and the settings of the one left behind come back with it", () => {
  const added = addView(fresh, "new");
  expect(added).not.toHaveProperty("filters");
  // The derived view counts too, so the new one is number 1 + 1 = 2.
  expect([added.views?.map(({ name }) => name), activeViewIdOf(added)]).toEqual([["Table", "View 2"], "new"]);
  expect(selectView(added, "default").filters).toBe(filters);
  expect([selectView(added, "gone"), selectView(added, "new")]).toEqual([added, added]);
});

test("views are moved behind those to the right and before those to the left", () => {
  // Without A the list is B, C, and A goes in at index 2, where C stood: BCA. C goes in at index
  // 0: CAB.
  expect([ids(moveView(three, "A", "C")), ids(moveView(three, "C", "A"))]).toEqual(["BCA", "CAB"]);
  expect(activeViewIdOf(moveView(three, "A", "C"))).toBe("B");
  expect([moveView(three, "A", "A"), moveView(three, "A", "gone")]).toEqual([three, three]);
});

test("the view to the left of a deleted one shows", () => {
  expect(activeViewIdOf(deleteView(three, "B"))).toBe("A");
  // Nothing stands to the left of A, so the view that followed it shows. B is a board here because
  // selecting A first wrote the present settings of B into the list.
  expect(deleteView(selectView(three, "A"), "A")).toMatchObject({ activeViewId: "B", view: "board" });
  expect(ids(deleteView(three, "C"))).toBe("AB");
});

test("a list of views from elsewhere shows its first where the present one is gone", () => {
  expect(applyViews(three, [layout("X"), layout("Y")])).toMatchObject({ activeViewId: "X", view: "table" });
  expect(applyViews(three, [layout("X"), layout("B")]).activeViewId).toBe("B");
});

test("hiding turns the flags of properties into the view's list", () => {
  const hidden = setColumnHidden(fresh, "due", true);
  // The tag is hidden by its own flag, so it has to enter the view's first list, or hiding the due
  // date would reveal it.
  expect(hidden.hiddenColumnIds).toEqual(["tag", "due"]);
  expect(setColumnHidden(hidden, "tag", false).hiddenColumnIds).toEqual(["due"]);
  expect(setColumnHidden(hidden, "due", true)).toBe(hidden);
  // Once a view has a list, the flag of the tag no longer counts, and the title shows even when
  // listed as hidden.
  expect(shownProperties({ ...fresh, hiddenColumnIds: ["name"] }).map(({ id }) => id)).toEqual([
    "name",
    "tag",
    "due",
  ]);
});

test("whoever writes in a view changes it and the rows, and not what everybody else is shown", () => {
  const held = layout("A");
  const onBoard = { ...three, filters };
  const shown = showLayout(onBoard, held);
  expect(shown).toMatchObject({ view: "table", activeViewId: "A" });
  expect(shown).not.toHaveProperty("filters");
  const rows = [{ id: "r", cells: {} }];
  const written = changeInView(onBoard, held, (latest) => ({ ...latest, rows }));
  // The edit saw A, a table without filters, yet only its rows reach the block; B keeps its board
  // and filters.
  expect(written).toMatchObject({ rows, view: "board", activeViewId: "B", filters });

  const sort = { columnId: "name", direction: "asc" } as const;
  const sorted = changeInView(onBoard, held, (latest) => ({ ...latest, sort }));
  expect(sorted).not.toHaveProperty("sort");
  expect(listViews(sorted)[0]).toEqual({ ...held, sort });

  expect(changeInView(onBoard, held, (latest) => latest)).toBe(onBoard);
  // Choosing another view is the one edit that changes what everybody is shown.
  expect(changeInView(onBoard, held, (latest) => selectView(latest, "C")).activeViewId).toBe("C");
  // Others made another layout of this very view, which still names it, or deleted it.
  const table = { id: "default", name: "Table", view: "table" } as const;
  // The view held is still a table while the block is a list by now. The edit left the layout
  // alone, so the newer one stays.
  const inList = changeInView(database({ view: "list" }), table, (latest) => ({ ...latest, rows }));
  expect(inList).toEqual(database({ view: "list", rows }));
  const inGallery = changeInView(inList, table, (latest) => ({ ...latest, view: "gallery" }));
  expect(listViews(inGallery)).toEqual([{ id: "default", name: "Gallery", view: "gallery" }]);
  // Renaming lists the view, so this merges entry by entry: the name comes from the edit, the
  // layout from the block.
  const named = changeInView(inList, table, (latest) => renameView(latest, "default", "Mine"));
  expect(listViews(named)).toEqual([{ id: "default", name: "Mine", view: "list" }]);
  const gone = deleteView(onBoard, "A");
  // The edit must not bring the deleted view back.
  expect(ids(changeInView(gone, held, (latest) => ({ ...latest, rows })))).toBe("BC");
});
