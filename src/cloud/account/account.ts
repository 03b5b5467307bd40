import { ApiClient } from "../../api/apiClient.ts";
import { ApiError } from "../../api/apiError.ts";
import type {
  Account as AccountRecord,
  ServerConfig,
  SignIn,
  TeamRecord,
  UserRecord,
} from "../../api/contract/records.ts";
import { loadSessionToken, onSessionTokenChanged, storeSessionToken } from "../../api/sessionToken.ts";
import { personalWorkspaceId, readActiveId } from "../../platform/openedWorkspace.ts";
import { hasServer, setServerBaseUrl } from "../../platform/serverAddress.ts";
import { followEvent } from "../../platform/windowEvents.ts";
import { openWorkspaceHandle } from "../../store/workspace/handOvers.ts";
import { keptTeams } from "../../store/workspace/keptTeams.ts";
import { lazyCode } from "../../ui/lazyPart.tsx";
import type { AccountDialog, AccountOperations, AccountState, NoticeKind } from "./accountContext.ts";
import {
  keepNextDialog,
  newSpaceId,
  notesOwner,
  type PrivateSpace,
  readCachedAccount,
  readSpaces,
  rememberRestore,
  takeNextDialog,
  writeActiveId,
  writeCachedAccount,
  writeSpaces,
} from "./accountStorage.ts";
import { isConsentPage } from "./consentPage.ts";
import type { PendingGoogleSignIn } from "./googleSignIn.ts";
import { type HeldNotes, isHeldHere, takeHold } from "./heldTeams.ts";

const googleSignIn = lazyCode(() => import("./googleSignIn.ts"), { isUrgent: true });
const restoredServer = lazyCode(() => import("./restoredServer.ts"));

const noticeTime = 4200;
/** A silent network must not hold the first screen, and notes that are on this device least of all. */
const startTimeout = 12_000;
const knownStartTimeout = 3000;
const connectTimeout = 10_000;
const longestFarewell = 3000;

export interface AccountOptions {
  api?: ApiClient;
  /** Forgets every notes key on this device: a signed-out device opens nothing. */
  forgetNotesKeys?: () => void | Promise<void>;
}

/** The parts of the state that others are computed from. */
type Stored = Omit<AccountState, "activeId" | "activeTeam" | "cloudTeam" | "activeSpace"> & {
  chosenId: string;
};

function complete({ chosenId, ...stored }: Stored): AccountState {
  const { teams, spaces } = stored;
  const cloudTeam = teams.find((team) => team.kind === "personal" && team.role === "owner") ?? null;
  const activeTeam = teams.find((team) => team.id === chosenId && team !== cloudTeam) ?? null;
  const activeSpace = spaces.find((space) => space.id === chosenId) ?? null;
  const activeId = activeTeam || activeSpace ? chosenId : personalWorkspaceId;
  return { ...stored, activeId, activeTeam, cloudTeam, activeSpace };
}

/** Reads the one-time keys of the address and takes them out of it, so that a reload does not repeat them. */
function takeUrlParameters(): Partial<
  Record<"invite" | "reset" | "verify" | "google" | "google_error", string>
> {
  const address = new URL(window.location.href);
  const taken: Record<string, string> = {};
  for (const key of ["invite", "reset", "verify", "google", "google_error"]) {
    const value = address.searchParams.get(key);
    if (value === null) continue;
    taken[key] = value;
    address.searchParams.delete(key);
  }
  if (Object.keys(taken).length > 0) window.history.replaceState(window.history.state, "", address);
  return taken;
}

/**
 * The signed-in person for as long as the interface runs: who they are, which workspaces they have and
 * which one is open. Interface parts read it through the account context.
 */
export class Account implements AccountOperations {
  readonly api: ApiClient;
  private stored: Stored;
  private snapshot: AccountState;
  private readonly listeners = new Set<() => void>();
  private noticeTimer: ReturnType<typeof setTimeout> | undefined;
  private readonly forgetNotesKeys: () => void | Promise<void>;
  private stopFollowing = () => {};
  /** A mailed link that counts once its person has signed in here. */
  private waitingLink = "";
  /** Workspaces that a restored server lost, with the private ones that took their place here. */
  private readonly replaced = new Map<string, string | null>();
  /** Ends when all that is being lost is safe. */
  private keeping: Promise<string[]> = Promise.resolve([]);

