import fc from "fast-check";
import { afterEach, expect, test, vi } from "vitest";
import { setRelationCell } from "../../database/engine/relations/setRelationCell.ts";
import { insertRow, newRow } from "../../database/engine/rows/newRow.ts";
import { idList } from "../../model/databaseIndex.ts";
import { updateDatabase, updateDatabases } from "../../model/operations/databases.ts";
import type { DatabaseBlock, Workspace } from "../../model/records.ts";
import { page } from "../../model/workspaceFixture.ts";
import { UndoHistory } from "../../store/workspace/undoHistory.ts";
import { SyncWorld, TestDevice } from "./syncFixture.ts";

/*
 * Three devices give the lines of orders to other orders, on either side of the relation, and add lines, each for a
 * while on its own. A line belongs to one order at most, and no two have one number.
 */

const deeds = ["choose", "choose", "choose", "take", "take", "add", "add", "undo", "redo"] as const;
const mishaps = ["offline", "online", "before", "after", "late", "cut", "restart"] as const;
const step = fc.record({
  device: fc.nat(2),
  what: fc.oneof({ weight: 3, arbitrary: fc.constantFrom(...deeds) }, fc.constantFrom(...mishaps)),
  line: fc.nat(2),
  order: fc.nat(3),
  pause: fc.constantFrom(0, 0, 1, 3, 8),
});
type Step = typeof step extends fc.Arbitrary<infer Item> ? Item : never;

const table = (id: string, related: string, ids: string[], isLimited: boolean): DatabaseBlock => ({
  id,
  type: "database",
  title: id,
  view: "table",
  columns: [
    { id: "name", name: "Name", type: "text" },
    {
      id: related,
      name: related,
      type: "relation",
      relationDatabaseId: related,
      relationPairColumnId: id,
      ...(isLimited && { relationLimit: "one" }),
    },
  ],
  rows: ids.map((row, at) => ({ id: row, cells: {}, number: at + 1 })),
  nextRowNumber: ids.length + 1,
});

/** From before there was a limit, and before numbers were kept apart. Nobody touches it. */
const old = { id: "old", cells: { orders: ["o4", "o5"] }, number: 3 };

let devices: TestDevice[] = [];
afterEach(() => {
  for (const device of devices) device.engine.dispose();
  devices = [];
});

const later = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));
const databaseOf = ({ pages }: Workspace, id: string) =>
  Object.values(pages)
    .flatMap(({ blocks }) => blocks)
    .find((block) => block.id === id) as DatabaseBlock;
const linksOf = (workspace: Workspace, id: string, related: string) =>
  databaseOf(workspace, id).rows.flatMap((row) => idList(row.cells[related]).map((to) => [row.id, to]));

function edit(workspace: Workspace, { what, line, order }: Step, now: number): Workspace {
  const by = { userId: undefined, now };
  const [lineId, orderId] = [`l${line}`, `o${order}`];
  if (what === "add")
    return updateDatabase(workspace, "lines", (latest) => insertRow(latest, newRow(latest)), now)[0];
  return updateDatabases(
    workspace,
    (databases) => {
      if (what === "choose")
        setRelationCell(
          databases,
          { databaseId: "lines", rowId: lineId, propertyId: "orders" },
          [orderId],
          by,
        );
      if (what !== "take") return;
      const orders = databases.get("orders");
      const held = idList(orders?.rows.find(({ id }) => id === orderId)?.cells.lines);
      const lines = orders?.columns[1]?.relationLimit ? [lineId] : [...new Set([...held, lineId])];
      setRelationCell(databases, { databaseId: "orders", rowId: orderId, propertyId: "lines" }, lines, by);
    },
    now,
  )[0];
}

