import type { TeamRecord } from "../../api/contract/records.ts";
import { NewerForm } from "../../api/contract/spokenForm.ts";
import { lockedCloudText } from "../gate/cloudLock.ts";

export interface BannerInputs {
  saveProblem?: "full" | "outdated";
  /** Absent where there is no copy on the server. */
  team?: Pick<TeamRecord, "role" | "encrypted">;
  syncState: string;
  syncDetail?: string;
  /** The cloud copy of the personal workspace. */
  personal?: boolean;
  /** Given while that copy is locked on this device. */
  onUnlock?(): void;
}

export interface WorkspaceNews {
  kind: "outdated" | "full" | "locked" | "viewOnly" | "offline" | "coming" | "failed";
  text: string;
}

/** What a person must know of how safe a workspace is; null when all is well. */
export function workspaceNews(inputs: BannerInputs): WorkspaceNews | null {
  const { saveProblem, team, syncState, syncDetail, personal, onUnlock } = inputs;
  const wasUpdated = new NewerForm().message;
  // This device holds a newer form, or the server asks for one.
  if (saveProblem === "outdated" || (syncState === "error" && syncDetail === wasUpdated)) {
    return { kind: "outdated", text: wasUpdated };
  }
  if (saveProblem === "full") {
    return {
      kind: "full",
      text: "This device has no room left for your notes. Free some space, and Ruvel saves them by itself.",
    };
  }
  if (!team) return null;
  if (personal && onUnlock) {
    return { kind: "locked", text: lockedCloudText(team) };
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
  if (syncState === "connecting" && syncDetail) return { kind: "coming", text: syncDetail };
  if (syncState === "error") {
    return { kind: "failed", text: syncDetail || "Some changes could not be synced." };
  }
  return null;
}
