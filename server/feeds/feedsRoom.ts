import { z } from "zod";
import { bodyLimits, pageIdPattern } from "../../src/api/contract/limits.ts";
import type { Id, Ms } from "../../src/api/contract/records.ts";
import {
  calendarFeedInSteps,
  emptyCalendar,
  findDatabaseInJson,
} from "../../src/exchange/calendar/calendarFeed.ts";
import { soundPage } from "../../src/model/blocks/foreignBlocks.ts";
import type { DatabaseBlock } from "../../src/model/records.ts";
import { requireConfirmedAddress } from "../accounts/sessions.ts";
import { parsePage } from "../documents/parsePage.ts";
import { ApiError } from "../frame/apiError.ts";
import type { Request, Room, ServerContext } from "../frame/context.ts";
import { answerText, holdMemory, holdValues, pathPart, readJson } from "../frame/requests.ts";
import { newToken } from "../frame/secrets.ts";
import { inTurns } from "../frame/turns.ts";
import { pageForGuests } from "../sharing/guestPage.ts";
import {
  isBehindPassword,
  isCopyHidden,
  type PageHead,
  readPageHead,
  readPageText,
} from "../sync/pageHeads.ts";
import { requireMember } from "../teams/rights.ts";

interface FeedRow {
  team: Id;
  block: Id;
  page: Id;
  /** A device sends the calendar, which the server cannot read. */
  isSent: 0 | 1;
  updated_at: Ms;
}

const feedBody = z.object({
  pageId: z.string().regex(pageIdPattern),
  blockId: z.string().min(1).max(100),
  ics: z.string().optional(),
});

/**
 * Calendars that follow the dates of a database. Whoever has an address of one reads it; each person gets an
 * address of their own, which ends with their place in the workspace.
 */
export const feedsRoom: Room = {
  addRoutes(app, server) {
    const { clock, copies, db, disk, settings, throttles } = server;
    const kept = db.prepare<[], { team: Id; size: number }>(
      "SELECT team, sum(octet_length(ics)) AS size FROM feeds WHERE ics IS NOT NULL GROUP BY team",
    );
    for (const { team, size } of kept.all()) copies.count(team, size);
    const sizeOf = db
      .prepare<[Id, Id], number>(
        "SELECT ifnull(octet_length(ics), 0) FROM feeds WHERE team = ? AND block = ?",
      )
      .pluck();
    const readSent = db
      .prepare<[Id, Id], string | null>("SELECT ics FROM feeds WHERE team = ? AND block = ?")
      .pluck();
    const urlOf = (token: string) => `${settings.publicUrl}/feeds/${token}.ics`;

    /** The addresses that the asking person can end. Those of everybody are left from earlier versions. */
    const ownAddresses = `FROM feed_addresses WHERE team = @team AND block = @block
      AND (user = @user OR (user IS NULL AND @canWrite))`;
    const ownPlace = (request: Request) => {
      const { team, user, canWrite } = requireMember(server, request, "read");
      const block = pathPart(request, "blockId");
      return { team: team.id, block, user: user.id, canWrite: canWrite ? 1 : 0 };
    };

    app.get("/api/teams/:teamId/calendar-feeds/:blockId", (request) => {
      const find = db.prepare<object, string>(`SELECT token ${ownAddresses} ORDER BY user IS NULL`).pluck();
      const token = find.get(ownPlace(request));
      return request.json({ url: token ? urlOf(token) : null });
    });

    app.post("/api/teams/:teamId/calendar-feeds", async (request) => {
      const { team, user } = requireMember(server, request, "read");
      requireConfirmedAddress(user);
      const { pageId, blockId, ics } = await readJson(request, feedBody, bodyLimits.calendar);
      if (team.encrypted && ics === undefined) throw new ApiError("bad_request");
      const text = team.encrypted ? ics : null;
      disk.requireRoom();
      const share = copies.open(() => team.id);
      share.take(Buffer.byteLength(text ?? ""));
      const replaced = sizeOf.get(team.id, blockId) ?? 0;
      const store = db.transaction(() => {
        db.prepare(
          `INSERT INTO feeds (team, block, page, ics, updated_at) VALUES (?, ?, ?, ?, ?)
           ON CONFLICT DO UPDATE SET page = excluded.page, ics = excluded.ics, updated_at = excluded.updated_at`,
        ).run(team.id, blockId, pageId, text, clock.now());
        return db
          .prepare<unknown[], string>(
            `INSERT INTO feed_addresses (token, team, block, user) VALUES (?, ?, ?, ?)
             ON CONFLICT (team, block, user) DO UPDATE SET user = excluded.user RETURNING token`,
          )
          .pluck()
          .get(newToken(), team.id, blockId, user.id);
      });
      try {
        const token = store();
        copies.count(team.id, -replaced);
        return request.json({ url: urlOf(token ?? "") });
      } catch (error) {
        share.end();
        throw error;
      }
    });

    app.delete("/api/teams/:teamId/calendar-feeds/:blockId", (request) => {
      db.prepare(`DELETE ${ownAddresses}`).run(ownPlace(request));
      forgetUnread(server);
      return request.json({});
    });

    app.get("/feeds/:file{[A-Za-z0-9_-]+\\.ics}", async (request) => {
      const token = pathPart(request, "file").slice(0, -".ics".length);
      const feed = db
        .prepare<[string], FeedRow & { user: Id | null }>(
          `SELECT team, block, page, ics IS NOT NULL AS isSent, updated_at, user
           FROM feed_addresses JOIN feeds USING (team, block) JOIN teams ON teams.id = team
           WHERE token = ? AND deleted_at IS NULL`,
        )
        .get(token);
      if (!feed) throw new ApiError("not_found");
      throttles.take("readsOfCalendars", feed.user ?? token);
      if (feed.isSent) {
        // The device that sends it may not have seen yet that another one locked its page.
        const isHidden = await isCopyHidden(db, feed.team, feed.page, feed.updated_at);
        return answerCalendar(request, `${feed.updated_at}${isHidden ? "-locked" : ""}`, () =>
          isHidden ? emptyCalendar() : (readSent.get(feed.team, feed.block) ?? emptyCalendar()),
        );
      }
      const found = await findDatabase(server, request, feed);
      if (!found) throw new ApiError("not_found");
      const { database, page } = found;
      const isHidden = found.isOnLockedRow || (await isBehindPassword(db, feed.team, page));
      return answerCalendar(request, `${page.id}-${page.version}${isHidden ? "-locked" : ""}`, () =>
        inTurns(calendarFeedInSteps(isHidden ? { ...database, title: "", rows: [] } : database, clock.now())),
      );
    });
  },

  cleanUp: forgetUnread,
};

