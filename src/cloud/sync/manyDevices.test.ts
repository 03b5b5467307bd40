import fc from "fast-check";
import { afterEach, describe, expect, test, vi } from "vitest";
import { testTeamId } from "../../../server/sync/teamFixture.ts";
import { importNotesKey } from "../../api/sealing.ts";
import { findBlockDeep } from "../../model/blocks/blockWalk.ts";
import { deepEqual } from "../../model/merge/deepEqual.ts";
import { moveBlockToPage } from "../../model/operations/moveBlock.ts";
import { deleteForever, emptyTrash, moveToTrash, restoreFromTrash } from "../../model/operations/trash.ts";
import { withPage } from "../../model/pageMap.ts";
import { topLevelPages } from "../../model/pageTree.ts";
import type { Page, TextBlock, Workspace } from "../../model/records.ts";
import { page, paragraph } from "../../model/workspaceFixture.ts";
import { DocumentSeals } from "./documentSeals.ts";
import { type LineEdit, SharedLines } from "./linesFixture.ts";
import { type PendingChange, ServerCopy } from "./serverCopy.ts";
import { SyncWorld, TestDevice } from "./syncFixture.ts";

/*
 * Several devices write into one workspace while everything that can fail does. Afterwards all of them
 * must show the same, with every paragraph that anybody ever wrote, live or in the trash.
 */

const runs = Number(process.env.SYNC_RUNS ?? 200);

/** Deletions that meet edits are the hard part, so they come often. */
const actions = [
  "write",
  "trash",
  "restore",
  "write",
  "trash",
  "delete",
  "add",
  "type",
  "move",
  "order",
  "wait",
] as const;
const faults = [
  "offline",
  "online",
  "lose before",
  "lose after",
  "cut",
  "restart",
  "keep state",
  "reopen",
  "lock out",
  "let in",
] as const;
const step = fc.record({
  device: fc.nat(2),
  what: fc.oneof({ weight: 4, arbitrary: fc.constantFrom(...actions) }, fc.constantFrom(...faults)),
  at: fc.nat(20),
});
type Step = { device: number; what: (typeof actions)[number] | (typeof faults)[number]; at: number };

/** Two of the devices send patches even of short pages. */
const longestWhole = [1, 1, undefined];
let devices: TestDevice[] = [];
afterEach(() => {
  for (const device of devices) device.engine.dispose();
  devices = [];
});

const pick = <Item>(items: Item[], at: number): Item | undefined => items[at % Math.max(1, items.length)];
const later = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));

function edit(workspace: Workspace, what: string, at: number, name: string): Workspace {
  const pages = Object.values(workspace.pages).sort((a, b) => (a.id < b.id ? -1 : 1));
  const chosen = pick(pages, at);
  const change = (to: Partial<Page>) => (chosen ? withPage(workspace, { ...chosen, ...to }) : workspace);
  switch (what) {
    case "write":
      return change({ blocks: chosen?.blocks.toSpliced(at % 3, 0, paragraph(name)) });
    case "type":
      return change({ title: `${chosen?.title}${at}`, updatedAt: at });
    case "add": {
      const added = page(`page_${name}`, [paragraph(name)], {
        parentId: at % 2 && chosen ? chosen.id : null,
      });
      const next = withPage(workspace, added);
      return added.parentId ? next : { ...next, rootPageIds: [...next.rootPageIds, added.id] };
    }
    case "trash":
      return chosen ? moveToTrash(workspace, chosen.id, at) : workspace;
    case "restore":
      return restoreFromTrash(workspace, pick(workspace.trash, at)?.page.id ?? "");
    case "delete":
      return at % 4 === 0
        ? emptyTrash(workspace)
        : deleteForever(workspace, pick(workspace.trash, at)?.page.id ?? "");
    case "move":
      return change({ parentId: pick(pages, at * 7)?.id ?? null });
    case "order":
      return { ...workspace, rootPageIds: workspace.rootPageIds.toReversed() };
    default:
      return workspace;
  }
}

