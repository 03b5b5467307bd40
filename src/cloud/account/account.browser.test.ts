/*
 * Drives a real `Account` in the browser, with an `ApiClient` whose answers are replaced test by
 * test. It covers starting, signing in and out, other tabs, dialogs, private spaces and servers
 * restored from a backup. What an account remembers goes through browser storage, so a second
 * `open` in one test acts like a reload or another tab. Storage is therefore emptied between
 * tests, and the address, which is read at start, is put back.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { ApiClient } from "../../api/apiClient.ts";
import { ApiError, unreachable } from "../../api/apiError.ts";
import type { ServerConfig, TeamRecord, UserRecord } from "../../api/contract/records.ts";
import { storeSessionToken } from "../../api/sessionToken.ts";
import type { SyncDraft } from "../../model/merge/mergeWorkspaces.ts";
import { page as notesPage, paragraph } from "../../model/workspaceFixture.ts";
import { readStoredValue } from "../../store/device/storedValues.ts";
import { type OpenWorkspaceHandle, registerOpenWorkspace } from "../../store/workspace/handOvers.ts";
import { emptyWorkspace } from "../onboarding/PrivateSpaceForm.tsx";
import { Account } from "./account.ts";
import { readSpaces } from "./accountStorage.ts";
import { keepPendingGoogleSignIn } from "./googleSignIn.ts";

const user: UserRecord = {
  id: "usr_1",
  name: "Ann",
  email: "ann@example.com",
  emailVerified: true,
  hasPassword: true,
  googleOff: false,
};
/**
 * `rest` is spread last, so whatever a test passes replaces the default.
 */
const team = (id: string, rest: Partial<TeamRecord> = {}): TeamRecord => ({
  id,
  name: id,
  kind: "team",
  role: "member",
  canWrite: true,
  encrypted: false,
  createdAt: 1,
  requiredAddons: [],
  ...rest,
});
const cloud = team("cloud", { kind: "personal", role: "owner", encrypted: true });

/**
 * Read while the file loads, before a test rewrites the address.
 */
const startAddress = window.location.href;
/**
 * Holds the account opened last, which is the one that `afterEach` stops.
 */
let account: Account | undefined;

/** An account on a device that holds a sign-in or not, against a server that answers as given. */
async function open(token: string | null, answers: Partial<ApiClient> = {}): Promise<Account> {
  // The fakes become own properties of the client and hide its methods of the same name. `answers`
  // comes last and wins over the two defaults; a method that no one names stays real.
  const api = Object.assign(new ApiClient(token), {
    config: async () => ({ appName: "Ruvel" }),
    me: async () => ({ user, teams: [cloud, team("work")] }),
    ...answers,
  });
  account = new Account({ api, forgetNotesKeys });
  await account.start();
  return account;
}

/**
 * Shared by every account opened here, so a test that looks at its calls has to clear it first.
 */
const forgetNotesKeys = vi.fn();

beforeEach(() => localStorage.clear());
afterEach(() => {
  account?.stop();
  localStorage.clear();
  sessionStorage.clear();
  window.history.replaceState(null, "", startAddress);
});

const address = (query: string) => window.history.replaceState(null, "", `?${query}`);

test("the workspace named by the address opens, a lost one gives way to the personal one", async () => {
  address("ws=work");
  expect((await open("t")).getState()).toMatchObject({ activeId: "work", cloudTeam: { id: "cloud" } });
  // No team has this id, so the personal workspace opens and is also stored as the active one.
  address("ws=gone");
  expect((await open("t")).getState().activeId).toBe("personal");
  expect(localStorage.getItem("norvi-active-workspace")).toBe("personal");
});

