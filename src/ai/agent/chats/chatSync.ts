import { type ApiClient, apiPath } from "../../../api/apiClient.ts";
import type { AgentChat } from "../agentRecords.ts";
import { noteDeletion, withoutDeletedChats } from "./chatDeletions.ts";
import { mergeChatLists, type ServerChat } from "./mergeChatLists.ts";
import { changeSavedChats, isChatDeleted } from "./savedChats.ts";

/*
 * Chats of workspaces that the server can read are kept there, too, for the person's other devices. Failures are
 * silent: what the server lacks, a deletion too, goes out with the next sync.
 */

/** Where the chats of a workspace are kept for the person's other devices. */
export interface ChatSyncLink {
  api: ApiClient;
  teamId: string;
}

const uploadDelayMs = 2000;

/** Uploads that wait for the end of a burst of changes, by chat. */
const waiting = new Map<string, ReturnType<typeof setTimeout>>();

const chatPath = (teamId: string, chatId: string) => apiPath`/api/teams/${teamId}/agent/chats/${chatId}`;

async function upload({ api, teamId }: ChatSyncLink, chat: AgentChat): Promise<void> {
  await api.put(chatPath(teamId, chat.id), { updated: chat.updated, data: chat });
}

async function tellDeletion({ api, teamId }: ChatSyncLink, chatId: string): Promise<void> {
  await api.del(chatPath(teamId, chatId)).catch(() => {});
}

function stopWaiting(chatId: string): void {
  clearTimeout(waiting.get(chatId));
  waiting.delete(chatId);
}

const isReadable = ({ deleted, data }: ServerChat) => deleted || Array.isArray(data?.messages);

/** Brings the chats here and on the server in step. Fails when the server's list does not come. */
export async function syncAgentChats(
  userId: string,
  link: ChatSyncLink,
  belongs: (chat: AgentChat) => boolean,
): Promise<void> {
  const path = apiPath`/api/teams/${link.teamId}/agent/chats`;
  const answer = (await link.api.get(path, { quiet: true })) as { chats: ServerChat[] };
  const { chats, untold } = await withoutDeletedChats(userId, link.teamId, answer.chats.filter(isReadable));
  let push: AgentChat[] = [];
  await changeSavedChats(userId, (local) => {
    const merged = mergeChatLists(local, chats, belongs);
    push = merged.push;
    return merged.chats;
  });
  await Promise.allSettled([
    ...push.map((chat) => upload(link, chat)),
    ...untold.map((chatId) => tellDeletion(link, chatId)),
  ]);
}

/** Sends a chat when it has been left alone for a moment. */
export function scheduleChatUpload(link: ChatSyncLink, chat: AgentChat): void {
  stopWaiting(chat.id);
  if (isChatDeleted(chat.id)) return;
  const send = () => {
    waiting.delete(chat.id);
    upload(link, chat).catch(() => {});
  };
  waiting.set(chat.id, setTimeout(send, uploadDelayMs));
}

export async function deleteRemoteChat(userId: string, link: ChatSyncLink, chatId: string): Promise<void> {
  stopWaiting(chatId);
  await noteDeletion(userId, link.teamId, chatId).catch(() => {});
  await tellDeletion(link, chatId);
}
