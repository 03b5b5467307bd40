import { mkdir, rm, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { z } from "zod";
import { bodyLimits } from "../../src/api/contract/limits.ts";
import { randomTail } from "../../src/model/ids.ts";
import { requirePerson } from "../accounts/sessions.ts";
import { ApiError } from "../frame/apiError.ts";
import { day } from "../frame/clock.ts";
import type { Room, ServerContext } from "../frame/context.ts";
import { pathPart, readJson } from "../frame/requests.ts";
import { findRepeatedTicket, findTicket, openTicket, replyToTicket, ticketsOf } from "./tickets.ts";

const message = z
  .string()
  .max(200_000)
  .refine((text) => text.trim() !== "");
const ticketBody = z.object({
  kind: z.enum(["support", "bug", "feedback", "ai_error"]),
  subject: z.string().max(1000).default(""),
  message,
  screenshot: z.string().nullish(),
  appVersion: z.string().max(100).default(""),
  teamId: z.string().max(100).nullish(),
});
const replyBody = z.object({ message });

const screenshotStart = "data:image/jpeg;base64,";
const keptAfterSolving = 365 * day;

/** Questions and reports to the people who run the server. */
export const supportRoom: Room = {
  addRoutes(app, server) {
    const { db, clock } = server;

    app.post("/api/support/chat", (request) => {
      requirePerson(server, request);
      throw new ApiError("support_chat_off");
    });

    app.post("/api/support", async (request) => {
      const { user } = requirePerson(server, request);
      const body = await readJson(request, ticketBody, bodyLimits.support);
      const repeated = findRepeatedTicket(db, clock.now(), user.id, body);
      if (repeated) return request.json({ ticket: { id: repeated } });
      const screenshot = body.screenshot ? await keepScreenshot(server, body.screenshot) : null;
      const ticket = { ...body, teamId: body.teamId ?? null, screenshot };
      return request.json({ ticket: { id: openTicket(db, clock.now(), user.id, ticket) } });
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
      replyToTicket(db, clock.now(), ticket, reply.message);
      return request.json({});
    });
  },

  async cleanUp(server) {
    const old = server.db
      .prepare<[number], { screenshot: string }>(
        "UPDATE tickets SET screenshot = NULL WHERE solved_at < ? AND screenshot IS NOT NULL RETURNING screenshot",
      )
      .all(server.clock.now() - keptAfterSolving);
    for (const { screenshot } of old) await rm(join(screenshotFolder(server), screenshot), { force: true });
  },
};

function screenshotFolder({ settings }: ServerContext): string {
  return join(settings.dataFolder, "support");
}

/** Stores the picture of a data address and answers its name. */
async function keepScreenshot(server: ServerContext, dataUrl: string): Promise<string> {
  const bytes = Buffer.from(dataUrl.slice(screenshotStart.length), "base64");
  const isJpeg = dataUrl.startsWith(screenshotStart) && bytes.subarray(0, 3).toString("hex") === "ffd8ff";
  if (!isJpeg) throw new ApiError("bad_request");
  const name = `${randomTail(20)}.jpg`;
  await mkdir(screenshotFolder(server), { recursive: true });
  await writeFile(join(screenshotFolder(server), name), bytes, { flush: true });
  return name;
}
