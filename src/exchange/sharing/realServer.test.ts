/*
 * Runs two members' devices and a guest session against a real test server and checks that their
 * edits to one page come together. The writers take turns while requests are dropped or delayed.
 * In the end all three must show the same text, with each written word in it exactly once.
 */
import "fake-indexeddb/auto";
import { setTimeout as pause } from "node:timers/promises";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { startTeamServer, type TeamServer, testTeamId } from "../../../server/sync/teamFixture.ts";
import { ApiClient } from "../../api/apiClient.ts";
import { openTestDevice } from "../../cloud/sync/deviceFixture.ts";
import { withPage } from "../../model/pageMap.ts";
import type { Page } from "../../model/records.ts";
import { paragraph, page as testPage } from "../../model/workspaceFixture.ts";
import { SharedPageSession } from "./sharedPageSession.ts";

let server: TeamServer;
beforeEach(async () => {
  server = await startTeamServer({ test: true });
  // A fresh Map serves as local storage for each test and holds the address of the server just
  // started.
  const entries = new Map([["norvi-server-url", server.url]]);
  vi.stubGlobal("localStorage", {
    getItem: (key: string) => entries.get(key) ?? null,
    setItem: (key: string, text: string) => void entries.set(key, text),
    removeItem: (key: string) => void entries.delete(key),
  });
});
afterEach(async () => {
  vi.unstubAllGlobals();
  await server.stop();
});

const words = (page: Page | null | undefined) =>
  page?.blocks.map((block) => ("content" in block ? block.content : ""));

test("two members and a guest write in one page at once, over lines that are cut and answers that come late", async () => {
  const members = [await openTestDevice(server, "owner"), await openTestDevice(server, "member")];
  const first = testPage(
    "plan",
    [0, 1, 2, 3].map((line) => paragraph(`b${line}`, `line${line}`)),
  );
  members[0]?.device.update((workspace) => ({ ...withPage(workspace, first), rootPageIds: ["plan"] }));
  for (const { device } of members) {
    // Only the first device wrote the page, so four lines on the second show that it came through
    // the server.
    await vi.waitFor(() => expect(words(device.workspace.pages.plan)).toHaveLength(4), 10_000);
  }
  await server.ask("owner", "PUT", "pages/plan/people", { email: "stranger@team.test", role: "edit" });
  const ref = { teamId: testTeamId, pageId: "plan" };
  const guest = new SharedPageSession(ref, {
    api: new ApiClient(server.tokens.stranger),
    userId: "usr_stranger",
    notify() {},
  });
  await guest.open();

  const writers = [
    ...members.map(({ device }) => ({
      read: () => device.workspace.pages.plan as Page,
      write: (page: Page) => device.update((workspace) => withPage(workspace, page)),
    })),
    { read: () => guest.state.page as Page, write: (page: Page) => guest.update(page) },
  ];
  const faults = [{ drop: "before" }, { drop: "after" }, { delay: 700 }];
  const paths = [`/api/teams/${testTeamId}/sync`, `/api/shared/${testTeamId}/plan`];
  const written: string[] = [];
  for (let step = 0; step < 36; step++) {
    const writer = writers[step % 3];
    if (!writer) continue;
    const word = `w${step}.`;
    const line = (step * 7) % 4;
    const { blocks, ...page } = writer.read();
    const changed = blocks.map((block, index) =>
      index === line && "content" in block ? { ...block, content: `${block.content} ${word}` } : block,
    );
    writer.write({ ...page, blocks: changed });
    written.push(word);
    if (step % 4 === 0) {
      // Every fourth step sets the next fault on the other path: step 0 drops on the sync path,
      // step 4 on the shared page, step 8 delays the sync path. All six pairs have come up by step
      // 20.
      const fault = { ...faults[(step / 4) % 3], path: paths[(step / 4) % 2] };
      await server.nobody.post("/api/test/fail", { method: "POST", ...fault });
    }
    // Shorter than the delay of 700, so others go on writing while an answer is held back.
    await pause(120);
  }

  guest.retry();
  const read = () => writers.map((writer) => words(writer.read()));
  await vi.waitFor(
    () => {
      const [one, ...others] = read();
      for (const other of others) expect(other).toEqual(one);
      expect(guest.state.hasUnsentEdits).toBe(false);
      // Leaves out the original words such as line0. Comparing sorted lists shows a lost word as
      // well as one applied twice, whatever order the edits ended up in.
      const all = one?.join(" ").split(" ") ?? [];
      expect(all.filter((word) => word.startsWith("w")).sort()).toEqual(written.toSorted());
    },
    { timeout: 60_000, interval: 200 },
  );
  await guest.close();
  for (const { engine } of members) engine.dispose();
}, 100_000);
