/*
 * Lists a team's members and pending invitations and lets managers invite, change roles, remove
 * members and withdraw invitations. Each of these requests goes through one run helper, which
 * supplies the shared busy flag and error text. The lists are drawn from the team prop, so an
 * action shows its effect by passing the answered team to upsertTeam or by refreshing the team.
 * The link of the latest invitation lives in local state and is shown only while the team still
 * lists that same invitation.
 */
import { Check, Copy, RefreshCw, X } from "lucide-react";
import { type FormEvent, useState } from "react";
import type { Invite, Member, Ms, Role, TeamRecord } from "../../api/contract/records.ts";
import { useAccount } from "../../cloud/account/accountContext.ts";
import { findMissing } from "../../cloud/account/findMissing.ts";
import { useRequest } from "../../cloud/account/useRequest.ts";
import { isManagerRole, roleTexts } from "../../cloud/onboarding/roles.ts";
import { copyText } from "../../platform/clipboard.ts";
import { Avatar } from "../../ui/Avatar.tsx";
import { Button } from "../../ui/Button.tsx";
import { ConfirmDialog } from "../../ui/dialog/ConfirmDialog.tsx";
import { Select } from "../../ui/fields/Select.tsx";
import { TextField } from "../../ui/fields/TextField.tsx";
import { IconButton } from "../../ui/IconButton.tsx";

interface SentInvitation {
  /** When it ends: a new link for the same address does so later. */
  expiresAt: Ms | undefined;
  /**
   * Spelled as the team's invitation list has it, because the pending check compares it exactly.
   */
  email: string;
  link: string;
  /**
   * Only chooses the wording above the link; the link can be copied either way.
   */
  emailed: boolean;
}

/** The roles that somebody may hand out: only the owner makes admins. */
const rolesGivenBy = (role: Role) =>
  (role === "owner" ? (["admin", "member", "viewer"] as const) : (["member", "viewer"] as const)).map(
    (value) => ({ value: value as Role, label: roleTexts[value].label }),
  );

/** Whether the signed-in person may change a member's role or remove them. */
export function canEditMember(role: Role, userId: string | undefined, member: Member): boolean {
  // An owner may act on an admin, an admin may not act on another admin, and members and viewers
  // pass this test for anyone.
  const isAbove = role === "owner" || member.role !== "admin";
  // The remaining conditions keep the owner's own row and the signed-in person's row fixed,
  // whatever the role. The rows call this to choose between a role select and plain role text.
  return isManagerRole(role) && member.role !== "owner" && member.id !== userId && isAbove;
}

