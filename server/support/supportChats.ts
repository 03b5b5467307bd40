import type { Database } from "better-sqlite3";
import type { Id, Ms } from "../../src/api/contract/records.ts";
import { randomTail } from "../../src/model/ids.ts";

export interface ChatMessage {
  role: "user" | "assistant";
  content: string;
}

/** More than anybody has open; the oldest ones go first. */
const mostChats = 20;

/** Keeps an exchange, in place of what it was before. Answers its id, a new one for a chat that is not this person's. */
export function keepChat(
  db: Database,
  now: Ms,
  userId: Id,
  chatId: string | null | undefined,
  messages: readonly ChatMessage[],
): string {
  const id = chatId && findChat(db, userId, chatId) ? chatId : `chat_${randomTail(20)}`;
  db.transaction(() => {
    db.prepare(
      `INSERT INTO support_chats (id, user, messages, updated_at) VALUES (?, ?, ?, ?)
       ON CONFLICT DO UPDATE SET messages = excluded.messages, updated_at = excluded.updated_at`,
    ).run(id, userId, JSON.stringify(messages), now);
    db.prepare(
      `DELETE FROM support_chats WHERE user = ? AND id NOT IN
         (SELECT id FROM support_chats WHERE user = ? ORDER BY updated_at DESC LIMIT ${mostChats})`,
    ).run(userId, userId);
  })();
  return id;
}

/** What was said in a chat; null when it is not this person's, or no longer kept. */
export function findChat(db: Database, userId: Id, chatId: string): ChatMessage[] | null {
  const messages = db
    .prepare<[string, Id], string>("SELECT messages FROM support_chats WHERE id = ? AND user = ?")
    .pluck()
    .get(chatId, userId);
  return messages === undefined ? null : (JSON.parse(messages) as ChatMessage[]);
}