describe("without an answer at start", () => {
  const away = { me: () => Promise.reject(unreachable()) };

  test("the account last seen is used", async () => {
    // This start gets an answer and leaves the account in storage; the next one has only that to
    // go by.
    await open("t");
    const state = (await open("t", away)).getState();
    expect(state).toMatchObject({ user: { id: "usr_1" }, offline: true, starting: false });
  });

  test("notes on this device wait a moment for a silent server, and its late answer counts", async () => {
    await open("t");
    let answer = () => {};
    const late = new Promise<void>((resolve) => {
      answer = resolve;
    });
    // The first request stays silent until its signal is aborted, then fails as unreachable. The
    // second waits for `late`, which the test releases. So the start ends with the stored "Ann",
    // and "Ann B." comes in afterwards.
    const me = vi
      .fn()
      .mockImplementationOnce(
        ({ signal }: { signal: AbortSignal }) =>
          new Promise((_, reject) => signal.addEventListener("abort", () => reject(unreachable()))),
      )
      .mockImplementationOnce(async () => {
        await late;
        return { user: { ...user, name: "Ann B." }, teams: [] };
      });
    // Resolves although the server has said nothing, because the first request is given up.
    const opened = await open("t", { me });
    expect(opened.getState()).toMatchObject({ user: { name: "Ann" }, offline: true, starting: false });
    answer();
    await expect.poll(() => opened.getState()).toMatchObject({ user: { name: "Ann B." }, offline: false });
  });

  test("a rejected sign-in ends on this device", async () => {
    // A 401 is an answer, unlike a server out of reach, so no stored account is used in its place.
    const state = (
      await open("t", { me: () => Promise.reject(new ApiError(401, "x", "signed_out")) })
    ).getState();
    expect(state).toMatchObject({ user: null, offline: false });
    expect(localStorage.getItem("norvi-account-cache")).toBeNull();
  });
});

test("signing in keeps the token and opens the personal workspace", async () => {
  // Remembered from earlier; signing in has to replace it with the personal workspace.
  localStorage.setItem("norvi-active-workspace", "work");
  const signedOut = await open(null, { login: async () => ({ token: "new", user, teams: [cloud] }) });
  await signedOut.signIn("ann@example.com", "secret");
  expect(signedOut.getState()).toMatchObject({ user: { name: "Ann" }, activeId: "personal" });
  expect(localStorage.getItem("norvi-token")).toBe("new");
  // Calling the client's hook directly takes the place of a refused request.
  signedOut.api.onUnauthorized();
  expect(signedOut.getState()).toMatchObject({
    user: null,
    notice: { message: "You were signed out. Sign in again to keep collaborating.", kind: "error" },
  });
});

test("logging out sends what was just written before the sign-in ends", async () => {
  // Both fakes write to this one list, so its order proves that saving came before logging out.
  const deeds: string[] = [];
  const signedIn = await open("t", { logout: async () => deeds.push("log out") });
  const close = registerOpenWorkspace({
    saveNow: async () => deeds.push("send"),
  } as unknown as OpenWorkspaceHandle);
  await signedIn.signOut();
  // The registration lives outside the account and would otherwise reach into later tests.
  close();
  expect([deeds, signedIn.getState().user]).toEqual([["send", "log out"], null]);
});

test("signing out, and in as somebody else, in another tab counts here too", async () => {
  const here = await open("t");
  forgetNotesKeys.mockClear();
  const inOtherTab = (token: string | null) => {
    storeSessionToken(token);
    // Browsers send storage events only to other documents, so this one is made by hand. The token
    // is stored first, because the event names just the key.
    window.dispatchEvent(new StorageEvent("storage", { key: "norvi-token" }));
  };
  inOtherTab(null);
  // Checked without waiting: the person is gone by the time the event has been handled. There is
  // no notice, unlike after a refused request.
  expect(here.getState()).toMatchObject({ user: null, teams: [], notice: null });
  expect(forgetNotesKeys).toHaveBeenCalled();
  // Set before the token changes, since the account then asks `me` who the new person is.
  here.api.me = async () => ({ user: { ...user, id: "usr_2", name: "Bob" }, teams: [] });
  inOtherTab("bobs");
  await vi.waitFor(() => expect(here.getState()).toMatchObject({ user: { name: "Bob" }, starting: false }));
  expect(here.api.token).toBe("bobs");
});