  constructor({ api, forgetNotesKeys = () => {} }: AccountOptions = {}) {
    const available = hasServer();
    this.api = api ?? new ApiClient(available ? loadSessionToken() : null);
    this.forgetNotesKeys = forgetNotesKeys;
    this.api.onUnauthorized = () => {
      if (!this.api.token) return;
      void this.endRefusedSignIn(() =>
        this.notify("You were signed out. Sign in again to keep collaborating.", "error"),
      );
    };
    this.stored = {
      available,
      config: null,
      user: null,
      teams: [],
      starting: available && this.api.token !== null,
      offline: false,
      chosenId: readActiveId(),
      spaces: [],
      teamTick: 0,
      dialog: null,
      notice: null,
    };
    this.snapshot = complete(this.stored);
  }

  subscribe = (listener: () => void): (() => void) => {
    this.listeners.add(listener);
    return () => {
      this.listeners.delete(listener);
    };
  };
  getState = (): AccountState => this.snapshot;

  private set(change: Partial<Stored>): void {
    const next = { ...this.stored, ...change };
    if (next.user && (next.user !== this.stored.user || next.teams !== this.stored.teams)) {
      writeCachedAccount({ user: next.user, teams: next.teams });
    }
    keptTeams.allow(next.user?.id, next.teams);
    const isNews = next.user !== this.stored.user || next.config !== this.stored.config;
    if (next.user && next.config && isNews) rememberRestore(next.config);
    this.stored = next;
    this.snapshot = complete(next);
    this.leaveLostWorkspace();
    for (const listener of [...this.listeners]) listener();
  }

  /** A chosen workspace that is no longer there gives way to the personal one. */
  private leaveLostWorkspace(): void {
    const { starting, chosenId, user, offline, teams } = this.stored;
    const isKnown = this.snapshot.activeId === chosenId;
    // While the server is away, an id kept from before may still name a team.
    const mayReturn = user !== null && offline && teams.length === 0;
    if (starting || isKnown || mayReturn) return;
    writeActiveId(personalWorkspaceId);
    this.stored = { ...this.stored, chosenId: personalWorkspaceId };
    this.snapshot = complete(this.stored);
  }

  /** Runs once, when the interface opens. */
  start = async (): Promise<void> => {
    if (!this.stored.available) return;
    const stopReturns = followEvent("ruvel:google-return", this.onGoogleReturn);
    const stopTabs = onSessionTokenChanged(this.followOtherTab);
    this.stopFollowing = () => {
      stopReturns();
      stopTabs();
    };
    void this.api.config().then(
      (config) => this.set({ config }),
      // The sign-in screen then offers what every server has.
      () => {},
    );
    const asked = takeUrlParameters();
    if (asked.google !== undefined || asked.google_error !== undefined) {
      await this.returnFromGoogle(asked.google, asked.google_error);
    }
    if (asked.verify !== undefined) await this.confirmEmail(asked.verify);
    if (this.api.token) await this.loadAccount();
    this.set({ starting: false });
    if (asked.reset !== undefined) {
      this.openDialog({ kind: "auth", mode: "reset", resetToken: asked.reset });
    } else if (asked.invite !== undefined) {
      this.openDialog({ kind: "invite", token: asked.invite });
    }
  };

  stop = (): void => {
    this.stopFollowing();
    clearTimeout(this.noticeTimer);
  };

  private async confirmEmail(token: string): Promise<void> {
    try {
      await this.api.verifyEmail(token);
      this.notify("Email confirmed. Thanks!");
    } catch (error) {
      if (error instanceof ApiError && error.code === "not_your_link") {
        this.waitingLink = token;
        if (!this.api.token) this.openDialog({ kind: "auth", mode: "signin" });
      }
      this.notify(error instanceof ApiError ? error.message : "Could not confirm your email.", "error");
    }
  }

  private async loadAccount(): Promise<void> {
    const patience = readCachedAccount() ? knownStartTimeout : startTimeout;
    try {
      await this.takeAccount(this.api.me({ signal: AbortSignal.timeout(patience) }));
    } catch (error) {
      if (error instanceof ApiError && error.status === 401) return this.endRefusedSignIn();
      const cached = readCachedAccount();
      if (cached) this.setAccount(cached);
      this.set({ offline: true });
      // A late answer still counts.
      if (cached) void this.refresh();
    }
  }

