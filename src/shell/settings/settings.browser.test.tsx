/*
 * Drives the settings in a browser page the way a person would, then compares the visible text and
 * the calls that came out. `show` mounts the dialog at one section with mocked operations and
 * returns those mocks; `withTeam` prepares the account values for an open team, with chosen API
 * methods replaced. The mocks store nothing, so what a test puts in stays on screen unless a pane
 * keeps the answer itself.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page as screen } from "vitest/browser";
import { ApiClient } from "../../api/apiClient.ts";
import { ApiError } from "../../api/apiError.ts";
import type { TeamRecord } from "../../api/contract/records.ts";
import type { AccountContextValue } from "../../cloud/account/accountContext.ts";
import { workspace } from "../../model/workspaceFixture.ts";
import { CloudLockedContext } from "../gate/cloudLock.ts";
import { hideShell, showInShell, testTeam } from "../shellFixture.tsx";
import { ImportExportPane } from "./ImportExportPane.tsx";
import { SettingsDialog } from "./SettingsDialog.tsx";

// On a narrow screen the navigation leaves out the version.
beforeEach(() => screen.viewport(1200, 800));
// `window.norvi` plays the desktop program in some tests. Left in place, it would make the
// following tests run as if inside that program.
afterEach(() => {
  hideShell();
  delete window.norvi;
});

/**
 * `account` is spread last, so a test can replace any value. The returned `notify`, `upsertTeam`
 * and `refreshTeam` are the mocks made here, not such replacements.
 */
function show(section: string, account: Partial<AccountContextValue> = {}) {
  // The three exchange mocks resolve to true, which counts as done. A test that wants a refusal
  // makes them resolve to false.
  const operations = {
    onSetTheme: vi.fn(),
    onToggleSaveStatus: vi.fn(),
    onSetPageFont: vi.fn(),
    onSetUiScale: vi.fn(),
    onRename: vi.fn(),
    onExport: vi.fn(async () => true),
    onImport: vi.fn(async () => true),
    onImportNotion: vi.fn(async () => true),
  };
  const notify = vi.fn();
  const upsertTeam = vi.fn();
  // The dialog calls this as soon as it has a team. It brings no new record, so the one from the
  // test stays.
  const refreshTeam = vi.fn(async () => {});
  const dialog = <SettingsDialog section={section} workspace={workspace([])} uiScale={1} {...operations} />;
  showInShell(dialog, { notify, upsertTeam, refreshTeam, ...account });
  return { ...operations, notify, upsertTeam, refreshTeam };
}
/**
 * The replacements are set on the instance and hide the class methods of the same name; the other
 * methods remain the real ones.
 */
const withTeam = (team: TeamRecord, api: Partial<ApiClient> = {}) => ({
  teams: [team],
  activeTeam: team,
  activeId: team.id,
  api: Object.assign(new ApiClient("token"), api),
});

test("preferences show what is set and pass on what is chosen", async () => {
  const { onSetTheme, onSetUiScale } = show("preferences");
  await expect.element(screen.getByRole("radio", { name: /System/ })).toBeChecked();
  await screen.getByText("Low-light").click();
  await screen.getByText("125%").click();
  expect(onSetTheme).toHaveBeenCalledExactlyOnceWith("dark");
  // The label is a percentage but the value is a factor: 125% arrives as 1.25.
  expect(onSetUiScale).toHaveBeenCalledExactlyOnceWith(1.25);
});