test("what a new person chose goes on in the tab that confirms their address, and only there", async () => {
  const unconfirmed = { ...user, emailVerified: false };
  const first = await open("t", { me: async () => ({ user: unconfirmed, teams: [] }) });
  // The address is still unconfirmed, so the invitation has to be kept for whichever tab gets
  // confirmed.
  first.openDialog({ kind: "invite", token: "choir" });
  const second = await open("t");
  expect(second.getState().dialog).toEqual({ kind: "invite", token: "choir" });
  first.api.me = async () => ({ user, teams: [] });
  // This tab now learns of the confirmation as well, but the second one has already taken the
  // dialog, so it stays null here.
  await first.refresh();
  expect(first.getState()).toMatchObject({ user: { emailVerified: true }, dialog: null });
  // Stopped by hand, as `afterEach` knows only the second account.
  first.stop();
});

test("what was open for the person goes when they leave, and ways in stay", async () => {
  const signedIn = await open("t", { logout: async () => ({}) });
  signedIn.openDialog({ kind: "create-team" });
  await signedIn.signOut();
  expect(signedIn.getState().dialog).toBeNull();
  const invited = await open("t", { logout: async () => ({}) });
  // An invitation is a way in and makes sense without an account, so it outlasts signing out,
  // while "create-team" above does not.
  invited.openDialog({ kind: "invite", token: "choir" });
  await invited.signOut();
  expect(invited.getState().dialog).toMatchObject({ kind: "invite" });
});

test("a dialog waits while the person decides about an app", async () => {
  window.history.replaceState(null, "", "/oauth/authorize");
  (await open("t")).openDialog({ kind: "create-team", workspace: "personal" });
  // On the authorization page the dialog is held back; the next start at another path brings it
  // up.
  window.history.replaceState(null, "", "/");
  expect((await open("t")).getState().dialog).toEqual({ kind: "create-team", workspace: "personal" });
});

test("the link to a new address waits for its person to sign in", async () => {
  // Refuses the first call, made at start while nobody is signed in, and accepts the next one.
  const verifyEmail = vi
    .fn<ApiClient["verifyEmail"]>()
    .mockRejectedValueOnce(new ApiError(403, "Sign in first.", "not_your_link"))
    .mockResolvedValue({});
  address("verify=new-address");
  const here = await open(null, { verifyEmail, login: async () => ({ token: "new", user, teams: [] }) });
  expect(here.getState()).toMatchObject({
    notice: { message: "Sign in first.", kind: "error" },
    dialog: { kind: "auth", mode: "signin" },
  });
  await here.signIn("ann@example.com", "secret");
  // Signing in again must not send the link a third time: the calls stay at two, one from the
  // start and one from the first sign-in.
  await here.signIn("ann@example.com", "secret");
  await vi.waitFor(() => expect(here.getState().notice?.message).toBe("Email confirmed. Thanks!"));
  expect(verifyEmail.mock.calls).toEqual([["new-address"], ["new-address"]]);
});

test("members that were fetched survive a refresh of the list", async () => {
  const members = [{ id: "usr_1", name: "Ann", email: "", role: "owner" as const }];
  const signedIn = await open("t", { team: async () => ({ team: team("work", { members }) }) });
  await signedIn.refreshTeam("work");
  // `me` lists the teams without members, so simply replacing the list would lose those just
  // fetched.
  await signedIn.refresh();
  expect(signedIn.getState().teams.find((one) => one.id === "work")?.members).toEqual(members);
});

test("a team that is gone leaves the account, and the screen with it", async () => {
  const signedIn = await open("t", { team: () => Promise.reject(new ApiError(404, "x", "no_team")) });
  signedIn.switchTo("work");
  await signedIn.refreshTeam("work");
  expect(signedIn.getState()).toMatchObject({ activeId: "personal", teams: [{ id: "cloud" }] });
});

