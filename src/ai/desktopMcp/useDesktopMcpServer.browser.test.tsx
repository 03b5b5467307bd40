/*
 * Runs the hook against an in-memory desktop shell and a real local workspace store, playing the
 * part of an app that sends requests. Requests are emitted as shell events and replies are read
 * back from the shell's list of recorded calls. The steps build on each other: each one starts
 * from the blocks and the undo history that the one before it left in the store.
 */
import { act, StrictMode } from "react";
import { createRoot } from "react-dom/client";
import { afterEach, expect, test, vi } from "vitest";
import { changePageBlocks } from "../../model/operations/changePages.ts";
import { page, paragraph, workspace } from "../../model/workspaceFixture.ts";
import { memoryDesktop } from "../../platform/memoryDesktop.ts";
import type { CloudSync } from "../../store/syncContract.ts";
import { WorkspaceStoreContext } from "../../store/workspace/useWorkspace.ts";
import { WorkspaceStore } from "../../store/workspace/workspaceStore.ts";
import { useDesktopMcpServer } from "./useDesktopMcpServer.ts";

/**
 * Replaced once the test has something to tear down, so afterEach can call it even when the test
 * fails early.
 */
let close = () => {};
afterEach(() => close());

function Server() {
  useDesktopMcpServer();
  return null;
}

test("apps on this computer read and write the newest notes, as long as these are open", async () => {
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  const shell = memoryDesktop();
  window.norvi = shell.window();
  const store = new WorkspaceStore({ kind: "local", owner: "mcp-test" }, null, {
    fetch: async () => ({}) as CloudSync,
  });
  store.open();
  await expect.poll(() => store.workspace).not.toBeNull();
  store.update(() => workspace([page("home", [paragraph("a")]), page("fixed", [], { locked: true })]));

  const root = createRoot(document.createElement("div"));
  close = () => {
    act(() => root.unmount());
    store.close();
    delete window.norvi;
  };
  act(() =>
    root.render(
      <StrictMode>
        <WorkspaceStoreContext value={store}>
          <Server />
        </WorkspaceStoreContext>
      </StrictMode>,
    ),
  );
  const told = (op: string) => shell.calls.filter((call) => call.op === op).map(({ args }) => args);
  // StrictMode runs effects twice in development, which can record true, false, true; only the
  // last call tells the present state.
  const ready = () => told("mcp.setReady").at(-1);
  expect(ready()).toEqual([true]);

  const answerTo = async (requestId: string, body: object) => {
    shell.emit("mcpRequest", requestId, JSON.stringify({ jsonrpc: "2.0", ...body }));
    const find = () => told("mcp.respond").find(([id]) => id === requestId)?.[1] as string | undefined;
    await expect.poll(find).toBeDefined();
    // The reply to a notification is an empty string, which JSON.parse would throw on, so it is
    // returned as it is.
    return find() && JSON.parse(find() as string);
  };
  const call = (name: string, args: object) => ({
    id: 1,
    method: "tools/call",
    params: { name, arguments: args },
  });

  expect(await answerTo("r1", { method: "notifications/initialized" })).toBe("");
  const { result } = await answerTo("r2", { id: 1, method: "tools/list" });
  expect(result.tools.map(({ name }: { name: string }) => name)).toEqual([
    ...["list_workspaces", "search", "fetch", "create_page", "append_to_page", "add_rows"],
    ...["list_databases", "build_workspace", "extend_database", "add_dashboard", "delete_rows"],
    ...["update_rows", "edit_page", "edit_dashboard", "edit_views"],
  ]);

  // Changes the store outside the app's requests: the append that follows must land after b, which
  // shows it did not work from an older workspace.
  store.update((current) => changePageBlocks(current, "home", (blocks) => [...blocks, paragraph("b")])[0]);
  await answerTo("r3", call("append_to_page", { id: "home", markdown: "c" }));
  expect(store.workspace?.pages.home?.blocks).toMatchObject([{ id: "a" }, { id: "b" }, { content: "c" }]);
  // Takes back only the app's append, so a and b remain.
  store.undo();
  expect(store.workspace?.pages.home?.blocks).toHaveLength(2);
  const refused = await answerTo("r4", call("edit_page", { id: "fixed", title: "Mine" }));
  expect(refused.result.isError).toBe(true);

  // Rendering nothing unmounts the hook, and its cleanup has to withdraw the ready flag.
  act(() => root.render(null));
  expect(ready()).toEqual([false]);
});
