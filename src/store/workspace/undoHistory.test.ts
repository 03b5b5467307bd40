/*
 * Checks the undo history by playing both sides of shared work. A test calls record with the state
 * before an own edit, and noteRemoteChange with the states before and after somebody else's. It
 * then reads previous, next or stateFor to see where undo or redo would lead, and goBack takes the
 * step, given the state that is being left. What the tests ask throughout is that one's own work
 * is turned back and the work of others stays.
 */
import { expect, test } from "vitest";
import { createDatabase } from "../../model/constructors.ts";
import { deleteForever, moveToTrash } from "../../model/operations/trash.ts";
import { withPage } from "../../model/pageMap.ts";
import type { Block, Workspace } from "../../model/records.ts";
import { deepFreeze, page, paragraph, workspace } from "../../model/workspaceFixture.ts";
import { merging } from "../merging.ts";
import { UndoHistory, undoLimit } from "./undoHistory.ts";

await merging.fetch();

const start = deepFreeze(workspace([page("a", [paragraph("a1", "")]), page("b")]));
/**
 * Replaces the whole page by one with a single paragraph. Writing to "a" reuses the block id "a1",
 * so two versions differ in the text of one block, not in their blocks.
 */
const write = (into: Workspace, id: string, text: string) =>
  withPage(into, { ...page(id), blocks: [paragraph(`${id}1`, text)] });

/** Edits at given times: "c" may coalesce, "i" belongs to one composed word, "r" is recorded by itself, "u" undoes. */
test.each([
  ["c0 c100 c200", 1],
  ["c0 c100 c800", 2],
  ["c0 c600 c1200 c1800 c2400 c2600", 2],
  ["c0 r100 c200", 3],
  ["r0 c100", 2],
  ["c0 c100 u c200", 1],
  // The clock was set back.
  ["c9000 c0 c100", 2],
  ["c0 i900 i1800 i9000 c9100", 3],
])("%s leaves %i steps", (script, steps) => {
  // The scripts pin the limits: a gap of 600 still joins and one of 700 starts a new step. Six
  // edits with no gap above 600 nevertheless leave two steps, so a run cannot grow for ever. Parts
  // of one composed word join even across 7200, and nothing joins a step recorded by itself.
  const history = new UndoHistory();
  for (const word of script.split(" ")) {
    if (word === "u") history.goBack(start);
    else
      history.record(
        start,
        !word.startsWith("r"),
        10_000 + Number(word.slice(1)),
        word.startsWith("i") ? 1 : 0,
      );
  }
  let count = 0;
  for (; history.canUndo; count++) history.goBack(start);
  expect(count).toBe(steps);
});

test("only the newest steps are kept", () => {
  const history = new UndoHistory();
  // One step more than the limit is recorded, so the state with text "0" has to fall out and "1"
  // becomes the oldest.
  for (let edit = 0; edit <= undoLimit; edit++) {
    history.record(write(start, "a", String(edit)), false, edit * 10_000);
  }
  let oldest: Workspace | undefined;
  // previous is read before goBack takes the step away, so the last value read is the oldest
  // state.
  for (; history.canUndo; history.goBack(start)) oldest = history.previous;
  expect(oldest?.pages.a?.blocks).toEqual([paragraph("a1", "1")]);
});

test("undo and redo turn back one's own work and keep what others wrote, however much that is", () => {
  const history = new UndoHistory();
  history.record(start, false, 1);
  let current = write(start, "b", "mine");
  for (let change = 1; change <= 150; change++) {
    const next = write(current, "a", `theirs ${change}`);
    history.noteRemoteChange(current, next);
    current = next;
  }
  const undone = history.previous as Workspace;
  // Page "b" is the very object from the start, while "a" has the last of the 150 remote texts.
  expect(undone.pages.b).toBe(start.pages.b);
  expect(undone.pages.a).toBe(current.pages.a);
  history.goBack(current);
  // The remote change now lands on the undone state, and redo has to carry it as well: "a" with
  // the later text, "b" with "mine" again.
  const later = write(undone, "a", "theirs again");
  history.noteRemoteChange(undone, later);
  expect(history.next?.pages).toEqual({ a: later.pages.a, b: current.pages.b });
});

