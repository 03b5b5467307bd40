/*
 * Stand-ins for the services that the server calls, for tests and development:
 *
 *   node --import tsx server/fakeUpstream.ts --port 0
 *
 * prints its address. `GET /requests` lists what arrived. To add a service, write a `FakeService` in
 * server/testing/ and name it in `services`.
 */
import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { pathToFileURL } from "node:url";
import { fakeGoogle } from "./testing/fakeGoogle.ts";
import { fakePhotos } from "./testing/fakePhotos.ts";
import type { ArrivedRequest } from "./testing/fakeService.ts";

export async function startFakeUpstream(port = 0) {
  const services = [fakeGoogle(), fakePhotos()];
  const arrived: ArrivedRequest[] = [];

  const http = createServer(async (incoming, outgoing) => {
    const chunks: Buffer[] = [];
    for await (const chunk of incoming) chunks.push(chunk as Buffer);
    const request: ArrivedRequest = {
      method: incoming.method ?? "GET",
      path: incoming.url ?? "/",
      headers: incoming.headers as Record<string, string>,
      body: Buffer.concat(chunks).toString("utf8"),
    };
    const url = new URL(request.path, `http://${incoming.headers.host}`);
    let answer: Response | undefined;
    if (url.pathname === "/requests") answer = Response.json({ requests: arrived });
    else arrived.push(request);
    for (const service of services) answer ??= await service.answer(request, url);
    answer ??= new Response("There is no such stand-in.", { status: 404 });
    outgoing.writeHead(answer.status, Object.fromEntries(answer.headers));
    outgoing.end(Buffer.from(await answer.arrayBuffer()));
  });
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
