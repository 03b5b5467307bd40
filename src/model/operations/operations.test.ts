/*
 * Checks the operations on small workspaces, where each call takes a workspace and hands back the
 * next one. Most fixtures are deeply frozen, so an operation that writes into its input throws
 * instead of passing unnoticed. Many checks use toBe on purpose: an untouched page, or a whole
 * workspace after a refused move, has to be the same object and not an equal copy. Most tests
 * start from the shared base tree and chain operations, feeding the result of one into the next.
 */
import { describe, expect, test } from "vitest";
import { createDatabase } from "../constructors.ts";
import { mergeDocument } from "../merge/mergeDocument.ts";
import { topLevelPages } from "../pageTree.ts";
import type { Block, Page, Workspace } from "../records.ts";
import { deepFreeze, page, paragraph, workspace } from "../workspaceFixture.ts";
import { changeBlock } from "./changeBlock.ts";
import { changePageBlocks } from "./changePages.ts";
import { chooseDailyTemplate, openDailyNote } from "./dailyNotes.ts";
import { updateDatabases } from "./databases.ts";
import { moveBlockToPage } from "./moveBlock.ts";
import { movePage } from "./movePage.ts";
import { duplicatePage } from "./pages.ts";
import { startPageFrom } from "./readyMade.ts";
import { applyTemplate, saveAsTemplate, useTemplateForRows } from "./templates.ts";
import { deleteForever, moveToTrash, restoreFromTrash } from "./trash.ts";

/**
 * The id follows from the page, so a test can name the block "link-a" and compare whole links with
 * toEqual.
 */
const link = (pageId: string): Block => ({ id: `link-${pageId}`, type: "page", pageId });
const child = (id: string, parentId: string, rest: Partial<Page> = {}) => page(id, [], { parentId, ...rest });

/** home > (a > deep, b), next, last */
const base: Workspace = deepFreeze(
  workspace([
    page("home", [paragraph("x"), link("a"), link("b")]),
    child("a", "home", { sortOrder: 10 }),
    child("b", "home", { sortOrder: 20 }),
    child("deep", "a"),
    page("next"),
    page("last"),
  ]),
);

describe("moving a page", () => {
  // The same object has to come back, because an equal copy would already count as a change.
  // Standing still means the same parent and no sibling to go before.
  test.each([
    ["onto itself", "a", "a", undefined],
    ["below itself", "a", "deep", undefined],
    ["to where it stands", "a", "home", undefined],
    ["under a page that is gone", "a", "gone", undefined],
  ])("%s changes nothing", (_name, id, parent, before) => {
    expect(movePage(base, id, parent, before)).toBe(base);
  });

  // The siblings a and b stand at 10 and 20. Before b gives the middle, 15; before a gives 10 - 1
  // = 9; at the end gives 20 + 1 = 21.
  test("between, before and behind siblings gives it a place of its own", () => {
    expect(movePage(base, "next", "home", "b").pages.next?.sortOrder).toBe(15);
    expect(movePage(base, "next", "home", "a").pages.next?.sortOrder).toBe(9);
    expect(movePage(base, "next", "home").pages.next?.sortOrder).toBe(21);
    // Without siblings there is nothing to be ordered against, so the key is left out altogether.
    expect(movePage(base, "last", "next").pages.last).not.toHaveProperty("sortOrder");
  });

  // With equal sort keys the middle equals both neighbours and leaves no room. The siblings are
  // then renumbered in steps of 1024: a 1024, x 2048, b 3072.
  test("between siblings of the same moment numbers them anew", () => {
    const same = workspace([page("p"), child("a", "p"), child("b", "p"), page("x")]);
    const moved = movePage(same, "x", "p", "b");
    const order = (id: string) => moved.pages[id]?.sortOrder ?? 0;
    expect(order("a") < order("x") && order("x") < order("b")).toBe(true);
  });

  // A page and the link to it move together: home loses its link, next gains one at its end, and
  // the sibling b stays the very same object.
  test("takes its link along and leaves the other pages as they are", () => {
    const moved = movePage(base, "a", "next");
    expect(moved.pages.home?.blocks).toEqual([paragraph("x"), link("b")]);
    expect(moved.pages.next?.blocks.at(-1)).toMatchObject({ type: "page", pageId: "a" });
    expect(moved.pages.b).toBe(base.pages.b);
    // At the top level the order lives in rootPageIds and not in sortOrder, so the page is put in
    // front of next there.
    expect(movePage(base, "a", null, "next").rootPageIds).toEqual(["home", "a", "next", "last"]);
  });

  // The page a has no flag of its own and is locked only through its parent. Leaving that parent
  // has to write the flag onto a, or the move would open it.
  test("out of a locked page keeps it locked", () => {
    const locked = workspace([page("safe", [], { passwordLocked: true }), child("a", "safe")]);
    expect(movePage(locked, "a", null).pages.a?.passwordLocked).toBe(true);
  });
});

