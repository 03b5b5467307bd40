import type { Ms, ServerConfig, TeamRecord, UserRecord } from "../../api/contract/records.ts";
import { randomTail } from "../../model/ids.ts";
import { accountCacheKey, activeWorkspaceKey, personalWorkspaceId } from "../../platform/openedWorkspace.ts";
import { serverBaseUrl } from "../../platform/serverAddress.ts";
import type { AccountDialog } from "./accountContext.ts";

/** A further private workspace that lives on this device only. */
export interface PrivateSpace {
  id: string;
  name: string;
}

/** Every workspace that the person can open here. */
export const workspaceIds = ({ teams, spaces }: { teams: { id: string }[]; spaces: { id: string }[] }) => [
  personalWorkspaceId,
  ...[...teams, ...spaces].map(({ id }) => id),
];

const nextDialogKey = "ruvel-next-dialog";
const spacesKey = (userId: string) => `norvi-spaces:${userId}`;

/** Reads JSON of a form that this device wrote; anything unreadable counts as absent. */
export function readStored<Value>(key: string, storage: () => Storage = () => localStorage): Value | null {
  try {
    return JSON.parse(storage().getItem(key) ?? "null") as Value | null;
  } catch {
    return null;
  }
}

export function writeStored(
  key: string,
  value: unknown,
  storage: () => Storage = () => localStorage,
): boolean {
  try {
    if (value === null) storage().removeItem(key);
    else storage().setItem(key, typeof value === "string" ? value : JSON.stringify(value));
    return true;
  } catch {
    return false;
  }
}

export const writeActiveId = (id: string) => writeStored(activeWorkspaceKey, id);

export interface CachedAccount {
  user: UserRecord;
  teams: TeamRecord[];
}

export const readCachedAccount = () => readStored<CachedAccount>(accountCacheKey);
export const writeCachedAccount = (account: CachedAccount | null) => writeStored(accountCacheKey, account);

/** Keeps what a new person chose until their address is confirmed, which often happens in another tab. */
export const keepNextDialog = (userId: string, dialog: AccountDialog) =>
  writeStored(nextDialogKey, { userId, dialog });

/** Hands over what was kept for this person, once. */
export function takeNextDialog(userId: string): AccountDialog | null {
  const kept = readStored<{ userId: string; dialog: AccountDialog }>(nextDialogKey);
  if (kept) writeStored(nextDialogKey, null);
  return kept?.userId === userId ? kept.dialog : null;
}

export function readSpaces(userId: string | undefined): PrivateSpace[] {
  const stored = userId ? readStored<unknown>(spacesKey(userId)) : null;
  if (!Array.isArray(stored)) return [];
  return stored.filter((space) => typeof space?.id === "string" && typeof space?.name === "string");
}

export const writeSpaces = (userId: string, spaces: PrivateSpace[]) => writeStored(spacesKey(userId), spaces);

export const newSpaceId = () => `space_${randomTail(12)}`;

export const ownersKey = "norvi-notes-owners";
export const ownerEntry = ({ email }: Pick<UserRecord, "email">) => `${serverBaseUrl()} ${email}`;

/** The account under which this device keeps the notes of whoever has this address on this server. */
export const notesOwner = (user: Pick<UserRecord, "email">): string | undefined =>
  readStored<Record<string, string>>(ownersKey)?.[ownerEntry(user)];

export const knownRestoreKey = "norvi-known-restore";
export const latestRestore = ({ restores }: ServerConfig): Ms => restores?.[0]?.restoredAt ?? 0;

/** To be told while somebody is signed in: they need no explanation any more. */
export const rememberRestore = (config: ServerConfig) => writeStored(knownRestoreKey, latestRestore(config));
