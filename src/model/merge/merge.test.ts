/*
 * Feeds small hand-built pages, blocks and workspaces, and then random edits, through the merge
 * functions and compares the outcome with a literal result or a rule that must hold. A typical
 * case derives a local and a remote version from one base and passes them in that order, since the
 * local side wins where two values cannot be joined. Several cases swap the sides, because both
 * devices have to arrive at the same result. Where toBe stands instead of toEqual, the very same
 * object must come back. The random tests start from frozen bases, so a merge that wrote into its
 * input would throw.
 */
import fc from "fast-check";
import { describe, expect, test } from "vitest";
import { mapInnerLists } from "../blocks/blockWalk.ts";
import { type DropPlace, moveBlocks } from "../blocks/moveBlocks.ts";
import { selectView } from "../blocks/savedViews.ts";
import { mapShared } from "../mapShared.ts";
import { deleteForever, moveToTrash } from "../operations/trash.ts";
import { withPage } from "../pageMap.ts";
import type { AddonBlock, Block, DatabaseBlock, Page, Workspace } from "../records.ts";
import { createStarterWorkspace } from "../starter/starterWorkspace.ts";
import { deepFreeze, page, paragraph, workspace } from "../workspaceFixture.ts";
import { deepEqual } from "./deepEqual.ts";
import { mergeBlock, mergeBlockLists } from "./mergeBlocks.ts";
import { joinRestored } from "./mergeDocument.ts";
import { mergeLocalIntoCloud } from "./mergeLocalIntoCloud.ts";
import { mergePage } from "./mergePages.ts";
import { applyDrafts } from "./mergeWorkspaces.ts";
import { changeBetween, rebaseWorkspace, replayChanges } from "./rebase.ts";

test("equality counts a key without a value as absent", () => {
  expect(deepEqual({ a: 1, b: undefined }, { a: 1 })).toBe(true);
  expect(deepEqual([1, 2], [2, 1])).toBe(false);
  // Null is a value of its own, so a key that holds it differs from a missing one.
  expect(deepEqual({ a: null }, {})).toBe(false);
});

/** Blocks as "A B:new": ids with a changed text behind a colon. */
const list = (text: string): Block[] =>
  text
    .split(" ")
    .filter(Boolean)
    .map((item) => paragraph(item.split(":")[0] ?? "", item));
/**
 * Since list() puts the whole item into the text and only the part before the colon into the id,
 * "A:1" shows which block it is and who changed it, and the string also fixes the order.
 */
const show = (blocks: Block[]) =>
  blocks.map((block) => ("content" in block ? block.content : block.id)).join(" ");

// Rows one to three: a deletion holds against an untouched block, but a block written on survives
// it, whichever side deleted. In the fourth, D was added behind A and follows A to its new place.
// In the fifth, both append at the same spot, and the local block comes first. In the last, both
// sides add a block with the same id X; it stays one block, whose text is "X:1 2", not two blocks.
test.each([
  ["A B C", "A C", "A B C:2", "A C:2"],
  ["A B C", "A C", "A B:2 C", "A B:2 C"],
  ["A B C", "A B:1 C", "A C", "A B:1 C"],
  ["A B C", "C A B", "A D B C", "C A D B"],
  ["A", "A X", "A Y", "A X Y"],
  ["A", "A X:1", "A X:2", "A X:1 2"],
])("from %s: here %s, there %s → %s", (base, local, remote, merged) => {
  expect(show(mergeBlockLists(list(base), list(local), list(remote)))).toBe(merged);
});

test("a text that becomes another kind of text keeps what the other side wrote", () => {
  const heading: Block = { id: "A", type: "heading1", content: "A" };
  const edited = paragraph("A", "A b");
  const both = { ...heading, content: "A b" };
  // The kind comes from one side and the words from the other, so the heading gets "A b". The next
  // line swaps the sides and expects the same.
  expect(mergeBlock(paragraph("A"), heading, edited)).toEqual(both);
  expect(mergeBlock(paragraph("A"), edited, heading)).toEqual(both);
  const divider: Block = { id: "A", type: "divider" };
  // A divider has no text that could take up the words, so the local block is kept as a whole,
  // here the divider and in the swapped case the edited paragraph.
  expect(mergeBlock(paragraph("A"), divider, edited)).toBe(divider);
  expect(mergeBlock(paragraph("A"), edited, divider)).toBe(edited);
});

