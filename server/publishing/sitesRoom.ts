import { compress } from "hono/compress";
import { z } from "zod";
import { bodyLimits, pageIdPattern } from "../../src/api/contract/limits.ts";
import type { Id, Ms } from "../../src/api/contract/records.ts";
import type { BegunSite, PublishedSite, Site, SiteLook } from "../../src/api/contract/sharing.ts";
import { randomTail } from "../../src/model/ids.ts";
import { requireConfirmedAddress } from "../accounts/sessions.ts";
import { deleteStrays } from "../files/fileStore.ts";
import { ApiError } from "../frame/apiError.ts";
import { day } from "../frame/clock.ts";
import type { App, Room, ServerContext } from "../frame/context.ts";
import { fileAnswer } from "../frame/fileAnswer.ts";
import { pathPart, readJson } from "../frame/requests.ts";
import { reopenPages } from "../sharing/closedPages.ts";
import { isCopyHidden } from "../sync/pageHeads.ts";
import { requireMember } from "../teams/rights.ts";
import { notFoundPage } from "../website/smallPages.ts";
import {
  answerPublished,
  PublicationDraft,
  publishedFolder,
  publishedPage,
  removePublished,
} from "./publishedPages.ts";
import { type SiteDraft, SiteDrafts } from "./siteDrafts.ts";
import { fontPath } from "./siteFonts.ts";

interface SiteRow {
  slug: string;
  team: Id;
  root_page: Id;
  title: string;
  look: string;
  folder: string;
  size: number;
  updated_at: Ms;
}

