/*
 * Plays random lists of steps on two devices that share one SyncWorld; fast-check shortens a list
 * that fails. A step either does a deed, which edits the databases through updateDatabases, or it
 * undoes, redoes, changes the connection, loses an answer or restarts. The numbers in a step are
 * wrapped to the length of whatever list they choose from, so a step still fits after others were
 * dropped. At the end work brings both devices online, waits until nothing is pending, and
 * compares pages, links, names, tags and pairs.
 */
import fc from "fast-check";
import { afterEach, expect, test, vi } from "vitest";
import { SyncWorld, TestDevice } from "../cloud/sync/syncFixture.ts";
import { addView } from "../model/blocks/savedViews.ts";
import { idList } from "../model/databaseIndex.ts";
import { type DatabaseEdits, updateDatabases } from "../model/operations/databases.ts";
import type { Column, ColumnType, DatabaseBlock, Workspace } from "../model/records.ts";
import { page } from "../model/workspaceFixture.ts";
import { merging } from "../store/merging.ts";
import { UndoHistory } from "../store/workspace/undoHistory.ts";
import { database, property, row } from "./engine/databaseFixture.ts";
import { isTagType } from "./engine/properties/propertyTypes.ts";
import {
  changePropertyType,
  createProperty,
  deleteProperty,
  duplicateProperty,
  insertProperty,
  updateProperty,
} from "./engine/properties/schemaChanges.ts";
import { addOption, removeOption, renameOption } from "./engine/properties/tagOptions.ts";
import { abandonedPair, withoutPair } from "./engine/relations/pairs.ts";
import { applyRelationSetup, clearRelation, removePairProperty } from "./engine/relations/relationSetup.ts";
import { mirrorOf, setRelationCell } from "./engine/relations/setRelationCell.ts";
import { writeCells } from "./engine/rows/cellEdits.ts";
import { insertRow, newRow } from "./engine/rows/newRow.ts";

/*
 * Two members change the rows, properties and relations of two databases on two pages, online and offline,
 * and undo some of it. In the end both see the same, and each link from both of its sides.
 */

const types: ColumnType[] = ["text", "select", "multiselect", "relation", "person", "relation"];
/**
 * Wraps the index: 7 in a list of 3 gives the item at 1. An empty list gives undefined, which
 * callers have to handle.
 */
const pick = <Item>(items: readonly Item[], at: number) => items[at % Math.max(1, items.length)];

/** What somebody does with one of the databases: `at` chooses the row or property, `to` what it becomes. */
type Deed = (all: DatabaseEdits, block: DatabaseBlock, at: number, to: number, name: string) => void;

/**
 * Choosing the row uses up `at`, so the change gets the number `to` under the name `at`. Without
 * rows nothing happens.
 */
const onRow =
  (
    change: (all: DatabaseEdits, block: DatabaseBlock, rowId: string, at: number, name: string) => void,
  ): Deed =>
  (all, block, at, to, name) => {
    const chosen = pick(block.rows, at);
    if (chosen) change(all, block, chosen.id, to, name);
  };
/** The title property stays as it is. */
const onProperty =
  (change: (block: DatabaseBlock, column: Column, to: number, name: string) => DatabaseBlock): Deed =>
  (all, block, at, to, name) => {
    const column = pick(block.columns.slice(1), at);
    if (!column) return;
    // The change is worked out before it is stored, so that the property can be compared as it was
    // and as it became; a deleted one is compared with undefined. A pair that is given up this way
    // leaves the other database in the same edit, or it would be found without its mirror at the
    // end.
    const changed = change(block, column, to, name);
    const pair = abandonedPair(
      column,
      changed.columns.find(({ id }) => id === column.id),
    );
    all.update(block.id, () => changed);
    if (pair) all.update(pair.databaseId, (other) => withoutPair(other, pair.propertyId));
  };
const onOption = (
  change: (block: DatabaseBlock, id: string, option: string, name: string) => DatabaseBlock,
) =>
  onProperty((block, { id, options }, to, name) => {
    // A property without options hands back the same block.
    const option = pick(options ?? [], to);
    return option === undefined ? block : change(block, id, option, name);
  });
/**
 * Unlike onProperty, this hands on all databases instead of taking back one block, since a change
 * to a relation can reach the other side as well.
 */
