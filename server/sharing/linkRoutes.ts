import { compress } from "hono/compress";
import { z } from "zod";
import { bodyLimits, pageIdPattern } from "../../src/api/contract/limits.ts";
import type { Id, Ms } from "../../src/api/contract/records.ts";
import type { Share, ShareRole } from "../../src/api/contract/sharing.ts";
import { plainSiteLook } from "../../src/exchange/publishing/siteLook.ts";
import { requireConfirmedAddress, requirePerson } from "../accounts/sessions.ts";
import { ApiError } from "../frame/apiError.ts";
import type { App, Request, ServerContext } from "../frame/context.ts";
import { clientAddress, pathPart, readJson } from "../frame/requests.ts";
import { newToken } from "../frame/secrets.ts";
import {
  answerPublished,
  PublicationDraft,
  publishedPage,
  removePublished,
} from "../publishing/publishedPages.ts";
import { isBehindPassword, isCopyHidden, readPageHead } from "../sync/pageHeads.ts";
import { type Membership, type Right, requireMember } from "../teams/rights.ts";
import { findTeamOf } from "../teams/teamRecords.ts";
import { sharedNoMorePage } from "../website/smallPages.ts";
import { placeOfNotes, reopenPages, spaceId } from "./closedPages.ts";
import { findLivePage } from "./guests.ts";
import { shareRole } from "./pagePeopleRoutes.ts";

interface ShareRow {
  token: string;
  team: Id | null;
  user: Id;
  page: Id;
  /** The private notes that the page stands in. */
  place: Id | null;
  role: ShareRole;
  folder: string;
  size: number;
  updated_at: Ms;
}

const shareBody = z.object({
  page: publishedPage,
  teamId: z.string().optional(),
  spaceId: spaceId.optional(),
  role: shareRole,
});

/** Whose page is shared: a workspace's, or a person's own, which nobody else can share or end. */
type Owner = Pick<Membership, "user"> & { team: Membership["team"] | null; place: Id | null };

