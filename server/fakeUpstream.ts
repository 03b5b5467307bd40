/*
 * Stand-ins for the services that the server and the interface call, for tests and development:
 *
 *   node --import tsx server/fakeUpstream.ts --port 8090
 *
 * prints its address. A language model and speech services stand under /v1; testing/model/ tells what they
 * answer and how `POST /script` decides it. `GET /requests` lists what arrived, and who hung up.
 * To add a service, write a `FakeService` in server/testing/ and name it in `services`.
 */
import { once } from "node:events";
import { createServer, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { pathToFileURL } from "node:url";
import { second } from "./frame/clock.ts";
import { fakeGoogle } from "./testing/fakeGoogle.ts";
import { fakePhotos } from "./testing/fakePhotos.ts";
import type { ArrivedRequest } from "./testing/fakeService.ts";
import { fakeModel } from "./testing/model/fakeModel.ts";

/** Sends an answer piece by piece. One that fails on its way breaks the connection. */
async function send(answer: Response, outgoing: ServerResponse, hangUp: AbortSignal): Promise<void> {
  outgoing.writeHead(answer.status, Object.fromEntries(answer.headers));
  outgoing.flushHeaders();
  for await (const piece of answer.body ?? []) {
    hangUp.throwIfAborted();
    if (!outgoing.write(piece)) await once(outgoing, "drain", { signal: hangUp });
  }
  outgoing.end();
}

export async function startFakeUpstream(port = 0) {
  const services = [fakeGoogle(), fakePhotos(), fakeModel()];
  const arrived: ArrivedRequest[] = [];

  const http = createServer(async (incoming, outgoing) => {
    // The interface calls from an origin of its own.
    outgoing.setHeader("Access-Control-Allow-Origin", "*");
    if (incoming.method === "OPTIONS") {
      outgoing.writeHead(204, {
        "Access-Control-Allow-Methods": "*",
        "Access-Control-Allow-Headers": incoming.headers["access-control-request-headers"] ?? "*",
      });
      outgoing.end();
      return;
    }
    const hangUp = new AbortController();
    let request: ArrivedRequest | undefined;
    let isBroken = false;
    outgoing.once("close", () => {
      if (outgoing.writableFinished || isBroken) return;
      if (request) request.hungUp = true;
      hangUp.abort();
    });
    try {
      const chunks: Buffer[] = [];
      for await (const chunk of incoming) chunks.push(chunk as Buffer);
      request = {
        method: incoming.method ?? "GET",
        path: incoming.url ?? "/",
        headers: incoming.headers as Record<string, string>,
        body: Buffer.concat(chunks).toString("utf8"),
      };
      const url = new URL(request.path, `http://${incoming.headers.host}`);
      let answer: Response | undefined;
      if (url.pathname === "/requests") answer = Response.json({ requests: arrived });
      else if (url.pathname !== "/script") arrived.push(request);
      for (const service of services) answer ??= await service.answer(request, url, hangUp.signal);
      answer ??= new Response("There is no such stand-in.", { status: 404 });
      await send(answer, outgoing, hangUp.signal);
    } catch {
      isBroken = !hangUp.signal.aborted;
      outgoing.destroy();
    }
  });
  // On a busy machine a connection would be closed just as the next request goes out on it.
  http.keepAliveTimeout = 75 * second;
  http.listen(port, "127.0.0.1");
  await once(http, "listening");
  return {
    url: `http://localhost:${(http.address() as AddressInfo).port}`,
    requests: arrived,
    async close() {
      http.close();
      http.closeAllConnections();
      await once(http, "close");
    },
  };
}

if (import.meta.url === pathToFileURL(process.argv[1] ?? "").href) {
  const place = process.argv.indexOf("--port");
  const upstream = await startFakeUpstream(place < 0 ? 0 : Number(process.argv[place + 1]));
  console.log(`Stand-ins answer at ${upstream.url}`);
}