const onRelation =
  (change: (all: DatabaseEdits, block: DatabaseBlock, id: string, to: number, name: string) => void): Deed =>
  (all, block, at, to, name) => {
    const column = pick(
      block.columns.filter(({ type }) => type === "relation"),
      at,
    );
    if (column) change(all, block, column.id, to, name);
  };

/**
 * One number chooses the relation, the row to link and the time. At the start, 4 in tasks takes
 * the only relation, Project, and the row at 4 % 3 = 1 in projects, which is p2.
 */
const link: Deed = onRow((all, block, rowId, at) =>
  onRelation((_all, _block, propertyId, to) => {
    const column = block.columns.find(({ id }) => id === propertyId);
    const other = pick(all.get(column?.relationDatabaseId ?? "")?.rows ?? [], to)?.id;
    const ids = idList(block.rows.find(({ id }) => id === rowId)?.cells[propertyId]);
    if (!other) return;
    // A row that is linked already is unlinked. With a limit only the newest link stays: adding p2
    // to p1 leaves p2.
    const next = ids.includes(other) ? ids.filter((id) => id !== other) : [...ids, other];
    const place = { databaseId: block.id, rowId, propertyId };
    setRelationCell(all, place, column?.relationLimit ? next.slice(-1) : next, {
      userId: undefined,
      now: at,
    });
  })(all, block, at, at, ""),
);

/**
 * Steps draw from these keys, so the three names for link make it come up about three times as
 * often as another deed. The names must differ from those in others, because work looks here
 * first.
 */
const deeds: Record<string, Deed> = {
  link,
  "link again": link,
  "link more": link,
  write: onRow((all, { id, columns }, rowId, to, name) => {
    // The title counts here too, though onProperty leaves it out.
    const texts = columns.filter(({ type }) => type === "text");
    const cells = { [pick(texts, to)?.id ?? ""]: name };
    all.update(id, (latest) =>
      writeCells(latest, new Map([[rowId, cells]]), { userId: undefined, now: Date.now() }),
    );
  }),
  "add a row": (all, { id }) => all.update(id, (latest) => insertRow(latest, newRow(latest))),
  "remove a row": onRow((all, { id }, rowId) =>
    all.update(id, (latest) => ({ ...latest, rows: latest.rows.filter((one) => one.id !== rowId) })),
  ),
  "add a property": (all, { id }, at) =>
    all.update(id, (latest) => insertProperty(latest, createProperty(latest, pick(types, at) ?? "text"), 1)),
  retype: onProperty((block, column, to) =>
    updateProperty(block, column.id, changePropertyType(column, pick(types, to) ?? "text")),
  ),
  rename: onProperty((block, column, _to, name) => updateProperty(block, column.id, { ...column, name })),
  "add an option": onProperty((block, column, _to, name) =>
    updateProperty(block, column.id, addOption(column, name)),
  ),
  "rename an option": onOption((block, id, option, name) => renameOption(block, id, option, name)),
  "remove an option": onOption((block, id, option) => removeOption(block, id, option)),
  "choose an option": onRow((all, { id, columns }, rowId, to) => {
    const column = pick(
      columns.filter(({ type, options }) => isTagType(type) && options?.length),
      to,
    );
    const option = pick(column?.options ?? [], to) ?? "";
    // A select holds one string, the other tag types a list. Without a property that has options,
    // nothing is written.
    const cells = column && { [column.id]: column.type === "select" ? option : [option] };
    if (cells)
      all.update(id, (latest) =>
        writeCells(latest, new Map([[rowId, cells]]), { userId: undefined, now: Date.now() }),
      );
  }),
  "copy a property": onProperty((block, { id }) => duplicateProperty(block, id)),
  "delete a property": onProperty((block, { id }) => deleteProperty(block, id)),
  relate: onRelation((all, { id }, propertyId, to, name) => {
    // For 4 the database relates to itself, two-way and without a limit. For 15 it relates to the
    // other one, one-way and with a limit.
    const targetId = to % 4 ? (["tasks", "projects"].find((other) => other !== id) ?? id) : id;
    const setup = { name, targetId, twoWay: to % 3 > 0, limit: to % 5 === 0, pairName: `${name} back` };
    applyRelationSetup(all, id, propertyId, setup);
  }),
  "relate to nothing": onRelation((all, { id }, propertyId) => clearRelation(all, id, propertyId)),
  "make one-way": onRelation((all, { id }, propertyId) => removePairProperty(all, id, propertyId)),
  "add a view": (all, { id }, _at, _to, name) => all.update(id, (latest) => addView(latest, name)),
};
/**
 * Undo stands twice so that it comes up more often. A name added here needs its own branch in
 * work, as the last branch takes whatever is left for offline.
 */