/** Links to single pages: a copy for everybody, or the page itself for people who sign in. */
export function addLinkRoutes(app: App, server: ServerContext): void {
  const { clock, copies, db, settings, throttles } = server;
  const kept = db.prepare<[], { user: Id; size: number }>(
    "SELECT user, sum(size) AS size FROM shares GROUP BY user",
  );
  for (const { user, size } of kept.all()) copies.count(user, size);

  const findOwner = (
    request: Request,
    { teamId, space }: { teamId?: string; space?: string },
    right: Right,
  ): Owner => {
    if (teamId) return { ...requireMember(server, request, right, teamId), place: null };
    const { user } = requirePerson(server, request);
    return { user, team: null, place: placeOfNotes(server, user.id, space) };
  };
  const ownerInAddress = (request: Request): Owner =>
    findOwner(request, { teamId: request.req.query("team"), space: request.req.query("space") }, "write");
  /** Of a private page that was deleted for good, too, until it is forgotten. */
  const findAnyShare = ({ team, place }: Owner, pageId: Id): ShareRow | undefined =>
    team
      ? db
          .prepare<[Id, Id], ShareRow>("SELECT * FROM shares WHERE team = ? AND page = ?")
          .get(team.id, pageId)
      : db
          .prepare<[Id | null, Id], ShareRow>(
            "SELECT * FROM shares WHERE team IS NULL AND place = ? AND page = ?",
          )
          .get(place, pageId);
  const isGone = db
    .prepare<Pick<ShareRow, "place" | "page">, number>(
      "SELECT EXISTS (SELECT 1 FROM closed_pages WHERE place = @place AND page = @page AND gone = 1)",
    )
    .pluck();
  /** The page itself: a new one can have the id of a deleted one, whose link is not for it. */
  const findShare = (owner: Owner, pageId: Id): ShareRow | undefined => {
    const share = findAnyShare(owner, pageId);
    return share && !(owner.place && isGone.get(share)) ? share : undefined;
  };
  /** From before private notes had names. */
  const findOlderShare = (owner: Owner, pageId: Id): ShareRow | undefined =>
    owner.place ? findShare({ ...owner, place: owner.user.id }, pageId) : undefined;
  const shareOf = ({ token, role, updated_at }: Pick<ShareRow, "token" | "role" | "updated_at">): Share => ({
    url: `${settings.sitesUrl}/share/${token}`,
    role,
    updatedAt: updated_at,
  });
  const forget = ({ user, folder, size }: ShareRow) => removePublished(server, user, { name: folder, size });

  app.get("/api/shares/:pageId", (request) => {
    const owner = ownerInAddress(request);
    const pageId = pathPart(request, "pageId");
    const share = findShare(owner, pageId);
    if (share) return request.json({ share: shareOf(share) });
    const older = findOlderShare(owner, pageId);
    return request.json({ share: older ? { ...shareOf(older), isOlder: true } : null });
  });

  app.post("/api/shares", async (request) => {
    // Who it is comes before the body is read, what they may do once it names the workspace.
    const { user } = requirePerson(server, request);
    requireConfirmedAddress(user);
    throttles.take("uploadsByPerson", user.id);
    const { page, teamId, spaceId: space, role } = await readJson(request, shareBody, bodyLimits.share);
    const owner = findOwner(request, { teamId, space }, "write");
    const { team, place } = owner;
    if (role !== "view" && (team?.kind !== "team" || team.encrypted)) throw new ApiError("view_only_link");
    const head = team && (await readPageHead(db, team.id, page.id));
    if (team && head && (await isBehindPassword(db, team.id, head))) throw new ApiError("forbidden");

    const token = findShare(owner, page.id)?.token ?? newToken();
    const share = { token, role, updated_at: clock.now() };
    let replaced: ShareRow | undefined;
    const draft = new PublicationDraft(server, {
      owner: user.id,
      look: plainSiteLook,
      previewUrl: () => `${shareOf(share).url}.jpg`,
      pictureUrl: (name) => `${shareOf(share).url}/${name}`,
    });
    await draft.write(request, [page]);
    await draft.keep(
      db.transaction(({ name, size }) => {
        replaced = findAnyShare(owner, page.id);
        const known = findShare(owner, page.id);
        if (replaced && !known) db.prepare("DELETE FROM shares WHERE token = ?").run(replaced.token);
        share.token = known?.token ?? token;
        const source = team ? null : "";
        const values = {
          ...share,
          team: team?.id ?? null,
          user: user.id,
          page: page.id,
          folder: name,
          size,
          source,
          place,
        };
        const write = known
          ? `UPDATE shares SET user = @user, role = @role, folder = @folder, size = @size, updated_at = @updated_at,
               source = @source WHERE token = @token`
          : `INSERT INTO shares (token, team, user, page, role, folder, size, updated_at, source, place)
             VALUES (@token, @team, @user, @page, @role, @folder, @size, @updated_at, @source, @place)`;
        db.prepare(write).run(values);
        if (place) reopenPages(server, place, [page.id]);
      }),
    );
    if (replaced) await forget(replaced);
    return request.json({ share: shareOf(share) });
  });

  app.delete("/api/shares/:pageId", async (request) => {
    const owner = ownerInAddress(request);
    const pageId = pathPart(request, "pageId");
    // Earlier devices name no notes, and take the older link for that of their page.
    const namesNotes = request.req.query("space") !== undefined;
    const share = findShare(owner, pageId) ?? (namesNotes ? undefined : findOlderShare(owner, pageId));
    if (share) {
      db.prepare("DELETE FROM shares WHERE token = ?").run(share.token);
      await forget(share);
    }
    return request.json({});
  });

  /** A link that still leads somewhere. */
  const findOpenShare = (token: string) =>
    db
      .prepare<[string], ShareRow>(
        `SELECT * FROM shares WHERE token = ? AND iif(team IS NULL,
           NOT EXISTS (SELECT 1 FROM closed_pages WHERE closed_pages.place = shares.place AND closed_pages.page = shares.page),
           EXISTS (SELECT 1 FROM teams WHERE id = team AND deleted_at IS NULL) AND NOT EXISTS
           (SELECT 1 FROM docs WHERE docs.team = shares.team AND kind = 'page' AND doc_id = page AND deleted = 1))`,
      )
      .get(token);

  app.post("/api/shares/:token/join", async (request) => {
    const { user } = requirePerson(server, request);
    throttles.take("lookupsFromAddress", clientAddress(server, request));
    const share = findOpenShare(pathPart(request, "token"));
    if (!share) throw new ApiError("share_gone");
    if (share.role === "view" || !share.team) throw new ApiError("link_only_shows");
    if (!(await findLivePage(server, share.team, share.page))) throw new ApiError("share_gone");
    const place = { teamId: share.team, pageId: share.page };
    if (findTeamOf(server, user.id, share.team)) return request.json(place);
    // People are listed by their addresses, and removed by them.
    requireConfirmedAddress(user);
    const joined = db
      .prepare<[string, Id, Ms], { removed: 0 | 1 }>(
        `INSERT INTO share_joins (share, user, joined_at) VALUES (?, ?, ?)
         ON CONFLICT DO UPDATE SET joined_at = joined_at RETURNING removed`,
      )
      .get(share.token, user.id, clock.now());
    if (joined?.removed) throw new ApiError("share_gone");
    server.streams.send(share.team, "team", {});
    return request.json(place);
  });

  const isShown = async ({ team, page }: ShareRow) =>
    pageIdPattern.test(page) && !(team && (await isCopyHidden(db, team, page)));

  app.get("/share/:file", compress(), async (request) => {
    const file = pathPart(request, "file");
    const isPicture = file.endsWith(".jpg");
    const share = findOpenShare(isPicture ? file.slice(0, -".jpg".length) : file);
    if (!share) return sharedNoMorePage();
    if (share.role !== "view" && !isPicture)
      return request.redirect(`${settings.publicUrl}/?shared=${share.token}`);
    if (!(await isShown(share))) return sharedNoMorePage();
    return answerPublished(server, request, share.folder, isPicture ? `${share.page}.jpg` : share.page);
  });

  app.get("/share/:token/:picture", async (request) => {
    const share = findOpenShare(pathPart(request, "token"));
    if (share?.role !== "view" || !(await isShown(share))) return sharedNoMorePage();
    return answerPublished(server, request, share.folder, pathPart(request, "picture"));
  });
}
