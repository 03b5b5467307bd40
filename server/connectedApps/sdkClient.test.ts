import { auth, type OAuthClientProvider } from "@modelcontextprotocol/sdk/client/auth.js";
import type { OAuthClientInformationMixed, OAuthTokens } from "@modelcontextprotocol/sdk/shared/auth.js";
import { afterAll, beforeAll, expect, test } from "vitest";
import { startTestServer, type TestServer } from "../testing/testServer.ts";

let server: TestServer;
beforeAll(async () => {
  server = await startTestServer();
});
afterAll(() => server.close());

/** An app that remembers what it was given. */
class App implements OAuthClientProvider {
  readonly redirectUrl = "http://localhost:4711/callback";
  readonly clientMetadata = { client_name: "Test app", redirect_uris: [this.redirectUrl] };
  client: OAuthClientInformationMixed | undefined;
  kept: OAuthTokens | undefined;
  asked: URL | undefined;
  verifier = "";

  state = () => "my state";
  clientInformation = () => this.client;
  saveClientInformation = (client: OAuthClientInformationMixed) => {
    this.client = client;
  };
  tokens = () => this.kept;
  saveTokens = (tokens: OAuthTokens) => {
    this.kept = tokens;
  };
  redirectToAuthorization = (address: URL) => {
    this.asked = address;
  };
  saveCodeVerifier = (verifier: string) => {
    this.verifier = verifier;
  };
  codeVerifier = () => this.verifier;
}

test("the protocol's own client finds the way in, registers, signs in and renews its tokens by itself", async () => {
  const app = new App();
  const serverUrl = `${server.url}/api/mcp`;
  expect(await auth(app, { serverUrl })).toBe("REDIRECT");
  expect(`${app.asked?.origin}${app.asked?.pathname}`).toBe(`${server.url}/oauth/authorize`);

  const owner = await server.signIn("owner@seed.test");
  const query = Object.fromEntries(app.asked?.searchParams ?? []);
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