test("fields with words in them merge like lines, those that are a whole stay as they are here", () => {
  const picture = (caption: string, width = 100) =>
    ({ id: "i", type: "image", caption, alt: "", width }) as unknown as Block;
  // "at dawn" goes behind "Sea" and "The" before it, so both additions fit into one caption. The
  // width changed on both sides to 50 and 75 and cannot be joined: the local 50 stays.
  expect(mergeBlock(picture("Sea"), picture("Sea at dawn", 50), picture("The Sea", 75))).toEqual(
    picture("The Sea at dawn", 50),
  );
  // The type of the column decides how its cells merge: the text cell word by word, the select
  // cell as one value. Otherwise "Now" and "Not yet" could mix into a state that nobody chose.
  const row = (name: string, state: string) =>
    ({
      id: "d",
      type: "database",
      columns: [
        { id: "n", type: "text" },
        { id: "s", type: "select" },
      ],
      rows: [{ id: "r", cells: { n: name, s: state } }],
    }) as unknown as Block;
  expect(mergeBlock(row("Trip", "Not now"), row("Trip home", "Now"), row("Long Trip", "Not yet"))).toEqual(
    row("Long Trip home", "Now"),
  );
  const titled = (title: string) => page("p", [], { title });
  expect(mergePage(titled("Plan"), titled("Plan for May"), titled("Big Plan")).title).toBe(
    "Big Plan for May",
  );
  // With no base there is nothing to tell added words from old ones, so the local title stays as
  // it is.
  expect(mergePage(undefined, titled("Plan"), titled("Big Plan")).title).toBe("Plan");
});

test("drawings merge element by element, the newer version first", () => {
  const drawing = (...elements: [string, number, number][]): AddonBlock => ({
    id: "d",
    type: "addon",
    addon: "whiteboard",
    kind: "drawing",
    schemaVersion: 1,
    data: { elements: elements.map(([id, version, versionNonce]) => ({ id, version, versionNonce })) },
  });
  const base = drawing(["a", 1, 1], ["b", 1, 1]);
  // Element a takes the higher version, 7 over 5. Element b has version 2 on both sides, and the
  // lower nonce decides, 3 over 10, which also shows that nonces are compared as numbers. Neither
  // rule asks which side is local, so both devices pick the same element.
  const merged = mergeBlock(base, drawing(["a", 5, 1], ["b", 2, 10]), drawing(["a", 7, 1], ["b", 2, 3]));
  expect(merged).toEqual(drawing(["a", 7, 1], ["b", 2, 3]));
});

test("rows made on both sides never lead to a repeated number", () => {
  const database = (nextRowNumber: number): DatabaseBlock => ({
    id: "d",
    type: "database",
    title: "",
    view: "table",
    columns: [],
    rows: [],
    nextRowNumber,
  });
  // The higher counter wins although the local side changed it too. With the local 4, the numbers
  // 4 to 8 that the other side may have used would be given out again.
  expect(mergeBlock(database(3), database(4), database(9))).toMatchObject({ nextRowNumber: 9 });
});

test("a filter that one person sets, while another shows everybody a board, stays in its own view", () => {
  const filters = (value: string) => [{ id: "f", columnId: "c", operator: "is", value }];
  const base: DatabaseBlock = {
    id: "d",
    type: "database",
    title: "",
    view: "table",
    columns: [],
    rows: [],
    views: [
      { id: "t", name: "Table", view: "table" },
      { id: "b", name: "Board", view: "board" },
    ],
    activeViewId: "t",
  };
  // Filters at the top level of a database belong to the active view, here "t", while the other
  // side makes "b" the active one.
  const filtered = { ...base, filters: filters("now") };
  const onBoard = selectView(base, "b");
  for (const merged of [mergeBlock(base, filtered, onBoard), mergeBlock(base, onBoard, filtered)]) {
    expect(merged).toMatchObject({ view: "board", activeViewId: "b" });
    // A filter merged field by field would land on the board, because that is now the active view.
    // It has to move into the saved view "t", where selecting that view finds it again.
    expect(merged).not.toHaveProperty("filters");
    expect(selectView(merged as DatabaseBlock, "t")).toMatchObject({ filters: filters("now") });
  }
  // The remote side went to the board and back, so its active view equals the base again and does
  // not count as a change. The local choice stays, in the same object.
  expect(mergeBlock(base, onBoard, selectView(selectView(base, "b"), "t"))).toBe(onBoard);
});