describe("when a server was restored from a backup", () => {
  // The backup was taken at 100 and restored at 200, so the server has lost whatever happened in
  // between. The tests set `joinedAt` to 50, 150 or 250 to fall before, inside or after that gap.
  const restored = { appName: "Ruvel", restores: [{ backupAt: 100, restoredAt: 200 }] } as ServerConfig;
  const gone = () => Promise.reject(new ApiError(404, "x", "no_team"));
  const notes = { ...emptyWorkspace("Choir"), rootPageIds: ["songs"] };
  // Opens a team that `me` still lists but that answers 404 when asked for by itself. Its
  // workspace is registered as open, so there is content to keep.
  const openChoir = async (choir: Partial<TeamRecord>) => {
    const choirTeam = team("team_choir", { name: "Choir", ...choir });
    const signedIn = await open("t", {
      config: async () => restored,
      me: async () => ({ user, teams: [choirTeam] }),
      team: gone,
    });
    signedIn.switchTo(choirTeam.id);
    closeWorkspace = registerOpenWorkspace({
      teamId: choirTeam.id,
      workspace: () => notes,
      files: () => null,
      // Reads the variable when called, so a test can set its drafts before opening.
      unsent: () => unsent,
    } as unknown as OpenWorkspaceHandle);
    return signedIn;
  };
  // Does nothing until `openChoir` replaces it, so that `afterEach` can call it in any case.
  let closeWorkspace = () => {};
  let unsent: SyncDraft[] = [];
  afterEach(() => {
    closeWorkspace();
    unsent = [];
  });

  test("whoever was removed gets the words that nobody else ever saw", async () => {
    const song = notesPage("song", [paragraph("line", "One more verse")], { title: "Songs" });
    // The base has no blocks, so the whole paragraph counts as not yet sent.
    unsent = [{ page: song, base: { ...song, blocks: [] } }];
    const signedIn = await openChoir({ joinedAt: 50 });
    // Not awaited yet, because it ends only after the dialog that shows the words is closed;
    // waiting here would hang the test.
    const leaving = signedIn.refreshTeam("team_choir");
    const words = page.getByRole("textbox", {
      name: "What you wrote was not saved there. Copy it to keep it.",
    });
    await expect.element(words).toHaveValue("Songs\nOne more verse");
    expect(signedIn.getState().activeId).toBe("team_choir");
    await page.getByRole("button", { name: "Close", exact: true }).last().click();
    await leaving;
    expect(signedIn.getState().teams).toEqual([]);
  });

  // The last value says whether a private copy stays. Joining at 150 falls between 100 and 200, so
  // the 404 comes from the restore and the notes are kept. At 50 the backup already knew the
  // member, and at 250 the restored server did, so there the 404 means a removal.
  test.each([
    ["joined after the backup", { joinedAt: 150 }, true],
    ["was there before and is removed", { joinedAt: 50 }, false],
    ["joined after the restore and is removed", { joinedAt: 250 }, false],
  ])("whoever %s", async (_, choir, isKept) => {
    const signedIn = await openChoir(choir);
    await signedIn.refreshTeam("team_choir");
    const { activeSpace, teams, activeId } = signedIn.getState();
    expect([teams, activeSpace?.name]).toEqual([[], isKept ? "Choir" : undefined]);
    // The copy is stored under the person's id followed by the id of the new private space, which
    // is active by now.
    const owner = `usr_1_${activeId}`;
    if (isKept) expect(await readStoredValue(owner)).toMatchObject({ name: "Choir", rootPageIds: ["songs"] });
  });

  test.each(["Keep it", "Let it go"])("a sealed workspace asks first: %s", async (answer) => {
    const signedIn = await openChoir({ joinedAt: 150, encrypted: true });
    // Left pending, since an encrypted workspace waits for the answer clicked below.
    const leaving = signedIn.refreshTeam("team_choir");
    await page.getByRole("button", { name: answer }).click();
    await leaving;
    const { activeSpace, teams } = signedIn.getState();
    expect([teams, activeSpace?.name]).toEqual([[], answer === "Keep it" ? "Choir" : undefined]);
  });

  test("a tab that follows another one out leaves at once, and keeps what it held for its person", async () => {
    const signedIn = await openChoir({ joinedAt: 150, encrypted: true });
    // Compared at the end, to show that this way out opens no dialog, although the workspace is
    // encrypted.
    const toldBefore = page.getByRole("dialog").elements();
    let answer = (_config: ServerConfig) => {};
    // Holds back the config, which tells of the restore, until `answer` is called. The tab has to
    // leave without it.
    signedIn.api.config = () => new Promise((resolve) => (answer = resolve));
    signedIn.api.me = async () => ({ user: { ...user, id: "usr_2", name: "Bob" }, teams: [] });
    storeSessionToken("bobs");
    window.dispatchEvent(new StorageEvent("storage", { key: "norvi-token" }));
    expect(signedIn.getState().user).toBeNull();
    // Closed before the config arrives, so the notes must have been picked up earlier to be stored
    // at all.
    closeWorkspace();
    await vi.waitFor(() =>
      expect(signedIn.getState()).toMatchObject({ user: { name: "Bob" }, starting: false }),
    );
    answer(restored);
    // The copy goes to the person who left, even though Bob is signed in by now.
    await vi.waitFor(() => expect(readSpaces("usr_1")).toMatchObject([{ name: "Choir" }]));
    expect(await readStoredValue(`usr_1_${readSpaces("usr_1")[0]?.id}`)).toMatchObject({
      rootPageIds: ["songs"],
    });
    // Bob's own list stays empty, so he doesn't get to see the space.
    expect(signedIn.getState()).toMatchObject({ activeId: "personal", spaces: [] });
    expect(page.getByRole("dialog").elements()).toEqual(toldBefore);
  });

  test("while nothing could be stored, nothing leaves the screen", async () => {
    const signedIn = await openChoir({ joinedAt: 150 });
    // Without the config there is no telling whether the server was restored, and the 404 alone
    // doesn't take the workspace off the screen.
    signedIn.api.config = () => Promise.reject(unreachable());
    await signedIn.refreshTeam("team_choir");
    expect(signedIn.getState().activeId).toBe("team_choir");
  });
});

