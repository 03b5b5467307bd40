/*
 * Times the workspace store in the running process, against an API object that answers from
 * memory. The real sync engine takes part; a thin wrapper around it catches the host through which
 * a change of others can be applied. The steps build on each other: the store is opened, edited a
 * thousand times, given a further run of edits to undo, changed from outside and only then undone.
 */
import type { ApiClient } from "../src/api/apiClient.ts";
import type { TeamRecord } from "../src/api/contract/records.ts";
import { cloudSync } from "../src/cloud/sync/cloudSync.ts";
import { withPage } from "../src/model/pageMap.ts";
import type { Page, Workspace } from "../src/model/records.ts";
import { page, paragraph } from "../src/model/workspaceFixture.ts";
import { merging } from "../src/store/merging.ts";
import type { SyncHost } from "../src/store/syncContract.ts";
import { undoLimit } from "../src/store/workspace/undoHistory.ts";
import { WorkspaceStore } from "../src/store/workspace/workspaceStore.ts";
import { atMost, type Measurement, quantile } from "./measurement.ts";

/**
 * The result labels spell out 5,000 and 100,000, so they have to change along with these two
 * numbers.
 */
const pageCount = 5000;
const blocksAPage = 20;

const team: TeamRecord = {
  id: "team_bench",
  name: "Bench",
  kind: "team",
  role: "owner",
  canWrite: true,
  encrypted: false,
  createdAt: 1,
  requiredAddons: [],
};

export function largeWorkspace(): Page[] {
  return Array.from({ length: pageCount }, (_, index) => {
    const blocks = Array.from({ length: blocksAPage }, (_, line) =>
      paragraph(`block_${index}_${line}`, `Line ${line} of page ${index}, as long as lines usually are.`),
    );
    // Every tenth page stands at the top and holds the nine after it: page_37 lies in page_30, and
    // page_30 has no parent.
    return page(`page_${index}`, blocks, { parentId: index % 10 ? `page_${index - (index % 10)}` : null });
  });
}

/** A server that holds the pages and takes every push. */
function serverWith(pages: Page[]): ApiClient {
  const docs = pages.map((data, index) => ({
    kind: "page",
    id: data.id,
    version: 1,
    seq: index + 1,
    deleted: false,
    data,
  }));
  // Serialized once, ahead of the timing. Each get parses it anew, so the parsing counts towards
  // opening and no two answers share objects. The cursor equals the last seq, 5,000.
  const text = JSON.stringify({ cursor: docs.length, more: false, docs });
  return {
    get: async () => JSON.parse(text),
    post: async (_path: string, { changes }: { changes: { baseVersion: number }[] }) => ({
      results: changes.map(({ baseVersion }) => ({ status: "ok", version: baseVersion + 1 })),
      previousSeq: 0,
      seq: 0,
    }),
    // Never settles, so whatever waits for it stays pending for the whole bench.
    send: () => new Promise(() => {}),
  } as unknown as ApiClient;
}

/**
 * Only for synchronous work: of an async function it would time the part up to the first await.
 */
export function measure(run: () => void): number {
  const start = performance.now();
  run();
  return performance.now() - start;
}

/** Measures the open workspace with 5,000 pages and 100,000 blocks, its sync engine included. */
export async function benchStore(): Promise<Measurement[]> {
  let host: SyncHost | undefined;
  const sync = {
    ...cloudSync,
    createEngine(options: Parameters<typeof cloudSync.createEngine>[0]) {
      // The store creates its engine while it opens, and the bench has no other way to the host
      // that it needs for the remote change.
      host = options.host;
      return cloudSync.createEngine(options);
    },
    // Drafts are empty and writes vanish, so no storage time enters the figures.
    openDrafts: () => ({ read: async () => [], write: async () => {}, backUp: async () => {}, close() {} }),
  };
  const api = serverWith(largeWorkspace());
  const source = { kind: "team" as const, team, api, key: null, onTeamChanged() {}, onRemoved() {} };
  const store = new WorkspaceStore(source, null, { fetch: async () => sync });

  const started = performance.now();
  const loaded = new Promise<void>((resolve) => {
    // Subscribed before open, so no change of status is missed. Later calls of resolve do nothing.
    store.subscribe(() => void (!store.status.loading && resolve()));
  });
  store.open();
  await loaded;
  const loading = performance.now() - started;

  let edits = 0;
  const write = (workspace: Workspace): Workspace => {
    // 37 and 5,000 share no factor, so 5,000 edits in a row would touch 5,000 different pages:
    // edit 1 takes page_37, edit 136 takes page_32.
    const changed = workspace.pages[`page_${(edits * 37) % pageCount}`] as Page;
    // Makes a new array with the fourth block replaced, so the old workspace keeps its own. The
    // count rises only here, after the page was chosen by it.
    const blocks = changed.blocks.with(3, paragraph(`${changed.id}_3`, `Edit ${edits++}`));
    return withPage(workspace, { ...changed, blocks });
  };
  const updates = Array.from({ length: 1000 }, () => measure(() => store.update(write)));

  // The label of the remote change names 120 steps, which has to agree with undoLimit.
  for (let step = 0; step < undoLimit; step++) store.update(write);
  // Whoever takes in changes of others has fetched this before.
  await merging.fetch();
  const remote = measure(() => host?.apply(write));
  // These steps were made before the remote change, so undoing them has to cope with a workspace
  // they did not know.
  const undos = Array.from({ length: undoLimit }, () => measure(() => store.undo()));
  store.close();
  return [
    atMost("open 5,000 pages with 100,000 blocks", loading, 2000, "ms"),
    atMost("change one block of them, median", quantile(updates, 0.5), 1, "ms"),
    atMost("take in a remote change under 120 steps of undo", remote, 50, "ms"),
    atMost("undo a step that did not know it, median", quantile(undos, 0.5), 5, "ms"),
  ];
}
