/*
 * Starts a server with 2,000 pages and one client that plays all devices, then measures pulls and
 * pushes. The whole workspace is pulled three times before the 200 streams exist, so their load
 * falls on the pushes alone. Requests made through ask share a keep-alive agent, while each stream
 * holds a connection of its own until close. The slowest pull and the 95th percentile of the
 * pushes become the results.
 */
import { once } from "node:events";
import { Agent, type ClientRequest, type IncomingMessage, request } from "node:http";
import { text } from "node:stream/consumers";
import { setTimeout as pause } from "node:timers/promises";
import { testPage, testTeamId } from "../server/sync/teamFixture.ts";
import { spokenForm } from "../src/api/contract/spokenForm.ts";
import { withServer } from "./measuredServer.ts";
import { atMost, type Measurement, quantile } from "./measurement.ts";
import { sentence } from "./openWorkspace.ts";

const streamCount = 200;
const pushesASecond = 50;
const pageCount = 2000;

/** Measures a server of its own under the load of a busy company. */
export async function benchServer(): Promise<Measurement[]> {
  const pages = Array.from({ length: pageCount }, (_, index) => fullPage(`page_${index}`));
  return withServer(pages, async (url, token) => {
    const client = new Client(url, token);
    try {
      const pulls = [await pullAll(client), await pullAll(client), await pullAll(client)];
      // Each stream is awaited until its response has begun, so all 200 stand before the first
      // push is timed.
      for (let index = 0; index < streamCount; index++) await client.openStream();
      const pushes = await pushSteadily(client);
      const load = `${pushesASecond} a second with ${streamCount} open streams`;
      return [
        atMost(`95th percentile of a small push, ${load}`, quantile(pushes, 0.95), 50, "ms"),
        atMost(`pull of a workspace with ${pageCount} pages`, Math.max(...pulls), 1000, "ms"),
      ];
    } finally {
      client.close();
    }
  });
}

/** A device, or many of them, of the workspace's owner. */
class Client {
  readonly #agent = new Agent({ keepAlive: true });
  readonly #streams: ClientRequest[] = [];

  constructor(
    private readonly url: string,
    private readonly token: string,
  ) {}

  /**
   * With false for the agent, Node makes a fresh one for this single request, so a stream that
   * never ends takes no connection from the pool.
   */
  #send(method: string, path: string, agent: Agent | false): ClientRequest {
    const headers = { Authorization: `Bearer ${this.token}` };
    return request(`${this.url}/api/teams/${testTeamId}/${path}`, { method, headers, agent });
  }

  async ask(method: string, path: string, body = ""): Promise<string> {
    const asking = this.#send(method, path, this.#agent);
    asking.end(body);
    // Rejects if the request emits an error first, so a refused connection ends the bench.
    const [answer] = (await once(asking, "response")) as [IncomingMessage];
    // Read to the end before the status is looked at: this frees the connection for the next
    // request and puts the server's words into the error.
    const answered = await text(answer);
    if (answer.statusCode !== 200) throw new Error(`${method} ${path}: ${answer.statusCode} ${answered}`);
    return answered;
  }

  /** Follows the workspace on a connection of its own. */
  async openStream(): Promise<void> {
    const stream = this.#send("GET", "stream", false);
    // Destroying a stream in close can emit an error, which Node throws if nobody listens. A
    // failure before the response still rejects the wait below.
    stream.on("error", () => {});
    stream.end();
    const [answer] = (await once(stream, "response")) as [IncomingMessage];
    answer.on("error", () => {});
    // Discards what arrives; an unread response would stay paused and hold its data back.
    answer.resume();
    this.#streams.push(stream);
  }

  close(): void {
    for (const stream of this.#streams) stream.destroy();
    this.#agent.destroy();
  }
}

/** Fetches the whole workspace; answers how long that took. */
async function pullAll(client: Client): Promise<number> {
  const start = performance.now();
  let count = 0;
  for (let cursor = 0, more = true; more; ) {
    const part = JSON.parse(await client.ask("GET", `sync?form=${spokenForm}&since=${cursor}`));
    count += part.docs.length;
    ({ cursor, more } = part);
  }
  // A pull that ended early would otherwise pass as a fast one.
  if (count < pageCount) throw new Error(`Only ${count} pages came.`);
  return performance.now() - start;
}

/** Sends new pages for some seconds; answers how long each took. */
async function pushSteadily(client: Client): Promise<number[]> {
  const pushOne = async (number: number) => {
    const id = `new_${number}`;
    const changes = [{ kind: "page", id, baseVersion: 0, page: testPage(id) }];
    const start = performance.now();
    await client.ask("POST", `sync?form=${spokenForm}`, JSON.stringify({ connectionId: null, changes }));
    return performance.now() - start;
  };
  const pushes: Promise<number>[] = [];
  // 300 pushes, one about every 20 ms. None is awaited here, so a slow answer does not hold back
  // the next push. The times keep the order of sending, so cutting off the first 50 leaves 250.
  for (let number = 0; number < pushesASecond * 6; number++) {
    pushes.push(pushOne(number));
    await pause(1000 / pushesASecond);
  }
  // The first second warms up.
  return (await Promise.all(pushes)).slice(pushesASecond);
}

/** A page of a few kilobytes. */
function fullPage(id: string) {
  const blocks = Array.from({ length: 30 }, (_, index) => ({
    id: `block_${id}_${index}`,
    type: "paragraph",
    content: sentence,
  }));
  // Blocks come after the spread and so replace those of the test page.
  return { ...testPage(id), blocks };
}