describe("unsent changes replayed after a load", () => {
  const home = page("home", list("A B"));
  const load = { pages: { home }, rootPageIds: ["home"], trash: [] };

  test("join the edits of others", () => {
    const mine = { ...home, blocks: list("A:1 B") };
    const theirs = { ...home, blocks: list("A B:2") };
    // The draft carries the page it started from. Against that base only A counts as changed here
    // and only B there, so both edits survive.
    const result = applyDrafts({ ...load, pages: { home: theirs } }, [{ page: mine, base: home }]);
    expect(show(result.pages.home?.blocks ?? [])).toBe("A:1 B:2");
  });

  test("delete a page only when nobody changed it, and a kept page is seen again", () => {
    const trash = [{ page: home, descendants: [], rootIndex: 0, trashedAt: 1 }];
    // Throwing away a page takes two drafts: one marks the page itself as trashed, the other takes
    // it off the list of root pages. Each has its own base to compare with what was loaded.
    const drafts = [
      { page: { ...home, trashed: { at: 1, rootIndex: 0 } }, base: home },
      { meta: { rootPageIds: [], trash: [] }, base: { rootPageIds: ["home"], trash: [] } },
    ];
    // The loaded page equals the base of the draft, so it goes. The trash entry is built from the
    // mark on the page, not from the second draft, whose trash is empty.
    expect(applyDrafts(load, drafts)).toMatchObject({ pages: {}, rootPageIds: [], trash });
    const edited = { ...home, title: "Edited" };
    // The changed title outweighs the deletion. The root id has to come back as well, although the
    // second draft removed it, or the page would exist without a place in the list.
    expect(applyDrafts({ ...load, pages: { home: edited } }, drafts)).toMatchObject({
      pages: { home: edited },
      rootPageIds: ["home"],
      trash: [],
    });
  });
});

