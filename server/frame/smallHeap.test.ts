import type { ChildProcess } from "node:child_process";
import { once } from "node:events";
import { mkdtempSync, rmSync } from "node:fs";
import { type IncomingMessage, request } from "node:http";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, expect, test } from "vitest";
import { createBlock } from "../../src/model/kinds/textKinds.ts";
import { openSession } from "../accounts/sessions.ts";
import { page } from "../integrations/integrationFixture.ts";
import { startServer } from "../start.ts";
import { insertTestTeam, testPush, testTeamId } from "../sync/teamFixture.ts";
import { TestClient } from "../testing/serverFixture.ts";
import { startServerProgram } from "../testing/serverProgram.ts";

const dataFolder = mkdtempSync(join(tmpdir(), "ruvel-heap-"));
let program: ChildProcess | undefined;
afterEach(() => {
  program?.kill("SIGKILL");
  rmSync(dataFolder, { recursive: true, force: true });
});

/** Asks and reads nothing of the answer. */
async function askWithoutReading(url: string, token: string, body?: object): Promise<IncomingMessage> {
  const headers = { Authorization: `Bearer ${token}` };
  const asked = request(url, { method: body ? "POST" : "GET", headers, agent: false });
  asked.end(body && JSON.stringify(body));
  const [answer] = (await once(asked, "response")) as [IncomingMessage];
  return answer;
}

/** How often some words stand in an answer. It is too long to be read whole: this process, too, must answer in time. */
async function countIn(answer: IncomingMessage, words: readonly string[]): Promise<number[]> {
  const counts = words.map(() => 0);
  let end = "";
  for await (const piece of answer) {
    const text = end + (piece as Buffer).toString("latin1");
    for (const [index, word] of words.entries()) {
      // A word that ended in the piece before is not counted again.
      for (let at = text.indexOf(word); at >= 0; at = text.indexOf(word, at + 1))
        if (at + word.length > end.length) counts[index] = (counts[index] ?? 0) + 1;
    }
    end = text.slice(-30);
  }
  return counts;
}

test("one account that asks for much takes neither the memory nor the time of others", {
  timeout: 120_000,
}, async () => {
  const prepared = await startServer({ port: 0, dataFolder, printLog: false });
  const { db } = prepared.context;
  insertTestTeam(db);
  const big = page("big", { title: "Big", blocks: [createBlock("paragraph", "word ".repeat(2_200_000))] });
  const titled = page("titled", { title: "t".repeat(11_000_000) });
  testPush(
    db,
    [big, titled].map((one) => ({ kind: "page", id: one.id, baseVersion: 0, page: one })),
  );
  const token = openSession(prepared.context, "usr_member");
  await prepared.close();

  const started = await startServerProgram(dataFolder, {}, { nodeOptions: ["--max-old-space-size=500"] });
  ({ program } = started);
  const { url } = started;
  const member = new TestClient(url, token);
  const integrations = `/api/teams/${testTeamId}/integrations`;
  const { key } = (await member.post(integrations, { name: "n8n", canWrite: false, pageIds: ["big"] })).body;
  const { pathname } = new URL((await member.post("/api/mcp-token")).body.url);

  let others = 0;
  let isOver = false;
  const watch = async () => {
    for (; !isOver; others++) expect((await fetch(`${url}/api/config`)).status).toBe(200);
  };
  const watching = watch();

  const unread = await Promise.all(
    Array.from({ length: 40 }, () => askWithoutReading(`${url}/api/v1/pages/big`, key)),
  );
  const statuses = new Set(unread.map(({ statusCode }) => statusCode));
  expect(statuses).toEqual(new Set([200, 503]));
  for (const answer of unread) answer.destroy();
  const lists = await Promise.all(
    Array.from({ length: 20 }, () => askWithoutReading(url + integrations, token)),
  );
  expect(lists.some(({ statusCode }) => statusCode === 503)).toBe(true);
  for (const answer of lists) answer.destroy();
  const { team } = (await member.post("/api/teams", { name: "Own", kind: "personal" })).body;
  const calendar = { pageId: "plans", blockId: "dates", ics: "x".repeat(8_000_000) };
  const feed = (await member.post(`/api/teams/${team.id}/calendar-feeds`, calendar)).body;
  const calendars = await Promise.all(Array.from({ length: 25 }, () => askWithoutReading(feed.url, token)));
  expect(new Set(calendars.map(({ statusCode }) => statusCode))).toEqual(new Set([200, 503]));
  for (const answer of calendars) answer.destroy();

  const call = (id: number) => ({
    jsonrpc: "2.0",
    id,
    method: "tools/call",
    params: { name: "fetch", arguments: { id: `${testTeamId}/big` } },
  });
  const list = Array.from({ length: 25 }, (_, id) => call(id));
  const othersBefore = others;
  const answers = await Promise.all([1, 2, 3, 4].map(() => askWithoutReading(url + pathname, "", list)));
  const othersBetween = others - othersBefore;
  const counts = await Promise.all(answers.map((answer) => countIn(answer, ['"jsonrpc"', '"isError":true'])));
  const sum = (index: number) => counts.reduce((all, one) => all + (one[index] ?? 0), 0);
  expect(sum(0)).toBe(100);
  expect(sum(1)).toBeGreaterThan(0);
  expect(sum(1)).toBeLessThan(100);
  // Lists that are answered in one go let others in between them at most, however fast or busy the machine is.
  expect(othersBetween).toBeGreaterThan(3 * answers.length);

  isOver = true;
  await watching;
  expect(program?.exitCode).toBeNull();
});
