import { createHash } from "node:crypto";
import { existsSync } from "node:fs";
import { afterEach, beforeEach, expect, test } from "vitest";
import { day } from "../frame/clock.ts";
import { startTeamServer, type TeamServer, testPage, testPush, testTeamId } from "../sync/teamFixture.ts";
import { storedFilePath } from "./fileStore.ts";
import { cleanUpFiles, namedFiles } from "./unusedFiles.ts";

let server: TeamServer;
beforeEach(async () => {
  server = await startTeamServer();
});
afterEach(() => server.stop());

const hashOf = (text: string) => createHash("sha256").update(text).digest("hex");
const refTo = (file: string) => `norvi-file:${hashOf(file)}`;

/** Each file holds its own name. */
async function upload(...files: string[]): Promise<void> {
  for (const file of files) {
    const headers = { Authorization: `Bearer ${server.tokens.member}` };
    const answer = await fetch(server.addressOf("attachments"), { method: "PUT", headers, body: file });
    expect(answer.status).toBe(200);
  }
}

let version = 0;
const store = (id: string, text: string) =>
  testPush(server.context.db, [{ kind: "page", id, baseVersion: ++version, page: testPage(id, text) }]);

async function pass(days: number): Promise<void> {
  server.context.clock.set(server.context.clock.now() + days * day);
  await server.context.jobs.runDue();
}

const cleanUp = async (body: object = {}) =>
  (await server.ask("admin", "POST", "storage/cleanup", body)).body;
const kept = (files: string[]) =>
  files.filter((file) => existsSync(storedFilePath(server.context, testTeamId, hashOf(file))));

test("only what no page, no cell and no trash names goes, after a month in which nobody brought it back", async () => {
  const files = ["on a page", "in a cell", "in the trash", "unused", "brought back", "new"];
  await upload(...files.slice(0, -1));
  store("page", `![](${refTo("on a page")})`);
  store("table", JSON.stringify({ fileId: "", ref: refTo("in a cell"), name: "a", size: 1 }));
  const trashed = { ...testPage("gone"), cover: refTo("in the trash") };
  const meta = {
    rootPageIds: ["page"],
    trash: [{ page: trashed, descendants: [], rootIndex: 0, trashedAt: 1 }],
  };
  testPush(server.context.db, [{ kind: "meta", baseVersion: 0, meta }]);
  expect(await cleanUp()).toMatchObject({ marked: 0, held: 0 });

  await pass(2);
  await upload("new");
  const held = "unused".length + "brought back".length;
  const { used } = (await server.ask("owner", "GET", "storage")).body;
  expect(await cleanUp()).toMatchObject({ marked: 2, held, used: used - held });
  expect(await cleanUp()).toMatchObject({ marked: 0, held });

  await pass(20);
  store("page", `${refTo("on a page")} ${refTo("brought back")}`);
  await pass(9);
  store("page", refTo("on a page"));
  expect(kept(files)).toEqual(files);
  await pass(2);
  expect(kept(files)).toEqual(files.filter((file) => file !== "unused"));
  expect((await server.ask("viewer", "GET", `files/${hashOf("unused")}`)).body.code).toBe("no_file");
  expect((await server.ask("viewer", "GET", "storage")).body.held).toBe(0);
});

test("what is written while the pages are being read counts", async () => {
  await upload("late");
  const files = await namedFiles(server.context, testTeamId);
  expect(files.has(hashOf("late"))).toBe(false);
  store("page", refTo("late"));
  expect(files.has(hashOf("late"))).toBe(true);
});

test("a file that somebody uses again while the others are being looked for stays", async () => {
  await upload("brought back", "unused");
  await pass(2);
  expect(await cleanUp()).toMatchObject({ marked: 2 });
  server.context.clock.set(server.context.clock.now() + 31 * day);
  const named = await namedFiles(server.context, testTeamId);
  const isDue = new Set<string>();
  const inUse = {
    isEncrypted: false,
    has(hash: string) {
      // Both are due by then.
      if (isDue.size === 2) store("page", refTo("brought back"));
      isDue.add(hash);
      return named.has(hash);
    },
  };
  await cleanUpFiles(server.context, testTeamId, inUse, { marksMore: false });
  expect(kept(["brought back", "unused"])).toEqual(["brought back"]);
});

test("an encrypted workspace loses a file only when two lists a month apart leave it out", async () => {
  server.context.db.prepare("UPDATE teams SET encrypted = 1").run();
  const sealed = (name: string) => name.padEnd(40, ".");
  const [used, unused, again] = ["used", "unused", "uploaded again"].map(sealed) as [string, string, string];
  await upload(used, unused, again);
  const inUse = [hashOf(used)];
  expect((await cleanUp()).code).toBe("bad_request");
  expect(await cleanUp({ inUse })).toMatchObject({ marked: 0 });
  await pass(2);
  expect(await cleanUp({ inUse })).toMatchObject({ marked: 2, held: 80 });
  await pass(40);
  await upload(again);
  expect(kept([used, unused, again])).toEqual([used, unused, again]);
  expect(await cleanUp({ inUse })).toMatchObject({ marked: 0, held: 0, used: 80 });
  expect(kept([used, unused, again])).toEqual([used, again]);
});

test("members and viewers cannot clean up", async () => {
  for (const person of ["member", "viewer"] as const) {
    expect((await server.ask(person, "POST", "storage/cleanup", {})).body.code).toBe("forbidden");
  }
});