  /** The account as it was last known here. */
  private known(): AccountRecord | null {
    const { user, teams } = this.stored;
    return user ? { user, teams } : readCachedAccount();
  }

  /** Takes the server's word for who is in which workspace, once nothing is lost by it. */
  private async takeAccount(answer: Promise<AccountRecord>): Promise<void> {
    const { token } = this.api;
    const account = await answer;
    const known = this.known();
    if (known?.user.id === account.user.id) {
      const gone = known.teams.filter(({ id }) => !account.teams.some((team) => team.id === id));
      await this.keepLost(known.user.id, gone);
    }
    // Somebody else may be in front of the screen by now, or nobody.
    if (this.api.token === token) this.setAccount(account);
  }

  /**
   * Workspaces are about to leave the account. What a restored server lost of them becomes private workspaces on this
   * device first; while that is not certain, the answer rejects. It names them, and is null when nothing is here.
   */
  private keepLost(
    userId: string,
    teams: readonly TeamRecord[],
    how: { isSigningOut?: boolean; left?: ReadonlyMap<string, HeldNotes> } = {},
  ): Promise<string[]> | null {
    const held = teams.filter(({ id }) => isHeldHere(userId, id));
    if (held.length === 0) return null;
    const keep = async () =>
      (await restoredServer.fetch()).keepLostTeams(held, userId, {
        api: this.api,
        replaced: this.replaced,
        open: this.openInstead,
        ...how,
      });
    this.keeping = this.keeping.then(keep, keep);
    return this.keeping;
  }

  /** A private workspace on this device takes the place of one on the server. */
  private readonly openInstead = (userId: string, teamId: string, spaceId: string): void => {
    const { user } = this.stored;
    if (user && user.id !== userId) return;
    const isOpen = this.stored.chosenId === teamId;
    if (isOpen) writeActiveId(spaceId);
    this.set({ spaces: readSpaces(userId), ...(isOpen && { chosenId: spaceId }) });
  };

  /** The server does not know this sign-in, and perhaps the whole account. */
  private endRefusedSignIn(onEnd = () => {}): void | Promise<void> {
    const { token } = this.api;
    const end = async (kept: string[]) => {
      if (this.api.token !== token) return;
      this.signOutHere();
      onEnd();
      const [config, { explainRestore }] = await Promise.all([this.api.config(), restoredServer.fetch()]);
      explainRestore(config, kept);
      this.set({ config });
    };
    const known = this.known();
    const keeping = known && this.keepLost(known.user.id, known.teams, { isSigningOut: true });
    // Whatever could not be kept yet is still on the screen: the next refusal tries again.
    if (keeping) return keeping.then(end).catch(() => {});
    end([]).catch(() => {});
  }

  /** Notes that lie here under an account which the server lost go over to whoever has its address now. */
  private async takeEarlierNotes(user: UserRecord): Promise<void> {
    if (notesOwner(user) === user.id) return;
    await (await restoredServer.fetch()).bringNotesOver(user);
    if (this.stored.user?.id === user.id) this.set({ spaces: readSpaces(user.id) });
  }

  private setAccount({ user, teams }: AccountRecord): void {
    // Lists of teams come without members; those fetched before stay.
    const withDetails = teams.map((team) => {
      const known = this.stored.teams.find((one) => one.id === team.id);
      const { members, guests, invites } = known ?? {};
      return members ? { members, guests, invites, ...team } : team;
    });
    const before = this.stored.user;
    this.set({ user, teams: withDetails, spaces: readSpaces(user.id) });
    if (user.emailVerified && !(before?.emailVerified && before.email === user.email)) {
      this.takeEarlierNotes(user).catch((error) => console.error("Earlier notes stay where they are", error));
    }
    if (!user.emailVerified || before?.emailVerified || isConsentPage()) return;
    const dialog = takeNextDialog(user.id);
    // A dialog that waited here, too, and is kept no longer was shown by another tab.
    if (dialog || before) this.set({ dialog });
  }

  private setUpSignIn({ token, ...account }: SignIn): void {
    storeSessionToken(token);
    this.api.token = token;
    this.setAccount(account);
    this.set({ offline: false });
    if (this.waitingLink) {
      void this.confirmEmail(this.waitingLink).then(this.refresh);
      this.waitingLink = "";
    }
    const cloud = account.teams.find((team) => team.kind === "personal" && team.role === "owner");
    if (cloud && !window.norvi) this.switchTo(cloud.id);
  }