describe("coming back from Google", () => {
  test("finishes the sign-in that this tab began, and nothing else", async () => {
    const googleFinish = vi.fn(async () => ({ token: "g", user, teams: [], created: true }));
    address("google=code&x=1");
    // Nothing pending was kept in this tab, so the code is not redeemed and a notice appears
    // instead.
    const stranger = await open(null, { googleFinish });
    expect(googleFinish).not.toHaveBeenCalled();
    expect(stranger.getState().notice?.message).toBe("That Google sign-in took too long. Try again.");
    // The Google parameter is taken out of the address, and the others stay.
    expect(window.location.search).toBe("?x=1");

    // Kept the way a tab does before it leaves for Google. The verifier goes back with the code,
    // and "cloud" together with a newly created account leads to the dialog for the personal
    // workspace.
    keepPendingGoogleSignIn({ verifier: "v", home: "cloud" });
    address("google=code");
    const state = (await open(null, { googleFinish })).getState();
    expect(googleFinish).toHaveBeenCalledExactlyOnceWith("code", "v");
    expect(state).toMatchObject({
      user: { id: "usr_1" },
      dialog: { kind: "create-team", workspace: "personal" },
    });
  });

  test("after giving up shows nothing", async () => {
    address("google_error=cancelled");
    expect((await open(null)).getState().notice).toBeNull();
  });
});

test("private spaces stay on this device under the person's name", async () => {
  const signedIn = await open("t");
  const id = signedIn.addSpace("Studies");
  signedIn.renameSpace(id, "Uni");
  signedIn.switchTo(id);
  expect(signedIn.getState()).toMatchObject({ activeSpace: { id, name: "Uni" }, activeId: id });
  // A second account on the same device finds the space under its new name, so the renaming was
  // stored too.
  expect((await open("t")).getState().spaces).toEqual([{ id, name: "Uni" }]);
});

// The first has no scheme and is refused as an address. The second is well formed but gets no
// answer, so the two codes tell a typing mistake from a failed connection.
test.each([
  ["notes.example", "bad_url"],
  ["http://127.0.0.1:9", "network"],
])("connecting to %s says why it does not work", async (server, code) => {
  await expect((await open(null)).connect(server)).rejects.toMatchObject({ code });
});