test("undo keeps all that others wrote on a page while one's own words went on there", () => {
  const history = new UndoHistory();
  const lines = (...texts: string[]) =>
    withPage(start, { ...page("a"), blocks: texts.map((text, at) => paragraph(`a${at}`, text)) });
  const states = [
    lines("", "", ""),
    lines("mi", "", ""),
    lines("mi", "theirs", ""),
    lines("mine", "theirs", ""),
    lines("mine", "theirs", "again"),
  ] as const;
  history.record(states[0], true, 1);
  history.noteRemoteChange(states[1], states[2]);
  // Only 99 after the first record, so both own edits are one step. Undoing it empties the first
  // line from "mine" to "" and leaves "theirs" and "again".
  history.record(states[2], true, 100);
  history.noteRemoteChange(states[3], states[4]);
  expect(history.previous?.pages.a?.blocks).toEqual(lines("", "theirs", "again").pages.a?.blocks);
});

test("undo of a deletion keeps what somebody wrote in the page, which brought it back", () => {
  const history = new UndoHistory();
  const before = write(start, "a", "Flour");
  history.record(before, false, 1);
  const deleted = moveToTrash(before, "a");
  // Somebody's edit won over the deletion: the page is back among the root pages and the trash is
  // empty.
  const written = { ...write(deleted, "a", "Flour and water"), rootPageIds: ["a", "b"], trash: [] };
  history.noteRemoteChange(deleted, written);
  expect(history.previous?.pages.a?.blocks).toEqual(written.pages.a?.blocks);
});

test("undo of deleting a page for good keeps what somebody wrote in it, which brought it back", () => {
  const history = new UndoHistory();
  const thrown = moveToTrash(write(start, "a", "Flour"), "a");
  history.record(thrown, false, 1);
  const gone = deleteForever(thrown, "a");
  const back = { ...write(gone, "a", "Flour and water"), rootPageIds: ["a", "b"] };
  history.noteRemoteChange(gone, back);
  const undone = history.previous;
  expect([undone?.pages.a?.blocks, undone?.trash]).toEqual([back.pages.a?.blocks, []]);
});

test("redo of deleting a page for good leaves it in the trash when somebody wrote in it there", () => {
  const history = new UndoHistory();
  const thrown = moveToTrash(start, "a", 5);
  history.record(thrown, false, 1);
  // goBack gets the state without the page, so redo would delete it for good. The remote text then
  // arrives while the page lies in the trash.
  history.goBack(deleteForever(thrown, "a"));
  const written = moveToTrash(write(start, "a", "theirs"), "a", 5);
  history.noteRemoteChange(thrown, written);
  expect(history.stateFor("redo", written)?.trash).toEqual(written.trash);
});

test("undo takes no page away in which somebody else has written, and none that it needs or its link", () => {
  const history = new UndoHistory();
  history.record(start, false, 1);
  const link: Block = { id: "link", type: "page", pageId: "c" };
  const made = workspace([
    page("a", [paragraph("a1", "mine"), link]),
    page("b"),
    page("c", [], { parentId: "a" }),
    page("d", [], { parentId: "c" }),
    page("e"),
  ]);
  // Somebody else writes in "d" only. Undo would remove "c", "d" and "e", but "d" has to stay, and
  // with it its parent "c" and the link to "c" in "a". Only "e" goes, along with the word "mine".
  const current = withPage(made, page("d", [paragraph("d1", "theirs")], { parentId: "c" }));
  history.noteRemoteChange(made, current);
  const undone = history.stateFor("undo", current) as Workspace;
  expect(Object.keys(undone.pages).sort()).toEqual(["a", "b", "c", "d"]);
  expect(undone.pages.d).toBe(current.pages.d);
  expect(undone.pages.a?.blocks).toEqual([paragraph("a1", ""), link]);
  expect(undone.rootPageIds).toEqual(["a", "b"]);
});

test("after a new edit there is nothing to redo: it would write over that edit", () => {
  const history = new UndoHistory();
  history.record(start, false, 1);
  history.goBack(write(start, "a", "mine"));
  expect(history.canRedo).toBe(true);
  // This edit starts from the undone state, so the redo step from before it has to go.
  history.record(start, true, 2);
  expect([history.canRedo, history.next]).toEqual([false, undefined]);
});

test("undo leaves alone what somebody else put in place of one's own value", () => {
  const withCount = (count: number | undefined) => {
    const rows = [{ id: "r", cells: { count } }];
    const columns = [{ id: "count", name: "Count", type: "number" as const }];
    const database = { ...createDatabase("Tasks", [], "table", { id: "db", rows }), columns };
    return withPage(start, { ...page("a"), blocks: [database] });
  };
  const history = new UndoHistory();
  // The own edit set the count from nothing to 1, then somebody made it 2. Undo finds a value that
  // is not its own and leaves the 2.
  const [mine, theirs] = [withCount(1), withCount(2)];
  history.record(withCount(undefined), false, 1);
  history.noteRemoteChange(mine, theirs);
  expect(history.previous?.pages.a?.blocks).toEqual(theirs.pages.a?.blocks);
});