  private signOutHere(): void {
    storeSessionToken(null);
    writeCachedAccount(null);
    writeActiveId(personalWorkspaceId);
    this.leaveAccount();
  }

  private leaveAccount(): void {
    void this.forgetNotesKeys();
    this.api.token = null;
    const { dialog } = this.stored;
    // Invitations and signing in are for everybody, all else was for this person.
    if (dialog?.kind !== "auth" && dialog?.kind !== "invite") this.closeDialog();
    this.set({ user: null, teams: [], spaces: [], chosenId: personalWorkspaceId });
  }

  /**
   * Whoever signs in or out does so in every tab: the notes of the person before must not stay on screen. What a
   * restored server lost of them is kept afterwards, from what this tab held.
   */
  private readonly followOtherTab = async (token: string | null): Promise<void> => {
    if (token === this.api.token) return;
    const { user, teams } = this.stored;
    if (user) {
      const left = takeHold(teams.map(({ id }) => id));
      this.keepLost(user.id, teams, { left })?.catch(() => {});
    }
    this.leaveAccount();
    if (!token) return;
    this.api.token = token;
    this.set({ starting: true });
    await this.loadAccount();
    this.set({ starting: false });
  };

  notify = (message: string, kind: NoticeKind = "success"): void => {
    clearTimeout(this.noticeTimer);
    const notice = { message, kind };
    this.set({ notice });
    this.noticeTimer = setTimeout(() => this.set({ notice: null }), noticeTime);
  };

  switchTo = (id: string): void => {
    writeActiveId(id);
    this.set({ chosenId: id });
  };

  openDialog = (dialog: AccountDialog): void => {
    const { user } = this.stored;
    const isLater = user && (!user.emailVerified || isConsentPage());
    if (isLater && dialog.kind !== "auth") keepNextDialog(user.id, dialog);
    this.set({ dialog });
  };
  closeDialog = (): void => {
    if (this.stored.dialog) this.set({ dialog: null });
  };

  signUp: AccountOperations["signUp"] = async (fields) => this.setUpSignIn(await this.api.signup(fields));
  signIn: AccountOperations["signIn"] = async (email, password) =>
    this.setUpSignIn(await this.api.login({ email, password }));

  signOut = async (): Promise<void> => {
    // Whoever logs out of a borrowed computer may never be back to send the last words.
    const sending = openWorkspaceHandle()
      ?.saveNow()
      .catch(() => {});
    await Promise.race([sending, new Promise((resolve) => setTimeout(resolve, longestFarewell))]);
    // The device signs out also while the server is away.
    await this.api.logout().catch(() => {});
    this.signOutHere();
  };

  refresh = async (): Promise<void> => {
    if (!this.api.token) return;
    try {
      await this.takeAccount(this.api.me());
      this.set({ offline: false, teamTick: this.stored.teamTick + 1 });
    } catch (error) {
      if (error instanceof ApiError && error.status === 401) await this.endRefusedSignIn();
      else this.set({ offline: true });
    }
  };

  upsertTeam = (team: TeamRecord): void => {
    const { teams, teamTick } = this.stored;
    const index = teams.findIndex((one) => one.id === team.id);
    this.set({ teams: index === -1 ? [...teams, team] : teams.with(index, team), teamTick: teamTick + 1 });
  };

  dropTeam = (teamId: string): void => {
    if (this.stored.chosenId === teamId) this.switchTo(personalWorkspaceId);
    this.set({ teams: this.stored.teams.filter((team) => team.id !== teamId) });
  };

  refreshTeam = async (teamId: string): Promise<void> => {
    try {
      this.upsertTeam((await this.api.team(teamId)).team);
    } catch (error) {
      // Any other failure leaves the record as it is: the next change asks again.
      if (error instanceof ApiError && error.status === 404) await this.loseTeam(teamId);
    }
  };

  loseTeam = async (teamId: string): Promise<boolean> => {
    const { user, teams } = this.stored;
    const team = teams.find(({ id }) => id === teamId);
    if (!user || !team) return false;
    try {
      await this.keepLost(user.id, [team]);
    } catch (error) {
      // It stays on the screen, and the next refusal tries again.
      console.error("A workspace could not be kept on this device yet", error);
      return false;
    }
    this.dropTeam(teamId);
    return !this.replaced.has(teamId);
  };

