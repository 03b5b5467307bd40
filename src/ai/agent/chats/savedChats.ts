import { kvTransaction, openKeyValueDb, type ValueStore } from "../../../store/device/keyValueDatabase.ts";
import type { AgentChat, AgentMessage, MessagePart } from "../agentRecords.ts";
import { cutText } from "./cutText.ts";

/*
 * The chats of this device, each a record of its own in the browser's database. They belong to a person: several may
 * use one browser, and everybody's private workspace has the same id. `userId` is empty while nobody is signed in.
 * What cannot be stored lasts as long as the panel.
 */

const mostChats = 40;
const longestResult = 4000;

const keyOf = (userId: string, chatId: string) => `agent-chat:${userId}:${chatId}`;
const allOf = (userId: string) => IDBKeyRange.bound(keyOf(userId, ""), keyOf(userId, "\uffff"));
const newestFirst = (chats: readonly AgentChat[]) => [...chats].sort((a, b) => b.updated - a.updated);

/** Deleted while this page is open. A run that is still ending, or somebody who was reading, would bring them back. */
const deleted = new Set<string>();
export const isChatDeleted = (chatId: string): boolean => deleted.has(chatId);

const shortPart = (part: MessagePart): MessagePart =>
  part.type === "tool_result" ? { ...part, content: cutText(part.content, longestResult) } : part;
const shortMessage = ({ role, parts }: AgentMessage): AgentMessage => ({ role, parts: parts.map(shortPart) });

const readAll = async (store: ValueStore<IDBTransactionMode>, userId: string) =>
  newestFirst((await store.getAll(allOf(userId))) as AgentChat[]);

/** The newest first. */
export async function readSavedChats(userId: string): Promise<AgentChat[]> {
  const db = await openKeyValueDb();
  const chats = db ? await kvTransaction(db, "readonly", (store) => readAll(store, userId)) : [];
  return chats.filter(({ id }) => !deleted.has(id));
}

export async function readSavedChat(userId: string, chatId: string): Promise<AgentChat | undefined> {
  const db = await openKeyValueDb();
  const chat = db && (await kvTransaction(db, "readonly", (store) => store.get(keyOf(userId, chatId))));
  return deleted.has(chatId) ? undefined : (chat as AgentChat | undefined);
}

/** Makes room; false when there is nothing left but this chat. */
async function deleteOldest(userId: string, keptId: string): Promise<boolean> {
  const db = await openKeyValueDb();
  if (!db) return false;
  return kvTransaction(db, "readwrite", async (store) => {
    const oldest = (await readAll(store, userId)).findLast(({ id }) => id !== keptId);
    if (oldest) await store.delete(keyOf(userId, oldest.id));
    return oldest !== undefined;
  });
}

async function putChat(userId: string, chat: AgentChat): Promise<void> {
  const db = await openKeyValueDb();
  if (!db) return;
  await kvTransaction(db, "readwrite", async (store) => {
    await store.put(chat, keyOf(userId, chat.id));
    if ((await store.count(allOf(userId))) <= mostChats) return;
    const tooMany = (await readAll(store, userId)).slice(mostChats);
    await Promise.all(tooMany.map(({ id }) => store.delete(keyOf(userId, id))));
  });
}

/** Keeps a chat, its long tool results shortened. Answers what is kept: that is uploaded, too. */
export async function saveChat(userId: string, chat: AgentChat): Promise<AgentChat> {
  const kept = { ...chat, messages: chat.messages.map(shortMessage) };
  while (!deleted.has(chat.id)) {
    try {
      await putChat(userId, kept);
      break;
    } catch (error) {
      const isFull = error instanceof Error && error.name === "QuotaExceededError";
      if (!isFull || !(await deleteOldest(userId, chat.id).catch(() => false))) break;
    }
  }
  return kept;
}

/** Changes the list as a whole, while nobody else writes. */
export async function changeSavedChats(
  userId: string,
  change: (chats: AgentChat[]) => AgentChat[],
): Promise<void> {
  const db = await openKeyValueDb();
  if (!db) return;
  await kvTransaction(db, "readwrite", async (store) => {
    const before = await readAll(store, userId);
    const after = change(before).slice(0, mostChats);
    const gone = before.filter((chat) => !after.some(({ id }) => id === chat.id));
    const changed = after.filter((chat) => !before.includes(chat));
    for (const { id } of changed) deleted.delete(id);
    await Promise.all([
      ...gone.map(({ id }) => store.delete(keyOf(userId, id))),
      ...changed.map((chat) => store.put(chat, keyOf(userId, chat.id))),
    ]);
  });
}

export async function removeSavedChat(userId: string, chatId: string): Promise<void> {
  deleted.add(chatId);
  const db = await openKeyValueDb();
  if (!db) return;
  // A chat that stays is deleted again by whoever sees it.
  await kvTransaction(db, "readwrite", (store) => store.delete(keyOf(userId, chatId))).catch(() => {});
}