describe("the trash", () => {
  test("holds a page with everything below it, and gives it back", () => {
    const trashed = moveToTrash(base, "home", 5);
    expect(Object.keys(trashed.pages)).toEqual(["next", "last"]);
    // The three are a, b and deep; a page further down counts just like a direct child.
    expect(trashed.trash[0]?.descendants).toHaveLength(3);
    const restored = restoreFromTrash(trashed, "home");
    // Home returns to its old place in front of next, not to the end of the list.
    expect(restored.rootPageIds).toEqual(base.rootPageIds);
    expect(restored.pages.deep).toBe(base.pages.deep);
    expect(deleteForever(trashed, "home").trash).toEqual([]);
  });

  // Trashing a before home makes two entries, so restoring a finds no parent among the live pages
  // and has to make it a root.
  test("brings a page whose parent is gone to the top level, but never a template", () => {
    const trashed = moveToTrash(moveToTrash(base, "a"), "home");
    expect(restoreFromTrash(trashed, "a")).toMatchObject({ rootPageIds: ["a", "next", "last"] });
    const [saved, template] = saveAsTemplate(base, "next");
    // A template is no root before it is trashed, so coming back must not add it to the root list
    // either.
    const back = restoreFromTrash(moveToTrash(saved, template?.id ?? ""), template?.id ?? "");
    expect(back.rootPageIds).toEqual(base.rootPageIds);
  });

  // The trash already has an entry for a while a is live again. Trashing it once more must leave
  // one entry that joins deep, from the live tree, with lost, known only to the old entry.
  test("keeps sub-pages that only an older entry holds", () => {
    const old = { page: child("a", "home"), descendants: [child("lost", "a")], rootIndex: 0, trashedAt: 1 };
    const trashed = moveToTrash({ ...base, trash: [old] }, "a");
    expect(trashed.trash).toHaveLength(1);
    expect(trashed.trash[0]?.descendants.map((one) => one.id)).toEqual(["deep", "lost"]);
  });
});

describe("an edited page", () => {
  test("trashes the sub-pages whose links were removed, and a link that returns brings its page back", () => {
    const [cut, trashed] = changePageBlocks(base, "home", () => [paragraph("x"), link("b")]);
    // Only the page whose link was cut is reported. Its own sub-page deep goes with it, as the
    // next check shows, but is not listed.
    expect(trashed.map((one) => one.id)).toEqual(["a"]);
    expect(cut.pages.deep).toBeUndefined();
    // The link is pasted on a different page than it was cut from, so a returns below next and not
    // below its former parent.
    const [pasted] = changePageBlocks(cut, "next", () => [link("a")]);
    expect(pasted.pages.a?.parentId).toBe("next");
    expect(pasted.pages.deep).toBeDefined();
    expect(pasted.trash).toEqual([]);
  });

  // The day has to stay with one page, since a copy that kept dailyDate would be a second note for
  // the same date. The copied blocks get ids of their own.
  test("is copied right behind itself, without its day", () => {
    const daily = workspace([page("day", [paragraph("x")], { dailyDate: "2026-01-01" }), page("other")]);
    const [result, copy] = duplicatePage(daily, "day");
    expect(result.rootPageIds).toEqual(["day", copy?.id, "other"]);
    expect(copy).toMatchObject({ title: "day copy" });
    expect(copy).not.toHaveProperty("dailyDate");
    expect(copy?.blocks[0]?.id).not.toBe("x");
  });
});

