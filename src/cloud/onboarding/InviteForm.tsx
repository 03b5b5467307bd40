/*
 * Sends invitations to a workspace and lists their links, so they can be passed on by hand as
 * well. The form stays open after a successful invitation, clears the address and adds a line to
 * the list; leaving is up to the button at the end, which calls onDone. Errors from the field
 * check, the request and the copying of a link all end in the same alert line.
 */
import { Check, Copy } from "lucide-react";
import { useState } from "react";
import type { TeamRecord } from "../../api/contract/records.ts";
import { copyText } from "../../platform/clipboard.ts";
import { Button } from "../../ui/Button.tsx";
import { Select } from "../../ui/fields/Select.tsx";
import { TextField } from "../../ui/fields/TextField.tsx";
import { useAccount } from "../account/accountContext.ts";
import { findMissing } from "../account/findMissing.ts";
import { useRequest } from "../account/useRequest.ts";
import { invitableRoles, roleTexts } from "./roles.ts";

interface SentInvite {
  email: string;
  link: string;
  /**
   * Picks the sentence above the link: a further way in when the mail was sent, or the one way to
   * pass it on when it was not.
   */
  emailed: boolean;
}

/**
 * How long the button says "Copied", in milliseconds.
 */
const copiedTime = 1800;

/** An invitation's one-time link, for when the mail does not arrive. */
export function InviteLink({ invite, onError }: { invite: SentInvite; onError(message: string): void }) {
  const [isCopied, setCopied] = useState(false);
  const copy = async () => {
    // A false answer from copyText leaves the label as it is and asks for copying by hand. The
    // field helps with that by selecting the whole link on focus.
    if (!(await copyText(invite.link))) {
      return onError("Could not copy automatically. Select the link and copy it.");
    }
    setCopied(true);
    setTimeout(() => setCopied(false), copiedTime);
  };
  return (
    <li className="invite-link">
      <p className="form-note">
        {invite.emailed
          ? `We emailed ${invite.email}. You can also share this one-time link:`
          : `Send this one-time link to ${invite.email}. It works for 7 days:`}
      </p>
      <div className="invite-link-line">
        <input
          className="text-field"
          dir="ltr"
          readOnly
          aria-label="Invitation link"
          value={invite.link}
          onFocus={(event) => event.target.select()}
        />
        <Button icon={isCopied ? Check : Copy} onClick={copy}>
          {isCopied ? "Copied" : "Copy"}
        </Button>
      </div>
    </li>
  );
}

/** Asks people into a workspace, one after the other. */
export function InviteForm({ team, onDone }: { team: TeamRecord; onDone(): void }) {
  const { api, upsertTeam } = useAccount();
  const [email, setEmail] = useState("");
  const [role, setRole] = useState<(typeof invitableRoles)[number]>("member");
  // Lives in this form alone and starts empty, so links sent earlier are not listed when the form
  // is opened again.
  const [sent, setSent] = useState<SentInvite[]>([]);
  const { busy, error, setError, run } = useRequest("Could not send the invitation");

  // If the request fails, nothing below it runs: the address stays in the field and the list keeps
  // its links.
  const invite = async () => {
    const answer = await api.invite(team.id, email, role);
    // The server's answer carries the team record, which replaces what the account holds.
    upsertTeam(answer.team);
    // A second invitation to an address ends the link of the first.
    const isOther = (one: SentInvite) => one.email.toLowerCase() !== email.toLowerCase();
    setSent((before) => [...before.filter(isOther), { email, link: answer.link, emailed: answer.emailed }]);
    // The role is kept, so several people can be invited in the same role one after the other.
    setEmail("");
  };
  return (
    <form
      className="setup-form"
      noValidate
      onSubmit={(event) => {
        event.preventDefault();
        // The form has noValidate, which turns off the browser's own messages. The check is
        // therefore made here, and its text goes to the alert; the request starts when nothing is
        // missing.
        const missing = findMissing(event.currentTarget);
        if (missing) setError(missing);
        else void run(invite);
      }}
    >
      <div className="invite-fields">
        <TextField
          type="email"
          dir="ltr"
          label="Email"
          placeholder="teammate@example.com"
          required
          data-autofocus
          value={email}
          onChange={(event) => setEmail(event.target.value)}
        />
        <Select<(typeof invitableRoles)[number]>
          label="Role"
          value={role}
          onChange={setRole}
          options={invitableRoles.map((value) => ({ value, label: roleTexts[value].label }))}
        />
        <Button type="submit" busy={busy}>
          Invite
        </Button>
      </div>
      <p role="alert" className="setup-news form-error">
        {error}
      </p>
      {sent.length > 0 && (
        <ul className="invite-links">
          {sent.map((one) => (
            <InviteLink key={one.link} invite={one} onError={setError} />
          ))}
        </ul>
      )}
      <Button variant={sent.length > 0 ? "primary" : "quiet"} onClick={onDone}>
        {sent.length > 0 ? "Done" : "Skip for now"}
      </Button>
    </form>
  );
}
