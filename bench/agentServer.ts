/*
 * Fills a server with 5,000 pages and times searches through its MCP link while small pushes
 * arrive steadily. The first search is timed alone, the later ones each after an edit of one page.
 * The pushes run beside all of them and are timed too, which shows what searching costs everybody
 * else.
 */
import { setTimeout as pause } from "node:timers/promises";
import { testPage, testTeamId } from "../server/sync/teamFixture.ts";
import { spokenForm } from "../src/api/contract/spokenForm.ts";
import { withServer } from "./measuredServer.ts";
import { atMost, type Measurement, quantile } from "./measurement.ts";
import { sentence } from "./openWorkspace.ts";

const pageCount = 5000;
const blocksOnPage = 20;
const pushesASecond = 50;
const rounds = 20;

const fullPage = (number: number) => ({
  ...testPage(`page_${number}`),
  blocks: Array.from({ length: blocksOnPage }, (_, index) => ({
    id: `block_${number}_${index}`,
    type: "paragraph",
    content: `${sentence} ${number}.${index}`,
  })),
});

/** Measures how long apps wait for a search through the server, and what others notice of it. */
export async function benchAgentServer(): Promise<Measurement[]> {
  const pages = Array.from({ length: pageCount }, (_, number) => fullPage(number));
  return withServer(pages, async (url, token) => {
    // The time includes reading the whole answer. An answer that is not ok throws, so a quick
    // failure cannot pass for a quick search.
    const ask = async (path: string, body: unknown) => {
      const start = performance.now();
      const headers = { Authorization: `Bearer ${token}`, "Content-Type": "application/json" };
      const answer = await fetch(url + path, { method: "POST", headers, body: JSON.stringify(body) });
      const answered = await answer.json();
      if (!answer.ok) throw new Error(`${path}: ${JSON.stringify(answered)}`);
      return { answered, time: performance.now() - start };
    };
    // New pages are pushed with version 0 and so say "edit 0". The rounds start at 1, so their
    // searches do not find them.
    const push = (id: string, baseVersion: number) => {
      const changes = [{ kind: "page", id, baseVersion, page: testPage(id, `edit ${baseVersion}`) }];
      return ask(`/api/teams/${testTeamId}/sync?form=${spokenForm}`, { changes });
    };
    // Only the path is kept, as ask puts the address of the server before it.
    const link = new URL((await ask("/api/mcp-token", {})).answered.url).pathname;
    const search = async (query: string, count: number) => {
      const params = { name: "search", arguments: { query } };
      const { answered, time } = await ask(link, { jsonrpc: "2.0", id: 1, method: "tools/call", params });
      const found = answered.result.structuredContent?.results.length;
      if (found !== count) throw new Error(`${found} pages came for "${query}".`);
      return time;
    };

    let isSearching = true;
    const pushes: Promise<number>[] = [];
    const pushSteadily = async () => {
      for (let number = 0; isSearching; number++) {
        // The push is not awaited, so a slow answer does not hold back the next one. The pause is
        // 1000 / 50 = 20 ms.
        pushes.push(push(`new_${number}`, 0).then(({ time }) => time));
        await pause(1000 / pushesASecond);
      }
    };
    const pushing = pushSteadily();
    // Only block 7 of page 4321 ends in these characters, so exactly one page must come.
    const first = await search("4321.7", 1);
    const later: number[] = [];
    for (let round = 1; round <= rounds; round++) {
      // The round is both the version the edit builds on and the number searched for, so a search
      // that missed the latest edit would throw.
      await push("page_1", round);
      later.push(await search(`edit ${round}`, 1));
    }
    isSearching = false;
    // The loop has to end first, so that its last push is in the list before all are awaited.
    await pushing;
    const through = `search through the server, ${pageCount} pages with ${pageCount * blocksOnPage} blocks`;
    return [
      atMost(`${through}: first`, first, 2000, "ms"),
      atMost(`${through}: after one edit`, quantile(later, 0.95), 200, "ms"),
      atMost(
        `95th percentile of small pushes meanwhile, ${pushesASecond} a second`,
        quantile(await Promise.all(pushes), 0.95),
        50,
        "ms",
      ),
    ];
  });
}