// Each row holds the person's role, the members whose role they may change, and the roles offered
// in the first list. An admin gets no list for Omar and can't hand out "Admin".
test.each([
  ["owner", ["Omar", "Layla", "Tom"], ["Admin", "Member", "Viewer"]],
  ["admin", ["Layla", "Tom"], ["Member", "Viewer"]],
  ["member", [], []],
  ["viewer", [], []],
] as const)("as %s a person may change the roles of %j", async (role, names, offered) => {
  show("members", withTeam(testTeam(role)));
  // This text is there for every role. Waiting for it matters because the lists below are read at
  // once, and for a member or viewer an empty result would also pass before the pane had rendered.
  await expect.element(screen.getByText("omar@example.com")).toBeVisible();
  const lists = screen
    .getByRole("combobox", { name: /^Role for/ })
    .all()
    .map((list) => list.element());
  expect(lists.map((list) => list.ariaLabel)).toEqual(names.map((name) => `Role for ${name}`));
  const options = [...(lists[0]?.querySelectorAll("option") ?? [])].map((option) => option.textContent);
  expect(options).toEqual(offered);
  const invite = screen.getByRole("button", { name: "Invite" });
  // Whoever has no role to offer has no way to invite either.
  expect(invite.all()).toHaveLength(offered.length > 0 ? 1 : 0);
});

test("an invitation shows its link while it is pending; a refusal its sentence, and the address stays", async () => {
  const invited = { id: "inv_1", email: "new@example.com", role: "member", expiresAt: 5 } as const;
  const owned = (invites: TeamRecord["invites"]) => testTeam("owner", { invites });

  // The address decides the outcome: one that starts with "omar" is refused with a 409, while
  // others get a record and a link.
  const invite = vi.fn(async (_id: string, email: string) => {
    if (email.startsWith("omar")) throw new ApiError(409, "This person is already in the workspace.", "x");
    return { team: owned([invited]), link: "https://x.test/?invite=1", emailed: false };
  });
  // The invitation is in the record from the start, because `upsertTeam` is a mock and the answer
  // never reaches the screen.
  const { upsertTeam } = show("members", withTeam(owned([invited]), { invite }));
  const field = screen.getByRole("textbox", { name: "Invite by email" });
  await field.fill("omar@example.com");
  await screen.getByRole("button", { name: "Invite" }).click();
  await expect.element(screen.getByRole("alert")).toHaveTextContent("already in the workspace");
  await expect.element(field).toHaveValue("omar@example.com");
  await field.fill("new@example.com");
  await screen.getByRole("button", { name: "Invite" }).click();
  await expect
    .element(screen.getByRole("textbox", { name: "Invitation link" }))
    .toHaveValue("https://x.test/?invite=1");
  // No role was picked in the form, so "member" is its default.
  expect(invite).toHaveBeenLastCalledWith("team_1", "new@example.com", "member");
  // Two invitations were sent, but only the accepted one brought a record to store.
  expect(upsertTeam).toHaveBeenCalledOnce();
});

test("the link of an invitation that was replaced elsewhere is not on offer", async () => {
  const pending = { id: "inv_1", email: "new@example.com", role: "member", expiresAt: 9 } as const;
  // Same id, other expiry: the answer says 5 while the record on screen says 9, so the link
  // belongs to an invitation that no longer holds. In the test before, both say 5 and the link
  // appears.
  const answered = testTeam("owner", { invites: [{ ...pending, expiresAt: 5 }] });
  const invite = vi.fn(async () => ({ team: answered, link: "https://x.test/?invite=1", emailed: false }));
  show("members", withTeam(testTeam("owner", { invites: [pending] }), { invite }));
  const field = screen.getByRole("textbox", { name: "Invite by email" });
  await field.fill("new@example.com");
  await screen.getByRole("button", { name: "Invite" }).click();
  // The emptied field shows that the answer has arrived; only after that does a missing link prove
  // anything.
  await expect.element(field).toHaveValue("");
  expect(screen.getByRole("textbox", { name: "Invitation link" }).all()).toEqual([]);
});