const sortBy = <Item>(items: Item[], keyOf: (item: Item) => string) =>
  items.toSorted((a, b) => (keyOf(a) < keyOf(b) ? -1 : 1));

/** Resolves once all devices have sent everything, show the same, and it holds what it must. */
async function settled(check: (workspace: Workspace) => void = () => {}): Promise<void> {
  const content = ({ pages, rootPageIds, trash }: Workspace) => ({
    pages,
    rootPageIds,
    // Which of two pages went first depends on whose clock one believes.
    trash: sortBy(trash, ({ page }) => page.id).map((entry) => ({
      ...entry,
      descendants: sortBy(entry.descendants, ({ id }) => id),
    })),
  });
  const first = devices[0] as TestDevice;
  await vi.waitFor(
    () => {
      for (const device of devices) {
        expect([device.state, device.engine.hasPending()]).toEqual(["synced", false]);
        if (!deepEqual(content(device.workspace), content(first.workspace)))
          expect(content(device.workspace)).toEqual(content(first.workspace));
      }
      check(first.workspace);
    },
    { timeout: 3000, interval: 3 },
  );
}

/** At first the meta document held the trash, and nothing else did. */
async function throwAwayAsBefore(world: SyncWorld, key: CryptoKey | null): Promise<void> {
  const old = page("old", [paragraph("before")]);
  const below = page("child", [paragraph("below")], { parentId: "old" });
  const trash = [{ page: old, descendants: [below], rootIndex: 0, trashedAt: 1 }];
  const meta: PendingChange = {
    kind: "meta",
    id: "meta",
    baseVersion: 0,
    sealCount: 1,
    meta: { rootPageIds: [], trash },
  };
  const seals = new DocumentSeals(testTeamId, key, new ServerCopy(), async () => false);
  const pages = [old, below].map(
    (one) => ({ kind: "page", id: one.id, baseVersion: 0, sealCount: 1, page: one }) as const,
  );
  const live = await Promise.all(pages.map((change) => seals.seal(change)));
  const gone = pages.map((change) => ({ ...change, baseVersion: 1, page: null }));
  world.push({ connectionId: null, changes: [...live, await seals.seal(meta), ...gone] });
}

async function run(steps: Step[], key: CryptoKey | null): Promise<void> {
  const world = new SyncWorld({ encrypted: key !== null });
  await throwAwayAsBefore(world, key);
  devices = await Promise.all(
    [0, 1, 2].map((at) => new TestDevice(world, { key, longestWhole: longestWhole[at] }).open()),
  );
  const written = ["before", "below"];
  /** What somebody saw in the trash and deleted for good. */
  let letGo = "";
  for (const [number, { device: index, what, at }] of steps.entries()) {
    const device = devices[index] as TestDevice;
    const name = `n${number}`;
    if (what === "wait") await later(at);
    else if (what === "offline" || what === "online") device.isOnline = what === "online";
    else if (what === "lose before" || what === "lose after")
      device.lostAnswers.push(what === "lose before" ? "before" : "after");
    else if (what === "cut") world.cutStreams();
    else if (what === "restart") await device.restart();
    else if (what === "keep state") device.keepState();
    else if (what === "reopen") await device.reopenStored();
    else if (what === "lock out" || what === "let in") {
      device.canWrite = what === "let in";
      world.tell("team", {});
    } else {
      const before = device.workspace;
      device.update((workspace) => edit(workspace, what, at, name));
      if (what === "delete") letGo += JSON.stringify(before.trash);
      if ((what === "write" || what === "add") && device.workspace !== before) written.push(name);
    }
  }
  for (const device of devices) {
    device.isOnline = true;
    device.canWrite = true;
    device.lostAnswers = [];
    // One that was just opened does not listen yet.
    device.engine.setWritable(true);
  }
  world.tell("team", {});
  world.cutStreams();
  await settled();
  const first = devices[0] as TestDevice;

  const { workspace } = first;
  const everything = JSON.stringify([workspace.pages, workspace.trash]) + letGo;
  expect(written.filter((name) => !everything.includes(`"${name}"`))).toEqual([]);
  const ids = Object.values(workspace.pages).flatMap(({ blocks }) => blocks.map(({ id }) => id));
  expect(new Set(ids).size).toBe(ids.length);
  const live = Object.keys(workspace.pages);
  expect(workspace.trash.filter((entry) => live.includes(entry.page.id))).toEqual([]);
  expect(topLevelPages(workspace).length).toBeGreaterThanOrEqual(live.length > 0 ? 1 : 0);
  if (key) expect(world.posted.filter((text) => text.includes("paragraph"))).toEqual([]);
  for (const device of devices) device.engine.dispose();
}

