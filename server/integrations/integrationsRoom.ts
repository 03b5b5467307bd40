/*
 * Serves the routes by which people of a workspace list, make, change and delete integrations,
 * renew their keys and test their webhooks, and starts the jobs that gather and deliver events.
 * Routes that change an existing integration go through requireManager, which also leaves a check
 * with the request for use after a wait. Rows leave through asSeenBy, which holds back secrets
 * from those who may not manage them. Keys are stored as fingerprints, webhook secrets sealed.
 */
import { z } from "zod";
import type { ConnectablePage, Integration, IntegrationList } from "../../src/api/contract/integrations.ts";
import { pageIdPattern } from "../../src/api/contract/limits.ts";
import type { Id } from "../../src/api/contract/records.ts";
import { randomTail } from "../../src/model/ids.ts";
import { topLevelPages, withDescendants } from "../../src/model/pageTree.ts";
import { readName } from "../accounts/names.ts";
import { requireConfirmedAddress } from "../accounts/sessions.ts";
import { asWorkspace, readDocuments } from "../documents/readWorkspace.ts";
import { ApiError } from "../frame/apiError.ts";
import { day, second } from "../frame/clock.ts";
import type { Request, Room, ServerContext } from "../frame/context.ts";
import { readPublicUrl } from "../frame/publicRequest.ts";
import { checkAgain, pathPart, readJson } from "../frame/requests.ts";
import { deleteInTurns } from "../frame/rowsInTurns.ts";
import { fingerprint, newToken } from "../frame/secrets.ts";
import { type Membership, requireMember } from "../teams/rights.ts";
import { EventDelivery, sendEvent } from "./deliverEvents.ts";
import { gatherEvents, newEventId } from "./gatherEvents.ts";
import { type IntegrationRow, isConnectable } from "./integrations.ts";
import { addPublicApi } from "./publicApi/publicApi.ts";

/**
 * Shared by both bodies: all three are required for a new integration, and each may be missing in
 * a change.
 */
const fields = {
  name: z.string(),
  canWrite: z.boolean(),
  pageIds: z.array(z.string().regex(pageIdPattern)).max(1000),
};
const newBody = z.object(fields);
/**
 * A missing address leaves the webhook as it is, while null removes it; the two must stay distinct
 * down to the update.
 */
const changeBody = z.object({ ...fields, webhookUrl: z.string().max(2000).nullable() }).partial();

const mostInTeam = 100;
/** Every change of a page is noted and compared for each one that wants to know. */
const mostTold = 20;
/** Who does not take an event for so long has no use for it. */
const longestWait = 3 * day;

/**
 * The plain key exists just in the answer that hands it out. The table keeps its fingerprint, so a
 * lost key can only be replaced.
 */
const newKey = () => `ruvel_${newToken()}`;