test("a workspace is deleted only by its exact name", async () => {
  const deleteTeam = vi.fn(async () => ({}));
  const dropTeam = vi.fn();
  show("general", { ...withTeam(testTeam("owner"), { deleteTeam }), dropTeam });
  const button = screen.getByRole("button", { name: "Delete workspace" });
  const field = screen.getByPlaceholder("Type “Design” to confirm");
  // It differs from "Design" in its capital alone, and that is enough to keep the button disabled.
  await field.fill("design");
  await expect.element(button).toBeDisabled();
  await field.fill("Design");
  await button.click();
  expect(deleteTeam).toHaveBeenCalledExactlyOnceWith("team_1", "Design");
  // `dropTeam` runs only after the awaited request, so it may not have been called yet when the
  // click returns.
  await expect.poll(() => dropTeam.mock.calls).toEqual([["team_1"]]);
});

test("the personal workspace keeps its name when its cloud copy refuses the new one", async () => {
  const cloudTeam = testTeam("owner", { kind: "personal", name: "Test" });
  const renameTeam = vi.fn(async () => {
    throw new ApiError(500, "No", "x");
  });
  // `withTeam` would make this the active team. Passed as `cloudTeam` alone, it leads to the pane
  // of the personal workspace.
  const api = Object.assign(new ApiClient("token"), { renameTeam });
  const { onRename } = show("general", { cloudTeam, api });
  await screen.getByRole("textbox", { name: "Workspace name" }).fill(" Home ");
  await screen.getByRole("button", { name: "Save" }).click();
  await expect.element(screen.getByRole("alert")).toHaveTextContent("Could not rename the workspace.");
  // The spaces around " Home " are trimmed before the request.
  expect(renameTeam).toHaveBeenCalledExactlyOnceWith("team_1", "Home");
  // The cloud copy is asked first, so its refusal keeps the local name from changing.
  expect(onRename).not.toHaveBeenCalled();
});

test("the desktop program can be asked for updates", async () => {
  // Set before mounting, because `UpdateCheck` looks for the bridge when it renders. It sits in
  // the navigation, so any section would do.
  window.norvi = { checkForUpdates: async () => "latest" };
  show("preferences");
  await screen.getByRole("button", { name: "Check for updates" }).click();
  await expect.element(screen.getByText("You're up to date")).toBeVisible();
});

test.each([
  [false, "Synced to your cloud"],
  [true, "Saved on this device"],
])("with the cloud copy locked (%s) the pages count as: %s", async (isLocked, home) => {
  const exchange = { onExport: vi.fn(), onImport: vi.fn(), onImportNotion: vi.fn() };
  const cloudTeam = testTeam("owner", { kind: "personal" });
  // The pane is mounted without the dialog, so that the lock can be given directly through its
  // context.
  showInShell(
    <CloudLockedContext value={isLocked}>
      <ImportExportPane workspace={workspace([])} team={cloudTeam} {...exchange} />
    </CloudLockedContext>,
  );
  await expect.element(screen.getByRole("heading", { name: home })).toBeVisible();
});

test("whoever began with private notes can still turn on their cloud copy", async () => {
  const openDialog = vi.fn();
  show("cloud", { openDialog });
  await screen.getByRole("button", { name: "Turn on cloud sync" }).click();
  expect(openDialog).toHaveBeenCalledExactlyOnceWith({ kind: "create-team", workspace: "personal" });
});

test("a cloud copy shows its size, and ends only where its notes stay", async () => {
  const cloudTeam = testTeam("owner", { kind: "personal" });
  // Units step by 1024: 1536 bytes are 1.5 KB, and 2 ** 30 bytes are 1.0 GB.
  const get = vi.fn(async () => ({ used: 1536, quota: 2 ** 30, held: 0 }));
  show("cloud", { cloudTeam, api: Object.assign(new ApiClient("token"), { get }) });
  await expect.element(screen.getByText("1.5 KB of 1.0 GB used")).toBeVisible();
  await expect.element(screen.getByText(/from the Ruvel desktop app/)).toBeVisible();
  // No bridge is set here, so the pane points to the desktop app and has no button to turn the
  // sync off.
  expect(screen.getByRole("button", { name: "Turn off cloud sync" }).all()).toEqual([]);
});

