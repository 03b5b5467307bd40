import { kvTransaction, openKeyValueDb } from "../../../store/device/keyValueDatabase.ts";
import type { ServerChat } from "./mergeChatLists.ts";

/*
 * Chats that were deleted here and that the server may still have: without a connection it does not hear of it, and a
 * list that is on its way was written before. Each is remembered until a list of the server says the same.
 */

interface Deletion {
  chatId: string;
  /** Milliseconds. */
  at: number;
}

const keyOf = (userId: string, teamId: string, chatId: string) =>
  `agent-chat-deleted:${userId}:${teamId}:${chatId}`;

/** To be called before the server is told. */
export async function noteDeletion(userId: string, teamId: string, chatId: string): Promise<void> {
  const db = await openKeyValueDb();
  if (!db) return;
  const deletion: Deletion = { chatId, at: Date.now() };
  await kvTransaction(db, "readwrite", (store) => store.put(deletion, keyOf(userId, teamId, chatId)));
}

/** The chats that the server lists, without those that it has yet to be told were deleted: these come by themselves. */
export async function withoutDeletedChats(
  userId: string,
  teamId: string,
  listed: readonly ServerChat[],
): Promise<{ chats: ServerChat[]; untold: string[] }> {
  const db = await openKeyValueDb();
  if (!db) return { chats: [...listed], untold: [] };
  const ofTeam = IDBKeyRange.bound(keyOf(userId, teamId, ""), keyOf(userId, teamId, "\uffff"));
  return kvTransaction(db, "readwrite", async (store) => {
    const untold = new Set<string>();
    for (const { chatId, at } of (await store.getAll(ofTeam)) as Deletion[]) {
      const known = listed.find(({ id }) => id === chatId);
      if (known && !known.deleted && known.updated <= at) untold.add(chatId);
      else await store.delete(keyOf(userId, teamId, chatId));
    }
    return { chats: listed.filter(({ id }) => !untold.has(id)), untold: [...untold] };
  });
}
