import { expect } from "vitest";
import type { AccountContextValue } from "../../cloud/account/accountContext.ts";
import type { Page } from "../../model/records.ts";
import { workspace } from "../../model/workspaceFixture.ts";
import type { CloudSync, WorkspaceSource } from "../../store/syncContract.ts";
import { WorkspaceStoreContext } from "../../store/workspace/useWorkspace.ts";
import { WorkspaceStore } from "../../store/workspace/workspaceStore.ts";
import { hideShell, showInShell } from "../shellFixture.tsx";
import { createScreen } from "./createScreen.ts";
import { ScreenLayout } from "./ScreenLayout.tsx";
import { type OpenScreen, ScreenContext } from "./screenContext.ts";
import { ScreenMemory } from "./screenState.ts";

/** The whole screen over a workspace on this device that holds the given pages; the second answer ends it. */
export async function openScreen(
  pages: Page[],
  account?: Partial<AccountContextValue>,
): Promise<[OpenScreen, close: () => void]> {
  // Other tests have their notes in the same browser, at the same time, and notes of one owner are merged.
  const source: WorkspaceSource = { kind: "local", owner: `screen-${crypto.randomUUID()}` };
  const store = new WorkspaceStore(source, null, { fetch: async () => ({}) as CloudSync });
  store.open();
  await expect.poll(() => store.workspace).not.toBeNull();
  store.update(() => workspace(pages), { history: "skip" });
  const screen = createScreen(store, new ScreenMemory("", true), {
    owner: source.owner,
    workspaceId: "personal",
  });
  const stop = screen.start();
  showInShell(
    <WorkspaceStoreContext value={store}>
      <ScreenContext value={screen}>
        <ScreenLayout source={source} />
      </ScreenContext>
    </WorkspaceStoreContext>,
    account,
  );
  const close = () => {
    hideShell();
    stop();
    store.close();
  };
  return [screen, close];
}
