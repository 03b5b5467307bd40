/*
 * Shows and changes who can reach one page: by a link, which ShareDialog handles, and by
 * invitation, which PagePeople handles with request state of its own and only within a team. On
 * opening, the dialog looks up the present link; what it finds decides the buttons, the notes and
 * the role shown. Creating, updating and stopping a link run through useRequest, whose busy value
 * disables controls meanwhile. Both halves send pending changes first: ShareDialog before
 * createShare, PagePeople before its first list.
 */
import { X } from "lucide-react";
import { type FormEvent, useEffect, useEffectEvent, useState } from "react";
import type { PagePerson, Share, ShareRole } from "../../api/contract/sharing.ts";
import { linkOrigin } from "../../api/pageLinks.ts";
import { useAccount } from "../../cloud/account/accountContext.ts";
import { useRequest } from "../../cloud/account/useRequest.ts";
import { isPasswordLocked } from "../../model/pageRules.ts";
import { editedAgo } from "../../pages/menu/editedAgo.ts";
import { copyText } from "../../platform/clipboard.ts";
import { Button } from "../../ui/Button.tsx";
import { CopyRow } from "../../ui/CopyButton.tsx";
import { Dialog } from "../../ui/dialog/Dialog.tsx";
import { TextField } from "../../ui/fields/TextField.tsx";
import { IconButton } from "../../ui/IconButton.tsx";
import { hiddenRowsNote, publishesHiddenRows } from "../publishing/hiddenRows.ts";
import { useLookUp } from "../useLookUp.ts";
import { createShare, type ShareRequest } from "./createShare.ts";
import { ShareRoleSelect } from "./ShareRoleSelect.tsx";
import { sharedPageLink } from "./shareLinks.ts";
import {
  deleteShare,
  fetchShare,
  listPagePeople,
  removePagePerson,
  setPagePerson,
} from "./sharingRequests.ts";
import "./shareDialog.css";

interface ShareDialogProps extends Omit<ShareRequest, "role"> {
  /** The server must have a page before it gives it to anybody. */
  sendChanges(): Promise<unknown>;
  onClose(): void;
}

