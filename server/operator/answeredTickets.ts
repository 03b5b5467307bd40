import type { Database } from "better-sqlite3";
import type { Id, Ticket } from "../../src/api/contract/records.ts";
import { findUser } from "../accounts/users.ts";
import { ApiError } from "../frame/apiError.ts";
import type { ServerContext } from "../frame/context.ts";
import { addReply, findTicket, type NewMessage } from "../support/tickets.ts";
import { supportAnswerMail } from "./supportAnswerMail.ts";

interface TicketHead {
  id: string;
  user: Id;
  name: string;
  email: string;
  kind: string;
  appVersion: string;
  team: Id | null;
  /** Name of a picture in the folder support/ of the data folder. */
  screenshot: string | null;
}

const mostListed = 200;
/** Letters of all messages in one list. Further tickets come without theirs, or a few people could fill the memory. */
const longestList = 16 * 1024 * 1024;

/** What people wrote, with what was answered: those that wait come first, then the newest. */
export function latestTickets(db: Database): (TicketHead & Ticket)[] {
  let length = 0;
  return db
    .prepare<[], TicketHead>(
      `SELECT tickets.id, user, name, email, kind, app_version AS appVersion, team, screenshot
       FROM tickets JOIN users ON users.id = user ORDER BY status <> 'open', tickets.id DESC LIMIT ${mostListed}`,
    )
    .all()
    .flatMap((head) => {
      const ticket = findTicket(db, head.user, String(head.id), length < longestList);
      if (!ticket) return [];
      for (const { body } of ticket.messages) length += body.length;
      return { ...head, ...ticket };
    });
}

/** Answers a ticket in somebody's name, and mails it to the person. */
export function answerTicket(
  server: ServerContext,
  id: string,
  { operator, message, solved }: { operator: string; message: string; solved: boolean },
): void {
  const { db, clock, mails } = server;
  const userId = db.prepare<[string], Id>("SELECT user FROM tickets WHERE id = ?").pluck().get(id);
  const user = userId && findUser(server, userId);
  const ticket = userId && findTicket(db, userId, id);
  if (!user || !ticket) throw new ApiError("not_found");
  const answer: NewMessage = { author: "operator", operator, body: message };
  const isNew = addReply(db, clock.now(), ticket, answer, solved ? "solved" : "waiting");
  if (isNew) mails.queue(supportAnswerMail(user, { ticketId: ticket.id, operator, message }));
}