async function run(all: Step[], [isOneToOne, areApart]: [boolean, boolean], undoes: boolean): Promise<void> {
  const steps = all.filter(({ what }) => undoes || (what !== "undo" && what !== "redo"));
  const world = new SyncWorld();
  const lines = table("lines", "orders", ["l0", "l1", "l2"], true);
  const orders = table("orders", "lines", ["o0", "o1", "o2", "o3"], isOneToOne);
  lines.rows.push(old);
  for (const id of old.cells.orders) orders.rows.push({ id, cells: { lines: ["old"] } });
  const pages = areApart ? [page("a", [lines]), page("b", [orders])] : [page("a", [lines, orders])];
  const changes = pages.map((one) => ({ kind: "page", id: one.id, baseVersion: 0, sealCount: 1, page: one }));
  world.push({ connectionId: null, changes });
  devices = await Promise.all(
    [1, 1, undefined].map((most) => new TestDevice(world, { longestWhole: most }).open()),
  );
  const histories = devices.map((device) => ({ history: new UndoHistory(), last: device.workspace }));
  const chosen = new Set<string>();
  const added = new Set<string>();
  for (const [at, step] of steps.entries()) {
    const device = devices[step.device] as TestDevice;
    const own = histories[step.device] as (typeof histories)[0];
    const { what } = step;
    const now = 1000 * (at + 1);
    if (own.last !== device.workspace) own.history.noteRemoteChange(own.last, device.workspace);
    const before = device.workspace;
    if (what === "undo" || what === "redo") {
      const next = own.history.stateFor(what, before);
      if (next) {
        device.update(() => next);
        if (what === "undo") own.history.goBack(before);
        else own.history.goForward(before);
        const [was, is] = [before, next].map((state) => databaseOf(state, "lines").rows.map(({ id }) => id));
        for (const id of was ?? []) if (!is?.includes(id)) added.delete(id);
        for (const id of is ?? []) if (!was?.includes(id)) added.add(id);
      }
    } else if ((deeds as readonly string[]).includes(what)) {
      own.history.record(before, false, now);
      device.update((workspace) => edit(workspace, step, now));
      if (what === "add") added.add(databaseOf(device.workspace, "lines").rows.at(-1)?.id ?? "");
      else chosen.add(`l${step.line}`);
    } else if (what === "offline" || what === "online") device.isOnline = what === "online";
    else if (what === "cut") world.cutStreams();
    else if (what === "restart") {
      await device.restart();
      own.history.clear();
    } else device.lostAnswers.push(what as "before");
    own.last = device.workspace;
    if (step.pause > 0) await later(step.pause);
  }
  for (const device of devices) {
    device.isOnline = true;
    device.lostAnswers = [];
  }
  world.cutStreams();
  const [first] = devices as [TestDevice];
  await vi.waitFor(
    () => {
      for (const device of devices) {
        expect([device.state, device.engine.hasPending()]).toEqual(["synced", false]);
        expect(device.workspace.pages).toEqual(first.workspace.pages);
      }
    },
    { timeout: 3000, interval: 3 },
  );
  const { workspace } = first;
  const links = linksOf(workspace, "lines", "orders");
  const mirrored = linksOf(workspace, "orders", "lines").map(([order, line]) => [line, order]);
  expect(mirrored.sort()).toEqual(links.toSorted());
  const { rows } = databaseOf(workspace, "lines");
  expect(rows.find(({ id }) => id === "old")).toEqual(old);
  const linked = links.flatMap(([line]) => (line === "old" ? [] : line));
  expect(linked).toEqual([...new Set(linked)]);
  if (isOneToOne) expect(links.length).toBe(new Set(links.map(([, order]) => order)).size);
  else if (!undoes) expect([...chosen].filter((line) => !linked.includes(line))).toEqual([]);
  const numbers = rows.flatMap(({ id, number }) => (id === "old" ? [] : number));
  expect(numbers).toEqual([...new Set(numbers)]);
  expect(rows.flatMap(({ id }) => (id.startsWith("row") ? id : [])).sort()).toEqual([...added].sort());
  for (const device of devices) device.engine.dispose();
}

test("a line is in one order, which holds it, and no two lines have one number", {
  timeout: 600_000,
}, async () => {
  const kinds = fc.tuple(fc.boolean(), fc.boolean());
  await fc.assert(
    fc.asyncProperty(fc.array(step, { minLength: 5, maxLength: 30 }), kinds, fc.boolean(), run),
    {
      numRuns: Number(process.env.SYNC_RUNS ?? 100),
      seed: process.env.SYNC_SEED ? Number(process.env.SYNC_SEED) : undefined,
      interruptAfterTimeLimit: 500_000,
      endOnFailure: Boolean(process.env.SYNC_FAST),
    },
  );
});
