import { auth } from "@modelcontextprotocol/sdk/client/auth.js";
import { afterAll, beforeAll, expect, test } from "vitest";
import { startTestServer, type TestServer } from "../testing/serverFixture.ts";
import { SigningInApp } from "../testing/signingInApp.ts";

let server: TestServer;
beforeAll(async () => {
  server = await startTestServer();
});
afterAll(() => server.close());

test("the protocol's own client finds the way in, registers, signs in and renews its tokens by itself", async () => {
  const app = new SigningInApp("http://localhost:4711/callback");
  const serverUrl = `${server.url}/api/mcp`;
  expect(await auth(app, { serverUrl })).toBe("REDIRECT");
  expect(`${app.consentPage?.origin}${app.consentPage?.pathname}`).toBe(`${server.url}/oauth/authorize`);

  const owner = await server.signIn("owner@seed.test");
  const query = Object.fromEntries(app.consentPage?.searchParams ?? []);
  const { redirect } = (await owner.post("/api/oauth/authorize", { ...query, approve: true })).body;
  const back = new URL(redirect);
  expect(back.searchParams.get("state")).toBe("my state");
  const authorizationCode = back.searchParams.get("code") ?? "";
  expect(await auth(app, { serverUrl, authorizationCode })).toBe("AUTHORIZED");
  const first = app.kept;
  expect(first?.access_token).toBeTruthy();

  expect(await auth(app, { serverUrl })).toBe("AUTHORIZED");
  expect(app.kept?.access_token).not.toBe(first?.access_token);
  expect((await owner.get("/api/oauth/grants")).body.apps).toMatchObject([{ name: "Test app" }]);
});
