import fc from "fast-check";
import { expect, test } from "vitest";
import { database, property, row } from "../../database/engine/databaseFixture.ts";
import { setRelationCell } from "../../database/engine/relations/setRelationCell.ts";
import { appendRows } from "../../database/engine/rows/addRows.ts";
import { writeCells } from "../../database/engine/rows/cellEdits.ts";
import { newRow } from "../../database/engine/rows/newRow.ts";
import { removeRows } from "../../database/engine/rows/rowEdits.ts";
import { innerLists } from "../../model/blocks/blockWalk.ts";
import { databasesIn, idList, indexDatabases } from "../../model/databaseIndex.ts";
import { changePageBlocks } from "../../model/operations/changePages.ts";
import { updateDatabase, updateDatabases } from "../../model/operations/databases.ts";
import { addPages, newPage } from "../../model/operations/pages.ts";
import { findInTrash, moveToTrash } from "../../model/operations/trash.ts";
import { healPageLinks } from "../../model/pageRules.ts";
import type { Block, DatabaseBlock, Workspace } from "../../model/records.ts";
import { deepFreeze, page, paragraph, workspace } from "../../model/workspaceFixture.ts";
import { addRowsByName } from "../mcp/addRowsByName.ts";
import { runWorkspaceTool } from "./agentTools.ts";
import { bringIntoNewest } from "./bringIntoNewest.ts";
import { BuildError, type ToolArguments, type ToolContext } from "./tool.ts";

const context: ToolContext = { people: [], by: { userId: "agent", now: 5 } };
const person = { userId: "u1", now: 9 };

const relation = (name: string, relationDatabaseId: string, relationPairColumnId: string) =>
  property(name, "relation", { relationDatabaseId, relationPairColumnId });
const tasks = database(
  "tasks",
  [
    property("Name", "text"),
    property("Note", "text"),
    property("Points", "number"),
    relation("Project", "projects", "tasks"),
  ],
  ["t1", "t2", "t3"].map((id, index) => row(id, { name: id, project: ["p1"] }, { number: index + 1 })),
);
const projects = database(
  "projects",
  [property("Name", "text"), property("Note", "text"), relation("Tasks", "tasks", "project")],
  [
    row("p1", { name: "p1", tasks: ["t1", "t2", "t3"] }, { number: 1 }),
    row("p2", { name: "p2" }, { number: 2 }),
  ],
);
const start = workspace([
  page("home", [paragraph("one"), paragraph("two"), tasks]),
  page("plans", [paragraph("three"), projects]),
]);

/** A number that picks among what is there at that moment. */
type Pick = <Item>(items: readonly Item[]) => Item | undefined;

const databaseOf = ({ pages }: Workspace, id: string) =>
  indexDatabases(pages).get(id)?.block as DatabaseBlock;
const lineOf = (notes: Workspace, pick: Pick) => {
  const lines = notes.pages.home?.blocks.filter(({ type }) => type === "paragraph") ?? [];
  return pick(lines) as (Block & { content: string }) | undefined;
};