test("whatever three devices write and whatever fails, they end equal with all of it", {
  timeout: 600_000,
}, async () => {
  await fc.assert(
    fc.asyncProperty(fc.array(step, { maxLength: 40 }), (steps) => run(steps, null)),
    {
      numRuns: runs,
      seed: process.env.SYNC_SEED ? Number(process.env.SYNC_SEED) : undefined,
      interruptAfterTimeLimit: 500_000,
      endOnFailure: Boolean(process.env.SYNC_FAST),
    },
  );
});

test("so do devices of a private workspace, and the server reads nothing", { timeout: 600_000 }, async () => {
  const key = await importNotesKey(new Uint8Array(32).fill(7));
  await fc.assert(
    fc.asyncProperty(fc.array(step, { maxLength: 40 }), (steps) => run(steps, key)),
    {
      numRuns: Math.ceil(runs / 4),
      interruptAfterTimeLimit: 500_000,
      endOnFailure: Boolean(process.env.SYNC_FAST),
    },
  );
});

describe("several people in the same few lines", () => {
  const deeds = ["write", "write", "write", "delete"] as const;
  // "before", "after" and "late" are answers that get lost.
  const mishaps = ["before", "after", "late", "cut", "restart", "reopen", "offline", "online"] as const;
  const deed = fc.record({
    device: fc.nat(2),
    what: fc.oneof({ weight: 3, arbitrary: fc.constantFrom(...deeds) }, fc.constantFrom(...mishaps)),
    line: fc.nat(2),
    at: fc.nat(30),
    // Long enough for pushes and pulls to come between, or not.
    pause: fc.constantFrom(0, 0, 1, 3, 6, 12),
  });
  type Step = LineEdit & { what: (typeof deeds)[number] | (typeof mishaps)[number]; pause: number };

  async function write(steps: Step[], key: CryptoKey | null): Promise<void> {
    const world = new SyncWorld({ encrypted: key !== null });
    const lines = new SharedLines();
    const start = { kind: "page", id: "page", baseVersion: 0, sealCount: 1, page: lines.page } as const;
    const seals = new DocumentSeals(testTeamId, key, new ServerCopy(), async () => false);
    world.push({ connectionId: null, changes: [await seals.seal(start)] });
    devices = await Promise.all(
      longestWhole.map((most) => new TestDevice(world, { key, longestWhole: most }).open()),
    );
    for (const step of steps) {
      const device = devices[step.device] as TestDevice;
      const { what, pause } = step;
      if (what === "write" || what === "delete")
        device.update((workspace) => lines.edit(workspace, what, step));
      else if (what === "offline" || what === "online") device.isOnline = what === "online";
      else if (what === "cut") world.cutStreams();
      else if (what === "restart") await device.restart();
      else if (what === "reopen") await device.reopenStored();
      else device.lostAnswers.push(what);
      if (pause > 0) await later(pause);
    }
    for (const device of devices) {
      device.isOnline = true;
      device.lostAnswers = [];
    }
    world.cutStreams();
    await settled();
    for (const device of devices) {
      lines.expectIn(device.workspace);
      device.engine.dispose();
    }
  }

  test("every word that nobody deleted stands there once, whole, on every device", {
    timeout: 600_000,
  }, async () => {
    const keys = fc.constantFrom(null, await importNotesKey(new Uint8Array(32).fill(7)));
    await fc.assert(fc.asyncProperty(fc.array(deed, { minLength: 20, maxLength: 60 }), keys, write), {
      numRuns: Math.ceil(runs / 4),
      seed: process.env.SYNC_SEED ? Number(process.env.SYNC_SEED) : undefined,
      interruptAfterTimeLimit: 500_000,
    });
  });
});

