/*
 * Answers each request body that arrives over the desktop bridge with a reply string worked out
 * from the workspace store. A tool server is built anew for every request over a live view of that
 * store, and the reply goes back under the id the request came with. The ready flag brackets the
 * listener: it goes up once the listener is attached and down before it is removed.
 */
import { linkOrigin } from "../../api/pageLinks.ts";
import type { Refusal } from "../../model/changeGate.ts";
import { currentUserId, getMembers } from "../../model/people.ts";
import type { Workspace } from "../../model/records.ts";
import type { McpControls, Unsubscribe } from "../../platform/desktopBridge.ts";
import type { WorkspaceStore } from "../../store/workspace/workspaceStore.ts";
import type { ToolHost } from "../mcp/basicTools.ts";
import { extendedMcpTools } from "../mcp/extendedMcpTools.ts";
import { handleMcpRequest } from "../mcp/handleMcpRequest.ts";
import { openWorkspaceServer } from "../mcp/openWorkspaceServer.ts";

const notOpen = JSON.stringify({
  jsonrpc: "2.0",
  id: null,
  error: { code: -32000, message: "Open Ruvel and sign in, then try again." },
});

/** The open workspace for an app: every call reads and changes the newest one. */
const hostOf = (store: WorkspaceStore, opened: Workspace): ToolHost => ({
  // A getter, so that a tool reading it after an update gets the changed workspace; opened is used
  // only when the store no longer has one.
  get workspace() {
    return store.workspace ?? opened;
  },
  get readOnly() {
    return store.status.readOnly;
  },
  get context() {
    return { people: getMembers(), by: { userId: currentUserId(), now: Date.now() } };
  },
  update: <Result>(change: (workspace: Workspace) => readonly [Workspace, Result]) =>
    store.update(change, { by: "app" }) as Result | Refusal,
});

async function answer(store: WorkspaceStore, body: string): Promise<string> {
  const { workspace } = store;
  // The body has not been parsed yet, so this reply carries a null id instead of that of the
  // request.
  if (!workspace) return notOpen;
  const server = openWorkspaceServer(hostOf(store, workspace), extendedMcpTools, {
    webAddress: linkOrigin(),
    report: (name, error) => console.error("MCP tool failed", name, error),
  });
  return handleMcpRequest(body, server);
}

/** Answers the apps on this computer from the open workspace, until it is ended. */
export function serveDesktopMcp(mcp: McpControls, store: WorkspaceStore): Unsubscribe {
  const unsubscribe = mcp.onRequest(async (requestId, body) => {
    mcp.respond(requestId, await answer(store, body));
  });
  mcp.setReady(true);
  return () => {
    mcp.setReady(false);
    unsubscribe();
  };
}