/** Who is in a team workspace, and who is invited. */
export function PeoplePane({ team }: { team: TeamRecord }) {
  const { api, user, upsertTeam, refreshTeam } = useAccount();
  // Shared by all the requests below: while one runs, the buttons and role selects that would
  // start another are disabled.
  const { busy: isBusy, error, setError, run } = useRequest();
  const [email, setEmail] = useState("");
  const [newRole, setNewRole] = useState<Role>("member");
  // Holds the latest invitation only, so inviting a second person replaces the first link on
  // screen.
  const [sent, setSent] = useState<SentInvitation | null>(null);
  // Set while the confirmation dialog is open. The request is sent on confirming, not on the first
  // click.
  const [removing, setRemoving] = useState<Member | null>(null);
  const isManager = isManagerRole(team.role);
  // Serves the invitation form and the member rows alike. An admin's row is editable only for the
  // owner, whose choices include admin, so the select can show that member's present role.
  const givenRoles = rolesGivenBy(team.role);
  // Withdrawn, replaced or used, its link leads nowhere.
  const isPending = team.invites?.some(
    ({ email: to, expiresAt }) => to === sent?.email && expiresAt === sent.expiresAt,
  );

  // Used by the form and by the resend button, which repeats the address and role of an existing
  // invitation.
  const invite = (address: string, role: Role) =>
    run(async () => {
      const { team: answered, link, emailed } = await api.invite(team.id, address, role);
      // Puts the new invitation into the team, where the pending check above looks for it.
      upsertTeam(answered);
      // Compared in lowercase on both sides, so capitals typed in the address do not prevent
      // finding its invitation in the answer.
      const wanted = address.toLowerCase();
      const pending = answered.invites?.find((one) => one.email.toLowerCase() === wanted);
      // The expiry is kept along with the address because the address alone cannot tell a replaced
      // invitation from its successor.
      setSent({ expiresAt: pending?.expiresAt, email: pending?.email ?? address, link, emailed });
      // Clears the field only if it still holds the invited address. Text typed while the request
      // ran stays, and so does an unrelated draft when an invitation is resent from the list.
      setEmail((text) => (text.trim() === address ? "" : text));
    });
  const submit = (event: FormEvent<HTMLFormElement>) => {
    event.preventDefault();
    // The form has noValidate, so the browser does not check the required field; this does, and
    // its message goes to the pane's own error line.
    const missing = findMissing(event.currentTarget);
    if (missing) setError(missing);
    else if (email.trim() && !isBusy) void invite(email.trim(), newRole);
  };
  // The answer carries the whole updated team, so no second request is needed.
  const setRole = (member: Member, role: Role) =>
    run(async () => upsertTeam((await api.setRole(team.id, member.id, role)).team));
  const remove = (member: Member) =>
    run(async () => {
      await api.removeMember(team.id, member.id);
      // The result of the removal is not used as a team, unlike the other answers, so the member
      // list is brought up to date by a refresh.
      await refreshTeam(team.id);
    });
  // The answered team no longer needs local bookkeeping: if the withdrawn invitation was the one
  // just sent, the pending check fails and its link disappears.
  const withdraw = (invitation: Invite) =>
    run(async () => upsertTeam((await api.revokeInvite(team.id, invitation.id)).team));

  return (
    <section className="settings-content">
      <h2>People</h2>
      {isManager && (
        <form className="settings-form" noValidate onSubmit={submit}>
          <TextField
            label="Invite by email"
            type="email"
            required
            placeholder="name@example.com"
            value={email}
            onChange={(event) => setEmail(event.target.value)}
          />
          <Select<Role>
            label="Role"
            value={newRole}
            options={givenRoles}
            onChange={(role) => setNewRole(role)}
          />
          <Button type="submit" variant="primary" disabled={isBusy}>
            Invite
          </Button>
        </form>
      )}
      {sent && isPending && <InvitationLink key={sent.link} sent={sent} onFail={setError} />}
      {error && (
        <p role="alert" className="form-error">
          {error}
        </p>
      )}
      <ul className="people-list">
        {(team.members ?? []).map((member) => (
          <li key={member.id} className="person-row">
            <Avatar id={member.id} name={member.name} size={32} photo={member.avatar} />
            <span className="person-text">
              <span className="person-name">
                <span dir="auto">{member.name}</span>
                {member.id === user?.id && <span className="field-hint"> (you)</span>}
              </span>
              <span className="field-hint" translate="no">
                {member.email}
              </span>
            </span>
            {canEditMember(team.role, user?.id, member) ? (
              <>
                <Select
                  aria-label={`Role for ${member.name}`}
                  value={member.role}
                  options={givenRoles}
                  disabled={isBusy}
                  onChange={(role) => void setRole(member, role)}
                />
                <IconButton
                  icon={X}
                  label={`Remove ${member.name}`}
                  disabled={isBusy}
                  onClick={() => setRemoving(member)}
                />
              </>
            ) : (
              <span className="person-role" data-tip={roleTexts[member.role].description}>
                {roleTexts[member.role].label}
              </span>
            )}
          </li>
        ))}
      </ul>
      {isManager && (team.invites ?? []).length > 0 && (
        <div className="settings-block">
          <h3>Pending invitations</h3>
          <ul className="people-list">
            {team.invites?.map((invitation) => (
              <li key={invitation.id} className="person-row">
                <span className="avatar invited-avatar" aria-hidden="true">
                  ?
                </span>
                <span className="person-text">
                  <span className="person-name" translate="no">
                    {invitation.email}
                  </span>
                  <span className="field-hint">{invitationText(invitation)}</span>
                </span>
                <IconButton
                  icon={RefreshCw}
                  label="Resend"
                  data-tip="Send a fresh link"
                  disabled={isBusy}
                  onClick={() => void invite(invitation.email, invitation.role)}
                />
                <IconButton
                  icon={X}
                  label="Withdraw invitation"
                  disabled={isBusy}
                  onClick={() => void withdraw(invitation)}
                />
              </li>
            ))}
          </ul>
        </div>
      )}
      {removing && (
        <ConfirmDialog
          title={`Remove ${removing.name} from “${team.name}”?`}
          action="Remove"
          isDangerous
          onConfirm={() => void remove(removing)}
          onClose={() => setRemoving(null)}
        />
      )}
    </section>
  );
}

function invitationText({ role, expiresAt, invitedBy }: Invite): string {
  // An undefined locale means the runtime's default one. Only day and month are shown, without the
  // year.
  const date = new Date(expiresAt).toLocaleDateString(undefined, { day: "numeric", month: "short" });
  const expiry = `${roleTexts[role].label} · expires ${date}`;
  // The inviter's name is optional; without it the text ends after the expiry.
  return invitedBy ? `${expiry} · invited by ${invitedBy}` : expiry;
}

/**
 * The parent keys this by link, so a fresh link mounts it anew and a leftover "Copied" label
 * cannot carry over.
 */
function InvitationLink({ sent, onFail }: { sent: SentInvitation; onFail(message: string): void }) {
  const { email, link, emailed } = sent;
  const [isCopied, setCopied] = useState(false);
  const copy = async () => {
    // On failure the message goes to the pane's error line and the label stays "Copy". The field
    // selects its whole content on focus, which makes copying by hand easy.
    if (!(await copyText(link))) return onFail("Could not copy automatically. Select the link and copy it.");
    setCopied(true);
    // Brings the "Copy" label and icon back after 1.8 seconds.
    setTimeout(() => setCopied(false), 1800);
  };
  return (
    <div className="settings-block" role="status">
      <p>
        {emailed
          ? `We emailed ${email}. You can also share this one-time link:`
          : `Share this one-time link with ${email}. It works for 7 days:`}
      </p>
      <div className="settings-form">
        <TextField
          aria-label="Invitation link"
          readOnly
          dir="ltr"
          value={link}
          onFocus={(event) => event.currentTarget.select()}
        />
        <Button icon={isCopied ? Check : Copy} onClick={() => void copy()}>
          {isCopied ? "Copied" : "Copy"}
        </Button>
      </div>
    </div>
  );
}
