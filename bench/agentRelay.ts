/*
 * Compares the time to the first piece of a streamed answer on two routes: straight from a fake
 * model, and through the server that passes the request on to that same model. The difference of
 * the two medians is what the server adds.
 */
import { startFakeUpstream } from "../server/fakeUpstream.ts";
import { testTeamId } from "../server/sync/teamFixture.ts";
import { withServer } from "./measuredServer.ts";
import { atMost, type Measurement, quantile } from "./measurement.ts";

const rounds = 50;

/** Measures how much later an answer of Ruvel AI begins than one that comes straight from its model. */
export async function benchRelay(): Promise<Measurement[]> {
  const model = await startFakeUpstream();
  const settings = { RUVEL_AI_URL: `${model.url}/v1`, RUVEL_AI_KEY: "any", RUVEL_AI_BUILD_MODEL: "any" };
  const measure = async (url: string, token: string) => {
    const body = JSON.stringify({
      model: "ruvel-build",
      stream: true,
      messages: [{ role: "user", content: "Hi" }],
    });
    const firstPiece = async (address: string) => {
      await fetch(`${model.url}/script`, { method: "POST", body: '{"text":"Hello"}' });
      const start = performance.now();
      const answer = await fetch(address, {
        method: "POST",
        body,
        headers: { Authorization: `Bearer ${token}` },
      });
      const pieces = answer.body?.getReader();
      // The clock stops at the first piece, not at the headers. The rest is read after that, so no
      // stream is still running when the next request starts.
      await pieces?.read();
      const time = performance.now() - start;
      while (!(await pieces?.read())?.done);
      return time;
    };
    const [straight, relayed]: [number[], number[]] = [[], []];
    // The routes take turns, so a machine that slows down midway affects both. With medians of 3
    // ms straight and 9 ms relayed, 6 ms are reported.
    for (let round = 0; round < rounds; round++) {
      straight.push(await firstPiece(`${model.url}/v1/chat/completions`));
      relayed.push(await firstPiece(`${url}/api/teams/${testTeamId}/agent/chat/completions`));
    }
    return quantile(relayed, 0.5) - quantile(straight, 0.5);
  };
  const added = await withServer([], measure, settings);
  await model.close();
  return [atMost("what the server adds to the first token of a streamed answer", added, 20, "ms")];
}
