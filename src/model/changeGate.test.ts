/*
 * Applies edits to one shared workspace and checks which authors the gate lets through with the
 * result. An edit is a function from the old workspace to the new one, and the gate sees only
 * those two states, never the operation between them. The helpers build such functions for a page,
 * its first block or a row; the table pairs them with one verdict letter per author. The last two
 * tests look at what a refusal carries and at a notes password that was given. Since the fixture
 * is shared, edits have to return a new workspace and leave it untouched.
 */
import { expect, test } from "vitest";
import { type Author, findRefusal } from "./changeGate.ts";
import { createColumn, createDatabase } from "./constructors.ts";
import { changePageBlocks, changePages } from "./operations/changePages.ts";
import { updateDatabase } from "./operations/databases.ts";
import { movePage } from "./operations/movePage.ts";
import { addPages, renamePage } from "./operations/pages.ts";
import { moveToTrash } from "./operations/trash.ts";
import { withPage } from "./pageMap.ts";
import type { Block, Page, Row, Workspace } from "./records.ts";
import { deepFreeze, page, paragraph, workspace } from "./workspaceFixture.ts";

const rows: Row[] = [
  { id: "open", cells: { name: "Open" }, blocks: [paragraph("words")] },
  { id: "locked", cells: { name: "Locked" }, blocks: [paragraph("words")], locked: true },
  { id: "secret", cells: { name: "Secret" }, blocks: [paragraph("words")], passwordLocked: true },
];
/**
 * The id is fixed because the cells above are keyed by "name"; createColumn alone would give a new
 * one.
 */
const database = createDatabase("Tasks", [{ ...createColumn("Name", "text"), id: "name" }], "table", {
  id: "db",
  rows,
});
/**
 * Stands on "held" for its sub-page "below", so moving that page changes the blocks of a locked
 * page without changing its words.
 */
const link: Block = { id: "link", type: "page", pageId: "below" };
/**
 * The order of blocks on "held" matters: `write` replaces the first, and `slice(0, 2)` in the
 * table drops just the link. "deeper" has no lock of its own and is covered only through its
 * parent "hidden".
 */
const start = deepFreeze(
  workspace([
    page("free", [paragraph("f", "words")]),
    page("held", [paragraph("h", "words"), database, link], { locked: true, title: "Held" }),
    page("below", [paragraph("b", "words")], { parentId: "held" }),
    page("hidden", [paragraph("s", "words")], { passwordLocked: true, title: "Hidden" }),
    page("deeper", [], { parentId: "hidden" }),
  ]),
);

const set = (id: string, part: Partial<Page>) => (now: Workspace) =>
  withPage(now, { ...(now.pages[id] as Page), ...part });
const write = (id: string) => (now: Workspace) =>
  changePageBlocks(now, id, (blocks) => blocks.with(0, paragraph("new", "other")))[0];
/**
 * Changes a row wherever its database stands; null deletes the row.
 */
const changeRow = (id: string, part: Partial<Row> | null) => (now: Workspace) =>
  updateDatabase(now, "db", (one) => ({
    ...one,
    rows: one.rows.flatMap((row) => {
      if (row.id !== id) return [row];
      // An empty list makes flatMap drop the row.
      return part ? [{ ...row, ...part }] : [];
    }),
  }))[0];
const otherWords = { blocks: [paragraph("words", "other")] };
/**
 * Touches columns and filters but no row's blocks, so the lock of "held" has nothing to hold.
 */
const arrange = (now: Workspace) =>
  updateDatabase(now, "db", (one) => ({
    ...one,
    columns: [...one.columns, createColumn("More", "text")],
    filters: [],
  }))[0];

