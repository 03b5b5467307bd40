/*
 * Renders the share dialog for a page with a link that cannot be opened because of a lock, and
 * checks that it says so, offers no update and still lets the person stop sharing.
 */
import { createRoot } from "react-dom/client";
import { expect, onTestFinished, test } from "vitest";
import { page as screen } from "vitest/browser";
import type { ApiClient } from "../../api/apiClient.ts";
import { TestAccount } from "../../cloud/accountFixture.tsx";
import { page, workspace } from "../../model/workspaceFixture.ts";
import { ShareDialog } from "./ShareDialog.tsx";

test("a link that rests is not told to work, and can still be ended", async () => {
  const url = "https://notes.test/share/abc";
  const api = { get: async () => ({ share: { url, role: "view", updatedAt: 1 } }) } as unknown as ApiClient;
  // The page below has no lock of its own; the one on its parent diary is what makes its link
  // rest.
  const { pages } = workspace([
    page("diary", [], { passwordLocked: true }),
    page("below", [], { parentId: "diary" }),
  ]);
  const root = createRoot(document.body.appendChild(document.createElement("div")));
  onTestFinished(() => root.unmount());
  root.render(
    <TestAccount api={api}>
      <ShareDialog
        page={pages.below ?? page("below")}
        pages={pages}
        sendChanges={async () => {}}
        onClose={() => {}}
      />
    </TestAccount>,
  );
  await expect.element(screen.getByText(/Until the lock is removed, nobody can open it/)).toBeVisible();
  // all() answers at once without waiting, so this check has to follow the awaited text above.
  expect(screen.getByText(/can read this page, without an account\. Edits/).all()).toEqual([]);
  await expect.element(screen.getByRole("button", { name: "Update link" })).toBeDisabled();
  await expect.element(screen.getByRole("button", { name: "Stop sharing" })).toBeEnabled();
});
