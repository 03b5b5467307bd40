/*
 * Tries out the operations on block trees: moving, taking, finding, copying, reading as text and
 * comparing by structure. The first tests write a tree as a short string, which `build` turns into
 * blocks and `show` prints back, so that a whole move fits on one row of a table. Inputs to these
 * operations are often deeply frozen, so a write to one of them throws instead of passing
 * unnoticed. The copying tests give databases and rows fixed ids and check which references lead
 * to the copies, and the last test compares two ways of judging structure on random trees.
 */
import fc from "fast-check";
import { describe, expect, test } from "vitest";
import { createColumn, createDatabase, createRow } from "../constructors.ts";
import { createBlock } from "../kinds/textKinds.ts";
import type {
  AddonBlock,
  Block,
  ButtonAction,
  ButtonBlock,
  ColumnsBlock,
  DatabaseBlock,
  Row,
  ToggleBlock,
  ViewBlock,
} from "../records.ts";
import { deepFreeze, page, paragraph } from "../workspaceFixture.ts";
import { cloneBlock, cloneBlocks } from "./cloneBlock.ts";
import { applyRowTemplate, findDatabaseBlock, rowAsPage, updateDatabaseBlock } from "./databases.ts";
import { type DropPlace, moveBlocks, takeBlock } from "./moveBlocks.ts";
import { blockSearchEntries, blocksToPlainText } from "./plainText.ts";
import { blockStructureKey, hasSameStructure, pageSignature } from "./signature.ts";