/** Gives one page to people, or to everybody with its link. */
export function ShareDialog({
  page,
  pages,
  trash,
  fetchPicture,
  teamId,
  spaceId,
  sendChanges,
  onClose,
}: ShareDialogProps) {
  const { api } = useAccount();
  /** Undefined while it is not known. */
  const [found, setShare] = useState<Share | null>();
  // An older link is kept apart: share becomes null, so that a new link can be made, while older
  // still shows its address and can be stopped. While found is undefined, share stays undefined
  // too.
  const older = found?.isOlder && found;
  const share = older ? null : found;
  const [role, setRole] = useState<ShareRole>("view");
  const [isCopied, setCopied] = useState(false);
  const { busy, error, setError, run } = useRequest();

  // The role picker follows a link that was found; with none it keeps its value.
  const isUnknown = useLookUp(async () => {
    const now = await fetchShare(api, page.id, { teamId, spaceId });
    setShare(now);
    if (now) setRole(now.role);
  }, setError);

  // Accepts an address still on its way, which save relies on; the button reads "Copied" only if
  // copyText reports success.
  const copy = async (url: string | Promise<string>) => setCopied(await copyText(url));
  const save = (wanted: ShareRole) =>
    run(async () => {
      // The link is made only after sendChanges has succeeded; if that fails, createShare never
      // runs and role and share stay as they were.
      const making = sendChanges().then(() =>
        createShare(api, { page, pages, trash, fetchPicture, teamId, spaceId, role: wanted }),
      );
      // For a first link, copying starts now with a promise of the address, since browsers may
      // refuse the clipboard once the click lies too far back. An existing link is updated without
      // being copied again. Promise.all waits for both, so the state changes after the copying has
      // ended.
      const [saved] = await Promise.all([making, !share && copy(making.then(({ url }) => url))]);
      setRole(saved.role);
      setShare(saved);
    });
  const stop = () =>
    run(async () => {
      // An older link is ended without naming a team, any other by team and space. After that
      // other one the page is looked up again, and a failing look-up counts as no link, so that
      // stopping itself doesn't show as failed.
      await deleteShare(api, page.id, older ? { spaceId: "" } : { teamId, spaceId });
      // An older link of the page may be left.
      setShare(older ? null : await fetchShare(api, page.id, { teamId, spaceId }).catch(() => null));
      setCopied(false);
    });

  // A link for commenting or editing opens the page itself, so the button that creates or updates
  // a link is hidden; a "view" link needs that button to bring out later edits.
  const isLive = share && share.role !== "view";
  // A lock disables making a link and choosing its role, but a link that exists can still be
  // stopped.
  const isLocked = isPasswordLocked(pages, page);
  return (
    <Dialog
      kicker="Share"
      title={page.title || "Untitled"}
      hasOwnTitle={page.title !== ""}
      onClose={onClose}
      footer={
        <>
          {found && (
            <Button variant="quiet" disabled={busy} onClick={stop}>
              Stop sharing
            </Button>
          )}
          {share && <Button onClick={() => copy(share.url)}>{isCopied ? "Copied" : "Copy link"}</Button>}
          {!isLive && (
            <Button
              variant="primary"
              busy={busy}
              disabled={share === undefined || isLocked}
              onClick={() => save(role)}
            >
              {busy ? "Working…" : share ? "Update link" : "Create link"}
            </Button>
          )}
        </>
      }
    >
      {teamId ? (
        <PagePeople teamId={teamId} pageId={page.id} sendChanges={sendChanges} />
      ) : (
        <p className="form-note">
          Anyone with the link can read this page, without an account. To let people comment or edit, move the
          page to a team workspace.
        </p>
      )}
      <div className="share-row">
        <span>Anyone with the link</span>
        <ShareRoleSelect
          label="What the link lets people do"
          value={role}
          isViewOnly={!teamId}
          disabled={busy || isLocked}
          onChange={(wanted) => {
            // With a link in place a new role is saved at once, and the picker moves only when the
            // saved share comes back. Without one, the role waits for "Create link".
            if (share) void save(wanted);
            else setRole(wanted);
          }}
        />
      </div>
      {isUnknown ? (
        <p className="form-note">Ruvel can't tell now whether this page has a link.</p>
      ) : isLocked ? (
        <p className="form-note">
          This page is password-locked. Until the lock is removed, nobody can open it by a link or an
          invitation.
        </p>
      ) : (
        <ShareState share={share} />
      )}
      {!isLocked && publishesHiddenRows([page], pages) && <p className="form-note">{hiddenRowsNote}</p>}
      {older && (
        <>
          <ShareAddress url={older.url} />
          <p className="form-note">
            This link was made earlier, and may show a page on another device of yours. Stop sharing ends it.
          </p>
        </>
      )}
      {error && (
        <p role="alert" className="form-error">
          {error}
        </p>
      )}
    </Dialog>
  );
}

const ShareAddress = ({ url }: { url: string }) => (
  <a className="share-address" href={url} target="_blank" rel="noreferrer" dir="ltr" translate="no">
    {url}
  </a>
);

/**
 * Undefined means that the link is not known yet, null that there is none, so the two need
 * separate checks.
 */
function ShareState({ share }: { share: Share | null | undefined }) {
  if (share === undefined) return <p className="form-note">Checking…</p>;
  if (!share) return <p className="form-note">Subpages stay private. Only this page is shared.</p>;
  // Borrows the wording used for pages; a text without "Edited" passes unchanged.
  const age = editedAgo(share.updatedAt).replace("Edited", "Updated");
  return (
    <>
      <ShareAddress url={share.url} />
      {share.role === "view" ? (
        <p className="form-note">
          <span>
            Anyone with the link can read this page, without an account. Edits show up after you click Update
            link.
          </span>{" "}
          <span>{age}</span>
        </p>
      ) : (
        <p className="form-note">
          Anyone with the link can open this page in Ruvel after signing in, and it stays in their Shared with
          me.
        </p>
      )}
    </>
  );
}

