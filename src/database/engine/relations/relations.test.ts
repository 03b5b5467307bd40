import fc from "fast-check";
import { expect, test } from "vitest";
import { idList } from "../../../model/databaseIndex.ts";
import { applyDrafts } from "../../../model/merge/mergeWorkspaces.ts";
import type { DatabaseEdits } from "../../../model/operations/databases.ts";
import type { Column, DatabaseBlock, Page, Row } from "../../../model/records.ts";
import { page, workspace } from "../../../model/workspaceFixture.ts";
import { cellsOf, database, property, row } from "../databaseFixture.ts";
import { changePropertyType, updateProperty } from "../properties/schemaChanges.ts";
import {
  applyRelationSetup,
  clearRelation,
  removePairProperty,
  startRelationSetup,
} from "./relationSetup.ts";
import { mirrorLinks, withoutTakenLinks } from "./rowLinks.ts";
import { setRelationCell, setRelationCells } from "./setRelationCell.ts";

type Edits = DatabaseEdits & { cells(id: string, propertyId: string): unknown };

/** Databases that are changed in the middle of an edit. */
function edits(...databases: DatabaseBlock[]): Edits {
  const blocks = new Map(databases.map((block) => [block.id, block]));
  const get = (id: string) => blocks.get(id);
  return {
    get,
    update: (id, change) => {
      const block = get(id);
      if (block) blocks.set(id, change(block));
    },
    cells: (id, propertyId) => cellsOf(get(id) as DatabaseBlock, propertyId),
  };
}

const by = { userId: undefined, now: 5 };
const title = property("Name", "text");
const relation = (name: string, databaseId: string, pair?: string, limit?: "one"): Column =>
  property(name, "relation", {
    relationDatabaseId: databaseId,
    ...(pair && { relationPairColumnId: pair }),
    ...(limit && { relationLimit: limit }),
  });
const rows = (prefix: string, count: number) =>
  Array.from({ length: count }, (_, index) => row(`${prefix}${index + 1}`));
const at = (databaseId: string, rowId: string, propertyId: string) => ({ databaseId, rowId, propertyId });

const paired = (limit?: "one") =>
  edits(
    database("tasks", [title, relation("Project", "projects", "tasks", limit)], rows("t", 3)),
    database("projects", [title, relation("Tasks", "tasks", "project")], rows("p", 3)),
  );

test("links of a one-way relation change one cell", () => {
  const all = edits(
    database("tasks", [title, relation("Project", "projects")], rows("t", 2)),
    database("projects", [title], rows("p", 2)),
  );
  const projects = all.get("projects");
  setRelationCell(all, at("tasks", "t1", "project"), ["p1"], by);
  expect(all.get("tasks")?.rows[0]).toEqual(row("t1", { project: ["p1"] }, { updatedAt: 5 }));
  expect(all.get("projects")).toBe(projects);
});

test("links among rows of one database count both ways", () => {
  const all = edits(database("tasks", [title, relation("Related", "tasks")], rows("t", 3)));
  setRelationCell(all, at("tasks", "t1", "related"), ["t2"], by);
  expect(all.cells("tasks", "related")).toEqual([["t2"], ["t1"], undefined]);
  setRelationCell(all, at("tasks", "t2", "related"), [], by);
  expect(all.cells("tasks", "related")).toEqual([[], [], undefined]);
});

test("a task that belongs to one project leaves the one before", () => {
  const all = paired("one");
  setRelationCell(all, at("projects", "p1", "tasks"), ["t1", "t2"], by);
  setRelationCell(all, at("projects", "p2", "tasks"), ["t1"], by);
  expect(all.cells("tasks", "project")).toEqual([["p2"], ["p1"], undefined]);
  expect(all.cells("projects", "tasks")).toEqual([["t2"], ["t1"], undefined]);

  const free = paired();
  for (const id of ["p1", "p2"]) setRelationCell(free, at("projects", id, "tasks"), ["t1"], by);
  expect(free.cells("tasks", "project")).toEqual([["p1", "p2"], undefined, undefined]);
});

test("links never take the place of words in a property that was a relation", () => {
  const all = paired();
  all.update("projects", (block) => {
    const [, tasks] = block.columns as [Column, Column];
    const retyped = updateProperty(block, "tasks", changePropertyType(tasks, "text"));
    return { ...retyped, rows: retyped.rows.map((one) => ({ ...one, cells: { tasks: "typed" } })) };
  });
  setRelationCell(all, at("tasks", "t1", "project"), ["p1"], by);
  expect(all.cells("projects", "tasks")).toEqual(["typed", "typed", "typed"]);
  removePairProperty(all, "tasks", "project");
  expect(all.get("projects")?.columns).toHaveLength(2);
});

