/*
 * Mounts the share dialog in a browser around a stub API and checks what it says about a link and
 * which buttons can be pressed. The tests differ in the pages they build and in the share that the
 * stub answers with. `show` hands back the stub, whose `request` spy tells what a click sent.
 */
import { createRoot } from "react-dom/client";
import { expect, onTestFinished, test, vi } from "vitest";
import { page as screen } from "vitest/browser";
import type { ApiClient } from "../../api/apiClient.ts";
import type { Share } from "../../api/contract/sharing.ts";
import { TestAccount } from "../../cloud/accountFixture.tsx";
import { createColumn, createDatabase, createRow } from "../../model/constructors.ts";
import type { PageMap } from "../../model/pageMap.ts";
import type { Page } from "../../model/records.ts";
import { page, workspace } from "../../model/workspaceFixture.ts";
import { ShareDialog } from "./ShareDialog.tsx";

/**
 * `share` is the answer to whatever path the dialog asks for; null stands for a page without a
 * link.
 */
function show(one: Page, pages: PageMap, share: Partial<Share> | null) {
  const api = { get: async () => ({ share }), request: vi.fn() };
  const root = createRoot(document.body.appendChild(document.createElement("div")));
  // Runs also when an expectation fails, so that the queries of the next test do not find this
  // dialog.
  onTestFinished(() => root.unmount());
  root.render(
    <TestAccount api={api as unknown as ApiClient}>
      <ShareDialog
        page={one}
        pages={pages}
        spaceId="device_a"
        sendChanges={async () => {}}
        onClose={() => {}}
      />
    </TestAccount>,
  );
  return api;
}

const link = { url: "https://notes.test/share/abc", role: "view", updatedAt: 1 } as const;

test("a link that rests is not told to work, and can still be ended", async () => {
  const { pages } = workspace([
    page("diary", [], { passwordLocked: true }),
    page("below", [], { parentId: "diary" }),
  ]);
  // The lock sits on the parent `diary`, not on the page that is shared here.
  show(pages.below as Page, pages, link);
  await expect.element(screen.getByText(/Until the lock is removed, nobody can open it/)).toBeVisible();
  // `all()` looks once without waiting, so this must follow the notice above: on an empty screen
  // it would pass for nothing.
  expect(screen.getByText(/can read this page, without an account\. Edits/).all()).toEqual([]);
  await expect.element(screen.getByRole("button", { name: "Update link" })).toBeDisabled();
  await expect.element(screen.getByRole("button", { name: "Stop sharing" })).toBeEnabled();
});

test("an older link of nobody knows which notes can be ended, and is no link of this page", async () => {
  const one = page("today");
  const api = show(one, { today: one }, { ...link, isOlder: true });
  await expect.element(screen.getByText(/may show a page on another device/)).toBeVisible();
  await expect.element(screen.getByRole("button", { name: "Create link" })).toBeEnabled();
  expect(screen.getByRole("button", { name: "Copy link" }).all()).toEqual([]);
  await screen.getByRole("button", { name: "Stop sharing" }).click();
  // Polled, since the request may follow the click a little later.
  await expect.poll(() => api.request.mock.calls).toEqual([["DELETE", "/api/shares/today?space="]]);
});

test("whoever shares rows that a filter hides reads so before", async () => {
  const name = createColumn("Name", "text");
  const clients = createDatabase("Clients", [name], "table");
  clients.rows = ["Ann", "Bob"].map((text) => createRow(clients, { [name.id]: text }));
  // Of the two rows this leaves Ann; Bob is the hidden one.
  clients.filters = [{ id: "f", columnId: name.id, operator: "is", value: "Ann" }];
  const one = page("home", [clients]);
  show(one, { home: one }, null);
  await expect
    .element(screen.getByText("A filter hides some rows here. Readers will see them all."))
    .toBeVisible();
});
