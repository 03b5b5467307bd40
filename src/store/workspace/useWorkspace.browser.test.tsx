/*
 * Checks that a component reading the workspace through a selector is drawn again only if the
 * selected entries change. `Screen` makes and opens the store, hands it to the test through an
 * effect, and provides it to `Titles` once a workspace is there. `Titles` counts its draws in
 * `draws`, which the test sets to zero after the opening ones.
 */
import { act, StrictMode, useEffect } from "react";
import { createRoot } from "react-dom/client";
import { afterEach, expect, test, vi } from "vitest";
import { withPage } from "../../model/pageMap.ts";
import { page } from "../../model/workspaceFixture.ts";
import type { CloudSync, WorkspaceSource } from "../syncContract.ts";
import {
  useWorkspace,
  useWorkspaceStatus,
  useWorkspaceStore,
  WorkspaceStoreContext,
} from "./useWorkspace.ts";
import type { WorkspaceStore } from "./workspaceStore.ts";

const noCloud = { fetch: async () => ({}) as CloudSync };
const draws = { titles: 0 };
let store: WorkspaceStore;

function Titles() {
  // The selector makes a new array on each call. The hook answers with the earlier one while the
  // entries are equal; otherwise useSyncExternalStore would see a change each time.
  const titles = useWorkspace(({ rootPageIds, pages }) => rootPageIds.map((id) => pages[id]?.title));
  useEffect(() => {
    draws.titles++;
  });
  return <p>{titles.join(" ")}</p>;
}

function Screen({ source }: { source: WorkspaceSource }) {
  const ownStore = useWorkspaceStore(source, null, noCloud);
  const { loading } = useWorkspaceStatus(ownStore);
  const isOpen = !loading && ownStore.workspace !== null;
  useEffect(() => {
    store = ownStore;
  }, [ownStore]);
  return isOpen ? (
    <WorkspaceStoreContext value={ownStore}>
      <Titles />
    </WorkspaceStoreContext>
  ) : (
    "opening"
  );
}

let close = () => {};
afterEach(() => close());

test("a component is drawn again only when what it reads has changed", async () => {
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  const place = document.body.appendChild(document.createElement("div"));
  const root = createRoot(place);
  close = () => act(() => root.unmount());
  const source = { kind: "local" as const, owner: `usr_${Date.now()}` };
  await act(async () =>
    root.render(
      <StrictMode>
        <Screen source={source} />
      </StrictMode>,
    ),
  );
  await act(() => vi.waitFor(() => expect(store.status.loading).toBe(false)));
  await act(async () => store.update((workspace) => ({ ...workspace, rootPageIds: ["page_home"] })));
  expect(place.textContent).toBe("Welcome to Ruvel");

  draws.titles = 0;
  // The page map changes, but `elsewhere` is not among the root pages, so the titles stay equal.
  await act(async () => store.update((workspace) => withPage(workspace, page("elsewhere"))));
  expect(draws.titles).toBe(0);
  await act(async () => store.update((workspace) => withPage(workspace, page("page_home"))));
  expect([place.textContent, draws.titles > 0]).toEqual(["page_home", true]);
});