const others = ["undo", "undo", "redo", "offline", "online", "lose", "restart"] as const;

/**
 * Four of five steps are deeds, as the second choice has a weight of 1. After a pause of 0 the
 * next step follows at once, with no timer running in between, so changes pile up on a device
 * before it can send them.
 */
const step = fc.record({
  device: fc.nat(1),
  what: fc.oneof(
    { weight: 4, arbitrary: fc.constantFrom(...Object.keys(deeds)) },
    fc.constantFrom(...others),
  ),
  databaseId: fc.constantFrom("tasks", "projects"),
  at: fc.nat(20),
  to: fc.nat(20),
  pause: fc.constantFrom(0, 0, 0, 4, 12),
});
type Step = typeof step extends fc.Arbitrary<infer Item> ? Item : never;

const later = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));
/**
 * Relies on begin, which puts each database as the first block on a page named after it.
 */
const databaseOf = ({ pages }: Workspace, id: string) => pages[`page_${id}`]?.blocks[0] as DatabaseBlock;

/** The links that only one side of a two-way relation shows. */
function halfLinks(workspace: Workspace): string[] {
  const all = { get: (id: string) => databaseOf(workspace, id) };
  return ["tasks", "projects"].flatMap((id) => {
    const { rows, columns } = databaseOf(workspace, id);
    return columns.flatMap((column) => {
      // A one-way relation has no mirror to compare with, and a property that mirrors itself is
      // passed over as well.
      const mirror = mirrorOf(all, id, column);
      if (!mirror || mirror.property === column) return [];
      const others = new Map(databaseOf(workspace, mirror.databaseId).rows.map((one) => [one.id, one]));
      // If t1 lists p2 under Project but p2 does not list t1, the result holds "Project: t1 to
      // p2". A link to a row that is gone does not count, as there is no other side to hold it.
      const isHalf = (from: string, to: string) => {
        const other = others.get(to);
        return other !== undefined && !idList(other.cells[mirror.property.id]).includes(from);
      };
      return rows.flatMap((one) =>
        idList(one.cells[column.id]).flatMap((to) =>
          isHalf(one.id, to) ? `${column.name}: ${one.id} to ${to}` : [],
        ),
      );
    });
  });
}

function begin(): SyncWorld {
  // The last value is the id of a property, which is its name in lower case: "tasks" there means
  // the property Tasks in projects, not the database.
  const relation = (name: string, relationDatabaseId: string, relationPairColumnId: string) =>
    property(name, "relation", { relationDatabaseId, relationPairColumnId });
  const title = property("Name", "text");
  const rows = (letter: string) => [1, 2, 3].map((number) => row(`${letter}${number}`));
  const world = new SyncWorld();
  const pages = [
    database("tasks", [title, relation("Project", "projects", "tasks")], rows("t")),
    database("projects", [title, relation("Tasks", "tasks", "project")], rows("p")),
  ].map((block) => page(`page_${block.id}`, [block]));
  const changes = pages.map((one) => ({ kind: "page", id: one.id, baseVersion: 0, page: one }));
  // The pages are in the world before work opens the devices, so no member has their creation
  // among the steps it can undo.
  world.push({ connectionId: null, changes });
  return world;
}

/** A device that can undo, as the workspace store lets it. */
class Member extends TestDevice {
  readonly #history = new UndoHistory();
  /**
   * The workspace as this member's last own change left it. Another object in its place means that
   * something else changed it since.
   */
  #seen = this.workspace;

  act(change: (workspace: Workspace) => Workspace, now: number): void {
    // Changes by others have to reach the history before the new step is recorded. What is
    // recorded is the workspace before the change.
    this.#follow();
    this.#history.record(this.workspace, false, now);
    this.#turnInto(change(this.workspace));
  }