describe("blocks that are carried to other pages", () => {
  const deeds = ["write", "write", "carry", "carry"] as const;
  const mishaps = ["before", "after", "cut", "restart", "offline", "online"] as const;
  const deed = fc.record({
    device: fc.nat(2),
    what: fc.oneof({ weight: 4, arbitrary: fc.constantFrom(...deeds) }, fc.constantFrom(...mishaps)),
    block: fc.nat(3),
    to: fc.nat(2),
    pause: fc.constantFrom(0, 0, 1, 3, 8),
  });
  const pageIds = ["a", "b", "c"];

  test("stand on one page, the same everywhere, with every word that anybody wrote in them", {
    timeout: 600_000,
  }, async () => {
    const write = async (steps: (typeof deed extends fc.Arbitrary<infer Step> ? Step : never)[]) => {
      const world = new SyncWorld();
      const pages = pageIds.map((id) =>
        page(
          id,
          [0, 1, 2, 3].map((at) => paragraph(`${id}${at}`, "-")),
        ),
      );
      const changes = pages.map((one) => ({
        kind: "page",
        id: one.id,
        baseVersion: 0,
        sealCount: 1,
        page: one,
      }));
      world.push({ connectionId: null, changes });
      devices = await Promise.all(
        longestWhole.map((most) => new TestDevice(world, { longestWhole: most }).open()),
      );
      const written: string[] = [];
      for (const [number, { device: index, what, block, to, pause }] of steps.entries()) {
        const device = devices[index] as TestDevice;
        const id = `a${block}`;
        device.update((workspace) => {
          const from = Object.values(workspace.pages).find((one) => findBlockDeep(one.blocks, id));
          const found = findBlockDeep(from?.blocks ?? [], id) as TextBlock | undefined;
          if (!from || !found) return workspace;
          if (what === "carry") {
            const moved = moveBlockToPage(workspace, id, from.id, pageIds[to] as string, 1);
            return moved?.workspace ?? workspace;
          }
          if (what !== "write") return workspace;
          const word = `w${number}x`;
          written.push(word);
          const blocks = from.blocks.map((one) =>
            one === found ? paragraph(id, `${found.content} ${word}`) : one,
          );
          return withPage(workspace, { ...from, blocks });
        });
        if (what === "offline" || what === "online") device.isOnline = what === "online";
        else if (what === "cut") world.cutStreams();
        else if (what === "restart") await device.restart();
        else if (what === "before" || what === "after") device.lostAnswers.push(what);
        if (pause > 0) await later(pause);
      }
      for (const device of devices) {
        device.isOnline = true;
        device.lostAnswers = [];
      }
      world.cutStreams();
      await settled((workspace) => {
        const blocks = Object.values(workspace.pages).flatMap((one) => one.blocks);
        const ids = blocks.map(({ id }) => id);
        const repeated = ids.filter((id, at) => ids.indexOf(id) !== at);
        expect(repeated).toEqual([]);
        for (const id of ["a0", "a1", "a2", "a3"]) expect(ids).toContain(id);
        const text = JSON.stringify(blocks);
        expect(written.filter((word) => !text.includes(word))).toEqual([]);
      });
      for (const device of devices) device.engine.dispose();
    };
    await fc.assert(fc.asyncProperty(fc.array(deed, { minLength: 10, maxLength: 40 }), write), {
      numRuns: Math.ceil(runs / 4),
      seed: process.env.SYNC_SEED ? Number(process.env.SYNC_SEED) : undefined,
      interruptAfterTimeLimit: 500_000,
      endOnFailure: Boolean(process.env.SYNC_FAST),
    });
  });
});
