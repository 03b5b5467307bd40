/*
 * Drives the arrivals notice in a browser: two moves are packed into this device's storage, then
 * the component takes them in against an upload mock that fails, succeeds and fails again. Each
 * step is checked on screen and in what it leaves behind, be it the store's pages or the list of
 * arrivals.
 */
import { createRoot } from "react-dom/client";
import { expect, onTestFinished, test, vi } from "vitest";
import { page as screen } from "vitest/browser";
import type { ApiClient } from "../../api/apiClient.ts";
import { TestAccount } from "../../cloud/accountFixture.tsx";
import type { Workspace } from "../../model/records.ts";
import { page, workspace } from "../../model/workspaceFixture.ts";
import { FileStoreContext } from "../../store/files/fileStoreContext.ts";
import type { TeamFileStore } from "../../store/files/teamFileStore.ts";
import type { CloudSync } from "../../store/syncContract.ts";
import { WorkspaceStoreContext } from "../../store/workspace/useWorkspace.ts";
import { WorkspaceStore } from "../../store/workspace/workspaceStore.ts";
import { ArrivingPages } from "./ArrivingPages.tsx";
import { ArrivalPacking, listArrivals } from "./arrivals.ts";

/**
 * The title doubles as the page id, which is why `pages.Trip` finds it later. The data URL as
 * cover gives each page something to upload, so the mock's failures are met.
 */
async function pack(title: string): Promise<void> {
  const move = { userId: "usr_ann", from: "team_a", to: "team_b", kind: "move" } as const;
  const packing = new ArrivalPacking({ ...move, pageId: title, title });
  await packing.addPages([page(title, [], { cover: "data:image/png;base64,iVBORw0KGgo=" })]);
  packing.send();
}

test("what keeps a page out is said, and the next try or the way back is one press away", async () => {
  localStorage.removeItem("norvi-arrivals");
  for (const title of ["Trip", "Budget"]) await pack(title);
  const store = new WorkspaceStore({ kind: "local", owner: "arrivals" }, null, {
    fetch: async () => ({}) as CloudSync,
  });
  store.open();
  await expect.poll(() => store.workspace).not.toBeNull();
  store.update((): Workspace => workspace([page("Home")]));
  const upload = vi.fn(async () => "norvi-file:x");
  // Queued results go before the lasting one: Trip fails, Trip succeeds after "Try again", then
  // Budget fails. Another order of pages or tries would change which page gets which result.
  upload.mockRejectedValueOnce(new Error("No room.")).mockResolvedValueOnce("norvi-file:x");
  upload.mockRejectedValue(new Error("Still no room."));
  const files = { upload, peek: () => undefined } as unknown as TeamFileStore;
  const switchTo = vi.fn();
  const root = createRoot(document.body.appendChild(document.createElement("div")));
  onTestFinished(() => {
    root.unmount();
    store.close();
  });
  root.render(
    <TestAccount api={{} as ApiClient} activeId="team_b" switchTo={switchTo}>
      <WorkspaceStoreContext value={store}>
        <FileStoreContext value={files}>
          <ArrivingPages onArrived={() => {}} onRestore={() => {}} showToast={() => {}} />
        </FileStoreContext>
      </WorkspaceStoreContext>
    </TestAccount>,
  );
  await expect.element(screen.getByText("“Trip” could not be brought in. No room.")).toBeVisible();
  // A page whose file fails stays out as a whole, and Budget behind it has not come in either.
  expect(Object.keys(store.workspace?.pages ?? {})).toEqual(["Home"]);
  await screen.getByRole("button", { name: "Try again" }).click();
  await expect.element(screen.getByText("“Budget” could not be brought in. Still no room.")).toBeVisible();
  expect(store.workspace?.pages.Trip?.cover).toBe("norvi-file:x");
  await screen.getByRole("button", { name: "Put back" }).click();
  await expect.poll(() => switchTo.mock.calls).toEqual([["team_a"]]);
  expect(listArrivals()).toMatchObject([{ kind: "return", to: "team_a", pageId: "Budget" }]);
  // `switchTo` is a mock, so team_b stays open. Budget is now bound for team_a, so the next try
  // finds no trouble here and the notice goes.
  await expect.poll(() => screen.getByText(/could not be brought in/).all()).toEqual([]);
});