/** What a person does; `word` is written nowhere else. */
const edits: Record<string, (notes: Workspace, pick: Pick, word: string) => Workspace> = {
  "writes a line": (notes, pick, word) => {
    const at = pick([0, 1, 2, 3]) ?? 0;
    return changePageBlocks(notes, "home", (blocks) =>
      blocks.toSpliced(at, 0, paragraph(`b_${word}`, word)),
    )[0];
  },
  "writes in a line": (notes, pick, word) => {
    const line = lineOf(notes, pick);
    const write = (block: Block) =>
      block === line ? { ...line, content: `${line.content} ${word}` } : block;
    return changePageBlocks(notes, "home", (blocks) => blocks.map(write) as Block[])[0];
  },
  "deletes a line": (notes, pick) => {
    const line = lineOf(notes, pick);
    return changePageBlocks(notes, "home", (blocks) => blocks.filter((block) => block !== line))[0];
  },
  "adds a row": (notes, _pick, word) =>
    updateDatabase(notes, "tasks", (latest) =>
      appendRows(latest, [newRow(latest, { name: word }, null, person)]),
    )[0],
  "writes in a cell": (notes, pick, word) => {
    const id = pick(databaseOf(notes, "tasks").rows)?.id ?? "";
    const cells = new Map([[id, { note: word }]]);
    return updateDatabase(notes, "tasks", (latest) => writeCells(latest, cells, person))[0];
  },
  "deletes a row": (notes, pick) => {
    const id = pick(databaseOf(notes, "tasks").rows)?.id ?? "";
    return updateDatabase(notes, "tasks", (latest) => removeRows(latest, new Set([id])))[0];
  },
  "links a row": (notes, pick) => {
    const rowId = pick(databaseOf(notes, "tasks").rows)?.id ?? "";
    const ids = databaseOf(notes, "projects").rows.flatMap(({ id }) => (pick([true, false]) ? [id] : []));
    const cell = { databaseId: "tasks", rowId, propertyId: "project" };
    return updateDatabases(notes, (databases) => setRelationCell(databases, cell, ids, person))[0];
  },
  "makes a page": (notes, _pick, word) => addPages(notes, [newPage(null, word)]),
  "throws a page away": (notes, pick) => {
    const others = Object.keys(notes.pages).filter((id) => !start.pages[id]);
    return moveToTrash(notes, pick(others) ?? "");
  },
  "writes on a page that was made": (notes, pick, word) => {
    const others = Object.keys(notes.pages).filter((id) => !start.pages[id]);
    const write = (blocks: Block[]) => [...blocks, paragraph(`b_${word}`, word)];
    return changePageBlocks(notes, pick(others) ?? "", write)[0];
  },
};

/** What a model asks for. */
const calls: Record<string, (notes: Workspace, pick: Pick) => ToolArguments> = {
  build_workspace: (_notes, pick) => ({
    title: "Built",
    ...(pick([true, false]) && { parentPageId: "home" }),
    databases: ["x", "y"].map((key) => ({
      ...{
        key,
        title: key,
        properties: [{ name: "Of", type: "relation", relation: { database: "projects" } }],
      },
      rows: [{ Name: "new", Of: "p1, p2" }],
    })),
  }),
  extend_database: (notes, pick) => ({
    database: "tasks",
    ...(pick([true, false]) && { properties: [{ name: "Extra", type: "select", options: ["a"] }] }),
    rows: [
      { Name: "made", Project: pick(databaseOf(notes, "projects").rows)?.cells.name },
      { Name: "made too" },
    ],
  }),
  update_rows: (notes, pick) => ({
    database: "tasks",
    rows: [
      {
        id: pick(databaseOf(notes, "tasks").rows)?.id,
        set: { Points: 3, Project: pick(["p1", "p2", "p1, p2", ""]) },
      },
    ],
  }),
  delete_rows: (notes, pick) => ({ database: "tasks", ids: [pick(databaseOf(notes, "tasks").rows)?.id] }),
  edit_page: (notes, pick) => ({
    id: "home",
    edits: [
      {
        find: lineOf(notes, pick)?.content,
        place: pick(["before", "after", "replace"]),
        markdown: "Added\n\n- by the agent",
      },
    ],
  }),
  add_dashboard: (notes, pick) => ({
    pageId: "home",
    after: lineOf(notes, pick)?.content,
    sections: [{ heading: "Numbers", views: [{ database: "tasks", chart: { type: "number" } }] }],
  }),
  edit_views: () => ({ database: "tasks", views: [{ name: "By name", view: "list" }] }),
};

function idsIn(blocks: readonly Block[]): string[] {
  return blocks.flatMap((block) => [
    block.id,
    ...(block.type === "database" ? block.rows.map(({ id }) => id) : []),
    ...innerLists(block).flatMap(idsIn),
  ]);
}
const allIds = ({ pages }: Workspace) =>
  Object.values(pages).flatMap((one) => [one.id, ...idsIn(one.blocks)]);
const wordsIn = ({ pages }: Workspace) => new Set(JSON.stringify(pages).match(/\bw\d+\b/g));

