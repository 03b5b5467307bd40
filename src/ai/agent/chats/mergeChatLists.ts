import type { AgentChat } from "../agentRecords.ts";

/** A chat as the server lists it; without data when it was deleted. */
export interface ServerChat {
  id: string;
  updated: number;
  deleted: boolean;
  data?: AgentChat;
}

/**
 * Joins the chats of this device with those on the server: of each the newer one counts. `push` holds what the server
 * lacks, also what was changed here after another device had deleted it. Chats of other workspaces stay as they are.
 */
export function mergeChatLists(
  local: readonly AgentChat[],
  onServer: readonly ServerChat[],
  belongs: (chat: AgentChat) => boolean,
): { chats: AgentChat[]; push: AgentChat[] } {
  const merged = new Map(local.map((chat) => [chat.id, chat]));
  for (const { id, updated, deleted, data } of onServer) {
    const mine = merged.get(id);
    if (mine && !belongs(mine)) continue;
    if (deleted) {
      if (mine && mine.updated <= updated) merged.delete(id);
    } else if (data && (!mine || updated > mine.updated)) merged.set(id, { ...data, id, updated });
  }
  const known = new Map(onServer.map(({ id, updated }) => [id, updated]));
  const chats = [...merged.values()].sort((a, b) => b.updated - a.updated);
  return { chats, push: chats.filter((chat) => belongs(chat) && chat.updated > (known.get(chat.id) ?? -1)) };
}
