/*
 * Checks the set-up texts as plain strings and drives the whole pane in a browser, once with a
 * desktop bridge and once without. The bridge and the server are mocks whose answers change as the
 * test goes on, so each step builds on the clicks before it. Most checks are awaited, because the
 * pane draws what it has loaded only after a promise settles.
 */
import { createRoot, type Root } from "react-dom/client";
import { afterEach, expect, test, vi } from "vitest";
import { page as screen, userEvent } from "vitest/browser";
import type { ApiClient } from "../../api/apiClient.ts";
import { ApiError } from "../../api/apiError.ts";
import { TestAccount } from "../../cloud/accountFixture.tsx";
import type { McpStatus } from "../../platform/desktopBridge.ts";
import { ConnectorsPane } from "./ConnectorsPane.tsx";
import { mcpSetupSnippet } from "./connectorSetups.ts";

let root: Root | undefined;
// The bridge sits on window and would outlive its test; the browser test after it would then open
// on the local tab.
afterEach(() => {
  root?.unmount();
  document.body.replaceChildren();
  delete window.norvi;
});

/**
 * Calls given in api replace the default get, and account is spread last, so it can override the
 * other props of the account.
 */
function show(api: Partial<ApiClient> = {}, account: object = {}): void {
  const host = document.body.appendChild(document.createElement("div"));
  root = createRoot(host);
  root.render(
    <TestAccount api={{ get: vi.fn(async () => ({})), ...api }} {...account}>
      <ConnectorsPane />
    </TestAccount>,
  );
}

/**
 * Short, recognisable values, so that the expected texts can be written out in full below.
 */
const status: McpStatus = {
  enabled: true,
  running: true,
  token: "T",
  command: "/usr/bin/node",
  bridge: "/data/mcp/bridge.mjs",
  url: "http://127.0.0.1:7777/mcp",
};

test("each app on this computer gets a set-up text of its own form", () => {
  // The two terminal commands differ in order: here the name and address come before the header,
  // in the next one after it.
  expect(mcpSetupSnippet("claude-code", status)).toBe(
    'claude mcp add --transport http ruvel http://127.0.0.1:7777/mcp --header "Authorization: Bearer T"',
  );
  expect(mcpSetupSnippet("gemini", status)).toBe(
    'gemini mcp add --transport http -H "Authorization: Bearer T" ruvel http://127.0.0.1:7777/mcp',
  );
  // Parsed before comparing, so the check does not depend on indentation.
  expect(JSON.parse(mcpSetupSnippet("claude-desktop", status))).toEqual({
    mcpServers: {
      ruvel: {
        command: status.command,
        args: [status.bridge],
        env: { RUVEL_RUN_SCRIPT: "1", RUVEL_MCP_TOKEN: "T" },
      },
    },
  });
  expect(JSON.parse(mcpSetupSnippet("json", status)).mcpServers.ruvel).toEqual({
    url: status.url,
    headers: { Authorization: "Bearer T" },
  });
});

test("in the desktop program the set-up opens with the switch, and a new token is asked about", async () => {
  // Holds what the bridge would report. Each mock replaces it and returns the whole status, since
  // the component stores the answer in place of the old one.
  let present = { ...status, enabled: false, running: false };
  const newToken = vi.fn(async () => {
    present = { ...present, token: "T2" };
    return present;
  });
  const mcp = {
    status: async () => present,
    setEnabled: async (enabled: boolean) => {
      // Running follows enabled, so a single click on the switch makes the later steps live.
      present = { ...present, enabled, running: enabled };
      return present;
    },
    newToken,
  };
  window.norvi = { mcp } as unknown as Window["norvi"];
  show();
  // Waits for the first status, before which the section draws nothing. Only after that does the
  // immediate look for a pre element tell anything.
  await expect.element(screen.getByRole("combobox", { name: "AI app" })).toBeDisabled();
  expect(document.querySelector("pre")).toBeNull();
  await screen.getByRole("switch").click();
  // The app chosen at the start gets JSON; the header pattern below fits the terminal command.
  await screen.getByRole("combobox").selectOptions("Claude Code");
  await expect.element(screen.getByText(/--header "Authorization: Bearer T"/)).toBeVisible();
  await screen.getByRole("button", { name: "New token" }).click();
  await screen.getByRole("button", { name: "Cancel" }).click();
  // Opening the question and cancelling it must leave the old token alone.
  expect(newToken).not.toHaveBeenCalled();
  await screen.getByRole("button", { name: "New token" }).click();
  // Two buttons bear this name while the question is open, so the search is limited to the dialog.
  await screen.getByRole("dialog").getByRole("button", { name: "New token" }).click();
  // T2 can come only from the answer to newToken, so this shows that the stored status was
  // replaced.
  await expect.element(screen.getByText(/Bearer T2/)).toBeVisible();
});

