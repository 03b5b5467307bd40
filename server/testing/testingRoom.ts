/*
 * Adds the routes under `/api/test` by which tests bring the running server into a known state,
 * move its clock, cut its connections and look at its mails and log. The handlers work on the same
 * server context as the other rooms, so what they change holds for ordinary requests from then on.
 * Bodies pass a zod schema first, which fills in the defaults. The reset is the one route whose
 * steps depend on their order.
 */
import { rmSync } from "node:fs";
import { join } from "node:path";
import type { Database } from "better-sqlite3";
import { z } from "zod";
import type { Id } from "../../src/api/contract/records.ts";
import { findUser, findUserByEmail, type UserRow } from "../accounts/users.ts";
import { addClient } from "../connectedApps/clients.ts";
import { ApiError } from "../frame/apiError.ts";
import type { App, Room, ServerContext } from "../frame/context.ts";
import { readJson } from "../frame/requests.ts";
import { teamRecord } from "../teams/teamRecords.ts";
import { createTeam } from "../teams/teamsRoom.ts";
import { addFailures } from "./failures.ts";
import { addMember, seed } from "./seed.ts";

const clockBody = z.object({ now: z.number().optional(), advance: z.number().optional() });
/** People are named by e-mail address or id. */
const teamBody = z.object({
  owner: z.string(),
  members: z
    .array(
      z.union([
        z.string(),
        z.object({ email: z.string(), role: z.enum(["admin", "member", "viewer"]).default("member") }),
      ]),
    )
    .default([]),
  name: z.string().default("Test team"),
  encrypted: z.boolean().default(false),
  kind: z.enum(["team", "personal"]).default("team"),
  frozen: z.boolean().default(false),
});

const clientBody = z.object({ client_id: z.string(), name: z.string(), redirect_uris: z.array(z.string()) });

/** What tests steer the server by. It exists only with the setting for it, on loopback. */
export const testingRoom: Room = {
  addRoutes(app, server) {
    if (server.settings.test) addTestRoutes(app, server);
  },
};

/**
 * Deletes the rows and keeps the tables, so the server goes on with the same open database.
 * SQLite's own tables are left out.
 */
function emptyDatabase(db: Database): void {
  const tables = db.prepare<[], { name: string }>(
    "SELECT name FROM sqlite_schema WHERE type = 'table' AND name NOT LIKE 'sqlite_%'",
  );
  db.pragma("foreign_keys = OFF");
  db.transaction(() => {
    // `all()` reads the whole list before the first delete, so no query is still open on the
    // connection while rows go.
    for (const { name } of tables.all()) db.exec(`DELETE FROM "${name}"`);
  })();
  db.pragma("foreign_keys = ON");
}

function addTestRoutes(app: App, server: ServerContext): void {
  const { db, clock, jobs, mails, settings, streams, throttles } = server;
  const forgetFailures = addFailures(app);

  app.post("/api/test/reset", async (request) => {
    const body = await readJson(request, z.object({ seed: z.boolean().default(false) }));
    for (const connection of streams.all()) connection.cut();
    forgetFailures();
    throttles.reset();
    clock.reset();
    jobs.reset();
    // What still waits is delivered while the tables are full, and the folder is emptied
    // afterwards. The other way round, mails of one test could turn up in the next.
    await mails.deliverWaiting();
    emptyDatabase(db);
    mails.emptyFolder();
    // With `force`, a folder that does not exist is no error.
    rmSync(join(settings.dataFolder, "files"), { recursive: true, force: true });
    // Seeding comes last, or the steps above would take its rows away again.
    if (body.seed) await seed(server);
    return request.json({});
  });

  app.post("/api/test/clock", async (request) => {
    const { now, advance = 0 } = await readJson(request, clockBody);
    // Both members may be given: `now` 1000 with `advance` 500 sets 1500. With `advance` alone the
    // clock moves on from where it stands.
    clock.set((now ?? clock.now()) + advance);
    // Awaited, so that a test finds the work of the due jobs done when the answer arrives.
    await jobs.runDue();
    return request.json({ now: clock.now() });
  });

  app.get("/api/test/mails", async (request) => {
    await mails.deliverWaiting();
    const to = request.req.query("to")?.toLowerCase();
    return request.json({ mails: mails.sentToFolder().filter((mail) => !to || mail.to === to) });
  });

  app.post("/api/test/cut", async (request) => {
    const { teamId } = await readJson(request, z.object({ teamId: z.string().optional() }));
    // An empty `teamId` counts as none, and then the connections of all teams are cut.
    for (const connection of teamId ? streams.in(teamId) : streams.all()) connection.cut();
    return request.json({});
  });

  app.get("/api/test/log", (request) => request.json({ lines: server.log.lines }));

  app.post("/api/test/oauth-client", async (request) => {
    const { client_id, name, redirect_uris } = await readJson(request, clientBody);
    addClient(server, name, redirect_uris, client_id);
    return request.json({});
  });

  app.post("/api/test/team", async (request) => {
    const body = await readJson(request, teamBody);
    const find = (name: string): UserRow => {
      const user = findUserByEmail(server, name.toLowerCase()) ?? findUser(server, name);
      if (!user) throw new ApiError("not_found");
      return user;
    };
    const owner = find(body.owner);
    // An unknown member makes `find` throw in here, which rolls back the team and the members
    // added before.
    const teamId = db.transaction((): Id => {
      const { name, kind } = body;
      const id = createTeam(server, owner.id, { name, kind, encrypted: body.encrypted ? 1 : 0 });
      if (body.frozen) db.prepare("UPDATE teams SET frozen = 1 WHERE id = ?").run(id);
      for (const member of body.members) {
        const { email, role } =
          typeof member === "string" ? { email: member, role: "member" as const } : member;
        addMember(server, id, find(email).id, role);
      }
      return id;
    })();
    return request.json({ team: teamRecord(server, owner.id, teamId) });
  });
}
