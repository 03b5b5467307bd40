import { z } from "zod";
import { pageIdPattern } from "../../src/api/contract/limits.ts";
import type { Id, Ms } from "../../src/api/contract/records.ts";
import { type PageFate, pageFates } from "../../src/api/contract/sharing.ts";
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

/** What a device calls one of somebody's further private workspaces. */
export const spaceId = z.string().regex(/^[\w-]{1,100}$/);
/** Private notes are told apart by whose they are, and a person's further ones by their names, too. */
export const placeOfNotes = (userId: Id, space?: string): Id => (space ? `${userId}_${space}` : userId);

const fatesBody = z.object({
  /** The encrypted workspace that the notes are kept in step with. */
  teamId: z.string().optional(),
  spaceId: spaceId.optional(),
  pages: z.record(z.string().regex(pageIdPattern), z.enum(pageFates)),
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
    const { teamId, spaceId: space, pages } = await readJson(request, fatesBody);
    const place = placeOfNotes(user.id, space);
    const team = teamId === undefined ? null : requireMember(server, request, "write", teamId).team;
    const folders = db.prepare<[Id], string>("SELECT folder FROM sites WHERE team = ?").pluck();
    const sites = (team ? folders.all(team.id) : []).map((folder) => publishedPageIds(server, folder));
    const onSites = (await Promise.all(sites)).flat();
    checkAgain(request);
    const withCalendars = db.prepare<[Id], Id>("SELECT page FROM feeds WHERE team = ?").pluck();
    const ofTeam = new Set([...onSites, ...(team ? withCalendars.all(team.id) : [])]);

    const open = db.prepare("DELETE FROM closed_pages WHERE place = ? AND page = ?");
    const close = db.prepare(
      `INSERT INTO closed_pages (place, page, closed_at, gone) VALUES (?, ?, ?, ?)
       ON CONFLICT DO UPDATE SET gone = excluded.gone, closed_at = iif(gone = excluded.gone, closed_at, excluded.closed_at)`,
    );
    const setFate = (at: Id, page: Id, fate: PageFate) =>
      fate === "open" ? open.run(at, page) : close.run(at, page, clock.now(), fate === "gone" ? 1 : 0);
    // Older links do not know their notes before a device names the page.
    const bind = db.prepare(
      `UPDATE OR IGNORE shares SET source = @source, place = @place
       WHERE team IS NULL AND page = @page AND (place = @place OR (source IS NULL AND user = @user))`,
    );
    const linked = db.prepare<[Id, Id], Id>(
      "SELECT page FROM shares WHERE team IS NULL AND (place = ? OR (source IS NULL AND user = ?))",
    );
    db.transaction(() => {
      const withLinks = new Set(linked.pluck().all(place, user.id));
      for (const [page, fate] of Object.entries(pages)) {
        if (withLinks.has(page)) {
          const { changes } = bind.run({ source: team?.id ?? "", place, page, user: user.id });
          if (changes > 0) setFate(place, page, fate);
        }
        if (team && ofTeam.has(page)) setFate(team.id, page, fate);
      }
    })();

    // Starter pages have the same ids in all notes: of older links to these nobody knows whose they are.
    const shared = db
      .prepare<[Id, Id | null], Id>(
        `SELECT page FROM shares WHERE team IS NULL AND user = ? AND (source = ?
          OR (source IS NULL AND page NOT IN ('page_home', 'page_quick', 'page_projects', 'page_product')))`,
      )
      .pluck()
      .all(user.id, team?.id ?? null);
    return request.json({ pages: [...new Set([...shared, ...ofTeam])] });
  });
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
