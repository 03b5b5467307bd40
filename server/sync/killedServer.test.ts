/*
 * Kills a server program in the middle of writing, twice, and checks that a third start still has
 * every page whose push was answered. All starts share one data folder, so the team and sign-in
 * prepared by a server inside the test process hold for the programs after it. Four writers push
 * new pages until their connection breaks, noting each id once its answer is there; the last
 * program is then pulled to its end and compared with these ids.
 */
import type { ChildProcess } from "node:child_process";
import { once } from "node:events";
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, expect, test } from "vitest";
import type { PullAnswer } from "../../src/api/contract/records.ts";
import { spokenForm } from "../../src/api/contract/spokenForm.ts";
import { openSession } from "../accounts/sessions.ts";
import { startServer } from "../start.ts";
import { startServerProgram } from "../testing/serverProgram.ts";
import { insertTestTeam, testPage, testTeamId } from "./teamFixture.ts";

const dataFolder = mkdtempSync(join(tmpdir(), "ruvel-killed-"));
const programs: ChildProcess[] = [];
const startProgram = async () => {
  const started = await startServerProgram(dataFolder);
  programs.push(started.program);
  return started;
};
afterEach(() => {
  for (const program of programs) program.kill("SIGKILL");
  rmSync(dataFolder, { recursive: true, force: true });
});

test("every answered push survives a killed server", { timeout: 180_000 }, async () => {
  const prepared = await startServer({ port: 0, dataFolder, printLog: false });
  insertTestTeam(prepared.context.db);
  const headers = { Authorization: `Bearer ${openSession(prepared.context, "usr_owner")}` };
  await prepared.close();

  const answered: string[] = [];
  for (let round = 0; round < 2; round++) {
    const { url, program } = await startProgram();
    const address = `${url}/api/teams/${testTeamId}/sync?form=${spokenForm}`;
    const write = async (writer: number) => {
      for (let number = 0; ; number++) {
        const id = `page_${round}_${writer}_${number}`;
        const changes = [{ kind: "page", id, baseVersion: 0, page: testPage(id) }];
        const answer = await fetch(address, { method: "POST", headers, body: JSON.stringify({ changes }) });
        if (!answer.ok) throw new Error(await answer.text());
        answered.push(id);
        // Killed in the middle of everybody's writing.
        if (answered.length === (round + 1) * 60) program.kill("SIGKILL");
      }
    };
    // Listened for before the writing starts: the exit may come while the writers are still
    // settling, and a listener added later would wait for good.
    const gone = once(program, "exit");
    const writers = await Promise.allSettled([0, 1, 2, 3].map(write));
    // A broken connection makes `fetch` reject with a TypeError. A push that the server refused
    // throws a plain Error above and fails here.
    expect(writers).toEqual(writers.map(() => ({ status: "rejected", reason: expect.any(TypeError) })));
    await gone;
  }

  const { url } = await startProgram();
  const kept = new Set<string>();
  // Each part's cursor is where the next pull starts, until `more` is false.
  for (let cursor = 0, more = true; more; ) {
    const answer = await fetch(`${url}/api/teams/${testTeamId}/sync?form=${spokenForm}&since=${cursor}`, {
      headers,
    });
    const part = (await answer.json()) as PullAnswer;
    for (const { id } of part.docs) kept.add(id);
    ({ cursor, more } = part);
  }
  expect(answered.length).toBeGreaterThanOrEqual(120);
  expect(answered.filter((id) => !kept.has(id))).toEqual([]);
});