/** Trees as one line: "a", a toggle "t(a b)", columns "[a b | c]", a database "d#". */
function build(text: string): Block[] {
  // The longer forms stand first: if `\w+` came before `\w+#`, "d#" would be read as a paragraph
  // "d" and the "#" dropped. Spaces match nothing and merely separate, so "t(a b)" gives "t(",
  // "a", "b" and ")".
  const tokens = text.match(/\w+#|\w+\(|\w+|[[\]()|]/g) ?? [];
  // One position shared by `list` and `columns`, which call each other; each goes on where the
  // other stopped.
  let at = 0;
  const list = (): Block[] => {
    const blocks: Block[] = [];
    while (at < tokens.length) {
      const token = tokens[at++] ?? "";
      // The closing token is handed back, because the caller needs it: a toggle steps over its
      // ")", and `columns` tells by "|" or "]" whether another column follows.
      if (token === ")" || token === "]" || token === "|") {
        at--;
        return blocks;
      }
      if (token === "[") blocks.push(columns());
      else if (token.endsWith("(")) {
        // `list()` runs while the object is being made, so the children are read before the step
        // below passes the ")".
        blocks.push({ id: token.slice(0, -1), type: "toggle", content: "", open: false, children: list() });
        at++;
      } else if (token.endsWith("#")) {
        blocks.push({
          ...createDatabase("", [createColumn("Name", "text")], "table"),
          id: token.slice(0, -1),
        });
      } else blocks.push(paragraph(token));
    }
    return blocks;
  };
  // Called once "[" is read. Ids come from the token position, so they differ within a tree: "[a |
  // b]" becomes `set1` with `column1` and `column3`. The loop's condition also steps over the "]"
  // that ends the set.
  const columns = (): ColumnsBlock => {
    const set: ColumnsBlock = { id: `set${at}`, type: "columns", columns: [] };
    do set.columns.push({ id: `column${at}`, blocks: list() });
    while (tokens[at++] === "|");
    return set;
  };
  return list();
}

/**
 * The reverse of `build`, for comparing results as text. Ids of columns and sets are left out, and
 * a block with a generated id appears as "·", since its id can't be known beforehand.
 */
function show(blocks: readonly Block[]): string {
  return blocks
    .map((block) => {
      if (block.type === "columns")
        return `[${block.columns.map((column) => show(column.blocks)).join(" | ")}]`;
      if (block.type === "toggle") return `${block.id}(${show(block.children ?? [])})`;
      if (block.type === "database") return `${block.id}#`;
      return block.id.startsWith("block_") ? "·" : block.id;
    })
    .join(" ");
}

// Each row gives the tree, the ids to move, the place, the target and the tree afterwards, with
// null for a refused move. Several blocks land in page order, not in the order of their ids: "c a"
// after "b" gives "b a c". A set left with one column dissolves into its blocks, a set of four
// takes no fifth, and a database goes neither into a toggle nor into columns. A block can't move
// next to itself or to something inside it.
test.each<[string, string, DropPlace, string, string | null]>([
  ["a b c", "c", "before", "a", "c a b"],
  ["a b c", "c a", "after", "b", "b a c"],
  ["a t(b)", "a", "inside", "t", "t(b a)"],
  ["a b", "b", "right", "a", "[a | b]"],
  ["a b", "b", "left", "a", "[b | a]"],
  ["[a | b] c", "a", "before", "c", "b a c"],
  ["[a | b] c", "c", "left", "a", "[c | a | b]"],
  ["[a | b | c | d] e", "e", "right", "a", null],
  ["[a | b | c] d", "b", "after", "d", "[a | c] d b"],
  ["d# t(a)", "d", "inside", "t", null],
  ["d# t(a)", "d", "after", "a", null],
  ["d# [a | b]", "d", "before", "a", null],
  ["d# a", "a", "left", "d", null],
  ["t(a b) c", "t", "after", "a", null],
  ["a b", "a", "after", "a", null],
  ["a b", "a", "after", "gone", null],
  ["t(a) b", "a", "after", "b", "t() b a"],
])("%s: %s goes %s %s → %s", (before, ids, place, target, after) => {
  const blocks = deepFreeze(build(before));
  const moved = moveBlocks(blocks, ids.split(" "), target, place);
  // A refused move stays null here instead of being passed to `show`.
  expect(moved && show(moved)).toBe(after);
});

test("taking a block copies only the way to it and keeps a place to write", () => {
  const blocks = deepFreeze(build("a t(b) [c | d]"));
  const result = takeBlock(blocks, "b");
  expect(result?.taken.id).toBe("b");
  // The emptied toggle gets a fresh block, "·", whereas the last move in the table above leaves
  // its toggle empty.
  expect(show(result?.blocks ?? [])).toBe("a t(·) [c | d]");
  expect(result?.blocks[2]).toBe(blocks[2]);
  expect(takeBlock(blocks, "gone")).toBeNull();
  // Blocks given as the third argument stand where the taken one was, so no fresh block is needed.
  expect(show(takeBlock(blocks, "b", [paragraph("x")])?.blocks ?? [])).toBe("a t(x) [c | d]");
});

function taskDatabase(): DatabaseBlock {
  const status = createColumn("Status", "status", { options: ["Open", "Done"] });
  const database = createDatabase(
    "Tasks",
    [createColumn("Name", "text"), status, createColumn("Ready", "checkbox")],
    "table",
  );
  // A fixed id, so that the tests can ask for the database by name.
  return { ...database, id: "db" };
}

describe("databases", () => {
  const database = taskDatabase();
  // Column ids are generated, and cells are keyed by them, so they are read from the database
  // instead of being written out.
  const [name, status, ready] = database.columns.map((column) => column.id) as [string, string, string];
  const row = createRow(database, { [name]: "First", [status]: "Open", [ready]: false }, [
    paragraph("inside", "Body text"),
  ]);
  const secret = createRow(database, { [name]: "Second", [ready]: true }, [paragraph("hidden", "Secret")]);
  secret.passwordLocked = true;
  // The database lies inside a toggle, so finding it means going down a level; the columns beside
  // it serve to show that they are left alone.
  const blocks = deepFreeze<Block[]>([
    paragraph("a"),
    { id: "t", type: "toggle", content: "", open: true, children: [database] },
    ...build("[x | y]"),
  ]);

  test("are found and replaced anywhere, beside everything untouched", () => {
    expect(findDatabaseBlock(blocks, "db")).toBe(database);
    const renamed = updateDatabaseBlock(blocks, "db", (found) => ({ ...found, title: "New" }));
    expect(findDatabaseBlock(renamed, "db")?.title).toBe("New");
    expect(renamed[2]).toBe(blocks[2]);
    // The callback would return a new object, but with no such database it has nothing to replace,
    // and the very same list comes back.
    expect(updateDatabaseBlock(blocks, "gone", (found) => ({ ...found }))).toBe(blocks);
  });

  test("read as text without what needs a password", () => {
    // The locked row still gives its cells, but "Secret" from its page is missing. The unticked
    // checkbox of the first row adds nothing, while the ticked one reads "true".
    expect(blocksToPlainText(blocks)).toEqual([
      "a",
      "Tasks",
      "First · Open",
      "Body text",
      "Second · true",
      "x",
      "y",
    ]);
    // Text from the toggle's database and its rows is found under the toggle's id, "t"; paragraphs
    // in columns are found under their own.
    expect(blockSearchEntries(blocks).map((entry) => `${entry.blockId}: ${entry.text}`)).toEqual([
      "a: a",
      "t: Tasks",
      "t: First · Open",
      "t: Body text",
      "t: Second · true",
      "x: x",
      "y: y",
    ]);
  });

  test("show a row as a page", () => {
    // The host has an icon and a cover and the row has neither, so anything of the host's look
    // that came through would show.
    const host = page("p", blocks, { icon: "📁", cover: "norvi-art:1" });
    expect(rowAsPage(host, "db", row.id)).toMatchObject({
      id: "p",
      title: "First",
      icon: "",
      blocks: row.blocks,
    });
    expect(rowAsPage(host, "db", row.id)).not.toHaveProperty("cover");
    expect(rowAsPage(host, "db", "gone")).toBeNull();
  });

  test("take a row template where the row has nothing of its own", () => {
    const template = {
      id: "t",
      cells: { [name]: "Template", [status]: "Done" },
      icon: "📝",
      blocks: [paragraph("b")],
    };
    const filled = applyRowTemplate(database, { id: "r", cells: { [status]: "Open" } }, template);
    // "Open" gives way to "Done" although the cell is filled: a value equal to the column's
    // default counts as untouched. "Mine" below is no default and stays.
    expect(filled).toMatchObject({ cells: { [name]: "Template", [status]: "Done" }, icon: "📝" });
    // The template's page is cloned, so that rows made from one template never share block ids.
    expect(filled.blocks?.[0]?.id).not.toBe("b");
    expect(applyRowTemplate(database, { id: "r", cells: { [name]: "Mine" } }, template).cells[name]).toBe(
      "Mine",
    );
  });

  test("are copied with ids of their own, the default template included", () => {
    const template = { id: "t1", cells: {}, templateName: "T" };
    const original = deepFreeze<DatabaseBlock>({
      ...database,
      templates: [template],
      defaultTemplateId: "t1",
    });
    const copy = cloneBlock(original) as DatabaseBlock;
    expect(copy.defaultTemplateId).toBe(copy.templates?.[0]?.id);
    expect(copy.columns).toEqual(original.columns);
    // Collects the ids in the JSON text except those starting with "col": columns keep theirs on
    // purpose, as cells are keyed by them.
    const ids = (database: DatabaseBlock) =>
      [...JSON.stringify(database).matchAll(/"id":"(?!col)[^"]+"/g)].map(String);
    expect(ids(copy).filter((id) => ids(original).includes(id))).toEqual([]);
    // A default that names no existing template has no copy to lead to, so it is dropped.
    expect(cloneBlock({ ...original, defaultTemplateId: "gone" })).not.toHaveProperty("defaultTemplateId");
  });
});

test("databases that are copied together are related to each other's copies", () => {
  const column = (id: string, relationDatabaseId: string) => ({
    ...createColumn(id, "relation", { id }),
    relationDatabaseId,
  });
  const made = (id: string, columns: DatabaseBlock["columns"], cells: Row["cells"]): DatabaseBlock => ({
    ...createDatabase(id, columns, "table"),
    id,
    rows: [{ id: `${id} row`, cells }],
  });
  // "parent" relates the database to itself, "project" to one copied along with it. "gone" is the
  // id of no copied row, so it must survive unchanged.
  const tasks = made("tasks", [column("parent", "tasks"), column("project", "projects")], {
    parent: ["tasks row"],
    project: ["projects row", "gone"],
  });
  const projects = made("projects", [column("owner", "people")], { owner: ["people row"] });
  const view: Block = {
    id: "v",
    type: "view",
    databaseId: "tasks",
    layout: { id: "l", name: "", view: "list" },
  };
  const [first, second, shown] = cloneBlocks([tasks, projects, view]) as [
    DatabaseBlock,
    DatabaseBlock,
    ViewBlock,
  ];
  expect(first.columns.map(({ relationDatabaseId }) => relationDatabaseId)).toEqual([first.id, second.id]);
  expect(first.rows[0]?.cells).toEqual({
    parent: [first.rows[0]?.id],
    project: [second.rows[0]?.id, "gone"],
  });
  expect(shown.databaseId).toBe(first.id);
  // What stays elsewhere is still meant.
  expect([second.columns, second.rows[0]?.cells]).toEqual([projects.columns, { owner: ["people row"] }]);
  // Copied alone, the tasks still relate to the original projects.
  expect((cloneBlock(tasks) as DatabaseBlock).columns[1]?.relationDatabaseId).toBe("projects");
});

test("a button that is copied with a database adds rows to the copy", () => {
  const actions = ["tasks", "elsewhere"].map(
    (databaseId): ButtonAction => ({ id: databaseId, kind: "addPage", databaseId, title: "" }),
  );
  // The same actions sit in a button column and in a button block, as both have to follow the
  // copy.
  const press = { ...createColumn("Press", "button"), button: { actions } };
  const tasks = { ...createDatabase("Tasks", [press], "table"), id: "tasks" };
  const button: ButtonBlock = { id: "b", type: "button", label: "New", template: [], actions };
  const [copy, pressed] = cloneBlocks([tasks, button]) as [DatabaseBlock, ButtonBlock];
  const leadsTo = [copy.id, "elsewhere"].map((databaseId) => expect.objectContaining({ databaseId }));
  expect([copy.columns[0]?.button?.actions, pressed.actions]).toEqual([leadsTo, leadsTo]);
});

test("add-ons that read a copied database, its rows or the page go on with the copies", () => {
  const tasks = { ...createDatabase("Tasks", [], "table"), rows: [{ id: "row", cells: {} }] };
  // Ids may lie at any depth in an add-on's data. Those of the database and the row are replaced,
  // while "view" and "other" belong to nothing copied.
  const data = { source: { databaseId: tasks.id, rows: { viewId: "view" } }, pinned: ["row", "other"] };
  const tile: AddonBlock = {
    id: "tile",
    type: "addon",
    addon: "modules",
    kind: "module",
    schemaVersion: 1,
    data,
  };
  // Only a text that is an id as a whole is replaced, so "page" becomes "new", but the id within
  // the sentence stays.
  const plain = { ...tile, data: { todos: "page", text: `see ${tasks.id}` } };

  const [copy, copiedTile, copiedPlain] = cloneBlocks([tasks, tile, plain], { from: "page", to: "new" }) as [
    DatabaseBlock,
    AddonBlock,
    AddonBlock,
  ];
  expect(copiedTile.data).toEqual({
    source: { databaseId: copy.id, rows: { viewId: "view" } },
    pinned: [copy.rows[0]?.id, "other"],
  });
  expect(copiedPlain.data).toEqual({ todos: "new", text: `see ${tasks.id}` });
});

test("the structure key changes with structure only", () => {
  const toggle: ToggleBlock = {
    id: "t",
    type: "toggle",
    content: "x",
    open: true,
    children: [paragraph("a")],
  };
  const key = blockStructureKey([toggle]);
  // Typing and folding must leave the key as it is, while colour and children change it.
  expect(blockStructureKey([{ ...toggle, content: "y", open: false }])).toBe(key);
  expect(blockStructureKey([{ ...toggle, textColor: "red" }])).not.toBe(key);
  expect(blockStructureKey([{ ...toggle, children: [] }])).not.toBe(key);
  const home = page("p", [createBlock()]);
  expect(pageSignature({ ...home, title: "Other" })).toBe(pageSignature(home));
  expect(pageSignature({ ...home, iconX: 0.2 })).not.toBe(pageSignature(home));
});

test("two lists have the same structure exactly when their keys are equal", () => {
  const { tree } = fc.letrec<{ tree: Block[] }>((tie) => {
    // With so few ids and contents, two independent trees come out alike often enough to test
    // equality, too.
    const id = fc.constantFrom("a", "b");
    const content = fc.constantFrom("", "x");
    const list = tie("tree") as fc.Arbitrary<Block[]>;
    const holders = fc.array(fc.record({ id, blocks: list }), { maxLength: 2 });
    const rows = fc.array(
      fc.record({ id, cells: fc.record({ name: content }), blocks: fc.option(list, { nil: undefined }) }),
      { maxLength: 2 },
    );
    // At the depth limit fast-check takes the first alternative, so the one without inner lists
    // has to stand first for the recursion to end.
    const block = fc.oneof(
      { withCrossShrink: true, maxDepth: 2 },
      fc.record({
        id,
        type: fc.constantFrom("paragraph", "callout"),
        content,
        textColor: fc.constantFrom("red", undefined),
      }),
      fc.record({ id, type: fc.constantFrom("toggle", "bulleted", "callout"), content, children: list }),
      fc.record({ id, type: fc.constant("columns"), columns: holders }),
      fc.record({
        id,
        type: fc.constant("database"),
        view: fc.constantFrom("table", "board"),
        columns: fc.constant([]),
        rows,
      }),
    );
    return { tree: fc.array(block as fc.Arbitrary<Block>, { maxLength: 2 }) };
  });
  // Each pair is a piece of JSON and its replacement. The last one ends in a comma because a name
  // always follows in the cells.
  const edits = fc.constantFrom(
    ['"content":"x"', '"content":"y"'],
    ['"id":"a"', '"id":"b"'],
    ['"toggle"', '"bulleted"'],
    ['"textColor":"red"', '"open":true'],
    ['"cells":{', '"cells":{"new":1,'],
  );
  // Pairs that differ in at most one spot, as `replace` with a string changes the first match
  // alone. Where nothing matches, the pair is a tree and its plain copy.
  const copies = fc.tuple(tree, edits).map(([blocks, [from = "", to = ""]]) => {
    return [blocks, JSON.parse(JSON.stringify(blocks).replace(from, to)) as Block[]] as const;
  });
  fc.assert(
    fc.property(fc.oneof(copies, fc.tuple(tree, tree)), ([a, b]) => {
      // Neither answer is taken as the right one; the two must agree.
      expect(hasSameStructure(a, b)).toBe(blockStructureKey(a) === blockStructureKey(b));
    }),
    { numRuns: 1000 },
  );
});
