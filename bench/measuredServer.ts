/*
 * Fills a temporary folder through a server in this process, then runs the server as a separate
 * program on the same folder and hands its address to the callback. The folder is removed at the
 * end, also when the measurement throws.
 */
import { once } from "node:events";
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { openSession } from "../server/accounts/sessions.ts";
import { startServer } from "../server/start.ts";
import { insertTestTeam, testPush } from "../server/sync/teamFixture.ts";
import { startServerProgram } from "../server/testing/serverProgram.ts";

/** The server takes no longer requests. */
const pagesAtOnce = 500;

/** Runs a server as a program of its own, with these pages in the test workspace; the token is its owner's. */
export async function withServer<Result>(
  pages: readonly { id: string; trashed?: unknown }[],
  measure: (url: string, token: string) => Promise<Result>,
  settings: Record<string, string> = {},
): Promise<Result> {
  const dataFolder = mkdtempSync(join(tmpdir(), "ruvel-bench-"));
  const prepared = await startServer({ port: 0, dataFolder, printLog: false });
  insertTestTeam(prepared.context.db);
  const changes = pages.map((page) => ({
    kind: "page",
    id: page.id,
    baseVersion: 0,
    page,
    ...(page.trashed !== undefined && { deleted: true }),
  }));
  // 1200 pages go in as 500, 500 and 200.
  for (let sent = 0; sent < changes.length; sent += pagesAtOnce)
    testPush(prepared.context.db, changes.slice(sent, sent + pagesAtOnce));
  // Needs the open database, so it comes before the first server is closed.
  const token = openSession(prepared.context, "usr_owner");
  await prepared.close();

  const { url, program } = await startServerProgram(dataFolder, settings);
  try {
    return await measure(url, token);
  } finally {
    // Listens before the program is told to end, so its exit cannot be missed. The folder goes
    // only after that, when nothing uses it any more.
    const ended = once(program, "exit");
    program.kill();
    await ended;
    rmSync(dataFolder, { recursive: true });
  }
}