/** Programs of others that read and change chosen pages with a key, and are told of changes. */
export const integrationsRoom: Room = {
  addRoutes(app, server) {
    const { db, clock, serverKey } = server;
    const address = "/api/teams/:teamId/integrations";
    const countTold = db
      .prepare<[Id], number>("SELECT count(*) FROM integrations WHERE team = ? AND webhook_url IS NOT NULL")
      .pluck();

    app.get(address, async (request) => {
      const member = requireMember(server, request, "read");
      const { team, canWrite } = member;
      // Answered before any document is read, since integrations do not work on encrypted
      // workspaces. Nobody can create one here, not even the owner.
      if (team.encrypted)
        return request.json({ encrypted: true, integrations: [], pages: [], canCreate: false });
      const pages = connectablePages(asWorkspace(team, await readDocuments(server, team.id)));
      // Reading the documents takes a while, in which the person may have lost access; nothing is
      // answered on the strength of the first check alone.
      checkAgain(request);
      // The rowid settles the order of integrations made in the same millisecond.
      const all = db
        .prepare<[Id], IntegrationRow>("SELECT * FROM integrations WHERE team = ? ORDER BY created_at, rowid")
        .all(team.id);
      return request.json({
        encrypted: false,
        integrations: all.map((integration) => asSeenBy(server, member, integration)),
        pages,
        canCreate: canWrite,
      } satisfies IntegrationList);
    });

    app.post(address, async (request) => {
      const member = requireMember(server, request, "write");
      const { team, user } = member;
      requireConfirmedAddress(user);
      const { name, canWrite, pageIds } = await readJson(request, newBody);
      if (team.encrypted) throw new ApiError("encrypted");
      // Nothing is awaited from here to the insert, so two requests cannot both count 99 and make
      // 101 together. With 100 there, the next is refused.
      const count = db.prepare<[Id], number>("SELECT count(*) FROM integrations WHERE team = ?").pluck();
      if ((count.get(team.id) ?? 0) >= mostInTeam) throw new ApiError("integrations_full");
      const key = newKey();
      const id = `int_${randomTail(16)}`;
      db.prepare(
        `INSERT INTO integrations (id, team, name, can_write, page_ids, key_hash, key_holder, created_at)
         VALUES (?, ?, ?, ?, ?, ?, ?, ?)`,
      ).run(
        id,
        team.id,
        readName(name),
        canWrite ? 1 : 0,
        JSON.stringify(pageIds),
        fingerprint(key),
        user.id,
        clock.now(),
      );
      // The row is read back, so the answer also holds the columns that the insert left to the
      // database.
      return request.json({ key, integration: asSeenBy(server, member, findIn(server, team.id, id)) });
    });

    app.patch(`${address}/:id`, async (request) => {
      const { team, id } = requireManager(server, request);
      const { name, canWrite, pageIds, webhookUrl } = await readJson(request, changeBody);
      // Only an address that was given is looked at; null and undefined pass through with their
      // meanings.
      const url = webhookUrl ? await readPublicUrl(server, webhookUrl) : webhookUrl;
      checkAgain(request);
      // Read after the last wait, because fields missing from the request are written back from
      // this row. An older copy could undo what another request has changed meanwhile.
      const before = findIn(server, team, id);
      // Counts only when a webhook is added: with 20 in the workspace, one of these may still
      // change its address, but a further integration gets none.
      if (url && !before.webhook_url && (countTold.get(team) ?? 0) >= mostTold)
        throw new ApiError("integrations_full");
      // Sending the same address again counts as no change and keeps the status, which tells of
      // that address.
      const isKept = url === undefined || url === before.webhook_url;
      // The secret outlives a change of address: going from one to another keeps it and clears the
      // status. The first address brings a new secret, and null drops it, so an address set later
      // starts with a different one.
      db.prepare(
        `UPDATE integrations SET name = @name, can_write = @can_write, page_ids = @page_ids,
           webhook_url = @webhook_url, webhook_secret = @webhook_secret, webhook_status = @webhook_status
         WHERE id = @id`,
      ).run({
        id,
        name: name === undefined ? before.name : readName(name),
        can_write: canWrite === undefined ? before.can_write : Number(canWrite),
        page_ids: pageIds ? JSON.stringify(pageIds) : before.page_ids,
        webhook_url: isKept ? before.webhook_url : url,
        webhook_secret:
          url === null ? null : (before.webhook_secret ?? (url ? serverKey.seal(newToken()) : null)),
        webhook_status: isKept ? before.webhook_status : null,
      });
      // Without an address these have nobody to go to, and findDue passes over them, so they would
      // stay behind.
      if (url === null) {
        for (const table of ["webhook_pages", "webhook_events"])
          db.prepare(`DELETE FROM ${table} WHERE integration = ?`).run(id);
      }
      return request.json({});
    });

    app.post(`${address}/:id/key`, async (request) => {
      const { id, user } = requireManager(server, request);
      const key = newKey();
      // The old key ends here, as its fingerprint is overwritten. The asker becomes the holder, so
      // the integration now depends on that person's membership, and a member whose key an admin
      // renews can no longer manage it.
      db.prepare("UPDATE integrations SET key_hash = ?, key_holder = ? WHERE id = ?").run(
        fingerprint(key),
        user.id,
        id,
      );
      return request.json({ key });
    });

    app.post(`${address}/:id/webhook/test`, async (request) => {
      const { id, team } = requireManager(server, request);
      const integration = findIn(server, team, id);
      if (!integration.webhook_url) throw new ApiError("bad_webhook");
      // Taken after the address is known to exist, so a request without one uses up no attempt.
      server.throttles.take("webhookTests", id);
      // Sent directly and not put among the waiting events, so a test does not queue behind them
      // and leaves no row.
      const event = { id: newEventId(), type: "test", createdAt: clock.now(), workspaceId: team };
      await sendEvent(server, integration, { ...event, body: JSON.stringify(event) });
      return request.json({});
    });

    app.delete(`${address}/:id`, (request) => {
      const { team } = requireMember(server, request, "read");
      const id = pathPart(request, "id");
      // Removing what is gone already succeeds.
      if (db.prepare("SELECT 1 FROM integrations WHERE team = ? AND id = ?").get(team.id, id)) {
        // Asked only when the row exists, since requireManager answers not_found otherwise.
        // Membership was checked above in either case.
        requireManager(server, request);
        db.prepare("DELETE FROM integrations WHERE id = ?").run(id);
      }
      return request.json({});
    });

    addPublicApi(app, server);

    // Both jobs share this one object. The first starts it as soon as a round of comparisons is
    // through, the second every second, which also reaches events that wait for another try.
    const delivery = new EventDelivery(server);
    // Neither awaits the deliveries: closing would wait for a slow address.
    server.jobs.add("events of pages", second, () => gatherEvents(server, () => delivery.begin()));
    server.jobs.add("webhooks", second, () => delivery.begin());
  },

  async cleanUp(server) {
    // Measured from when the event was made, not from the last try, so repeated failures do not
    // extend the three days.
    await deleteInTurns(server, "webhook_events", "created_at < ?", server.clock.now() - longestWait);
    // Left by integrations that were deleted.
    const isUnused =
      "NOT EXISTS (SELECT 1 FROM webhook_pages WHERE team = page_states.team AND page = page_states.page)";
    // A finished comparison removes its states in forgetComparison; states whose comparisons went
    // away without being finished are left to this.
    await deleteInTurns(server, "page_states", isUnused);
  },
};

