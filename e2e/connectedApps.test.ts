/*
 * Plays an outside AI app that signs in to the server by OAuth, searches notes over MCP and is
 * disconnected again. A small web server stands for the app and catches the browser when the
 * consent page sends it back. One tab plays the person: it writes an encrypted page, decides on
 * the consent page and later disconnects the app in the settings. The app object keeps the sign-in
 * between connections.
 */
import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { Client } from "@modelcontextprotocol/sdk/client/index.js";
import { StreamableHTTPClientTransport } from "@modelcontextprotocol/sdk/client/streamableHttp.js";
import { afterEach, expect, inject, test } from "vitest";
import { SigningInApp } from "../server/testing/signingInApp.ts";
import {
  chooseNotesPassword,
  closeDevices,
  type Device,
  eventually,
  newPerson,
  openDevice,
  signUp,
} from "./people.ts";

afterEach(closeDevices);

const address = new URL("/api/mcp", inject("serverUrl"));

/** An app on the person's computer, to which the browser returns. */
async function startApp() {
  const returns: URL[] = [];
  const http = createServer((request, answer) => {
    const url = new URL(request.url ?? "/", "http://localhost");
    // Browsers ask for an icon, too.
    if (url.pathname === "/back") returns.push(url);
    answer.end("Back in the app");
  });
  // Port 0 lets the system pick a free one. The address the browser returns to contains the port,
  // so the app can be made only after the server listens.
  http.listen(0, "127.0.0.1");
  await once(http, "listening");
  const { port } = http.address() as AddressInfo;
  const app = new SigningInApp(`http://127.0.0.1:${port}/back`);
  // A transport can be started once, so connecting again takes a new one. They share the app, and
  // with it what the sign-in yielded.
  const open = () => new StreamableHTTPClientTransport(address, { authProvider: app });
  const client = new Client({ name: "Test app", version: "1" });
  return {
    app,
    client,
    /** Sends the person to the consent page, and goes on with what they decided there. */
    async signIn(device: Device, decide: () => Promise<void>): Promise<string | null> {
      const transport = open();
      // Without a token the first connection must fail, and on the way the app learns the address
      // of the consent page.
      await expect(client.connect(transport)).rejects.toThrow();
      await device.tab.goto(app.consentPage?.href ?? "");
      await device.sees("Connect Test app to Ruvel?");
      await decide();
      await device.sees("Back in the app");
      const answer = returns.at(-1)?.searchParams;
      const code = answer?.get("code");
      // No code means the person declined: the reason is returned, such as "access_denied". After
      // a successful sign-in the answer is null.
      if (!code) return answer?.get("error") ?? null;
      await transport.finishAuth(code);
      await client.connect(open());
      return null;
    },
    async close() {
      await client.close();
      http.close();
    },
  };
}

test("an app signs in by itself, reads the encrypted notes it was given, and loses them when disconnected", async () => {
  const device = await openDevice();
  await signUp(device, newPerson("Nadia"), "Cloud synced");
  await device.clicks("Turn on cloud sync");
  await device.clicks("Choose notes password");
  await chooseNotesPassword(device);
  await device.newPage("Quincewood", "The marmalade is in the attic");
  // The tab leaves Ruvel now, and would take along what has yet to reach the server.
  await device.press("Control+s");
  await device.sees("Saved");

  const { app, client, signIn, close } = await startApp();
  expect(await signIn(device, () => device.clicks("Cancel"))).toBe("access_denied");
  await signIn(device, async () => {
    // The box grants reading encrypted notes, which the settings list further down.
    await device.tab.getByRole("checkbox").check();
    await device.clicks("Allow");
  });
  const search = async () => {
    const { structuredContent } = await client.callTool({
      name: "search",
      arguments: { query: "marmalade" },
    });
    return (structuredContent as { results: { title: string }[] }).results.map(({ title }) => title);
  };
  await eventually(search).toEqual(["Quincewood"]);

  // The tab still shows the app's return page and has to go back to Ruvel.
  await device.tab.goto(inject("serverUrl"));
  await device.clicks("Settings");
  await device.clicks("AI connectors");
  await device.sees("Can read encrypted notes");
  await device.clicks("Disconnect");
  await device.tab.getByText("Can read encrypted notes").waitFor({ state: "hidden" });
  // Forgetting the old address first shows that the refused search itself sent the app to ask for
  // consent again.
  app.consentPage = undefined;
  await expect(search()).rejects.toThrow();
  expect(app.consentPage).toBeDefined();
  await close();
});