test("a row added with links takes them over, and a copy leaves them where they are", () => {
  const all = paired("one");
  setRelationCell(all, at("projects", "p1", "tasks"), ["t1"], by);
  const copy = withoutTakenLinks(all, "projects", { ...(all.get("projects")?.rows[0] as Row), id: "p4" });
  expect(copy.cells.tasks).toEqual([]);
  all.update("projects", (block) => ({ ...block, rows: [...block.rows, row("p4", { tasks: ["t1"] })] }));
  mirrorLinks(all, "projects", ["p4"], by);
  expect(all.cells("projects", "tasks")).toEqual([[], undefined, undefined, ["t1"]]);
  expect(all.cells("tasks", "project")).toEqual([["p4"], undefined, undefined]);
});

const step = fc.record({
  side: fc.constantFrom("tasks", "projects"),
  from: fc.integer({ min: 1, max: 3 }),
  to: fc.uniqueArray(fc.integer({ min: 1, max: 3 })),
  kind: fc.constantFrom("link", "link", "link", "copy", "remove"),
});
type Step = typeof step extends fc.Arbitrary<infer Value> ? Value : never;

let copies = 0;
function take(all: DatabaseEdits, { side, from, to, kind }: Step): void {
  const [own, other, propertyId] = side === "tasks" ? ["t", "p", "project"] : ["p", "t", "tasks"];
  const id = `${own}${from}`;
  const block = all.get(side) as DatabaseBlock;
  const limit = block.columns[1]?.relationLimit;
  const ids = to.map((number) => `${other}${number}`);
  const copy = { ...block.rows.find((one) => one.id === id), id: `copy${copies++}` } as Row;
  if (kind === "link")
    setRelationCell(all, at(side, id, propertyId ?? ""), limit ? ids.slice(0, 1) : ids, by);
  if (kind === "remove") {
    all.update(side, (latest) => ({ ...latest, rows: latest.rows.filter((one) => one.id !== id) }));
  }
  if (kind === "copy" && copy.cells) {
    const added = withoutTakenLinks(all, side, copy);
    all.update(side, (latest) => ({ ...latest, rows: [...latest.rows, added] }));
    mirrorLinks(all, side, [copy.id], by);
  }
}

function expectAgreement(all: DatabaseEdits): void {
  const [tasks, projects] = [all.get("tasks"), all.get("projects")] as [DatabaseBlock, DatabaseBlock];
  for (const task of tasks.rows) {
    for (const project of projects.rows) {
      const isMirrored = idList(project.cells.tasks).includes(task.id);
      expect(isMirrored).toBe(idList(task.cells.project).includes(project.id));
    }
  }
}

test("both sides agree, whatever is linked, removed and copied", () => {
  fc.assert(
    fc.property(
      fc.array(step, { maxLength: 12 }),
      fc.constantFrom("one" as const, undefined),
      (steps, limit) => {
        const all = paired(limit);
        for (const one of steps) take(all, one);
        expectAgreement(all);
        const owners = all.get("tasks")?.rows.map((task) => idList(task.cells.project).length) ?? [];
        if (limit) expect(Math.max(0, ...owners)).toBeLessThanOrEqual(1);
      },
    ),
  );
});

test("many rows linked at once have the links that they would have one after another", () => {
  const links = fc.uniqueArray(
    fc.tuple(fc.integer({ min: 1, max: 4 }), fc.uniqueArray(fc.integer({ min: 1, max: 3 }))),
    {
      selector: ([from]) => from,
    },
  );
  const among = (limit?: "one") =>
    edits(database("tasks", [title, relation("Project", "tasks", undefined, limit)], rows("t", 3)));
  const limits = fc.constantFrom("one" as const, undefined);
  fc.assert(
    fc.property(links, links, limits, fc.boolean(), (before, after, limit, isOwn) => {
      const [once, inTurns] = [0, 1].map(() => (isOwn ? among(limit) : paired(limit))) as [Edits, Edits];
      const [side, propertyId, own, other] = isOwn
        ? ["tasks", "project", "t", "t"]
        : ["projects", "tasks", "p", "t"];
      for (const chosen of [before, after]) {
        const wanted = chosen.map(([from, to]): [string, string[]] => [
          `${own}${from}`,
          to.map((id) => `${other}${id}`),
        ]);
        for (const [id, ids] of wanted) setRelationCell(inTurns, at(side, id, propertyId), ids, by);
        setRelationCells(once, { databaseId: side, propertyId }, new Map(wanted), by);
      }
      const linksOf = (all: Edits) =>
        ["tasks", "projects"].map((id) =>
          all.get(id)?.rows.map(({ cells }) => [idList(cells.project), idList(cells.tasks)]),
        );
      expect(linksOf(once)).toEqual(linksOf(inTurns));
    }),
  );
});

