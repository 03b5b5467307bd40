import { z } from "zod";
import type { Id, Ms, Role } from "../../src/api/contract/records.ts";
import { randomTail } from "../../src/model/ids.ts";
import { invitationMail } from "../accounts/accountMails.ts";
import { readAddress } from "../accounts/names.ts";
import { requireConfirmedAddress, requirePerson } from "../accounts/sessions.ts";
import { findUserByEmail } from "../accounts/users.ts";
import { ApiError } from "../frame/apiError.ts";
import { day } from "../frame/clock.ts";
import type { App, ServerContext } from "../frame/context.ts";
import { clientAddress, pathPart, readJson } from "../frame/requests.ts";
import { fingerprint, newToken } from "../frame/secrets.ts";
import { requireMember, requireSharedTeam } from "./rights.ts";
import { findTeamOf, teamRecord } from "./teamRecords.ts";

const invitationLife = 7 * day;

interface InvitationRow {
  id: Id;
  team: Id;
  team_name: string;
  email: string;
  role: Role;
  invited_by_name: string | null;
  expires_at: Ms;
  accepted_by: Id | null;
}

function findAnyInvitation({ db }: ServerContext, token: string): InvitationRow | undefined {
  return db
    .prepare<[string], InvitationRow>(
      `SELECT invites.*, teams.name AS team_name, users.name AS invited_by_name
       FROM invites JOIN teams ON teams.id = invites.team LEFT JOIN users ON users.id = invites.invited_by
       WHERE invites.token_hash = ? AND teams.deleted_at IS NULL`,
    )
    .get(fingerprint(token));
}

/** The invitation behind a link, while somebody can still accept it. */
export function findInvitation(server: ServerContext, token: string): InvitationRow | undefined {
  const invitation = findAnyInvitation(server, token);
  const isOpen = invitation && !invitation.accepted_by && invitation.expires_at > server.clock.now();
  return isOpen ? invitation : undefined;
}

export function addInvitationRoutes(app: App, server: ServerContext): void {
  const { db, clock, mails, settings, throttles } = server;

  app.post("/api/teams/:teamId/invites", async (request) => {
    const { user, team, role: ownRole } = requireMember(server, request, "manage");
    const body = await readJson(
      request,
      z.object({ email: z.string(), role: z.enum(["admin", "member", "viewer"]) }),
    );
    requireSharedTeam(team);
    if (body.role === "admin" && ownRole !== "owner") throw new ApiError("forbidden");
    requireConfirmedAddress(user);
    const email = readAddress(body.email);
    const receiver = findUserByEmail(server, email);
    if (receiver && findTeamOf(server, receiver.id, team.id)) throw new ApiError("already_member");
    throttles.take("invitationsByPerson", user.id);

    const token = newToken();
    db.transaction(() => {
      // One open invitation for each address: the newest replaces it, in its place in the list.
      const open = db
        .prepare<[Id, string], { id: Id }>(
          "SELECT id FROM invites WHERE team = ? AND email = ? AND accepted_by IS NULL",
        )
        .get(team.id, email);
      db.prepare(
        `INSERT INTO invites (id, team, email, role, token_hash, invited_by, created_at, expires_at)
         VALUES (@id, @team, @email, @role, @token, @invitedBy, @now, @expiresAt)
         ON CONFLICT (id) DO UPDATE SET role = excluded.role, token_hash = excluded.token_hash,
           invited_by = excluded.invited_by, expires_at = excluded.expires_at`,
      ).run({
        id: open?.id ?? `inv_${randomTail(16)}`,
        team: team.id,
        email,
        role: body.role,
        token: fingerprint(token),
        invitedBy: user.id,
        now: clock.now(),
        expiresAt: clock.now() + invitationLife,
      });
    })();
    const link = `${settings.publicUrl}/?invite=${token}`;
    const details = { invitedBy: user.name, teamName: team.name, role: body.role, link };
    const mail = invitationMail({ to: email, lang: receiver?.lang ?? user.lang, ...details });
    // Beyond the limit the invitation holds all the same, and its link is handed on another way.
    const emailed = throttles.takeIfFree("invitationsToAddress", email) && (await mails.sendNow(mail));
    return request.json({ team: teamRecord(server, user.id, team.id), link, emailed });
  });

  app.delete("/api/teams/:teamId/invites/:inviteId", (request) => {
    const { user, team } = requireMember(server, request, "manage");
    const withdraw = "DELETE FROM invites WHERE team = ? AND id = ? AND accepted_by IS NULL";
    db.prepare(withdraw).run(team.id, pathPart(request, "inviteId"));
    return request.json({ team: teamRecord(server, user.id, team.id) });
  });

  app.get("/api/invites/:token", (request) => {
    throttles.take("lookupsFromAddress", clientAddress(server, request));
    const invitation = findInvitation(server, pathPart(request, "token"));
    if (!invitation) throw new ApiError("invite_gone");
    return request.json({
      invite: {
        teamName: invitation.team_name,
        invitedBy: invitation.invited_by_name ?? "",
        role: invitation.role,
        email: invitation.email,
        hasAccount: findUserByEmail(server, invitation.email) !== undefined,
      },
    });
  });

  app.post("/api/invites/:token/accept", (request) => {
    const { user } = requirePerson(server, request);
    const token = pathPart(request, "token");
    const [teamId, isNew] = db.transaction((): [Id, boolean] => {
      const known = findAnyInvitation(server, token);
      // Somebody who is in already keeps their role, also when the first answer was lost.
      if (known && findTeamOf(server, user.id, known.team)) return [known.team, false];
      const invitation = findInvitation(server, token);
      if (!invitation) throw new ApiError("invite_gone");
      const join = db.prepare("INSERT INTO members (team, user, role, joined_at) VALUES (?, ?, ?, ?)");
      join.run(invitation.team, user.id, invitation.role, clock.now());
      db.prepare("UPDATE invites SET accepted_by = ? WHERE id = ?").run(user.id, invitation.id);
      return [invitation.team, true];
    })();
    if (isNew) server.streams.send(teamId, "team", {});
    return request.json({ team: teamRecord(server, user.id, teamId) });
  });
}
