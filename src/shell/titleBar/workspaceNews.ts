import type { TeamRecord } from "../../api/contract/records.ts";

export interface BannerInputs {
  team: Pick<TeamRecord, "role">;
  syncState: string;
  syncDetail?: string;
  /** The cloud copy of the personal workspace. */
  personal?: boolean;
  /** Given while that copy is locked on this device. */
  onUnlock?(): void;
}

export interface WorkspaceNews {
  kind: "locked" | "viewOnly" | "offline" | "failed";
  text: string;
}

/** What a person must know of a workspace that has a copy on the server; null when all is well. */
export function workspaceNews(inputs: BannerInputs): WorkspaceNews | null {
  const { team, syncState, syncDetail, personal, onUnlock } = inputs;
  if (personal && onUnlock) {
    return {
      kind: "locked",
      text: "Your notes are saved on this device. Unlock cloud sync with your notes password to sync them with your other devices.",
    };
  }
  if (personal && syncState === "offline") return null;
  if (team.role === "viewer") {
    return { kind: "viewOnly", text: "You have view-only access to this workspace." };
  }
  if (syncState === "offline") {
    return {
      kind: "offline",
      text: "You’re offline. Changes stay on this screen and sync when the connection returns.",
    };
  }
  if (syncState === "error") {
    return { kind: "failed", text: syncDetail || "Some changes could not be synced." };
  }
  return null;
}