describe("a block moved to another page", () => {
  // A line holding just a space counts as empty, so the link ends up as the only block on the
  // page.
  test("takes the place of an empty line, and a linked sub-page comes along", () => {
    const result = moveBlockToPage(
      { ...base, pages: { ...base.pages, next: page("next", [paragraph("e", " ")]) } },
      "link-a",
      "home",
      "next",
    );
    if (!result) throw new Error("refused");
    expect(result.workspace.pages.next?.blocks).toEqual([link("a")]);
    expect(result.workspace.pages.a?.parentId).toBe("next");
  });

  // The links sit inside a row of the table, so they must be looked for at depth. The target deep
  // lies within a, so a stays below home while b moves below deep.
  test("takes along what it links to inside, unless it moves below that", () => {
    const row = { id: "r", cells: {}, blocks: [link("a"), link("b")] };
    const table = { ...createDatabase("Tasks", [], "table", { id: "db" }), rows: [row] };
    const held = { ...base, pages: { ...base.pages, home: page("home", [table]) } };
    const result = moveBlockToPage(held, "db", "home", "deep");
    if (!result) throw new Error("refused");
    const parents = ["a", "b", "deep"].map((id) => result.workspace.pages[id]?.parentId);
    // The trash must be empty too: a stays alive although the table that links to it has left
    // home.
    expect([parents, result.workspace.trash]).toEqual([["home", "deep", "a"], []]);
  });

  // The link stands on last, but a belongs to home. Only children of the page that the block
  // leaves may follow it.
  test("moves alone when it links to somebody else's sub-page", () => {
    const copy = { ...base, pages: { ...base.pages, last: page("last", [link("a")]) } };
    const result = moveBlockToPage(copy, "link-a", "last", "next");
    expect(result?.workspace.pages.a?.parentId).toBe("home");
  });

  // The block is nothing but the link to a, and deep lies inside a. The page cannot follow its
  // link, so the whole move is refused.
  test("is refused below itself", () => {
    expect(moveBlockToPage(base, "link-a", "home", "deep")).toBeNull();
  });
});

// The page below still has its parent lost and is reached through it, so it is not listed. Of the
// ring r1 and r2 one page is enough to reach both.
test("pages that lost their parent, or stand in a ring, are shown at the top", () => {
  const torn = workspace([
    page("home"),
    child("lost", "gone"),
    child("below", "lost"),
    child("r1", "r2"),
    child("r2", "r1"),
  ]);
  expect(topLevelPages(torn).map((one) => one.id)).toEqual(["home", "lost", "r1"]);
});

