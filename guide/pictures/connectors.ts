/*
 * Connects an MCP client to the notes server as an outside app would, and later disconnects it.
 * The first attempt to connect yields the address of a consent page, the tab allows access there,
 * and the code that comes back completes the sign-in for a second attempt. The second walk needs
 * the connection that this leaves behind.
 */
import { Client } from "@modelcontextprotocol/sdk/client/index.js";
import { StreamableHTTPClientTransport } from "@modelcontextprotocol/sdk/client/streamableHttp.js";
import type { Walk } from "../../scripts/guide/Reader.ts";
import { SigningInApp } from "../../server/testing/signingInApp.ts";
import { encryptsNotes } from "./encryptsNotes.ts";

const returnPage = "https://claude.ai/connected";

export const walk: Walk = {
  "Connect an app": async (reader) => {
    await encryptsNotes(reader);
    await reader.clicks("I saved it");
    await reader.sees("Synced to your cloud");
    await reader.clicks("Settings");
    await reader.clicks("AI connectors");
    const address = reader.control("The Ruvel address");
    // Read before the field is overwritten for the picture. The other way round, the client would
    // call the example address.
    const server = new URL(await address.inputValue());
    await reader.control("AI app").selectOption("Claude");
    // Changes what the field shows, for the picture alone; `server` keeps the real address.
    await address.evaluate((input: HTMLInputElement) => {
      input.value = "https://notes.example.com/api/mcp";
    });
    await reader.picture("address", { of: [reader.tab.locator(".connect-steps")], margin: 12 });

    const app = new SigningInApp(returnPage);
    app.clientMetadata.client_name = "Claude";
    const client = new Client({ name: "Claude", version: "1" });
    // A transport can be started once, so each attempt gets a new one. Both share `app`, which
    // carries the sign-in from the first to the second.
    const open = () => new StreamableHTTPClientTransport(server, { authProvider: app });
    const first = open();
    // It is sent to the person first.
    await client.connect(first).catch(() => {});
    // Set before access is allowed, so the return page is answered here with an empty body. The
    // star lets the address match with its query, which holds the code.
    await reader.tab.route(`${returnPage}*`, (route) => route.fulfill({ body: "" }));
    await reader.tab.goto(app.consentPage?.href ?? "");
    await reader.clicks("Also read and change my encrypted notes");
    await reader.picture("consent", {
      of: [reader.tab.locator("h1"), reader.tab.locator(".consent-card")],
      margin: 16,
    });
    await reader.clicks("Allow");
    await reader.tab.waitForURL(`${returnPage}*`);
    // An address ending in ?code=abc gives "abc". The first transport, which began the sign-in,
    // trades the code in.
    await first.finishAuth(new URL(reader.tab.url()).searchParams.get("code") ?? "");
    await client.connect(open());
    await client.close();
  },

  "Disconnect an app": async (reader) => {
    // The first walk left the tab on the return page, so the notes have to be opened again.
    await reader.tab.goto(reader.serverUrl);
    await reader.clicks("Settings");
    await reader.clicks("AI connectors");
    await reader.sees("Connected apps");
    await reader.clicks("Disconnect");
    // Exact, because a plain text search would also match longer texts that contain these words.
    await reader.tab.getByText(reader.says("Connected apps"), { exact: true }).waitFor({ state: "hidden" });
  },
};