const siteLook: z.ZodType<SiteLook> = z.object({
  theme: z.enum(["auto", "light", "dark"]),
  font: z.enum(["sans", "serif", "rounded", "mono"]),
  size: z.enum(["small", "medium", "large"]),
  align: z.enum(["start", "center", "end"]),
  buttonShape: z.enum(["rounded", "pill", "square"]),
  buttonStyle: z.enum(["filled", "outline"]),
  accent: z.string().regex(/^(?:#[0-9a-f]{6})?$/i),
});
const siteBody = z.object({
  rootPageId: z.string().regex(pageIdPattern),
  slug: z.string().optional(),
  look: siteLook,
  pages: z.array(publishedPage).min(1),
  /** Pages of a site that is more than one request may hold: it is up with the last ones. */
  hasMore: z.boolean().optional(),
  /** What the request before was answered. */
  draft: z.string().optional(),
});

const slugPattern = /^[a-z0-9]([a-z0-9-]{0,58}[a-z0-9])?$/;
/** Addresses that strangers would take for the server's own. */
const reserved = new Set(["login", "signin", "account", "admin", "support", "security", "ruvel"]);
/** A page can come back from the trash that long. */
const longestAbsence = 30 * day;

/** Small websites made of pages: what members publish, and what everybody reads. */
export const sitesRoom: Room = {
  addRoutes(app, server) {
    const kept = server.db.prepare<[], { team: Id; size: number }>(
      "SELECT team, sum(size) AS size FROM sites GROUP BY team",
    );
    for (const { team, size } of kept.all()) server.copies.count(team, size);
    addPublishingRoutes(app, server);
    addReadingRoutes(app, server);
  },

  async cleanUp(server) {
    const { db, clock } = server;
    db.prepare(`UPDATE sites SET gone_since = NULL WHERE gone_since IS NOT NULL AND NOT ${isRootGone}`).run();
    db.prepare(`UPDATE sites SET gone_since = ? WHERE gone_since IS NULL AND ${isRootGone}`).run(clock.now());
    const gone = db
      .prepare<[Ms], SiteRow>("DELETE FROM sites WHERE gone_since < ? RETURNING *")
      .all(clock.now() - longestAbsence);
    for (const site of gone) await removeSite(server, site);
    const named = db
      .prepare<[], string>("SELECT folder FROM sites UNION ALL SELECT folder FROM shares")
      .pluck();
    await deleteStrays(server, publishedFolder, new Set(named.all()));
  },
};

/** Whether the first page of a private site was deleted for good: a new one can have its id. */
const isRootReplaced =
  "EXISTS (SELECT 1 FROM closed_pages WHERE place = sites.team AND page = root_page AND gone = 1)";
/** Whether the first page of a site is in the trash, or deleted. */
const isRootGone = `(${isRootReplaced} OR EXISTS (SELECT 1 FROM docs
  WHERE docs.team = sites.team AND kind = 'page' AND doc_id = root_page AND deleted = 1))`;

const removeSite = (server: ServerContext, { team, folder, size }: SiteRow) =>
  removePublished(server, team, { name: folder, size });

/** For members. */
function addPublishingRoutes(app: App, server: ServerContext): void {
  const { db, clock, settings, throttles } = server;
  const urlOf = (slug: string) => `${settings.sitesUrl}/s/${slug}/`;

  const drafts = new SiteDrafts();
  const findSite = db.prepare<[Id, Id], SiteRow>("SELECT * FROM sites WHERE team = ? AND root_page = ?");
  const findOwnSite = db.prepare<[Id, Id], SiteRow>(
    `SELECT * FROM sites WHERE team = ? AND root_page = ? AND NOT ${isRootReplaced}`,
  );

  /** Chooses the address of a site, whose first page comes with the first ones. */
  const begin = (
    author: Pick<SiteDraft, "team" | "user" | "rootPageId">,
    { slug: wanted, look, pages }: z.infer<typeof siteBody>,
  ): SiteDraft => {
    const rootPage = pages.find(({ id }) => id === author.rootPageId);
    if (!rootPage) throw new ApiError("bad_request");
    const own = findOwnSite.get(author.team, author.rootPageId)?.slug;
    const slug = wanted || own || freeSlug(server, rootPage.title);
    checkSlug(server, slug, findSite.get(author.team, author.rootPageId)?.slug);
    const draft = new PublicationDraft(server, {
      owner: author.team,
      look,
      previewUrl: ({ id }) => `${urlOf(slug)}${id}.jpg`,
      pictureUrl: (name) => urlOf(slug) + name,
    });
    return { ...author, title: rootPage.title, slug, look, pages: draft };
  };

  app.get("/api/teams/:teamId/sites", (request) => {
    const { team } = requireMember(server, request, "read");
    const rows = db
      .prepare<[Id], SiteRow>(
        `SELECT * FROM sites WHERE team = ? AND NOT ${isRootReplaced} ORDER BY updated_at DESC`,
      )
      .all(team.id);
    const sites = rows.map(
      ({ slug, root_page, title, look, updated_at }): Site => ({
        slug,
        url: urlOf(slug),
        updatedAt: updated_at,
        rootPageId: root_page,
        title,
        look: JSON.parse(look),
      }),
    );
    return request.json({ sites });
  });

  app.post("/api/teams/:teamId/sites", async (request) => {
    const { team, user } = requireMember(server, request, "write");
    requireConfirmedAddress(user);
    throttles.take("uploadsByPerson", user.id);
    const body = await readJson(request, siteBody, bodyLimits.site);
    const author = { team: team.id, user: user.id, rootPageId: body.rootPageId };
    const site = body.draft === undefined ? begin(author, body) : drafts.take(body.draft, author);
    await site.pages.write(request, body.pages);
    if (body.hasMore) return request.json({ draft: drafts.leave(site) } satisfies BegunSite);

    const { rootPageId, title, slug, look, pages } = site;
    let replaced: SiteRow | undefined;
    const updatedAt = clock.now();
    await pages.keep(
      db.transaction(({ name, size }) => {
        replaced = findSite.get(team.id, rootPageId);
        // Somebody may have taken the address while the pages were written.
        checkSlug(server, slug, replaced?.slug);
        db.prepare("DELETE FROM sites WHERE team = ? AND root_page = ?").run(team.id, rootPageId);
        db.prepare(
          `INSERT INTO sites (slug, team, root_page, title, look, folder, size, updated_at)
           VALUES (?, ?, ?, ?, ?, ?, ?, ?)`,
        ).run(slug, team.id, rootPageId, title, JSON.stringify(look), name, size, updatedAt);
        reopenPages(server, team.id, pages.pageIds);
      }),
    );
    if (replaced) await removeSite(server, replaced);
    return request.json({ slug, url: urlOf(slug), updatedAt } satisfies PublishedSite);
  });

  app.delete("/api/teams/:teamId/sites/:slug", async (request) => {
    const { team } = requireMember(server, request, "write");
    const site = db
      .prepare<[Id, string], SiteRow>("DELETE FROM sites WHERE team = ? AND slug = ? RETURNING *")
      .get(team.id, pathPart(request, "slug"));
    if (site) await removeSite(server, site);
    return request.json({});
  });
}

/** For everybody. */
function addReadingRoutes(app: App, server: ServerContext): void {
  const openSite = server.db.prepare<[string], SiteRow>(
    `SELECT sites.* FROM sites JOIN teams ON teams.id = team WHERE slug = ? AND deleted_at IS NULL AND NOT ${isRootGone}`,
  );
  app.get("/s/-/:font{.+\\.woff2}", async (request) => {
    const path = fontPath(pathPart(request, "font").replace(/\.woff2$/, ""));
    const headers = { "Cache-Control": "public, max-age=31536000, immutable" };
    return (await fileAnswer(request, path, headers)) ?? notFoundPage();
  });
  // The links between pages are relative.
  app.get("/s/:slug", (request) =>
    request.redirect(`/s/${encodeURIComponent(pathPart(request, "slug"))}/`, 301),
  );
  app.on("GET", ["/s/:slug/", "/s/:slug/:file"], compress(), async (request) => {
    const site = openSite.get(pathPart(request, "slug"));
    if (!site) return notFoundPage();
    const file = pathPart(request, "file");
    for (const pageId of [site.root_page, file.replace(/\..*/, "")])
      if (await isCopyHidden(server.db, site.team, pageId)) return notFoundPage();
    if (file === site.root_page) return request.redirect("./", 301);
    return answerPublished(server, request, site.folder, file || site.root_page);
  });
}

const isTaken = ({ db }: ServerContext, slug: string) =>
  reserved.has(slug) || db.prepare("SELECT 1 FROM sites WHERE slug = ?").get(slug) !== undefined;

function checkSlug(server: ServerContext, slug: string, own?: string): void {
  if (!slugPattern.test(slug)) throw new ApiError("bad_slug");
  if (slug !== own && isTaken(server, slug)) throw new ApiError("slug_taken");
}

/** An address made from a title. */
function freeSlug(server: ServerContext, title: string): string {
  const words = title
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, "-")
    .slice(0, 50)
    .replace(/^-+|-+$/g, "");
  const slug = words || `page-${randomTail(6)}`;
  for (let number = 1; ; number++) {
    const numbered = number === 1 ? slug : `${slug}-${number}`;
    if (!isTaken(server, numbered)) return numbered;
  }
}
