import type { Database } from "better-sqlite3";
import type { Id, Ms, Ticket, TicketMessage } from "../../src/api/contract/records.ts";
import { randomTail } from "../../src/model/ids.ts";
import { minute } from "../frame/clock.ts";

/** The same words within this time are a lost answer and not a second question. */
const repeatTime = 2 * minute;

export type NewMessage = Pick<TicketMessage, "author" | "body" | "operator">;

export interface NewTicket {
  kind: string;
  subject: string;
  /** What it begins with; the last one counts when it is sent again. */
  messages: NewMessage[];
  appVersion: string;
  teamId: Id | null;
  /** Name of the stored picture. */
  screenshot: string | null;
  size: number;
}

/** What a message takes; none is so short that it costs nothing. */
export const sizeOf = (message: string): number => Math.max(1000, Buffer.byteLength(message));

/** Bytes that a person has sent. */
export function sentBy(db: Database, userId: Id): number {
  const sum = db.prepare<[Id], number>("SELECT coalesce(sum(size), 0) FROM tickets WHERE user = ?").pluck();
  return sum.get(userId) ?? 0;
}

export function sentByPeople(db: Database): { user: Id; size: number }[] {
  return db
    .prepare<[], { user: Id; size: number }>("SELECT user, sum(size) AS size FROM tickets GROUP BY user")
    .all();
}

/** The ticket that a person opened with the same words a moment ago. */
export function findRepeatedTicket(
  db: Database,
  now: Ms,
  userId: Id,
  { kind, subject, messages }: Pick<NewTicket, "kind" | "subject" | "messages">,
): string | null {
  const found = db
    .prepare<[Id, string, string, Ms, string], { id: number }>(
      `SELECT tickets.id FROM tickets JOIN ticket_messages ON ticket = tickets.id
       WHERE user = ? AND kind = ? AND subject = ? AND tickets.created_at > ? AND body = ? LIMIT 1`,
    )
    .get(userId, kind, subject, now - repeatTime, messages.at(-1)?.body ?? "");
  return found ? String(found.id) : null;
}

export function openTicket(db: Database, now: Ms, userId: Id, ticket: NewTicket): string {
  const { kind, subject, messages, appVersion, teamId, screenshot, size } = ticket;
  return db.transaction(() => {
    const { lastInsertRowid } = db
      .prepare(
        `INSERT INTO tickets (user, kind, subject, status, app_version, team, screenshot, size, created_at)
         VALUES (?, ?, ?, 'open', ?, ?, ?, ?, ?)`,
      )
      .run(userId, kind, subject, appVersion, teamId, screenshot, size, now);
    for (const message of messages) addMessage(db, now, lastInsertRowid, message);
    return String(lastInsertRowid);
  })();
}

/** A person's tickets, newest first, without their messages. */
export function ticketsOf(db: Database, userId: Id): Ticket[] {
  return db
    .prepare<[Id], TicketRow>(`SELECT ${ticketColumns} FROM tickets WHERE user = ? ORDER BY id DESC`)
    .all(userId)
    .map((row) => ({ ...row, id: String(row.id), messages: [] }));
}

/** One ticket, with its messages unless they are too much; null when it is not this person's. */
export function findTicket(db: Database, userId: Id, id: string, withMessages = true): Ticket | null {
  const row = db
    .prepare<[string, Id], TicketRow>(`SELECT ${ticketColumns} FROM tickets WHERE id = ? AND user = ?`)
    .get(id, userId);
  if (!row) return null;
  if (!withMessages) return { ...row, id: String(row.id), messages: [] };
  const messages = db
    .prepare<[number], TicketMessage & { operator: string | null }>(
      `SELECT id, author, operator, body, created_at AS createdAt FROM ticket_messages
       WHERE ticket = ? ORDER BY created_at, rowid`,
    )
    .all(row.id)
    .map(({ operator, ...message }) => (operator === null ? message : { ...message, operator }));
  return { ...row, id: String(row.id), messages };
}

/** Adds an answer to a ticket, which is open again after one of the person; false when it is there already. */
export function addReply(
  db: Database,
  now: Ms,
  { id, messages }: Ticket,
  reply: NewMessage,
  status: Ticket["status"] = "open",
): boolean {
  const last = messages.at(-1);
  const isThere = last?.author === reply.author && last.body === reply.body;
  if (isThere && last.createdAt > now - repeatTime) return false;
  db.transaction(() => {
    addMessage(db, now, id, reply);
    db.prepare("UPDATE tickets SET status = ?, solved_at = ?, size = size + ? WHERE id = ?").run(
      status,
      status === "solved" ? now : null,
      sizeOf(reply.body),
      id,
    );
  })();
  return true;
}

type TicketRow = Pick<Ticket, "subject" | "status" | "createdAt"> & { id: number };
const ticketColumns = "id, subject, status, created_at AS createdAt";

function addMessage(
  db: Database,
  now: Ms,
  ticketId: number | bigint | string,
  { author, body, operator }: NewMessage,
): void {
  db.prepare(
    "INSERT INTO ticket_messages (id, ticket, author, operator, body, created_at) VALUES (?, ?, ?, ?, ?, ?)",
  ).run(`msg_${randomTail(20)}`, ticketId, author, operator ?? null, body, now);
}
