import { rm } from "node:fs/promises";
import { join } from "node:path";
import { z } from "zod";
import { bodyLimits } from "../../src/api/contract/limits.ts";
import type { Id } from "../../src/api/contract/records.ts";
import { randomTail } from "../../src/model/ids.ts";
import { requirePerson } from "../accounts/sessions.ts";
import { deleteStrays, writeWhole } from "../files/fileStore.ts";
import { ApiError } from "../frame/apiError.ts";
import { day } from "../frame/clock.ts";
import type { Room, ServerContext } from "../frame/context.ts";
import { checkAgain, pathPart, readJson } from "../frame/requests.ts";
import { deleteInTurns } from "../frame/rowsInTurns.ts";
import { addSupportChatRoutes } from "./chatRoutes.ts";
import { findChat } from "./supportChats.ts";
import {
  addReply,
  findRepeatedTicket,
  findTicket,
  type NewMessage,
  openTicket,
  sentBy,
  sentByPeople,
  sizeOf,
  ticketsOf,
} from "./tickets.ts";

const message = z.string().max(200_000);
const isSaid = (text: string) => text.trim() !== "";
const ticketBody = z.object({
  kind: z.enum(["support", "bug", "feedback", "ai_error"]),
  subject: z.string().max(1000).default(""),
  /** May be empty when a chat says it all. */
  message,
  chatId: z.string().max(100).nullish(),
  screenshot: z.string().nullish(),
  appVersion: z.string().max(100).default(""),
  teamId: z.string().max(100).nullish(),
});
const replyBody = z.object({ message: message.refine(isSaid) });

/** Reports have room of their own: somebody whose templates and links take all of theirs must be able to write. */
const reportsOf = (userId: Id) => `reports ${userId}`;

/** Of the data folder: the pictures that people sent. */
const folder = "support";
const screenshotStart = "data:image/jpeg;base64,";
/** Bytes of texts and pictures that one person can have here. */
const mostSent = 32 * 1024 * 1024;
const keptAfterSolving = 365 * day;
/** A chat that nobody went on with. */
const keptChat = 90 * day;

/** Questions and reports to the people who run the server. */
export const supportRoom: Room = {
  addRoutes(app, server) {
    const { db, clock, copies, disk } = server;
    for (const { user, size } of sentByPeople(db)) copies.count(reportsOf(user), size);

    /** Counts what somebody sends to stay. Answers how to take that back. */
    const keep = (userId: Id, size: number) => {
      disk.requireRoom();
      if (sentBy(db, userId) + size > mostSent) throw new ApiError("copies_full");
      const share = copies.open(() => reportsOf(userId));
      share.take(size);
      return share;
    };

    addSupportChatRoutes(app, server);

    app.post("/api/support", async (request) => {
      const { user } = requirePerson(server, request);
      const body = await readJson(request, ticketBody, bodyLimits.support);
      const chat = (body.chatId && findChat(db, user.id, body.chatId)) || [];
      const messages = chat.map(({ role, content }): NewMessage => {
        return { author: role === "user" ? "customer" : "assistant", body: content };
      });
      if (isSaid(body.message)) messages.push({ author: "customer", body: body.message });
      if (messages.length === 0) throw new ApiError("bad_request");
      const repeated = findRepeatedTicket(db, clock.now(), user.id, { ...body, messages });
      if (repeated) return request.json({ ticket: { id: repeated } });
      const picture = body.screenshot ? pictureBytes(body.screenshot) : null;
      const said = messages.reduce((sum, { body }) => sum + sizeOf(body), 0);
      const size = said + (picture?.length ?? 0);
      const share = keep(user.id, size);
      try {
        const screenshot = picture && (await keepPicture(server, picture));
        checkAgain(request);
        const ticket = { ...body, messages, teamId: body.teamId ?? null, screenshot, size };
        return request.json({ ticket: { id: openTicket(db, clock.now(), user.id, ticket) } });
      } catch (error) {
        share.end();
        throw error;
      }
    });

    app.get("/api/support/tickets", (request) => {
      const { user } = requirePerson(server, request);
      return request.json({ tickets: ticketsOf(db, user.id) });
    });

    app.get("/api/support/tickets/:id", (request) => {
      const { user } = requirePerson(server, request);
      const ticket = findTicket(db, user.id, pathPart(request, "id"));
      if (!ticket) throw new ApiError("not_found");
      return request.json({ ticket });
    });

    app.post("/api/support/tickets/:id/reply", async (request) => {
      const { user } = requirePerson(server, request);
      const reply = await readJson(request, replyBody);
      const ticket = findTicket(db, user.id, pathPart(request, "id"));
      if (!ticket) throw new ApiError("not_found");
      const share = keep(user.id, sizeOf(reply.message));
      const answer = { author: "customer", body: reply.message } as const;
      if (!addReply(db, clock.now(), ticket, answer)) share.end();
      return request.json({});
    });
  },

  async cleanUp(server) {
    await deleteInTurns(server, "support_chats", "updated_at < ?", server.clock.now() - keptChat);
    const old = server.db
      .prepare<[number], { screenshot: string }>(
        `UPDATE tickets SET screenshot = NULL,
           size = (SELECT sum(octet_length(body)) FROM ticket_messages WHERE ticket = tickets.id)
         WHERE solved_at < ? AND screenshot IS NOT NULL RETURNING screenshot`,
      )
      .all(server.clock.now() - keptAfterSolving);
    for (const { screenshot } of old) await rm(join(screenshotFolder(server), screenshot), { force: true });
    const named = server.db
      .prepare<[], string>("SELECT screenshot FROM tickets WHERE screenshot IS NOT NULL")
      .pluck();
    await deleteStrays(server, folder, new Set(named.all()));
  },
};

function screenshotFolder({ settings }: ServerContext): string {
  return join(settings.dataFolder, folder);
}

function pictureBytes(dataUrl: string): Buffer {
  const bytes = Buffer.from(dataUrl.slice(screenshotStart.length), "base64");
  const isJpeg = dataUrl.startsWith(screenshotStart) && bytes.subarray(0, 3).toString("hex") === "ffd8ff";
  if (!isJpeg) throw new ApiError("bad_request");
  return bytes;
}

/** Stores a picture and answers its name. */
async function keepPicture(server: ServerContext, bytes: Buffer): Promise<string> {
  const name = `${randomTail(20)}.jpg`;
  await writeWhole(server, bytes, join(screenshotFolder(server), name));
  return name;
}
