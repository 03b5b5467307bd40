import { afterAll, beforeAll, expect, test } from "vitest";
import { openSession } from "./accounts/sessions.ts";
import { buildApp } from "./app.ts";
import { addIntegration, page, storePages } from "./integrations/integrationFixture.ts";
import { startTeamServer, type TeamServer, testTeamId } from "./sync/teamFixture.ts";

/*
 * Every address of the server, asked by somebody who is signed out, and by somebody who has an account and is not in
 * the workspace. A new room is part of this without anybody thinking of it.
 */

/** What is there for everybody. All others ask who is there before anything else. */
const open = [
  "POST /api/auth/(signup|login|forgot|reset|verify)",
  "GET /api/auth/google/(start|callback)",
  "POST /api/auth/google/finish",
  "POST /api/notes-lock/for-reset",
  "GET /api/(config|addons/registry|app/android|unsplash/search)",
  "POST /api/unsplash/download",
  // Secrets in the address open these.
  "GET /api/(avatars|invites)/:\\w+",
  "POST /api/oauth/(register|token|revoke)",
  // There is no stream to open and no session to end.
  "(GET|DELETE) /api/mcp(/:secret)?",
  // The website, and what people publish.
  "GET /(?!api/).*",
].map((pattern) => new RegExp(`^${pattern}$`));

let server: TeamServer;
beforeAll(async () => {
  server = await startTeamServer({ operatorToken: "operator-token" });
  storePages(server, [page("own", { title: "Own" })]);
});
afterAll(() => server.stop());

test("whoever is signed out or a stranger to the workspace is refused everywhere but at a few named addresses", async () => {
  const { context } = server;
  const integration = await addIntegration(server, { pageIds: ["own"] });
  const file = (await server.ask("owner", "PUT", "attachments", "some bytes")).body.file.hash;
  const ids: Record<string, string> = { pageId: "own", id: integration.id, hash: file, userId: "usr_member" };
  const own = (await server.ask("stranger", "POST", "/api/teams", { name: "Own", kind: "team" })).body.team
    .id;

  const ask = async (method: string, pattern: string, teamId: string, token?: string) => {
    const path = pattern.replace(
      /:(\w+)(\{[^}]*\})?/g,
      (_, name) => ({ ...ids, teamId })[name as string] ?? "none",
    );
    const stop = new AbortController();
    const answer = await fetch(`${server.url}${path}?form=2`, {
      method,
      redirect: "manual",
      signal: stop.signal,
      headers: token ? { Authorization: `Bearer ${token}` } : {},
      ...(method !== "GET" && { body: "{}" }),
    });
    stop.abort();
    return answer.status;
  };
  const routes = new Set(buildApp(context).routes.map(({ method, path }) => `${method} ${path}`));
  const faults: string[] = [];
  for (const route of routes) {
    const [method = "", path = ""] = route.split(" ");
    if (method === "ALL" || path.startsWith("/api/test/")) continue;
    const isOpen = open.some((pattern) => pattern.test(route));
    const nobody = await ask(method, path, testTeamId);
    if (!isOpen && nobody !== (path.startsWith("/api/operator/") ? 404 : 401))
      faults.push(`${route}: signed out ${nobody}`);
    if (!path.includes(":teamId")) continue;
    const stranger = await ask(method, path, testTeamId, openSession(context, "usr_stranger"));
    if (stranger !== 404) faults.push(`${route}: stranger ${stranger}`);
    // What others have is not reached through a workspace of one's own either.
    await ask(method, path, own, openSession(context, "usr_stranger"));
  }
  expect(routes.size).toBeGreaterThan(100);
  expect(faults).toEqual([]);
  expect((await server.ask("owner", "GET", "integrations")).body.integrations).toHaveLength(1);
});
