/*
 * Gives the agent's tools their access to the open workspace. Reads go to the store at the time of
 * the call, and changes go through store.update under the name of the agent. Each change that took
 * effect is added to the chat's applied list, from which undo takes the last one. Fetching and
 * storing images are offered only where the desktop shell or the file store provides them.
 */
import { Refusal } from "../../../model/changeGate.ts";
import { getMembers } from "../../../model/people.ts";
import type { Workspace } from "../../../model/records.ts";
import { desktop } from "../../../platform/shell.ts";
import type { AgentToolHost } from "../../agent/agentHost.ts";
import type { AppliedChange } from "../../tools/appliedChange.ts";
import type { AgentDesk } from "./agentDesk.ts";
import { undoChatChange } from "./undoChatChange.ts";

async function downloadImage(
  url: string,
  fetchImage: (url: string) => Promise<{ dataUrl?: string; error?: string }>,
) {
  const { dataUrl, error } = await fetchImage(url);
  if (!dataUrl) throw new Error(error || "The image didn't download.");
  return dataUrl;
}

/** The open workspace for the runs of one chat, which remembers what they change. */
export function toolHost(desk: AgentDesk, chatId: string): AgentToolHost {
  const { store, files } = desk.surroundings;
  const fetchImage = desktop()?.fetchImage;
  const workspace = () => {
    if (!store.workspace) throw new Error("No workspace is open");
    return store.workspace;
  };
  return {
    workspace,
    context: () => ({
      people: getMembers(),
      by: { userId: desk.surroundings.account.user?.id, now: Date.now() },
    }),
    // A getter, because a plain property would keep the status from when the host was made.
    get readOnly() {
      return store.status.readOnly;
    },
    update<Result>(change: (workspace: Workspace) => readonly [Workspace, Result]): Result | Refusal {
      // The store's answer holds only the result, so the callback notes the workspaces before and
      // after.
      let applied: AppliedChange | undefined;
      const result = store.update(
        (before) => {
          const answer = change(before);
          applied = { before, after: answer[0] };
          return answer;
        },
        { by: "agent" },
      );
      const made = applied;
      // Compared by identity: a change that hands back the same workspace did nothing, and
      // remembering it would give undo an empty step.
      if (made && made.before !== made.after && !(result instanceof Refusal))
        desk.changeRun(chatId, (run) => ({ applied: [...run.applied, made] }));
      return result as Result | Refusal;
    },
    undo: () => undoChatChange(desk, chatId),
    ...(fetchImage && { fetchImage: (url: string) => downloadImage(url, fetchImage) }),
    ...(files && {
      storeImage: (dataUrl: string) => files.uploadDataUrl(dataUrl).then((ref) => ref ?? dataUrl),
    }),
  };
}