describe("a device that meets the cloud copy", () => {
  test("brings no starter pages over the person's own", () => {
    const device = createStarterWorkspace();
    const written = { ...page("page_home", list("mine")), title: "My home", createdAt: 1, updatedAt: 5 };
    const note = page("page_note", list("new"), { createdAt: 7, updatedAt: 9 });
    device.pages[note.id] = note;
    device.rootPageIds.push(note.id);
    const joined = mergeLocalIntoCloud(device, {
      pages: { page_home: written },
      rootPageIds: ["page_home"],
      trash: [],
    });
    // The other starter pages were never written on, so they do not reach the cloud copy; only the
    // added note does.
    expect(Object.keys(joined.pages).sort()).toEqual(["page_home", "page_note"]);
    // The starter text in the device's home page is no edit either, so the person's page comes
    // back as the same object.
    expect(joined.pages.page_home).toBe(written);
    expect(joined.rootPageIds).toEqual(["page_home", "page_note"]);
  });

  /** A new device, on which somebody wrote before the notes were unlocked. */
  function writtenOn(id: string, edit: (page: Page) => Partial<Page>): Workspace {
    const device = createStarterWorkspace();
    const page = device.pages[id] as Page;
    // The time 50 lies between the 99 and the 9 of the cases below, so the same edit is once the
    // older and once the newer one.
    device.pages[id] = { ...page, ...edit(page), updatedAt: 50 };
    return device;
  }
  // Blocks without text show their type, so a starter block of another kind that slipped through
  // would be seen too.
  const plain = ({ blocks }: Page) =>
    blocks.map((block) => ("content" in block ? block.content : block.type));

  test.each([
    ["newer", 99],
    ["older", 9],
  ])(
    "adds what was written in a starter page, and no starter text, when the cloud's is %s",
    (_, updatedAt) => {
      const own = page("page_home", list("mine"), { title: "My home", createdAt: 1, updatedAt });
      // The edit also removes the first starter block, so the page differs from the starter in
      // more than the added line. Still only that line may be carried over.
      const device = writtenOn("page_home", ({ blocks }) => ({
        blocks: [...blocks.slice(1), paragraph("new", "written here")],
      }));
      const joined = mergeLocalIntoCloud(device, {
        pages: { page_home: own },
        rootPageIds: ["page_home"],
        trash: [],
      });
      expect(Object.keys(joined.pages)).toEqual(["page_home"]);
      expect(joined.pages.page_home?.title).toBe("My home");
      expect(plain(joined.pages.page_home as Page)).toEqual(["mine", "written here"]);
    },
  );

  test("keeps what was written in a starter page that the cloud has in its trash, with what stands there", () => {
    const old = page("page_quick", list("old"), { parentId: "page_home" });
    const entry = {
      page: old,
      descendants: [page("child", [], { parentId: "page_quick" })],
      rootIndex: 0,
      trashedAt: 1,
    };
    const device = writtenOn("page_quick", ({ blocks }) => ({
      blocks: [...blocks, paragraph("new", "a thought")],
    }));
    // The page is both in the trash and on the list of deleted ids, and so is its child. New
    // writing on the device has to prevail over both records.
    const cloud = {
      pages: { a: page("a") },
      rootPageIds: ["a"],
      trash: [entry],
      deleted: ["page_quick", "child"],
    };
    const joined = mergeLocalIntoCloud(device, cloud);
    // The child returns with its parent although the edit did not touch it.
    expect(Object.keys(joined.pages).sort()).toEqual(["a", "child", "page_quick"]);
    // Sorted, because the test demands both texts but not their order.
    expect(plain(joined.pages.page_quick as Page).sort()).toEqual(["a thought", "old"]);
    expect(joined.trash).toEqual([]);
  });

  test("after the copy was made anew, brings back nothing that only the other device deleted", () => {
    const [kept, gone] = [page("kept", list("A B")), page("gone", list("C"))];
    // The versions that the device last knew serve as the base, by page id. They tell a page or
    // block deleted elsewhere from one that is new here.
    const known = new Map([kept, gone].map((one) => [one.id, one]));
    const device = workspace([{ ...kept, blocks: list("A:1 B") }, gone]);
    const cloud = { pages: { kept: { ...kept, blocks: list("A") } }, rootPageIds: ["kept"], trash: [] };
    const joined = mergeLocalIntoCloud(device, cloud, known);
    expect(Object.keys(joined.pages)).toEqual(["kept"]);
    // B stood in the known version and is missing in the cloud, so it was deleted there; A was
    // written on here and keeps its text.
    expect(show(joined.pages.kept?.blocks ?? [])).toBe("A:1");
    // Nobody with the notes key said so: it can be had back.
    expect(joined.trash).toMatchObject([{ page: { id: "gone" } }]);
  });

  test("another copy without any page takes nothing from the device", () => {
    const own = [page("a", list("A")), page("b", list("B"), { parentId: "a" })];
    const known = new Map(own.map((one) => [one.id, one]));
    // Both pages are known and missing in the cloud, which in the case above sends a page to the
    // trash. A copy that holds no page at all does not count as such a deletion.
    const joined = mergeLocalIntoCloud(workspace(own), { pages: {}, rootPageIds: [], trash: [] }, known);
    expect([Object.keys(joined.pages), joined.trash]).toEqual([["a", "b"], []]);
  });

  test("merges pages that both hold, and leaves deleted ones deleted", () => {
    const cloud = {
      pages: { a: page("a", list("A B"), { updatedAt: 5 }) },
      rootPageIds: ["a"],
      trash: [],
      deleted: ["b"],
    };
    const device = workspace([
      page("a", list("A:1 C"), { title: "Newer", updatedAt: 9 }),
      page("b", [], { updatedAt: 9 }),
    ]);
    const joined = mergeLocalIntoCloud(device, cloud);
    expect(joined.pages.a).toMatchObject({ title: "Newer", updatedAt: 9 });
    // No known versions are given, so a block that one side lacks counts as an addition of the
    // other: B stays, behind the blocks of the newer page. Title and text of A come from the
    // device, whose time 9 is later than 5.
    expect(show(joined.pages.a?.blocks ?? [])).toBe("A:1 C B");
    expect(joined.pages.b).toBeUndefined();
  });
});

test("an undo step follows remote changes and keeps what it never held", () => {
  const before = workspace([page("a"), page("b")]);
  const step = workspace([page("a", [], { title: "old a" })]);
  // Page a is the same object as before, so the change consists only of the new title of b and the
  // added page c.
  const after = workspace([before.pages.a as Page, page("b", [], { title: "theirs" }), page("c")]);
  const rebased = replayChanges(step, [changeBetween(before, after)], true);
  // The undo step never held b, so the change to b does not bring it in, whereas c is new and must
  // not vanish when the step is applied.
  expect(Object.keys(rebased.pages).sort()).toEqual(["a", "c"]);
  expect(rebased.pages.a?.title).toBe("old a");
  // Only the settings differ, which touches nothing in the step, so no new workspace is made.
  expect(replayChanges(step, [changeBetween(before, { ...before, settings: {} })], true)).toBe(step);
});