describe("daily notes", () => {
  // The second call for the same day finds the note and reports isNew as false, with nothing
  // added.
  test("are made once, under the page of the older ones", () => {
    const older = workspace([page("diary"), child("old", "diary", { dailyDate: "2026-01-01" })]);
    const [made, note] = openDailyNote(older, "ann", "2026-01-02");
    expect(made.pages[note.id]).toMatchObject({ parentId: "diary", title: "2026-01-02" });
    expect(openDailyNote(made, "ann", "2026-01-02")).toEqual([made, { id: note.id, isNew: false }]);
  });

  // Both devices start from the same workspace and must arrive at the same page ids on their own.
  // Otherwise the merge would have two notes instead of two versions of one.
  test("are one page when two devices made them without a connection, and keep the words of both", () => {
    const journal = workspace([], { settings: { dailyTemplate: "journal" } });
    const [one, two] = [1, 2].map((now) => {
      const [made, { id }] = openDailyNote(journal, "ann", "2026-01-02", now);
      const write = (blocks: Block[]) =>
        blocks.map((block, at) =>
          at === now * 2 ? ({ ...block, content: `Words ${now}` } as Block) : block,
        );
      return changePageBlocks(made, id, write)[0];
    });
    expect(Object.keys(one?.pages ?? {})).toEqual(Object.keys(two?.pages ?? {}));
    const [, noteId = ""] = Object.keys(one?.pages ?? {});
    // There is no common ancestor to merge against, hence the null. Thirteen blocks show that the
    // template's lines were matched up and not doubled.
    const merged = mergeDocument(null, one?.pages[noteId] as Page, two?.pages[noteId] as Page);
    expect(merged?.blocks).toHaveLength(13);
    expect(merged?.blocks[2]).toMatchObject({ content: "Words 1" });
    expect(merged?.blocks[4]).toMatchObject({ content: expect.stringContaining("Words 2") });
    // The id depends on the person as well as the day, so two people do not share a note.
    expect(openDailyNote(journal, "bea", "2026-01-02")[1].id).not.toBe(noteId);
  });

  // The page created at 5 wins over the one created at 9, although it comes second in the
  // workspace.
  test("open the older of two, and are new pages where the first lies in the trash", () => {
    const day = { dailyDate: "2026-01-02" };
    const twice = workspace([
      page("b", [], { ...day, createdAt: 9 }),
      page("a", [], { ...day, createdAt: 5 }),
    ]);
    expect(openDailyNote(twice, "ann", day.dailyDate)[1].id).toBe("a");
    const [made, first] = openDailyNote(workspace([]), "ann", day.dailyDate);
    const [, second] = openDailyNote(moveToTrash(made, first.id), "ann", day.dailyDate);
    // The new id may not even contain the old one, so an id made by adding to the first would fail
    // here.
    expect(second).toMatchObject({ isNew: true, id: expect.not.stringContaining(first.id) });
  });

  test("have tiles that read the note, where those of its template read the template", () => {
    const tile = (pageId: string) => ({
      ...({ type: "addon", addon: "modules", kind: "module", schemaVersion: 1, text: "" } as const),
      data: { module: "progress", source: { kind: "todos", pageId } },
    });
    const template = page("plan", [{ ...tile("plan"), id: "tile" }]);
    const [made, note] = openDailyNote(workspace([template], { settings: { dailyTemplate: "plan" } }), "ann");
    expect(made.pages[note.id]?.blocks).toMatchObject([tile(note.id)]);
  });

  test("fill an empty note when a template is chosen, and leave a written one", () => {
    const [made, note] = openDailyNote(base, "ann", "2026-01-02");
    expect(chooseDailyTemplate(made, "journal", note.id).pages[note.id]?.blocks.length).toBeGreaterThan(5);
    // Home already has content, so choosing a template must leave that page the same object.
    expect(chooseDailyTemplate(made, "journal", "home").pages.home).toBe(made.pages.home);
    // The outer line is empty but holds a child with an id of its own, so the page does not count
    // as empty.
    const nested = workspace([page("n", [{ ...paragraph("e", ""), children: [paragraph("x")] } as Block])]);
    expect(chooseDailyTemplate(nested, "journal", "n").pages.n).toBe(nested.pages.n);
    expect(chooseDailyTemplate(made, "", note.id).settings).not.toHaveProperty("dailyTemplate");
  });
});

// The look travels through the template to the new page, while the lock of the source page is left
// behind. Applying it also records when the template was used.
describe("templates", () => {
  test("give a page their content and look, and keep its title", () => {
    const styled = workspace([
      page("p", [paragraph("x")], { icon: "🌊", fullWidth: true, locked: true }),
      page("mine"),
    ]);
    const [saved, template] = saveAsTemplate(styled, "p");
    expect(template).toMatchObject({ template: true, icon: "🌊" });
    expect(template).not.toHaveProperty("locked");
    const [applied, filled] = applyTemplate(saved, template?.id ?? "", "mine");
    expect(filled).toMatchObject({ title: "mine", icon: "🌊", fullWidth: true });
    expect(applied.pages[template?.id ?? ""]?.templateUsedAt).toBeGreaterThan(0);
  });

  // The title stays because the page already has one; a kind's title is used only for a blank one.
  test("start a page from a kind with its further pages below", () => {
    const started = startPageFrom(base, "next", "projects");
    const below = Object.values(started.pages).filter((one) => one.parentId === "next");
    expect(below).toHaveLength(3);
    expect(started.pages.next?.title).toBe("next");
  });

  test("become what new rows start from", () => {
    const database = createDatabase("Tasks", [], "table");
    const held = workspace([page("p", [database]), page("t", [paragraph("x")], { title: "Bug" })]);
    const [found] = useTemplateForRows(held, "t", database.id).pages.p?.blocks ?? [];
    expect(found).toMatchObject({ templates: [{ templateName: "Bug", cells: {} }] });
  });
});