  acceptInvite = async (token: string): Promise<TeamRecord> => {
    const { team } = await this.api.acceptInvite(token);
    this.upsertTeam(team);
    this.switchTo(team.id);
    return team;
  };

  private changeSpaces(change: (spaces: PrivateSpace[]) => PrivateSpace[]): void {
    const { user } = this.stored;
    if (!user) return;
    // Read again: another window may have added one.
    const spaces = change(readSpaces(user.id));
    writeSpaces(user.id, spaces);
    this.set({ spaces });
  }

  addSpace = (name: string): string => {
    const id = newSpaceId();
    this.changeSpaces((spaces) => [...spaces, { id, name }]);
    return id;
  };
  renameSpace = (id: string, name: string): void => {
    if (!this.stored.spaces.some((space) => space.id === id && space.name !== name)) return;
    this.changeSpaces((spaces) => spaces.map((space) => (space.id === id ? { id, name } : space)));
  };
  removeSpace = (id: string): void =>
    this.changeSpaces((spaces) => spaces.filter((space) => space.id !== id));

  connect = async (address: string): Promise<void> => {
    const base = address.trim().replace(/\/+$/, "");
    if (!/^https?:\/\/[^/\s]/i.test(base)) {
      throw new ApiError(400, "Enter the full address, such as https://notes.example.com", "bad_url");
    }
    const config = await fetch(`${base}/api/config`, { signal: AbortSignal.timeout(connectTimeout) })
      .then(async (answer): Promise<ServerConfig | null> => (answer.ok ? await answer.json() : null))
      .catch(() => null);
    if (!config || !("appName" in config)) {
      throw new ApiError(0, "No Ruvel server answered at that address. Check it and try again.", "network");
    }
    setServerBaseUrl(base);
    this.set({ config, available: true });
  };

  signInWithGoogle: AccountOperations["signInWithGoogle"] = async ({ home, inviteToken }) => {
    const { createPkcePair, googleSignInError, googleStartAddress, keepPendingGoogleSignIn } =
      await googleSignIn.fetch();
    const { verifier, challenge } = await createPkcePair();
    const pending: PendingGoogleSignIn = { verifier, home, inviteToken };
    const bridge = window.norvi;
    if (bridge?.googleSignIn) {
      const answer = await bridge.googleSignIn(googleStartAddress(challenge, "desktop", inviteToken));
      if (answer.error || !answer.code) throw googleSignInError(answer.error ?? "failed");
      return this.finishGoogle(answer.code, pending);
    }
    if (!keepPendingGoogleSignIn(pending)) throw googleSignInError("failed");
    window.location.assign(googleStartAddress(challenge, window.norviPhone ? "phone" : "web", inviteToken));
    // The page is being left; nothing after this may run.
    return new Promise(() => {});
  };

  private async finishGoogle(code: string, pending: PendingGoogleSignIn): Promise<void> {
    const answer = await this.api.googleFinish(code, pending.verifier);
    this.setUpSignIn(answer);
    if (pending.inviteToken) this.openDialog({ kind: "invite", token: pending.inviteToken });
    else if (answer.created && pending.home === "cloud") {
      this.openDialog({ kind: "create-team", workspace: "personal" });
    } else this.closeDialog();
  }

  private async returnFromGoogle(code: string | undefined, failure: string | undefined): Promise<void> {
    const google = await googleSignIn.fetch().catch(() => null);
    if (!google) return this.notify("Google sign-in didn't work. Try again.", "error");
    const { googleSignInError, googleSignInMessage, takePendingGoogleSignIn } = google;
    const pending = takePendingGoogleSignIn();
    try {
      if (failure) throw googleSignInError(failure);
      if (!pending || !code) throw googleSignInError("expired");
      await this.finishGoogle(code, pending);
    } catch (error) {
      const message = googleSignInMessage(error);
      if (message) this.notify(message, "error");
    }
  }

  private onGoogleReturn = (link: string): void => {
    if (!URL.canParse(link)) return;
    const query = new URL(link).searchParams;
    void this.returnFromGoogle(query.get("google") ?? undefined, query.get("google_error") ?? undefined);
  };
}
