import type { Id, Ms, ServerConfig, TeamRecord } from "../../api/contract/records.ts";
import { openWorkspaceHandle } from "../../store/workspace/handOvers.ts";
import { keptTeams } from "../../store/workspace/keptTeams.ts";
import { waitingWorkspaces } from "../sync/waitingWorkspaces.ts";
import { readStored, writeStored } from "./accountStorage.ts";

const knownRestoreKey = "norvi-known-restore";
const latestRestore = ({ restores }: Pick<ServerConfig, "restores">): Ms => restores?.[0]?.restoredAt ?? 0;

/** To be told while somebody is signed in: they need no explanation any more. */
export const rememberRestore = (config: ServerConfig): void =>
  void writeStored(knownRestoreKey, latestRestore(config));
/** Whether the server was restored since somebody was signed in here. */
export const isNewRestore = (config: ServerConfig): boolean =>
  latestRestore(config) > (readStored<Ms>(knownRestoreKey) ?? 0);

/** Whether something of a workspace on the server is here: it is open, was so just now, or has unsent words. */
export const isHeldHere = (userId: Id, teamId: Id): boolean =>
  openWorkspaceHandle()?.teamId === teamId ||
  keptTeams.peek(teamId) !== undefined ||
  waitingWorkspaces(userId).includes(teamId);

/**
 * Whether the server lost a workspace, or this person's place in it, when it was brought back from a backup. Whoever
 * was in before that, and is not any more, was removed.
 */
export const isLostByRestore = (
  { createdAt, joinedAt = createdAt }: Pick<TeamRecord, "createdAt" | "joinedAt">,
  { restores = [] }: Pick<ServerConfig, "restores">,
): boolean => restores.some(({ backupAt, restoredAt }) => joinedAt > backupAt && joinedAt <= restoredAt);
