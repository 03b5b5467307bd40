import type { McpStatus } from "../../platform/desktopBridge.ts";

/** Makes a desktop program run a plain script in place of opening a window. */
const scriptSwitch = "RUVEL_RUN_SCRIPT";

export type LocalAppId = "claude-desktop" | "claude-code" | "gemini" | "json";

interface LocalAppSetup {
  id: LocalAppId;
  label: string;
  /** Where the set-up text belongs. */
  where: string;
  /** What to do once it is there. */
  after: string;
}

/** AI apps on the person's computer, in the order in which they are offered. */
export const mcpClientSetups: readonly LocalAppSetup[] = [
  {
    id: "claude-desktop",
    label: "Claude Desktop",
    where:
      "In Claude Desktop open Settings → Developer → Edit Config, and paste this into claude_desktop_config.json.",
    after: "Quit and reopen Claude Desktop.",
  },
  {
    id: "claude-code",
    label: "Claude Code",
    where: "Run this in a terminal.",
    after: "Start a new Claude Code session.",
  },
  {
    id: "gemini",
    label: "Gemini CLI",
    where: "Run this in a terminal.",
    after: "Start Gemini CLI again.",
  },
  {
    id: "json",
    label: "Kimi Code, Cursor, others",
    where:
      "Add this server to the app's mcp.json (Kimi Code: ~/.kimi-code/mcp.json; Cursor: ~/.cursor/mcp.json).",
    after: "Restart the app.",
  },
];

/** What an app on this computer is given, so that it finds the notes. */
export function mcpSetupSnippet(app: LocalAppId, { command, bridge, token, url }: McpStatus): string {
  const authorization = `Bearer ${token}`;
  const header = `"Authorization: ${authorization}"`;
  const inJson = (server: object) => JSON.stringify({ mcpServers: { ruvel: server } }, null, 2);
  switch (app) {
    case "claude-desktop":
      return inJson({ command, args: [bridge], env: { [scriptSwitch]: "1", RUVEL_MCP_TOKEN: token } });
    case "claude-code":
      return `claude mcp add --transport http ruvel ${url} --header ${header}`;
    case "gemini":
      return `gemini mcp add --transport http -H ${header} ruvel ${url}`;
    case "json":
      return inJson({ url, headers: { Authorization: authorization } });
  }
}

/** A piece of a step: words, a command to type, or a page to open. */
export type StepPiece = string | { code: string } | { label: string; href: string };

/** AI apps that reach the notes through the server, each with how to add it there. */
export const remoteConnectorSetups: readonly { id: string; label: string; steps: readonly StepPiece[] }[] = [
  {
    id: "claude",
    label: "Claude",
    steps: ["In Claude open Settings → Connectors → Add custom connector, and paste the address."],
  },
  {
    id: "chatgpt",
    label: "ChatGPT",
    steps: [
      "In ChatGPT open Settings → Apps → Advanced and turn on Developer mode. Then Create app, paste the address and choose OAuth.",
    ],
  },
  {
    id: "gemini",
    label: "Gemini",
    steps: [
      { label: "gemini.google.com", href: "https://gemini.google.com" },
      ": open Settings → Connected apps → Add a custom app, and paste the address.",
    ],
  },
  {
    id: "gemini-cli",
    label: "Gemini CLI",
    steps: [
      "Run ",
      { code: "gemini mcp add --transport http ruvel" },
      " followed by the address, then ",
      { code: "/mcp auth ruvel" },
      ".",
    ],
  },
  {
    id: "grok",
    label: "Grok",
    steps: [
      { label: "grok.com/connectors", href: "https://grok.com/connectors" },
      ": choose New Connector → Custom, and paste the address.",
    ],
  },
  {
    id: "kimi",
    label: "Kimi Code",
    steps: [
      "Run ",
      { code: "/mcp-config" },
      ", add a server named ruvel with the address, then ",
      { code: "/mcp-config login ruvel" },
      ".",
    ],
  },
];
