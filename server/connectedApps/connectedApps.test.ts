import { createHash, randomBytes } from "node:crypto";
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import { ApiError } from "../frame/apiError.ts";
import { day, hour, minute } from "../frame/clock.ts";
import type { Request } from "../frame/context.ts";
import { startTestServer, type TestClient, type TestServer } from "../testing/serverFixture.ts";
import { type AppAccess, requireApp } from "./appAccess.ts";

const redirectUri = "https://app.test/back?from=ruvel";
const notesKey = randomBytes(32).toString("base64");

let server: TestServer;
let owner: TestClient;
beforeAll(async () => {
  server = await startTestServer();
});
afterAll(() => server.close());
beforeEach(async () => {
  await server.reset();
  owner = await server.signIn("owner@seed.test");
});

async function register(name = "Claude", redirect_uris = [redirectUri]): Promise<string> {
  const { status, body } = await server.nobody.post("/api/oauth/register", {
    client_name: name,
    redirect_uris,
  });
  expect(status).toBe(201);
  return body.client_id;
}

const verifier = "a-secret-that-only-the-app-knows-until-the-end";
const challenge = createHash("sha256").update(verifier).digest("base64url");
const request = (clientId: string) => ({
  client_id: clientId,
  redirect_uri: redirectUri,
  response_type: "code",
  code_challenge: challenge,
  code_challenge_method: "S256",
  state: "state of the app",
});

async function decide(clientId: string, more: object = {}): Promise<URLSearchParams> {
  const body = { ...request(clientId), approve: true, ...more };
  const answer = await owner.post("/api/oauth/authorize", body);
  expect(answer.status).toBe(200);
  const back = new URL(answer.body.redirect);
  expect([back.origin, back.searchParams.get("from")]).toEqual(["https://app.test", "ruvel"]);
  expect(back.searchParams.get("state")).toBe("state of the app");
  return back.searchParams;
}

const askToken = (fields: Record<string, string>) =>
  server.nobody.ask("POST", "/api/oauth/token", String(new URLSearchParams(fields)), {
    "Content-Type": "application/x-www-form-urlencoded",
  });
const exchange = (client_id: string, code: string, more: Record<string, string> = {}) =>
  askToken({ grant_type: "authorization_code", client_id, code, code_verifier: verifier, ...more });
const refresh = (client_id: string, refresh_token: string) =>
  askToken({ grant_type: "refresh_token", client_id, refresh_token });

async function connect(more: object = {}): Promise<{ clientId: string; access: string; refresh: string }> {
  const clientId = await register();
  const code = (await decide(clientId, more)).get("code") ?? "";
  const { body } = await exchange(clientId, code);
  return { clientId, access: body.access_token, refresh: body.refresh_token };
}

/** What an app may do with its token, or the code of the refusal. */
function accessWith(token: string): AppAccess | string {
  const asked = {
    req: { header: () => `Bearer ${token}`, param: () => undefined },
    env: { outgoing: { setHeader() {} } },
    set() {},
  } as unknown as Request;
  try {
    return requireApp(server.context, asked)();
  } catch (error) {
    if (error instanceof ApiError) return error.code;
    throw error;
  }
}

test("an app finds the way in, is allowed, and reaches what its person reaches", async () => {
  const metadata = (await server.nobody.get("/.well-known/oauth-protected-resource/api/mcp")).body;
  expect(metadata.resource).toBe(`${server.url}/api/mcp`);
  const place = (await server.nobody.get("/.well-known/oauth-authorization-server")).body;
  expect([place.issuer, place.registration_endpoint]).toEqual([
    metadata.authorization_servers[0],
    `${server.url}/api/oauth/register`,
  ]);

  const clientId = await register();
  const query = new URLSearchParams(request(clientId));
  expect((await owner.get(`/api/oauth/client?${query}`)).body).toEqual({
    name: "Claude",
    redirectHost: "app.test",
  });
  const code = (await decide(clientId)).get("code") ?? "";
  expect((await owner.get("/api/oauth/grants")).body.apps).toEqual([]);
  const wrong = [
    await exchange(clientId, code, { code_verifier: "another secret" }),
    await exchange(await register("Other"), code),
    await exchange(clientId, code, { redirect_uri: "https://app.test/elsewhere" }),
    await exchange(clientId, "made up"),
  ];
  for (const { status, body } of wrong) expect([status, body.error]).toEqual([400, "invalid_grant"]);
  const { body, headers } = await exchange(clientId, code, { redirect_uri: redirectUri });
  expect(headers.get("cache-control")).toBe("no-store");
  expect(body).toMatchObject({ token_type: "Bearer", expires_in: 3600 });

  await server.nobody.post("/api/test/team", { owner: "owner@seed.test", encrypted: true, name: "Sealed" });
  expect(accessWith(body.access_token)).toMatchObject({
    user: { email: "owner@seed.test" },
    appName: "Claude",
    teams: [{ name: "Seed team", canWrite: true }],
    notesKey: null,
  });
  const [app] = (await owner.get("/api/oauth/grants")).body.apps;
  expect(app).toEqual({ id: expect.any(String), name: "Claude", encryptedNotes: false });
  const other = await server.signIn("member@seed.test");
  await other.delete(`/api/oauth/grants/${app.id}`);
  expect(accessWith(body.access_token)).toMatchObject({ appName: "Claude" });
  await owner.delete(`/api/oauth/grants/${app.id}`);
  expect(accessWith(body.access_token)).toBe("signed_out");
});