test("in a browser the server's address stands first, and apps and links are ended there", async () => {
  // Serves both requests made on mount: the link's path gets active, and the other gets the list
  // of apps.
  const get = vi.fn(
    async (path: string): Promise<unknown> =>
      path === "/api/mcp-token"
        ? { active: false }
        : { apps: [{ id: "grant_1", name: "Claude", encryptedNotes: true }] },
  );
  const post = vi.fn(async () => ({ url: "https://notes.test/api/mcp/secret" }));
  const del = vi.fn(async () => ({}));
  show({ get, post, del } as Partial<ApiClient>);
  await expect
    .element(screen.getByRole("textbox", { name: "The Ruvel address" }))
    .toHaveValue(`${window.location.origin}/api/mcp`);
  // Its steps mix words with code pieces, and the third step takes its label from the same choice.
  await screen.getByRole("combobox").selectOptions("Gemini CLI");
  await expect.element(screen.getByText("/mcp auth ruvel")).toBeVisible();
  await expect.element(screen.getByText(/^Gemini CLI opens a Ruvel sign-in window/)).toBeVisible();

  await expect.element(screen.getByText("Can read encrypted notes")).toBeVisible();
  await screen.getByRole("button", { name: "Disconnect" }).click();
  // Has to be exact, because the third step also contains these words. The heading goes with the
  // last app in the list.
  await expect.element(screen.getByText("Connected apps", { exact: true })).not.toBeInTheDocument();
  expect(del).toHaveBeenCalledWith("/api/oauth/grants/grant_1");

  await screen.getByRole("button", { name: "Make a link" }).click();
  await expect
    .element(screen.getByRole("textbox", { name: "Personal link" }))
    .toHaveValue("https://notes.test/api/mcp/secret");
  // The pane is left and opened again: the link is not shown a second time.
  await userEvent.keyboard("{Escape}");
  // Changing tabs unmounts the cloud section, and the new link's text goes with it.
  await screen.getByRole("tab", { name: /On this computer/ }).click();
  await expect.element(screen.getByText(/need the Ruvel desktop app/)).toBeVisible();
  // Set before the tab is pressed, because the requests leave on mount. One object answers both,
  // as each reads only its own field.
  get.mockImplementation(async () => ({ active: true, apps: [] }));
  await screen.getByRole("tab", { name: /Cloud/ }).click();
  await expect.element(screen.getByText(/^A link is active/)).toBeVisible();
  expect(document.body.textContent).not.toContain("secret");

  // Rejects a single call. The first press shows the error and keeps the link, so the button is
  // still there for the second press, which succeeds.
  del.mockRejectedValueOnce(new ApiError(500, "It went wrong.", "server_error"));
  await screen.getByRole("button", { name: "Turn off" }).click();
  await expect.element(screen.getByRole("alert")).toHaveTextContent("It went wrong.");
  await screen.getByRole("button", { name: "Turn off" }).click();
  await expect.element(screen.getByRole("button", { name: "Make a link" })).toBeVisible();
});
