import { z } from "zod";
import { pageIdPattern } from "../../src/api/contract/limits.ts";
import { requirePerson } from "../accounts/sessions.ts";
import type { Room } from "../frame/context.ts";
import { checkAgain, readJson } from "../frame/requests.ts";
import { guestsOf } from "../sharing/guests.ts";
import { requireMember } from "../teams/rights.ts";
import {
  forgetOldNotifications,
  markNotifications,
  notificationsOf,
  notifyReaders,
} from "./notifications.ts";
import { pushToPhones } from "./phonePushes.ts";

const kinds = z.enum(["mention", "assign"]);
const id = z.string().max(200);
const optionalId = id.nullish().transform((value) => value ?? undefined);

const notificationBody = z.object({
  kind: kinds,
  userIds: z.array(id).max(1000),
  pageId: z.string().regex(pageIdPattern),
  blockId: optionalId,
  rowId: optionalId,
  key: z.string().max(1000),
});
const readBody = z.union([
  z.object({ all: z.literal(true), unread: z.boolean().default(false) }),
  z.object({ ids: z.array(id).max(10_000), unread: z.boolean().default(false) }),
]);
const phoneBody = z.object({
  token: z.string().min(1).max(4096),
  platform: z.enum(["ios", "android"]),
  kinds: z.array(kinds).max(10),
});

/** A person's latest ones: each notification is sent to all of them at once. */
const mostPhones = 20;

/** Mentions and assignments, in the inbox and on phones. */
export const notificationsRoom: Room = {
  addRoutes(app, server) {
    const { db, clock, streams, settings } = server;

    app.get("/api/notifications", (request) => {
      const { user } = requirePerson(server, request);
      return request.json({ notifications: notificationsOf(db, user) });
    });

    app.post("/api/notifications/read", async (request) => {
      const { user } = requirePerson(server, request);
      const body = await readJson(request, readBody);
      markNotifications(db, user.id, "ids" in body ? body.ids : "all", body.unread ? null : clock.now());
      return request.json({});
    });

    app.post("/api/teams/:teamId/notifications", async (request) => {
      const { team, user } = requireMember(server, request, "write");
      const body = await readJson(request, notificationBody);
      const guests = await guestsOf(server, team.id, body.pageId);
      checkAgain(request);
      const delivered = notifyReaders(db, clock.now(), team.id, user.id, body, guests);
      for (const { userId } of delivered) streams.sendToPerson(userId, "notification", {});
      void pushToPhones(server, delivered, { kind: body.kind, actorName: user.name, teamName: team.name });
      return request.json({});
    });

    app.post("/api/push-tokens", async (request) => {
      const { user, sessionId } = requirePerson(server, request);
      const phone = await readJson(request, phoneBody);
      db.prepare(
        "INSERT OR REPLACE INTO push_tokens (token, user, session, platform, kinds) VALUES (?, ?, ?, ?, ?)",
      ).run(phone.token, user.id, sessionId, phone.platform, JSON.stringify(phone.kinds));
      db.prepare(
        `DELETE FROM push_tokens WHERE user = ? AND rowid NOT IN
           (SELECT rowid FROM push_tokens WHERE user = ? ORDER BY rowid DESC LIMIT ${mostPhones})`,
      ).run(user.id, user.id);
      return request.json({ delivers: settings.push !== null });
    });
  },

  cleanUp: forgetOldNotifications,
};
