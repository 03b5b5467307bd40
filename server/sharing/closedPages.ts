import { z } from "zod";
import { pageIdPattern } from "../../src/api/contract/limits.ts";
import type { Id, Ms } from "../../src/api/contract/records.ts";
import { type PageFate, pageFates } from "../../src/api/contract/sharing.ts";
import { isPlainObject } from "../../src/model/merge/deepEqual.ts";
import { requirePerson } from "../accounts/sessions.ts";
import { day } from "../frame/clock.ts";
import type { App, ServerContext } from "../frame/context.ts";
import { checkAgain, readJson } from "../frame/requests.ts";
import { publishedPageIds, removePublished } from "../publishing/publishedPages.ts";
import { requireMember } from "../teams/rights.ts";

/*
 * The server cannot see when a private page is locked, thrown away or deleted. The devices that hold it tell what
 * they saw happen, and a published copy rests or goes as it does in workspaces that the server reads.
 */

/** What devices call private notes of a person: the same on all that keep them in step. */
export const spaceId = z.string().regex(/^[\w-]{1,100}$/);
/** Where the links of private notes belong. Older ones name only their person, and so does an empty `space`. */
export function placeOfNotes({ db }: Pick<ServerContext, "db">, userId: Id, space?: string): Id {
  const findCloud = db
    .prepare<[Id], Id>(
      `SELECT id FROM teams JOIN members ON team = id
       WHERE user = ? AND role = 'owner' AND kind = 'personal' AND deleted_at IS NULL`,
    )
    .pluck();
  // Earlier devices do not name their notes.
  const name = space ?? findCloud.get(userId);
  return name ? `${userId}_${name}` : userId;
}

const pageId = z.string().regex(pageIdPattern);
/** Devices name all their pages at once: a schema for each of them would hold everybody up. */
const fatesOfPages = z.custom<Record<Id, PageFate>>(
  (pages) =>
    isPlainObject(pages) &&
    Object.entries(pages).every(
      ([id, fate]) => pageIdPattern.test(id) && pageFates.some((known) => known === fate),
    ),
);
const fatesBody = z.object({
  /** The encrypted workspace that the notes are kept in step with. */
  teamId: z.string().optional(),
  spaceId: spaceId.or(z.literal("")).optional(),
  pages: fatesOfPages,
  /** Those whose deletion was taken back. */
  undone: z.array(pageId).default([]),
  /** What the notes were called before, and their pages with links from then. */
  moved: z.object({ from: spaceId.or(z.literal("")), pages: z.array(pageId) }).optional(),
});

/** A deletion can be taken back for so long. */
const longestRegret = day;

interface PrivateShare {
  token: string;
  user: Id;
  folder: string;
  size: number;
}

