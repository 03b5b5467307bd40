import { createRoot, type Root } from "react-dom/client";
import { afterEach, expect, onTestFinished, test, vi } from "vitest";
import { page as screen } from "vitest/browser";
import type { ApiClient } from "../../api/apiClient.ts";
import type { UserRecord } from "../../api/contract/records.ts";
import { TestAccount } from "../accountFixture.tsx";
import { refuseNotesPassword } from "../vault/notesPassword.ts";
import { createVault } from "../vault/vault.ts";
import { AccountPane } from "./AccountPane.tsx";
import { AuthDialog } from "./AuthDialog.tsx";

let root: Root | undefined;
afterEach(() => root?.unmount());

test("the notes password is never sent as that of the account, and keys that go on are named", async () => {
  const { record: vault } = await createVault("only for my notes");
  const changePassword = vi.fn(async () => ({ keys: [{ integration: "Backup", teamName: "Bakers" }] }));
  // `get` answers every path with the vault, so the typed password can be compared with it in the
  // browser.
  const api = { get: async () => ({ enabled: true, vault }), changePassword } as unknown as ApiClient;
  root = createRoot(document.body.appendChild(document.createElement("div")));
  root.render(
    <TestAccount
      api={api}
      config={null}
      user={{ id: "usr_ann", name: "Ann", email: "a@b.org", hasPassword: true } as UserRecord}
    >
      <AccountPane />
    </TestAccount>,
  );
  // Called twice on the same rendered form: a refusal must leave it usable for a second try.
  const choose = async (password: string) => {
    await screen.getByLabelText("Current password", { exact: true }).last().fill("old-password");
    await screen.getByLabelText("New password", { exact: true }).fill(password);
    await screen.getByLabelText("Repeat the new password").fill(password);
    await screen.getByRole("button", { name: "Change password" }).click();
  };
  await choose("only for my notes");
  await expect.element(screen.getByRole("alert")).toHaveTextContent("This is your notes password");
  // The alert is awaited first, so the refusal has already happened when this looks for a request.
  expect(changePassword).not.toHaveBeenCalled();

  await choose("only for my account");
  await expect.element(screen.getByRole("status")).toHaveTextContent("Backup (Bakers)");
});

test("where browsers offer no cryptography, a new password is taken as it is", async () => {
  const { record: vault } = await createVault("only for my notes");
  // The vault has to exist before this line, since from here on `crypto.subtle` reads as undefined
  // until the test ends.
  const secure = vi.spyOn(crypto, "subtle", "get").mockReturnValue(undefined as never);
  onTestFinished(() => secure.mockRestore());
  const api = { get: async () => ({ enabled: true, vault }) } as unknown as ApiClient;
  await refuseNotesPassword(api, { userId: "usr_ann" }, "only for my account");
  // Without this, the test would also pass if `refuseNotesPassword` returned before it looked for
  // cryptography at all.
  expect(secure).toHaveBeenCalled();
});

test("nor does it go out by a link for a forgotten password, where nobody is signed in", async () => {
  const { record: vault } = await createVault("only for my notes");
  const resetPassword = vi.fn(async () => ({ keys: [] }));
  // Nobody is signed in, so the vault is asked for with the mailed token through `post`; this api
  // has no `get`.
  const post = vi.fn(async () => ({ enabled: true, vault }));
  root = createRoot(document.body.appendChild(document.createElement("div")));
  root.render(
    <TestAccount
      api={{ post, resetPassword } as unknown as ApiClient}
      available
      user={null}
      openDialog={() => {}}
      refresh={async () => {}}
    >
      <AuthDialog dialog={{ kind: "auth", mode: "reset", resetToken: "mailed" }} />
    </TestAccount>,
  );
  const choose = async (password: string) => {
    await screen.getByLabelText("New password", { exact: true }).fill(password);
    await screen.getByRole("button", { name: "Change password" }).click();
  };
  await choose("only for my notes");
  await expect.element(screen.getByRole("alert")).toHaveTextContent("This is your notes password");
  expect(post).toHaveBeenCalledWith("/api/notes-lock/for-reset", { token: "mailed" });
  expect(resetPassword).not.toHaveBeenCalled();
  await choose("only for my account");
  // The click may resolve before the request goes out, hence the poll. Comparing the whole list of
  // calls also proves that the refused password added none.
  await expect.poll(() => resetPassword.mock.calls).toEqual([["mailed", "only for my account"]]);
});