test("both sides agree after two people linked rows at once", () => {
  const links = fc.array(
    step.filter(({ kind }) => kind !== "remove"),
    { maxLength: 5 },
  );
  fc.assert(
    fc.property(
      links,
      links,
      links,
      fc.constantFrom("one" as const, undefined),
      (before, here, there, limit) => {
        const base = paired(limit);
        for (const one of before) take(base, one);
        const blocks = ["tasks", "projects"].map((id) => base.get(id) as DatabaseBlock);
        const after = (steps: Step[]): DatabaseEdits => {
          const all = edits(...blocks);
          for (const one of steps) take(all, one);
          return all;
        };
        const pagesOf = (all: DatabaseEdits) =>
          blocks.map(({ id }) => page(id, [all.get(id) as DatabaseBlock]));
        const [known, local, remote] = [base, after(here), after(there)].map(pagesOf) as [
          Page[],
          Page[],
          Page[],
        ];
        const drafts = local.map((one, at) => ({ page: one, base: known[at] as Page }));
        const { pages } = applyDrafts(workspace(remote), drafts);
        const merged = edits(...blocks.map(({ id }) => pages[id]?.blocks[0] as DatabaseBlock));
        expectAgreement(merged);
        const owners = merged.get("tasks")?.rows.map((task) => idList(task.cells.project).length) ?? [];
        if (limit) expect(Math.max(0, ...owners)).toBeLessThanOrEqual(1);
      },
    ),
  );
});

test("a two-way relation begins with the links that are there, and ends without a trace", () => {
  const own = database(
    "tasks",
    [title, relation("Relation 2", "gone")],
    [row("t1", { "relation 2": ["p2", "p1"] }), row("t2", { "relation 2": "p1" })],
  );
  const all = edits(own, database("projects", [title], rows("p", 3), { title: "Projects" }));
  clearRelation(all, "tasks", "relation 2");
  const cleared = all.get("tasks")?.columns[1] as Column;
  const setup = startRelationSetup(cleared, own, "projects", "Projects", true);
  expect(setup).toEqual({
    name: "Projects",
    targetId: "projects",
    twoWay: true,
    limit: false,
    pairName: "tasks",
  });

  applyRelationSetup(all, "tasks", cleared.id, { ...setup, limit: true });
  const pair = all.get("projects")?.columns[1];
  expect(pair).toMatchObject({
    name: "tasks",
    relationDatabaseId: "tasks",
    relationPairColumnId: cleared.id,
  });
  expect(all.get("tasks")?.columns[1]).toMatchObject({
    relationPairColumnId: pair?.id,
    relationLimit: "one",
  });
  expect(all.cells("projects", pair?.id ?? "")).toEqual([["t1", "t2"], ["t1"], undefined]);

  removePairProperty(all, "tasks", cleared.id);
  expect(all.get("projects")).toEqual(database("projects", [title], rows("p", 3), { title: "Projects" }));
  expect(all.get("tasks")?.columns[1]).not.toHaveProperty("relationPairColumnId");
});

test.each([
  ["Relation", undefined, "tasks", "Projects", "Relation (related)"],
  ["Owner", undefined, "projects", "Owner", "Tasks"],
  ["Relation 2", "projects", "projects", "Relation 2", "Tasks"],
])("a property called %s that relates to %s is set up", (name, related, targetId, newName, pairName) => {
  const column = { ...property(name, "relation"), ...(related && { relationDatabaseId: related }) };
  const own = database("tasks", [column], [], { title: "Tasks" });
  expect(startRelationSetup(column, own, targetId, "Projects", true)).toMatchObject({
    name: newName,
    pairName,
  });
});