/** Deletes calendars whose last address ended, also with somebody's place in the workspace. */
function forgetUnread({ copies, db }: ServerContext): void {
  const gone = db
    .prepare<[], { team: Id; size: number }>(
      `DELETE FROM feeds WHERE NOT EXISTS
         (SELECT 1 FROM feed_addresses WHERE feed_addresses.team = feeds.team AND feed_addresses.block = feeds.block)
       RETURNING team, ifnull(octet_length(ics), 0) AS size`,
    )
    .all();
  for (const { team, size } of gone) copies.count(team, -size);
}

/** Calendars ask again and again: what they have already is not sent twice. */
async function answerCalendar(
  request: Request,
  state: string,
  build: () => Promise<string> | string,
): Promise<Response> {
  const headers = { "Content-Type": "text/calendar; charset=utf-8", ETag: `"${state}"` };
  if (request.req.header("if-none-match") === headers.ETag) return request.body(null, 304, headers);
  return answerText(request, [Buffer.from(await build())], { headers });
}

interface FoundDatabase {
  database: DatabaseBlock;
  /** It stands on the page of a row that has the notes password. */
  isOnLockedRow: boolean;
  page: PageHead;
}

/** The database on a page; null when it does not stand there. */
async function databaseOn(
  { db }: ServerContext,
  request: Request,
  teamId: Id,
  pageId: Id,
  blockId: Id,
): Promise<FoundDatabase | null> {
  const page = await readPageHead(db, teamId, pageId);
  const text = page && readPageText(db, teamId, pageId)?.text;
  if (!page || !text?.includes(JSON.stringify(blockId))) return null;
  holdMemory(request, text.length);
  const content = soundPage(pageId, await inTurns(parsePage(text, holdValues(request))));
  const database = findDatabaseInJson(content.blocks, blockId);
  // Guests read nothing that stands on such rows.
  const isOnLockedRow = !findDatabaseInJson(pageForGuests(content).blocks, blockId);
  return database && { database, isOnLockedRow, page };
}

/** Looks where the database stood last, and then on every other page. */
async function findDatabase(
  server: ServerContext,
  request: Request,
  { team, block, page }: FeedRow,
): Promise<FoundDatabase | null> {
  const known = await databaseOn(server, request, team, page, block);
  if (known) return known;
  for (const pageId of await inTurns(pagesNaming(server, team, block))) {
    const found = await databaseOn(server, request, team, pageId, block);
    if (!found) continue;
    server.db.prepare("UPDATE feeds SET page = ? WHERE team = ? AND block = ?").run(pageId, team, block);
    return found;
  }
  return null;
}

function* pagesNaming({ db }: ServerContext, teamId: Id, blockId: Id): Generator<undefined, Id[]> {
  const all = db
    .prepare<[Id], Id>("SELECT doc_id FROM docs WHERE team = ? AND kind = 'page' AND deleted = 0")
    .pluck()
    .all(teamId);
  const place = db
    .prepare<[string, Id, Id], number>(
      "SELECT instr(data, ?) FROM docs WHERE team = ? AND kind = 'page' AND doc_id = ?",
    )
    .pluck();
  const found: Id[] = [];
  for (const pageId of all) {
    if (place.get(JSON.stringify(blockId), teamId, pageId)) found.push(pageId);
    yield;
  }
  return found;
}