  travel(way: "undo" | "redo"): void {
    this.#follow();
    const history = this.#history;
    // Read after #follow, which may alter the history, and before goBack or goForward moves the
    // place in it.
    const step = way === "undo" ? history.previous : history.next;
    if (!step) return;
    if (way === "undo") history.goBack(this.workspace);
    else history.goForward(this.workspace);
    this.#turnInto(step);
  }

  /** Notes what others did since the last time. */
  #follow(): void {
    if (this.#seen !== this.workspace) this.#history.noteRemoteChange(this.#seen, this.workspace);
  }
  #turnInto(next: Workspace): void {
    this.update(() => next);
    // Read back instead of taken from next, so that it is the very object that #follow compares
    // with.
    this.#seen = this.workspace;
  }
}

let devices: Member[] = [];
// When a check in work throws, its own dispose is not reached. After a good run the last devices
// are disposed twice, so dispose has to bear that.
afterEach(() => {
  for (const device of devices) device.engine.dispose();
});

async function work(steps: Step[]): Promise<void> {
  await merging.fetch();
  const world = begin();
  devices = await Promise.all(
    // One of them sends patches even of short pages.
    [1, undefined].map((longestWhole) => new Member(world, { longestWhole }).open()),
  );
  for (const [number, { device: index, what, databaseId, at, to, pause }] of steps.entries()) {
    const device = devices[index] as Member;
    const deed = deeds[what];
    if (deed) {
      // The step's number makes the name, such as n7, and also serves as the time of the edit, so
      // a value left in a failing result leads back to its step.
      const change = (all: DatabaseEdits) =>
        deed(all, all.get(databaseId) as DatabaseBlock, at, to, `n${number}`);
      device.act((workspace) => updateDatabases(workspace, change, number)[0], number);
    } else if (what === "undo" || what === "redo") device.travel(what);
    else if (what === "lose") device.lostAnswers.push(at % 2 ? "before" : "after");
    else if (what === "restart") await device.restart();
    else device.isOnline = what === "online";
    if (pause > 0) await later(pause);
  }
  // Without this a device left offline by the last steps would never become synced.
  for (const device of devices) {
    device.isOnline = true;
    device.lostAnswers = [];
  }
  world.cutStreams();
  const [first, second] = devices as [Member, Member];
  // Tried again every 3 milliseconds until no check throws, for 3 seconds at most; the error of
  // the last try is the one shown. The later checks can read the first workspace alone, because
  // the pages were found equal before.
  await vi.waitFor(
    () => {
      for (const { state, engine } of devices)
        expect([state, engine.hasPending()]).toEqual(["synced", false]);
      expect(second.workspace.pages).toEqual(first.workspace.pages);
      expect(halfLinks(first.workspace)).toEqual([]);
      for (const id of ["tasks", "projects"]) {
        const { columns, rows } = databaseOf(first.workspace, id);
        // Names have to differ by more than upper and lower case: "Name" and "name" would fail.
        const names = columns.map(({ name }) => name.toLowerCase());
        expect(names).toEqual([...new Set(names)]);
        for (const column of columns.filter(({ type }) => isTagType(type))) {
          // Lists and single values become one flat list, and empty cells add nothing. Each tag
          // left must still be an option, even when one member removed or renamed it while the
          // other chose it.
          const tags = rows.flatMap(({ cells }) => cells[column.id] || []);
          expect(tags.filter((tag) => !column.options?.includes(String(tag)))).toEqual([]);
        }
        const all = { get: (other: string) => databaseOf(first.workspace, other) };
        // Properties that name a pair which mirrorOf no longer finds.
        const alone = columns.filter((one) => one.relationPairColumnId && !mirrorOf(all, id, one));
        expect(alone).toEqual([]);
      }
    },
    { timeout: 3000, interval: 3 },
  );
  // Every run opens two new devices, so these have to stop before the next one starts.
  for (const device of devices) device.engine.dispose();
}

test("two members end with the same databases, and with each link on both of its sides", {
  timeout: 600_000,
}, async () => {
  // SYNC_RUNS sets another number of runs than 100. The limit of 500 seconds is below the test's
  // own 600, so fast-check stops by itself before Vitest would break off the test.
  await fc.assert(fc.asyncProperty(fc.array(step, { maxLength: 30 }), work), {
    numRuns: Number(process.env.SYNC_RUNS ?? 100),
    interruptAfterTimeLimit: 500_000,
  });
});
