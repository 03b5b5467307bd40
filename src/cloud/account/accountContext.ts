import { createContext, useContext } from "react";
import type { ApiClient } from "../../api/apiClient.ts";
import type { PasswordChanged } from "../../api/contract/integrations.ts";
import type { ServerConfig, TeamRecord, UserRecord } from "../../api/contract/records.ts";
import type { PrivateSpace } from "./accountStorage.ts";
import type { NotesHome } from "./googleSignIn.ts";

/** The one account dialog that can be open. */
export type AccountDialog =
  | {
      kind: "auth";
      mode: "signin" | "signup" | "forgot" | "reset";
      email?: string;
      inviteToken?: string;
      resetToken?: string;
      /** A new password was just chosen, and is asked for now. */
      passwordChanged?: PasswordChanged;
    }
  | { kind: "create-team"; workspace?: TeamRecord["kind"]; ask?: boolean }
  | { kind: "invite"; token: string }
  | { kind: "settings"; section?: string };

export type NoticeKind = "success" | "error";

/** What is known of the signed-in person. */
export interface AccountState {
  /** There is a server to talk to. */
  available: boolean;
  config: ServerConfig | null;
  user: UserRecord | null;
  teams: TeamRecord[];
  /** A stored sign-in is being tried. */
  starting: boolean;
  /** The server could not be reached; the account is the one last seen. */
  offline: boolean;
  /** The open workspace: a team, a private space, or "personal". */
  activeId: string;
  activeTeam: TeamRecord | null;
  /** The person's own cloud copy. */
  cloudTeam: TeamRecord | null;
  spaces: PrivateSpace[];
  activeSpace: PrivateSpace | null;
  /** Grows whenever team data was fetched again. */
  teamTick: number;
  dialog: AccountDialog | null;
  notice: { message: string; kind: NoticeKind } | null;
}

export interface AccountOperations {
  api: ApiClient;
  addSpace(name: string): string;
  renameSpace(id: string, name: string): void;
  removeSpace(id: string): void;
  openDialog(dialog: AccountDialog): void;
  closeDialog(): void;
  /** Connects the app to a server of one's own. */
  connect(address: string): Promise<void>;
  notify(message: string, kind?: NoticeKind): void;
  switchTo(id: string): void;
  signUp(fields: { name: string; email: string; password: string; inviteToken?: string }): Promise<void>;
  signIn(email: string, password: string): Promise<void>;
  signInWithGoogle(options: { home?: NotesHome; inviteToken?: string }): Promise<void>;
  signOut(): Promise<void>;
  refresh(): Promise<void>;
  refreshTeam(teamId: string): Promise<void>;
  upsertTeam(team: TeamRecord): void;
  dropTeam(teamId: string): void;
  /**
   * The server says that the person is not in a workspace. What a restored one only forgot stays on this device. Answers
   * whether they were taken out of it.
   */
  loseTeam(teamId: string): Promise<boolean>;
  acceptInvite(token: string): Promise<TeamRecord>;
}

export type AccountContextValue = AccountState & AccountOperations;

export const AccountContext = createContext<AccountContextValue | null>(null);

export function useAccount(): AccountContextValue {
  const account = useContext(AccountContext);
  if (!account) throw new Error("useAccount must be used inside <AccountProvider>");
  return account;
}