/** Who was invited to the page, or came by its link. */
function PagePeople({
  teamId,
  pageId,
  sendChanges,
}: { teamId: string; pageId: string } & Pick<ShareDialogProps, "sendChanges">) {
  const { api, notify } = useAccount();
  const [people, setPeople] = useState<readonly PagePerson[]>([]);
  const [email, setEmail] = useState("");
  const [role, setRole] = useState<ShareRole>("edit");
  /** Who was added last and must be told by the person. */
  const [unsentTo, setUnsentTo] = useState("");
  const { busy, error, run } = useRequest();
  // Reads the whole list anew, so that it shows what the server holds rather than what was asked
  // for.
  const list = async () => setPeople(await listPagePeople(api, teamId, pageId));
  // The page has to reach the server before its people can be asked for. The effect event lets the
  // effect run only on mount and still read the current props.
  const listAtFirst = useEffectEvent(() => void run(() => sendChanges().then(list)));
  useEffect(() => listAtFirst(), []);

  const invite = (event: FormEvent) => {
    event.preventDefault();
    const address = email.trim();
    // An address of blanks only is ignored, as is a submit while a request runs.
    if (!address || busy) return;
    void run(async () => {
      const { emailed } = await setPagePerson(api, teamId, pageId, address, role);
      // Cleared only after success, so that a refused address stays in the field to be corrected.
      setEmail("");
      await list();
      // Without an email the person has to pass on the link, so the address is kept for the note
      // below; a later invitation that was emailed clears it.
      setUnsentTo(emailed ? "" : address);
      notify(emailed ? "Invitation sent" : "Added. Send them the page's link; the email could not be sent.");
    });
  };
  // Gets a request that has already begun, as callers invoke setPagePerson or removePagePerson in
  // the argument; here its outcome is awaited and the list refreshed after success.
  const change = (request: Promise<unknown>) =>
    run(async () => {
      await request;
      await list();
    });

  return (
    <section className="share-people">
      <form onSubmit={invite}>
        <TextField
          type="email"
          dir="ltr"
          aria-label="Email address"
          placeholder="Email address"
          autoComplete="off"
          value={email}
          onChange={(event) => setEmail(event.target.value)}
        />
        <ShareRoleSelect label="What they can do" value={role} onChange={setRole} />
        <Button type="submit" disabled={busy || !email.trim()}>
          Invite
        </Button>
      </form>
      {unsentTo && (
        <div className="share-unsent">
          <p className="form-note">{`Send this link to ${unsentTo}. It opens the page for people you invited:`}</p>
          <CopyRow
            label="Link for people you invited"
            text={sharedPageLink(linkOrigin(), { teamId, pageId })}
          />
        </div>
      )}
      {people.length > 0 && (
        <ul>
          {people.map((person) => (
            <li key={person.email}>
              <span className="share-person">
                <strong dir="auto" translate="no">
                  {person.name || person.email}
                </strong>
                {person.name && (
                  <small dir="ltr" translate="no">
                    {person.email}
                  </small>
                )}
              </span>
              {person.viaLink ? (
                <span className="share-via">Through the link</span>
              ) : (
                <ShareRoleSelect
                  label="What they can do"
                  value={person.role}
                  disabled={busy}
                  onChange={(wanted) => void change(setPagePerson(api, teamId, pageId, person.email, wanted))}
                />
              )}
              <IconButton
                icon={X}
                label="Remove access"
                disabled={busy}
                onClick={() => void change(removePagePerson(api, teamId, pageId, person.email))}
              />
            </li>
          ))}
        </ul>
      )}
      {error && (
        <p role="alert" className="form-error">
          {error}
        </p>
      )}
      <p className="form-note">
        People you invite sign in to Ruvel to open the page. They see only this page, under Shared with me.
      </p>
    </section>
  );
}