test("what one tab writes in a page keeps it from the trash into which another throws it, sub-pages and all", () => {
  const before = workspace([
    page("a", [paragraph("a1", "one")]),
    page("b", [], { parentId: "a" }),
    page("c"),
  ]);
  const written = withPage(before, page("a", [paragraph("a1", "one two")]));
  const thrown = moveToTrash(before, "a");
  // The page is gone in two ways: still in the trash, or deleted from there as well. The writing
  // must bring it back in both, whichever side is local.
  for (const gone of [thrown, deleteForever(thrown, "a")]) {
    for (const merged of [rebaseWorkspace(written, before, gone), rebaseWorkspace(gone, before, written)]) {
      expect(merged.pages.a?.blocks[0]).toEqual(paragraph("a1", "one two"));
      expect(merged.trash).toEqual([]);
    }
  }
  // The sub-page b, in which nobody wrote, comes back too while the trash still has it.
  expect(Object.keys(rebaseWorkspace(written, before, thrown).pages).sort()).toEqual(["a", "b", "c"]);
});

test("a page that one tab restored lives everywhere, with what another wrote in it before throwing it away again", () => {
  const trashed = (text: string, trashedAt: number) =>
    workspace([], {
      trash: [
        { page: page("a", [paragraph("a1", text)]), descendants: [page("b")], rootIndex: 0, trashedAt },
      ],
    });
  const restored = workspace([page("a", [paragraph("a1", "one")]), page("b")]);
  for (const [here, there] of [
    [trashed("one two", 2), restored],
    [restored, trashed("one two", 2)],
  ] as const) {
    // The base has the page in the trash with "one". One side restored it; the other has it in the
    // trash again, at time 2 and with "one two". The restoring decides that the page lives, the
    // later text decides what it says, and the sub-page b comes along.
    const { pages, trash } = rebaseWorkspace(here, trashed("one", 1), there);
    expect([Object.keys(pages), pages.a?.blocks, trash]).toEqual([
      ["a", "b"],
      [paragraph("a1", "one two")],
      [],
    ]);
  }
});

describe("random edits on two sides", () => {
  type Edit = { kind: "add" | "remove" | "write" | "move"; at: number; to: number };
  const edits = fc.array(
    fc.record({
      kind: fc.constantFrom("add", "remove", "write", "move") as fc.Arbitrary<Edit["kind"]>,
      at: fc.nat(9),
      to: fc.nat(9),
    }),
    { maxLength: 6 },
  );
  const base = deepFreeze(page("p", list("A B C D E")));

  function edit(start: Page, steps: Edit[], side: string): { page: Page; removed: Set<string> } {
    const removed = new Set<string>();
    const blocks = steps.reduce((current, { kind, at, to }, step) => {
      // An emptied list would mean a remainder by zero; the 1 makes the index 0, where no block
      // stands, and the step then adds one.
      const index = at % Math.max(1, current.length);
      const chosen = current[index];
      // Side and step number make ids such as L0 and R3, which can meet neither each other nor the
      // letters of the base. A repeated id after the merge is therefore the merge's own doing.
      if (kind === "add" || !chosen) return current.toSpliced(index, 0, paragraph(`${side}${step}`));
      if (kind === "write") return current.with(index, paragraph(chosen.id, `${chosen.id}:${side}${step}`));
      const rest = current.toSpliced(index, 1);
      // The remainder is taken by the length before the removal, so the end can be reached: of
      // five blocks four are left, and place 4 is behind the last.
      if (kind === "move") return rest.toSpliced(to % current.length, 0, chosen);
      removed.add(chosen.id);
      return rest;
    }, start.blocks);
    return { page: deepFreeze({ ...start, blocks }), removed };
  }

  test("lose no block that nobody deleted and repeat none, and merging again changes nothing", () => {
    fc.assert(
      fc.property(edits, edits, (here, there) => {
        const local = edit(base, here, "L");
        const remote = edit(base, there, "R");
        const merged = mergePage(base, local.page, remote.page);
        const ids = merged.blocks.map((block) => block.id);
        expect(new Set(ids).size).toBe(ids.length);
        for (const block of [...local.page.blocks, ...remote.page.blocks]) {
          // Blocks that one side removed are left out, since they may rightly be gone or, if the
          // other side wrote on them, still stand.
          if (!local.removed.has(block.id) && !remote.removed.has(block.id)) expect(ids).toContain(block.id);
        }
        // What the other side then receives is newer than its own unchanged copy: both end equal.
        expect(mergePage(remote.page, remote.page, merged)).toEqual(merged);
        // A remote side equal to the base brings nothing new, so the local page itself must come
        // back.
        expect(mergePage(base, local.page, base)).toBe(local.page);
      }),
      { numRuns: 1000 },
    );
  });
});