test("tokens of apps end, and a stolen one ends everything", async () => {
  const { clientId, access, refresh: first } = await connect();
  await server.advance(hour + minute);
  expect(accessWith(access)).toBe("signed_out");
  const renewed = (await refresh(clientId, first)).body;
  expect(accessWith(renewed.access_token)).toMatchObject({ appName: "Claude" });
  expect((await refresh(clientId, first)).body.error).toBe("invalid_grant");
  expect(accessWith(renewed.access_token)).toBe("signed_out");
  expect((await refresh(clientId, renewed.refresh_token)).body.error).toBe("invalid_grant");

  const later = await connect();
  await server.advance(91 * day);
  expect((await refresh(later.clientId, later.refresh)).body.error).toBe("invalid_grant");
  owner = await server.signIn("owner@seed.test");
  expect((await owner.get("/api/oauth/grants")).body.apps).toEqual([]);

  const code = (await decide(await register())).get("code") ?? "";
  await server.advance(2 * minute);
  expect((await exchange(clientId, code)).body.error).toBe("invalid_grant");
});

test("the notes key opens for the app's own tokens and stands nowhere", async () => {
  const { clientId, access, refresh: first } = await connect({ notesKey });
  await server.nobody.post("/api/test/team", { owner: "owner@seed.test", encrypted: true, name: "Sealed" });
  expect(accessWith(access)).toMatchObject({ notesKey, teams: [{}, { name: "Sealed", encrypted: true }] });
  const renewed = (await refresh(clientId, first)).body;
  expect(accessWith(renewed.access_token)).toMatchObject({ notesKey });
  expect((await owner.get("/api/oauth/grants")).body.apps[0].encryptedNotes).toBe(true);

  const kept = ["oauth_grants", "oauth_tokens", "oauth_clients"].flatMap((table) =>
    server.context.db.prepare(`SELECT * FROM ${table}`).all(),
  );
  const everything = JSON.stringify(kept) + server.context.log.lines.join("\n");
  const halves = [access, first, renewed.access_token].flatMap((token: string) => token.split("."));
  for (const secret of [notesKey, Buffer.from(notesKey, "base64").toString("base64url"), ...halves]) {
    expect(everything).not.toContain(secret);
  }
});

test("refusals go back to the app, and nobody is sent to a stranger's address", async () => {
  const clientId = await register();
  const refused: [object, string][] = [
    [{ approve: false, notesKey }, "access_denied"],
    [{ code_challenge_method: "plain" }, "invalid_request"],
    [{ code_challenge: "" }, "invalid_request"],
    [{ response_type: "token" }, "unsupported_response_type"],
    [{ resource: "https://another.test/mcp" }, "invalid_target"],
  ];
  for (const [more, error] of refused) {
    const answer = await decide(clientId, more);
    expect([answer.get("error"), answer.get("code")]).toEqual([error, null]);
  }
  for (const address of ["https://app.test/back", "https://evil.test/", "javascript:alert(1)", ""]) {
    const body = { ...request(clientId), redirect_uri: address, approve: true };
    expect((await owner.post("/api/oauth/authorize", body)).body.code).toBe("unknown_app");
    const query = new URLSearchParams({ client_id: clientId, redirect_uri: address });
    expect((await owner.get(`/api/oauth/client?${query}`)).body.code).toBe("unknown_app");
  }
  for (const address of [
    "javascript:alert(1)",
    "java\nscript:alert(1)",
    "data:text/html,x",
    "http://a.test/",
  ]) {
    const { status, body } = await server.nobody.post("/api/oauth/register", { redirect_uris: [address] });
    expect([address, status, body.error]).toEqual([address, 400, "invalid_redirect_uri"]);
  }

  const local = await register("Terminal", ["http://127.0.0.1:1234/back", "terminal://back"]);
  const describe = async (redirect_uri: string) =>
    (await owner.get(`/api/oauth/client?${new URLSearchParams({ client_id: local, redirect_uri })}`)).body;
  expect((await describe("http://127.0.0.1:999/back")).redirectHost).toBe("127.0.0.1:999");
  expect((await describe("http://127.0.0.1:999/other")).code).toBe("unknown_app");
  expect((await describe("terminal://back")).redirectHost).toBe("terminal");
});

test("one address registers only so many apps in a day", async () => {
  for (let time = 0; time < 2000; time++) server.context.throttles.take("appsInDayFromAddress", "127.0.0.1");
  const { status } = await server.nobody.post("/api/oauth/register", { redirect_uris: [redirectUri] });
  expect(status).toBe(429);
});

test("a personal link is shown once, and a new password ends links and apps, and names the keys that go on", async () => {
  expect((await owner.get("/api/mcp-token")).body).toEqual({ active: false });
  const first = (await owner.post("/api/mcp-token")).body.url;
  expect(first).toMatch(new RegExp(`^${server.url}/api/mcp/[\\w-]{43}$`));
  expect((await owner.post("/api/mcp-token")).body.url).not.toBe(first);
  expect((await owner.get("/api/mcp-token")).body).toEqual({ active: true });
  const { access } = await connect();
  const { team } = (await owner.post("/api/teams", { name: "Bakers", kind: "team" })).body;
  const integration = { name: "Backup", canWrite: false, pageIds: [] };
  await owner.post(`/api/teams/${team.id}/integrations`, integration);
  const passwords = { currentPassword: "ruvel-test-1", newPassword: "another-password" };
  expect((await owner.post("/api/auth/password", passwords)).body).toEqual({
    keys: [{ integration: "Backup", teamName: "Bakers" }],
  });
  expect((await owner.get("/api/mcp-token")).body).toEqual({ active: false });
  expect(accessWith(access)).toBe("signed_out");
});