/** Whom a change is refused, and why: "l" is for locked, "p" for the notes password, "-" for a change that passes. */
test.each<[name: string, change: (now: Workspace) => Workspace, verdicts: string]>([
  //                                                            person, undo, add-on, agent
  ["a free page", write("free"), "----"],
  ["the text of a locked page", write("held"), "llll"],
  [
    "the text of a locked page while it is unlocked",
    (now) => set("held", { locked: false })(write("held")(now)),
    "llll",
  ],
  [
    "an empty line on a locked page",
    (now) => changePageBlocks(now, "held", (blocks) => [...blocks, paragraph("e", "")])[0],
    "llll",
  ],
  [
    "a locked page among others",
    (now) =>
      changePages(now, [
        { ...(now.pages.free as Page), title: "x" },
        { ...(now.pages.held as Page), blocks: [] },
      ])[0],
    "llll",
  ],
  ["the lock itself", set("held", { locked: undefined }), "--ll"],
  ["the title of a locked page", (now) => renamePage(now, "held", "Other"), "-lll"],
  ["the look of a locked page", set("held", { icon: "🌊", cover: "x", smallText: true }), "----"],
  ["a comment on a locked page", set("held", { comments: [] }), "----"],
  ["rows and properties on a locked page", arrange, "----"],
  ["a value of a locked row", changeRow("locked", { cells: { name: "x" } }), "----"],
  ["words of a row on a locked page", changeRow("open", otherWords), "----"],
  ["words of a locked row", changeRow("locked", otherWords), "llll"],
  ["a locked row that is deleted", changeRow("locked", null), "-lll"],
  ["a link that leaves a locked page with its page", (now) => movePage(now, "below", null), "----"],
  ["a link that comes to a locked page", (now) => movePage(now, "free", "held"), "----"],
  [
    "a link alone, which takes its page to the trash",
    (now) => changePageBlocks(now, "held", (blocks) => blocks.slice(0, 2))[0],
    "llll",
  ],
  ["a locked page that goes to the trash", (now) => moveToTrash(now, "held"), "----"],
  ["a locked page that is gone", () => workspace([]), "llpp"],
  ["a page behind the notes password", write("hidden"), "--pp"],
  ["the lock of the notes password", set("hidden", { passwordLocked: false }), "--pp"],
  ["a page below one", set("deeper", { icon: "🌊" }), "--pp"],
  ["a new page below one", (now) => addPages(now, [page("new", [], { parentId: "hidden" })]), "--pp"],
  ["a page that goes there", set("free", { parentId: "hidden" }), "--pp"],
  ["a value of a row behind the notes password", changeRow("secret", { cells: { name: "x" } }), "----"],
  ["its words", changeRow("secret", otherWords), "--pp"],
])("%s", (_name, change, verdicts) => {
  const after = change(start);
  // findRefusal itself gives only "locked" or "password"; the other keys complete the type of
  // `reason`.
  const reasons = { locked: "l", password: "p", viewer: "v", closed: "c" };
  // Without `notesUnlocked`, an add-on is held by the notes password just as the agent is.
  const verdictFor = (by: Author) => {
    const refusal = findRefusal(start, after, { by });
    return refusal ? reasons[refusal.reason] : "-";
  };
  // The authors must stand in the order of the letters. With all pages gone the result is "llpp":
  // the password check comes first and stops add-on and agent at "hidden", while person and undo
  // skip it and are stopped at "held".
  expect((["person", "undo", "addon", "agent"] as const).map(verdictFor).join("")).toBe(verdicts);
  // Both pass before the states are compared, so this holds for every case in the table.
  expect([verdictFor("earlier"), verdictFor("import")]).toEqual(["-", "-"]);
});

test("a refusal names the page, or the row as it opens as a page", () => {
  const refusalOf = (change: (now: Workspace) => Workspace) =>
    findRefusal(start, change(start), { by: "agent" });
  expect(refusalOf(write("held"))).toMatchObject({
    page: { id: "held", title: "Held" },
    message: "“Held” is locked. Unlock it first.",
  });
  // The row stays locked here; its changed blocks alone cause the refusal. The id joins those of
  // database and row.
  expect(refusalOf(changeRow("locked", otherWords))?.page).toEqual({ id: "row:db:locked", title: "Locked" });
  expect(refusalOf(write("hidden"))?.message).toBe("“Hidden” is locked with your notes password.");
});

test("add-ons enter what needs the notes password once it was given, the agent never", () => {
  // "hidden" has no ordinary lock, so only the password check can refuse this edit.
  const after = write("hidden")(start);
  const passes = (by: Author) => findRefusal(start, after, { by, notesUnlocked: true }) === null;
  expect([passes("addon"), passes("agent"), passes("app")]).toEqual([true, false, false]);
});
