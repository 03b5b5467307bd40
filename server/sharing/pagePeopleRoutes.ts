import { z } from "zod";
import type { Id } from "../../src/api/contract/records.ts";
import type { PagePerson, ShareRole } from "../../src/api/contract/sharing.ts";
import { pageInvitationMail } from "../accounts/accountMails.ts";
import { readAddress } from "../accounts/names.ts";
import { requireConfirmedAddress } from "../accounts/sessions.ts";
import { findUserByEmail } from "../accounts/users.ts";
import { ApiError } from "../frame/apiError.ts";
import type { App, ServerContext } from "../frame/context.ts";
import { pathPart, readJson } from "../frame/requests.ts";
import { requireMember, requireSharedTeam } from "../teams/rights.ts";
import { findTeamOf } from "../teams/teamRecords.ts";
import { closeLinks, reopenLink } from "./closedLinks.ts";
import { findLivePage } from "./guests.ts";

export const shareRole = z.enum(["view", "comment", "edit"]);

/** Who is invited to single pages of a workspace, or came to them by their links. */
export function addPagePeopleRoutes(app: App, server: ServerContext): void {
  const { db, clock, mails, settings, streams, throttles } = server;
  const address = "/api/teams/:teamId/pages/:pageId/people";

  app.get(address, (request) => {
    const { team } = requireMember(server, request, "read");
    return request.json({ people: peopleOf(server, team.id, pathPart(request, "pageId")) });
  });

  app.put(address, async (request) => {
    const { team, user } = requireMember(server, request, "write");
    const body = await readJson(request, z.object({ email: z.string(), role: shareRole }));
    requireSharedTeam(team);
    requireConfirmedAddress(user);
    const email = readAddress(body.email);
    const live = await findLivePage(server, team.id, pathPart(request, "pageId"));
    if (!live) throw new ApiError("not_found");
    const receiver = findUserByEmail(server, email);
    if (receiver && findTeamOf(server, receiver.id, team.id)) throw new ApiError("already_member");

    const place = { team: team.id, page: live.page.id, email };
    const find = db.prepare<object, { mailed: 0 | 1 }>(
      "SELECT mailed FROM page_people WHERE team = @team AND page = @page AND email = @email",
    );
    const known = find.get(place);
    if (!known) throttles.take("invitationsByPerson", user.id);
    db.transaction(() => {
      db.prepare(
        `INSERT INTO page_people (team, page, email, role, added_at) VALUES (@team, @page, @email, @role, @now)
         ON CONFLICT DO UPDATE SET role = excluded.role`,
      ).run({ ...place, role: body.role, now: clock.now() });
      if (receiver) reopenLink(server, team.id, receiver.id, live.page.id);
    })();
    if (known) return request.json({ emailed: known.mailed === 1 });
    streams.send(team.id, "team", {});

    const mail = pageInvitationMail({
      to: email,
      lang: receiver?.lang ?? user.lang,
      invitedBy: user.name,
      pageTitle: live.page.title,
      link: `${settings.publicUrl}/?sharedTeam=${team.id}&sharedPage=${live.page.id}`,
    });
    const emailed = throttles.takeIfFree("invitationsToAddress", email) && (await mails.sendNow(mail));
    if (emailed) {
      db.prepare(
        "UPDATE page_people SET mailed = 1 WHERE team = @team AND page = @page AND email = @email",
      ).run(place);
    }
    return request.json({ emailed });
  });

  app.delete(`${address}/:email`, (request) => {
    const { team } = requireMember(server, request, "write");
    const [pageId, email] = [pathPart(request, "pageId"), readAddress(pathPart(request, "email"))];
    const person = findUserByEmail(server, email);
    db.transaction(() => {
      db.prepare("DELETE FROM page_people WHERE team = ? AND page = ? AND email = ?").run(
        team.id,
        pageId,
        email,
      );
      if (person) closeLinks(server, team.id, person.id, pageId);
    })();
    streams.send(team.id, "team", {});
    return request.json({});
  });
}

function peopleOf({ db }: ServerContext, teamId: Id, pageId: Id): PagePerson[] {
  return db
    .prepare<object, { email: string; name: string | null; role: ShareRole; viaLink: 0 | 1 }>(
      `SELECT page_people.email, users.name, role, 0 AS viaLink, added_at AS since
         FROM page_people LEFT JOIN users ON users.email = page_people.email AND email_verified = 1
         WHERE team = @team AND page = @page
       UNION ALL
       SELECT users.email, users.name, role, 1 AS viaLink, joined_at AS since
         FROM share_joins JOIN shares ON token = share JOIN users ON users.id = share_joins.user
         WHERE team = @team AND page = @page AND removed = 0 AND role <> 'view' AND users.email NOT IN
           (SELECT email FROM page_people WHERE team = @team AND page = @page)
       ORDER BY since`,
    )
    .all({ team: teamId, page: pageId })
    .map(({ email, name, role, viaLink }) => ({ email, name: name ?? "", role, viaLink: viaLink === 1 }));
}