/** Both sides of each relation name each other. */
function looseLinks(notes: Workspace): string[] {
  const index = indexDatabases(notes.pages);
  return [...index.values()].flatMap(({ block }) =>
    block.columns.flatMap(({ id: columnId, relationDatabaseId = "", relationPairColumnId = "" }) => {
      const related = new Map(index.get(relationDatabaseId)?.block.rows.map((one) => [one.id, one]));
      if (!relationPairColumnId) return [];
      return block.rows.flatMap(({ id, cells }) =>
        idList(cells[columnId]).flatMap((other) => {
          const back = related.get(other);
          return back && !idList(back.cells[relationPairColumnId]).includes(id) ? [`${id} → ${other}`] : [];
        }),
      );
    }),
  );
}

function expectSound(notes: Workspace): void {
  const ids = allIds(notes);
  expect(ids.filter((id, index) => ids.indexOf(id) !== index)).toEqual([]);
  for (const { blocks } of Object.values(notes.pages)) {
    for (const { rows } of databasesIn(blocks))
      expect(new Set(rows.map(({ number }) => number)).size).toBe(rows.length);
  }
  expect(looseLinks(notes)).toEqual([]);
  expect(Object.keys(notes.pages).filter((id) => findInTrash(notes, id))).toEqual([]);
  // Every page can be reached from the one above it.
  expect(healPageLinks(notes.pages)).toEqual(notes.pages);
}

const step = fc.record({
  deed: fc.constantFrom(...Object.keys(edits), ...Object.keys(calls), ...Object.keys(calls), "add_rows"),
  /** How many steps the card stays open. */
  open: fc.nat(3),
  picks: fc.array(fc.nat(99), { minLength: 6, maxLength: 6 }),
});

test("whatever the agent and apps do while somebody writes, nothing is lost and nothing stands twice", () => {
  fc.assert(
    fc.property(fc.array(step, { maxLength: 14 }), (steps) => {
      let notes = deepFreeze(start);
      /** What the person wrote and nobody deleted. */
      const words = new Set<string>();
      const cards: { at: number; apply(): void }[] = [];
      for (const [at, { deed, open, picks }] of steps.entries()) {
        let next = 0;
        const pick: Pick = (items) => items[(picks[next++ % picks.length] ?? 0) % items.length];
        const before = notes;
        if (edits[deed]) {
          notes = edits[deed](before, pick, `w${at}`);
          const left = wordsIn(notes);
          for (const word of words) if (!left.has(word)) words.delete(word);
          if (left.has(`w${at}`)) words.add(`w${at}`);
        } else if (deed === "add_rows") {
          const [after, { rowIds }] = addRowsByName(
            before,
            "tasks",
            [{ Name: "app", Project: "p1" }],
            context,
          );
          notes = after;
          expect(allIds(notes)).toEqual(expect.arrayContaining(rowIds));
        } else {
          let outcome: ReturnType<typeof runWorkspaceTool>;
          try {
            outcome = runWorkspaceTool(deed, calls[deed]?.(before, pick) ?? {}, before, context);
          } catch (error) {
            if (error instanceof BuildError) continue;
            throw error;
          }
          const after = deepFreeze(outcome?.workspace ?? before);
          // What the card shows as deleted may go; what is written from now on may not.
          const kept = wordsIn(after);
          const deleted = [...wordsIn(before)].filter((word) => !kept.has(word));
          const had = new Set(allIds(before));
          const made = allIds(after).filter((id) => !had.has(id));
          const answered = [outcome?.pageId ?? "", ...Object.values(outcome?.databaseIds ?? {})];
          cards.push({
            at: at + open,
            apply() {
              try {
                [notes] = bringIntoNewest({ before, after }, notes);
              } catch (error) {
                // The page that it was for is gone.
                if (error instanceof BuildError) return;
                throw error;
              }
              for (const word of deleted) if (!wordsIn(notes).has(word)) words.delete(word);
              expect(allIds(notes)).toEqual(expect.arrayContaining([...answered, ...made]));
            },
          });
        }
        for (const card of cards.filter((one) => one.at === at)) card.apply();
        deepFreeze(notes);
        expectSound(notes);
        expect([...wordsIn(notes)]).toEqual(expect.arrayContaining([...words]));
      }
    }),
    { numRuns: 300 },
  );
});
