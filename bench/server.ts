import { once } from "node:events";
import { mkdtempSync, rmSync } from "node:fs";
import { Agent, type ClientRequest, type IncomingMessage, request } from "node:http";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { text } from "node:stream/consumers";
import { setTimeout as pause } from "node:timers/promises";
import { openSession } from "../server/accounts/sessions.ts";
import { startServer } from "../server/start.ts";
import { startServerProgram } from "../server/sync/serverProgram.ts";
import { insertTestTeam, testPage, testPush, testTeamId } from "../server/sync/teamFixture.ts";

export interface Measurement {
  name: string;
  value: string;
  limit: string;
  ok: boolean;
}

const streamCount = 200;
const pushesASecond = 50;
const pageCount = 2000;

/** Measures a server of its own under the load of a busy company. */
export async function benchServer(): Promise<Measurement[]> {
  const dataFolder = mkdtempSync(join(tmpdir(), "ruvel-bench-"));
  const prepared = await startServer({ port: 0, dataFolder, printLog: false });
  insertTestTeam(prepared.context.db);
  const pages = Array.from({ length: pageCount }, (_, index) => fullPage(`page_${index}`));
  const changes = pages.map((page) => ({ kind: "page", id: page.id, baseVersion: 0, page }));
  testPush(prepared.context.db, changes);
  const authorization = `Bearer ${openSession(prepared.context, "usr_owner")}`;
  await prepared.close();

  const { url, program } = await startServerProgram(dataFolder);
  const agent = new Agent({ keepAlive: true });
  const send = (method: string, path: string, ownConnection = false): ClientRequest =>
    request(`${url}/api/teams/${testTeamId}/${path}`, {
      method,
      headers: { Authorization: authorization },
      agent: ownConnection ? false : agent,
    });
  const ask = async (method: string, path: string, body = ""): Promise<string> => {
    const asking = send(method, path);
    asking.end(body);
    const [answer] = (await once(asking, "response")) as [IncomingMessage];
    const answered = await text(answer);
    if (answer.statusCode !== 200) throw new Error(`${method} ${path}: ${answer.statusCode} ${answered}`);
    return answered;
  };

  const pullAll = async () => {
    const start = performance.now();
    let count = 0;
    for (let cursor = 0, more = true; more; ) {
      const part = JSON.parse(await ask("GET", `sync?since=${cursor}`));
      count += part.docs.length;
      ({ cursor, more } = part);
    }
    if (count < pageCount) throw new Error(`Only ${count} pages came.`);
    return performance.now() - start;
  };

  const streams: ClientRequest[] = [];
  try {
    const pulls = [await pullAll(), await pullAll(), await pullAll()];

    for (let index = 0; index < streamCount; index++) {
      const stream = send("GET", "stream", true);
      stream.on("error", () => {});
      stream.end();
      const [answer] = (await once(stream, "response")) as [IncomingMessage];
      answer.on("error", () => {});
      answer.resume();
      streams.push(stream);
    }

    const times: number[] = [];
    const pushOne = async (number: number) => {
      const id = `new_${number}`;
      const body = {
        connectionId: null,
        changes: [{ kind: "page", id, baseVersion: 0, page: testPage(id) }],
      };
      const start = performance.now();
      await ask("POST", "sync", JSON.stringify(body));
      times.push(performance.now() - start);
    };
    const pushes: Promise<void>[] = [];
    for (let number = 0; number < pushesASecond * 6; number++) {
      pushes.push(pushOne(number));
      await pause(1000 / pushesASecond);
    }
    await Promise.all(pushes);
    // The first second warms up.
    const steady = times.slice(pushesASecond).sort((one, other) => one - other);
    const p95 = steady[Math.floor(steady.length * 0.95)] ?? Number.POSITIVE_INFINITY;
    const slowestPull = Math.max(...pulls);
    return [
      {
        name: `95th percentile of a small push, ${pushesASecond} a second with ${streamCount} open streams`,
        value: `${p95.toFixed(1)} ms`,
        limit: "50 ms",
        ok: p95 < 50,
      },
      {
        name: `pull of a workspace with ${pageCount} pages`,
        value: `${slowestPull.toFixed(0)} ms`,
        limit: "1000 ms",
        ok: slowestPull < 1000,
      },
    ];
  } finally {
    for (const stream of streams) stream.destroy();
    agent.destroy();
    const ended = once(program, "exit");
    program.kill();
    await ended;
    rmSync(dataFolder, { recursive: true });
  }
}

/** A page of a few kilobytes. */
function fullPage(id: string) {
  const content = "A sentence as people write them, neither short nor long, with a thought in it. ";
  const blocks = Array.from({ length: 30 }, (_, index) => ({
    id: `block_${id}_${index}`,
    type: "paragraph",
    content,
  }));
  return { ...testPage(id), blocks };
}