/**
 * The workspace is part of the condition, so an id from another workspace is answered like one
 * that does not exist.
 */
function findIn({ db }: ServerContext, teamId: Id, id: Id): IntegrationRow {
  const found = db
    .prepare<[Id, Id], IntegrationRow>("SELECT * FROM integrations WHERE team = ? AND id = ?")
    .get(teamId, id);
  if (!found) throw new ApiError("not_found");
  return found;
}

/** Owner and admins manage all integrations, members their own. */
const canManage = ({ role, user }: Membership, { key_holder }: IntegrationRow): boolean =>
  role === "owner" || role === "admin" || (role === "member" && key_holder === user.id);

/** The integration that the path names, for somebody who may change it. */
function requireManager(server: ServerContext, request: Request) {
  // Reading is enough to get this far; whether the person may manage depends on the integration
  // and is decided in the check.
  const member = requireMember(server, request, "read");
  // Runs at once, then stays with the request for checkAgain. It fetches both the membership and
  // the row anew, so a role taken away or a key renewed during a wait counts.
  const check = () => {
    const integration = findIn(server, member.team.id, pathPart(request, "id"));
    if (!canManage(requireMember(server, request, "read"), integration)) throw new ApiError("forbidden");
    request.set("checkAgain", check);
    return integration;
  };
  return { id: check().id, team: member.team.id, user: member.user };
}

function asSeenBy(
  { serverKey }: ServerContext,
  member: Membership,
  integration: IntegrationRow,
): Integration {
  // What has no value is left out of the answer rather than sent as null: spreading false or null
  // adds no field.
  const { id, name, can_write, last_used_at, webhook_url, webhook_status, webhook_secret } = integration;
  const isManager = canManage(member, integration);
  // Unsealed for managers alone; for others the secret stays null and its field is missing.
  const secret = isManager && webhook_secret ? serverKey.open(webhook_secret) : null;
  return {
    id,
    name,
    canWrite: can_write === 1,
    pageIds: JSON.parse(integration.page_ids) as Id[],
    ...(last_used_at !== null && { lastUsedAt: last_used_at }),
    // Whoever knows the whole address of most services can set off what waits behind it.
    ...(webhook_url && { webhookUrl: isManager ? webhook_url : new URL(webhook_url).origin }),
    ...(webhook_status && { webhookStatus: webhook_status }),
    ...(secret && { webhookSecret: secret }),
    canManage: isManager,
  };
}

function connectablePages(workspace: ReturnType<typeof asWorkspace>): ConnectablePage[] {
  const { pages } = workspace;
  // Each top-level page is followed by those below it, which gives the order of the tree. Every
  // page is then judged by itself, so one below a locked page drops out too. Just four fields are
  // passed on, without the contents.
  return topLevelPages(workspace)
    .flatMap(({ id }) => withDescendants(pages, id))
    .filter((page) => isConnectable(pages, page))
    .map(({ id, parentId, title, icon }) => ({ id, parentId, title, icon }));
}