describe("blocks that move between lists", () => {
  const base = deepFreeze(
    page("p", [
      paragraph("A"),
      { id: "T", type: "toggle", content: "T", open: true, children: list("B C") },
      {
        id: "set",
        type: "columns",
        columns: [
          { id: "left", blocks: list("D") },
          { id: "right", blocks: list("E") },
        ],
      },
      { id: "U", type: "toggle", content: "U", open: true, children: list("F") },
    ]),
  );
  // Only blocks with text are listed. The columns block "set" has none and is neither written on
  // nor moved by name.
  const names = [..."ABCDEFTU"];
  const edits = fc.array(
    fc.record({
      id: fc.constantFrom(...names),
      target: fc.constantFrom(...names),
      what: fc.constantFrom("write", "before", "after", "inside", "left"),
    }),
    { maxLength: 4 },
  );
  type Edits = { id: string; target: string; what: string }[];
  // Looks for the block at any depth and stops there. A second write by the same side gives the
  // same text, since it is put together from the side and the id.
  const write = (blocks: Block[], id: string, text: string): Block[] =>
    mapShared(blocks, (block) =>
      block.id === id
        ? ({ ...block, content: text } as Block)
        : mapInnerLists(block, (inner) => write(inner, id, text)),
    );
  // A move that yields no result leaves the blocks as they were, so random pairs need no check
  // beforehand.
  const edit = (steps: Edits, side: string): Page => ({
    ...base,
    blocks: steps.reduce(
      (blocks, { id, target, what }) =>
        what === "write"
          ? write(blocks, id, side + id)
          : (moveBlocks(blocks, [id], target, what as DropPlace) ?? blocks),
      base.blocks,
    ),
  });

  test("stay, once each, with the words of both sides", () => {
    fc.assert(
      fc.property(edits, edits, (here, there) => {
        // As one string the page can be searched without walking through toggles and columns,
        // wherever the moves have put a block.
        const merged = JSON.stringify(mergePage(base, edit(here, "L"), edit(there, "R")).blocks);
        for (const name of names) {
          // Splitting at an id gives one piece more than it occurs. The name stands in the pair
          // only so that a failure tells which block was lost or doubled.
          expect([name, merged.split(`"id":"${name}"`).length - 1]).toEqual([name, 1]);
          const wrote = (steps: Edits) => steps.some(({ id, what }) => id === name && what === "write");
          // Each side puts its letter before the name, so A becomes "LA" or "RA", and when both
          // write, the two additions stand apart: "L RA".
          const words = `${wrote(here) ? "L" : ""}${wrote(here) && wrote(there) ? " " : ""}${wrote(there) ? "R" : ""}${name}`;
          expect(merged).toContain(`"content":"${words}"`);
        }
      }),
      { numRuns: 1500 },
    );
  });
});

test("nothing is rebuilt that did not change", () => {
  const starter: Workspace = deepFreeze(createStarterWorkspace());
  const home = starter.pages.page_home as Page;
  // The copy has equal content but is another object; it must count as unchanged, and the local
  // page is returned instead of the copy.
  expect(mergePage(home, home, structuredClone(home))).toBe(home);
  expect(rebaseWorkspace(starter, starter, starter)).toBe(starter);
});

test("joined with a restored server a toggle keeps the lines of both sides, and the later text of one line", () => {
  const state = (updatedAt: number, lines: Block[]) =>
    page("a", [{ id: "t", type: "toggle", content: "T", children: lines } as Block], { updatedAt });
  const known = state(1, [paragraph("x", "old")]);
  const local = state(2, [paragraph("x", "mine"), paragraph("y")]);
  const remote = state(3, [paragraph("x", "theirs"), paragraph("z")]);
  // Line x changed on both sides. Here the texts are not joined: the page with the later time, 3
  // over 2, gives the whole line. Lines y and z each exist on one side only and are both kept.
  const joined = joinRestored(known, local, remote);
  const children = joined?.blocks[0]?.children ?? [];
  // Sorted by id, because the order of the added lines is not part of what is demanded.
  expect(children.toSorted((a, b) => (a.id < b.id ? -1 : 1))).toEqual([
    paragraph("x", "theirs"),
    paragraph("y"),
    paragraph("z"),
  ]);
});
