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
async function askWithoutReading(url: string, token: string): Promise<IncomingMessage> {
  const asked = request(url, { headers: { Authorization: `Bearer ${token}` }, agent: false });
  asked.end();
  const [answer] = (await once(asked, "response")) as [IncomingMessage];
  return answer;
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

  let slowest = 0;
  let isOver = false;
  const watch = async () => {
    while (!isOver) {
      const start = performance.now();
      expect((await fetch(`${url}/api/config`)).status).toBe(200);
      slowest = Math.max(slowest, performance.now() - start);
    }
  };
  const watching = watch();

  const unread = await Promise.all(
    Array.from({ length: 100 }, () => askWithoutReading(`${url}/api/v1/pages/big`, key)),
  );
  const statuses = new Set(unread.map(({ statusCode }) => statusCode));
  expect(statuses).toEqual(new Set([200, 503]));
  for (const answer of unread) answer.destroy();
  const lists = await Promise.all(
    Array.from({ length: 60 }, () => askWithoutReading(url + integrations, token)),
  );
  expect(lists.some(({ statusCode }) => statusCode === 503)).toBe(true);
  for (const answer of lists) answer.destroy();
  const { team } = (await member.post("/api/teams", { name: "Own", kind: "personal" })).body;
  const calendar = { pageId: "plans", blockId: "dates", ics: "x".repeat(8_000_000) };
  const feed = (await member.post(`/api/teams/${team.id}/calendar-feeds`, calendar)).body;
  const calendars = await Promise.all(Array.from({ length: 60 }, () => askWithoutReading(feed.url, token)));
  expect(new Set(calendars.map(({ statusCode }) => statusCode))).toEqual(new Set([200, 503]));
  for (const answer of calendars) answer.destroy();

  const call = (id: number) => ({
    jsonrpc: "2.0",
    id,
    method: "tools/call",
    params: { name: "fetch", arguments: { id: `${testTeamId}/big` } },
  });
  const list = Array.from({ length: 25 }, (_, id) => call(id));
  const begun = performance.now();
  const answers = await Promise.all([1, 2, 3, 4].map(() => member.post(pathname, list)));
  const duration = performance.now() - begun;
  const results = answers.flatMap(({ body }) => body as { result: { isError?: boolean } }[]);
  expect(results).toHaveLength(100);
  expect(new Set(results.map(({ result }) => result.isError === true))).toEqual(new Set([true, false]));

  isOver = true;
  await watching;
  expect(program?.exitCode).toBeNull();
  // A list that is answered in one go holds everybody up for a quarter of the time, however busy the machine is.
  expect(slowest).toBeLessThan(duration / 8);
});