export function addClosedPagesRoute(app: App, server: ServerContext): void {
  const { db, clock, throttles } = server;

  /** Takes in what became of published pages, and answers which pages of the same notes are published. */
  app.put("/api/published-pages", async (request) => {
    const { user } = requirePerson(server, request);
    throttles.take("uploadsByPerson", user.id);
    const { teamId, spaceId: space, pages, undone, ...body } = await readJson(request, fatesBody);
    // Earlier devices do not say that their notes have another name since they are kept in step.
    const moved = body.moved ?? (teamId && space === undefined && { from: "", pages: Object.keys(pages) });
    const place = placeOfNotes(server, user.id, space ?? teamId ?? "");
    const team = teamId === undefined ? null : requireMember(server, request, "write", teamId).team;
    const folders = db.prepare<[Id], string>("SELECT folder FROM sites WHERE team = ?").pluck();
    const sites = (team ? folders.all(team.id) : []).map((folder) => publishedPageIds(server, folder));
    const onSites = (await Promise.all(sites)).flat();
    checkAgain(request);
    const withCalendars = db.prepare<[Id], Id>("SELECT page FROM feeds WHERE team = ?").pluck();
    const ofTeam = new Set([...onSites, ...(team ? withCalendars.all(team.id) : [])]);

    // A new page can have the id of a deleted one: that stays gone until its deletion is taken back.
    const bringBack = db.prepare("UPDATE closed_pages SET gone = 0 WHERE place = ? AND page = ?");
    const open = db.prepare("DELETE FROM closed_pages WHERE place = ? AND page = ? AND gone = 0");
    const close = db.prepare(
      `INSERT INTO closed_pages (place, page, closed_at, gone) VALUES (?, ?, ?, ?)
       ON CONFLICT DO UPDATE SET gone = 1, closed_at = excluded.closed_at WHERE excluded.gone > gone`,
    );
    const broughtBack = new Set(undone);
    const setFate = (at: Id, page: Id, fate: PageFate) => {
      if (broughtBack.has(page)) bringBack.run(at, page);
      if (fate === "open") open.run(at, page);
      else close.run(at, page, clock.now(), fate === "gone" ? 1 : 0);
    };
    // The oldest links do not know their notes before a device names the page.
    const bind = db.prepare(
      `UPDATE OR IGNORE shares SET source = '', place = @place
       WHERE team IS NULL AND page = @page AND source IS NULL AND user = @user`,
    );
    const linked = db
      .prepare<[Id, Id], Id>(
        `SELECT page FROM shares WHERE team IS NULL AND place = ?
         UNION ALL SELECT page FROM shares WHERE team IS NULL AND user = ? AND source IS NULL`,
      )
      .pluck();
    db.transaction(() => {
      const earlier = moved && placeOfNotes(server, user.id, moved.from);
      if (earlier && earlier !== place) moveLinks(server, earlier, place, moved.pages);
      const withLinks = new Set(linked.all(place, user.id));
      for (const [page, fate] of Object.entries(pages)) {
        if (withLinks.has(page)) {
          bind.run({ place, page, user: user.id });
          setFate(place, page, fate);
        }
        if (team && ofTeam.has(page)) setFate(team.id, page, fate);
      }
    })();

    // Starter pages have the same ids in all notes: of the oldest links to these nobody knows whose they are.
    const shared = db
      .prepare<[Id, Id, Id], Id>(
        `SELECT page FROM shares WHERE team IS NULL AND user = ? AND ((place = ? AND place <> ?)
          OR (source IS NULL AND page NOT IN ('page_home', 'page_quick', 'page_projects', 'page_product')))`,
      )
      .pluck()
      .all(user.id, place, user.id);
    return request.json({ pages: [...new Set([...shared, ...ofTeam])] });
  });
}

/** Notes have another name once they are kept in step with other devices. Their links go with them. */
function moveLinks({ clock, db }: ServerContext, from: Id, to: Id, pages: readonly Id[]): void {
  const move = db.prepare(
    "UPDATE OR IGNORE shares SET place = @to, source = '' WHERE team IS NULL AND place = @from AND page = @page",
  );
  const closeThere = db.prepare(
    `INSERT OR IGNORE INTO closed_pages (place, page, closed_at, gone)
     SELECT @to, page, closed_at, gone FROM closed_pages WHERE place = @from AND page = @page`,
  );
  // Where the page has a link there already, nobody could end this one any more.
  const end = db.prepare(
    "INSERT OR REPLACE INTO closed_pages (place, page, closed_at, gone) VALUES (?, ?, ?, 1)",
  );
  const linked = db.prepare<[Id], Id>("SELECT page FROM shares WHERE team IS NULL AND place = ?").pluck();
  const withLinks = new Set(linked.all(from));
  for (const page of pages) {
    if (!withLinks.has(page)) continue;
    if (move.run({ from, to, page }).changes > 0) closeThere.run({ from, to, page });
    else end.run(from, page, clock.now());
  }
}

/** Whoever publishes a page again wants it to be read. */
export function reopenPages({ db }: Pick<ServerContext, "db">, place: Id, pages: readonly Id[]): void {
  const open = db.prepare("DELETE FROM closed_pages WHERE place = ? AND page = ?");
  for (const page of pages) open.run(place, page);
}

/** Deletes the copies of private pages that were deleted for good, and what devices told of unpublished ones. */
export async function forgetGonePages(server: ServerContext): Promise<void> {
  const { db, clock } = server;
  const gone = db
    .prepare<[Ms], PrivateShare>(
      `DELETE FROM shares WHERE team IS NULL AND EXISTS (SELECT 1 FROM closed_pages
         WHERE place = shares.place AND page = shares.page AND gone = 1 AND closed_at < ?)
       RETURNING token, user, folder, size`,
    )
    .all(clock.now() - longestRegret);
  for (const { user, folder, size } of gone) await removePublished(server, user, { name: folder, size });
  db.prepare(
    `DELETE FROM closed_pages WHERE NOT EXISTS (SELECT 1 FROM shares WHERE team IS NULL AND shares.place = closed_pages.place AND shares.page = closed_pages.page)
       AND NOT EXISTS (SELECT 1 FROM sites WHERE team = closed_pages.place)
       AND NOT EXISTS (SELECT 1 FROM feeds WHERE team = closed_pages.place)`,
  ).run();
}