// The callback runs against a workspace that moves on with each update, so get returns "first" and
// not the original title "one".
test("both sides of a relation change together, the second as the first left it", () => {
  const tables = ["one", "two"].map((id) => createDatabase(id, [], "table", { id }));
  const apart = deepFreeze(workspace(tables.map((table) => page(`on-${table.id}`, [table]))));
  const [changed] = updateDatabases(apart, ({ get, update }) => {
    update("one", (database) => ({ ...database, title: "first" }));
    update("two", (database) => ({ ...database, title: `after ${get("one")?.title}` }));
  });
  expect(Object.values(changed.pages).map(({ blocks }) => blocks[0])).toMatchObject([
    { title: "first" },
    { title: "after first" },
  ]);
});

// One view stands inside a row of another database and one on a plain page, so both are found only
// by walking every page and its inner lists. The view of two must stay as it is.
test("what shows a database elsewhere changes with it, wherever it stands", () => {
  const view = (id: string, databaseId: string): Block => {
    return { id, type: "view", databaseId, layout: { id, name: "", view: "table" } };
  };
  const inRow = { id: "r", cells: {}, blocks: [view("in-row", "one")] };
  const apart = deepFreeze(
    workspace([
      page("on-one", [createDatabase("one", [], "table", { id: "one" })]),
      page("on-two", [createDatabase("two", [], "table", { id: "two", rows: [inRow] })]),
      page("beside", [view("beside", "one"), view("other", "two")]),
    ]),
  );
  const [changed] = updateDatabases(apart, ({ updateReaders }) =>
    updateReaders?.((block) =>
      block.type === "view" && block.databaseId === "one"
        ? { ...block, layout: { ...block.layout, name: "seen" } }
        : block,
    ),
  );
  // The pattern relies on key order: name follows id directly in a layout, so only renamed layouts
  // match. Matches come in page order, on-two before beside.
  expect(JSON.stringify(changed.pages).match(/"id":"[\w-]+","name":"seen"/g)).toEqual([
    '"id":"in-row","name":"seen"',
    '"id":"beside","name":"seen"',
  ]);
  // The page that holds the database itself shows no view of it, so it must not be rebuilt.
  expect(changed.pages["on-one"]).toBe(apart.pages["on-one"]);
});

describe("changing a block from afar", () => {
  const inRow = deepFreeze(
    workspace([
      page("plain", [paragraph("p1")]),
      page("table", [
        {
          id: "db",
          type: "database",
          title: "",
          view: "table",
          columns: [],
          rows: [{ id: "r", cells: {}, blocks: [paragraph("inside")] }],
        } as unknown as Block,
      ]),
    ]),
  );

  test("finds it on the page of a row, and leaves every other page as it is", () => {
    const [changed] = changeBlock(inRow, "inside", (block) => ({ ...block, content: "late" }) as Block);
    expect(JSON.stringify(changed.pages.table)).toContain('"late"');
    expect(changed.pages.plain).toBe(inRow.pages.plain);
  });

  // The change would return a fresh copy, so getting the same workspace back shows that nothing
  // was replaced.
  test("changes nothing when it is gone", () => {
    expect(changeBlock(inRow, "gone", (block) => ({ ...block }))[0]).toBe(inRow);
  });
});