test("owners and admins can free the space of unused files, also where only their device can read", async () => {
  // Of the 1536 bytes, 1024 move to `held` and 512 stay in `used`. The pane shows these numbers in
  // place of those from `get`, and `marked: 1` gives the notice its singular.
  const post = vi.fn(async () => ({ used: 512, quota: 2 ** 30, held: 1024, marked: 1 }));
  const get = async () => ({ used: 1536, quota: 2 ** 30, held: 0 });
  const { notify } = show("cloud", withTeam(testTeam("admin"), { get, post }));
  await screen.getByRole("button", { name: "Free up space" }).click();
  await expect.element(screen.getByText("512 B of 1.0 GB used")).toBeVisible();
  await expect.element(screen.getByText("1.0 KB (kept 30 days, not counted)")).toBeVisible();
  expect(notify).toHaveBeenCalledExactlyOnceWith("1 unused file will be deleted in 30 days");

  show("cloud", withTeam(testTeam("owner", { encrypted: true }), { get, post }));
  await screen.getByRole("button", { name: "Free up space" }).click();
  await expect.element(screen.getByRole("alert")).toHaveTextContent("wait until it has synced");
  // Still the one call from the admin's part above: for the encrypted workspace the refusal came
  // before any request.
  expect(post).toHaveBeenCalledOnce();

  show("cloud", withTeam(testTeam("member"), { get }));
  // The size has to be on screen first, or the missing button could just mean that nothing has
  // loaded.
  await expect.element(screen.getByText("1.5 KB of 1.0 GB used")).toBeVisible();
  expect(screen.getByRole("button", { name: "Free up space" }).all()).toEqual([]);
});

test("a backup is read in the desktop program alone, and browsers say so before anybody tries", async () => {
  show("data");
  const restore = screen.getByRole("button", { name: /Import a backup/ });
  await expect.element(restore).toBeDisabled();
  await expect.element(restore).toHaveTextContent("Available in the desktop app");
});

test("while a backup is written nothing else comes in, and then a check says that it ended", async () => {
  // Without this bridge function the import would be disabled all along, as in the test before,
  // and the check during the export would prove nothing.
  window.norvi = { importWorkspace: async () => ({ canceled: true }) };
  const { onExport, onImport } = show("data");
  let end = (_isDone: boolean) => {};
  // The promise runs its callback at once, so `end` is already the resolver when the button is
  // pressed. The export then lasts until the test calls it.
  onExport.mockReturnValue(new Promise((resolve) => (end = resolve)));
  await expect.element(screen.getByRole("heading", { name: "Saved on this device" })).toBeVisible();
  await screen.getByRole("button", { name: /Export a backup/ }).click();
  const restore = screen.getByRole("button", { name: /Import a backup/ });
  await expect.element(restore).toBeDisabled();
  end(true);
  await expect.element(screen.getByLabelText("Done")).toBeVisible();
  onImport.mockResolvedValue(false);
  await restore.click();
  expect(onImport).toHaveBeenCalledOnce();
  // What was refused ends without one.
  await expect.element(restore).toBeEnabled();
  // The check left by the export is gone too, so an old success can't be taken for the result of
  // the import.
  expect(screen.getByLabelText("Done").all()).toEqual([]);

  show("data", withTeam(testTeam("member")));
  await expect.element(screen.getByText("Shared with Design")).toBeVisible();
  // A plain member of a team is offered neither the import nor the storage.
  expect(screen.getByRole("button", { name: /Import a backup|Open storage/ }).all()).toEqual([]);
});

test("help leads to a chat, or to an address while nobody is signed in", async () => {
  show("help");
  await screen.getByRole("button", { name: /My tickets/ }).click();
  await expect.element(screen.getByRole("dialog", { name: /tickets/i })).toBeVisible();
  // `user: null` is the signed-out state, where the address takes the place of the tickets.
  show("help", { user: null });
  await expect.element(screen.getByRole("button", { name: /^Support support@/ })).toBeVisible();
  expect(screen.getByRole("button", { name: /My tickets/ }).all()).toEqual([]);
});
