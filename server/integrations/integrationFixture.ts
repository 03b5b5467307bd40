/*
 * Helpers for tests of integrations. They make one over HTTP as a chosen person, push pages into
 * the test workspace, read them back from the database, and run a local HTTP server that takes
 * webhook deliveries. Setup that fails throws at once, so a test stops there and not at a later
 * expectation.
 */
import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import type { WebhookEvent } from "../../src/api/contract/integrations.ts";
import type { Page } from "../../src/model/records.ts";
import type { TeamServer, TestPerson } from "../sync/teamFixture.ts";
import { testPush, testTeamId } from "../sync/teamFixture.ts";
import { TestClient } from "../testing/serverFixture.ts";

export type TestIntegration = TestClient & { id: string };

/** Makes an integration as one of the people, and answers a client that asks with its key. */
export async function addIntegration(
  server: TeamServer,
  { by = "owner", canWrite = true, pageIds }: { by?: TestPerson; canWrite?: boolean; pageIds: string[] },
): Promise<TestIntegration> {
  const { status, body } = await server.ask(by, "POST", "integrations", { name: "n8n", canWrite, pageIds });
  // The body of a refusal carries a code instead of a key, and a client made from it would only
  // fail later.
  if (status !== 200) throw new Error(body.code);
  return Object.assign(new TestClient(server.url, body.key), { id: body.integration.id as string });
}

/** Stores pages in the test workspace as a device does. */
export function storePages(server: TeamServer, pages: readonly Page[], baseVersion = 0): void {
  // One base version goes with all pages of a call, so pages that stand at different versions need
  // calls of their own.
  const changes = pages.map((page) => ({ kind: "page", id: page.id, baseVersion, page }));
  const { results } = testPush(server.context.db, changes);
  for (const result of results) if (result.status !== "ok") throw new Error(JSON.stringify(result));
}

/**
 * The given fields come last and win over the defaults; without a title, the id serves as one.
 */
export function page(id: string, fields: Partial<Page> = {}): Page {
  return { id, parentId: null, title: id, icon: "", blocks: [], createdAt: 1, updatedAt: 1, ...fields };
}

/** The page as the server holds it. */
export function storedPage(server: TeamServer, id: string): Page {
  const data = server.context.db
    .prepare<[string, string], string>("SELECT data FROM docs WHERE team = ? AND doc_id = ?")
    .pluck()
    .get(testTeamId, id);
  // For a page without a row this parses "null" and gives null, although the type says Page.
  return JSON.parse(data ?? "null");
}

export interface Delivery {
  headers: Record<string, string>;
  body: string;
  event: WebhookEvent;
}

/** Stands for the address of a webhook; it answers with the next of some statuses, then with 200. */
export async function startReceiver(statuses: number[] = []) {
  const deliveries: Delivery[] = [];
  const http = createServer(async (incoming, outgoing) => {
    let body = "";
    for await (const piece of incoming) body += piece;
    // Noted before the answer goes out, so deliveries that are answered with a failure are in the
    // list too.
    deliveries.push({ headers: incoming.headers as Record<string, string>, body, event: JSON.parse(body) });
    // Takes from the caller's own list: with [500, 302] the first request gets 500, the second
    // 302, and later ones 200.
    const status = statuses.shift() ?? 200;
    outgoing.writeHead(status, status === 302 ? { Location: "/elsewhere" } : {}).end("ok");
  });
  // Port 0 lets the system choose a free one, so several receivers can run side by side. The
  // number is known only once the server listens, hence the wait before the address is built.
  http.listen(0, "127.0.0.1");
  await once(http, "listening");
  return {
    url: `http://127.0.0.1:${(http.address() as AddressInfo).port}/hook`,
    deliveries,
    close: () => http.close(),
  };
}
