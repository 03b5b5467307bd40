/*
 * Loads the preview of an invitation by its token and shows one of three dialogs: invalid, loading
 * or failed, and the invitation itself. Somebody signed in joins straight from here; anybody else
 * is sent to the sign-in dialog, with the token passed along so the invitation is not lost on the
 * way. Loading and joining share one error text, which is shown in whichever dialog is open.
 */
import { useEffect, useState } from "react";
import type { InvitePreview } from "../../api/apiClient.ts";
import { ApiError, errorText } from "../../api/apiError.ts";
import { Button } from "../../ui/Button.tsx";
import { Dialog } from "../../ui/dialog/Dialog.tsx";
import { useAccount } from "../account/accountContext.ts";
import { useRequest } from "../account/useRequest.ts";
import { roleTexts } from "./roles.ts";
import "./onboarding.css";

/** Shows who invites to what, and lets the person in, signed in or not yet. */
export function InvitationDialog({ token }: { token: string }) {
  const { api, user, closeDialog, openDialog, acceptInvite, notify } = useAccount();
  // Null lasts until the server answers, and stays after a failure that says nothing about the
  // invitation itself.
  const [preview, setPreview] = useState<InvitePreview | "invalid" | null>(null);
  const { busy, error, setError, run } = useRequest("Could not join the workspace");

  useEffect(() => {
    // An answer for an earlier token, or one that comes after the dialog has closed, is dropped
    // once the cleanup has run.
    let isWanted = true;
    api.invitePreview(token).then(
      ({ invite }) => isWanted && setPreview(invite),
      (failure: unknown) => {
        if (!isWanted) return;
        // A 404 alone means that the invitation is gone. Other failures, such as a lost
        // connection, leave the preview null and show their text, so nobody is told to ask for a
        // new invitation without need.
        if (failure instanceof ApiError && failure.status === 404) setPreview("invalid");
        else setError(errorText(failure, "Could not load the invitation"));
      },
    );
    return () => {
      isWanted = false;
    };
  }, [api, token, setError]);

  // The dialog closes after the server has accepted. If that fails, the lines below are skipped
  // and the dialog stays open for another try.
  const join = async () => {
    const team = await acceptInvite(token);
    closeDialog();
    notify(`You joined ${team.name}`);
  };

  if (preview === "invalid") {
    return (
      <Dialog
        kicker="Invitation"
        title="This invitation is no longer valid"
        onClose={closeDialog}
        width={420}
      >
        <p className="form-note">
          It may have expired, been used already, or been withdrawn. Ask the person who invited you to send a
          new one.
        </p>
      </Dialog>
    );
  }

  // Built before the early return below, as both the loading dialog and the full one show it. An
  // empty error renders nothing.
  const errorLine = error && (
    <p role="alert" className="form-error">
      {error}
    </p>
  );
  // The title depends on the error here: without one the preview is still on its way, with one the
  // loading has ended.
  if (!preview) {
    return (
      <Dialog kicker="Invitation" title={error ? "Invitation" : "Loading…"} onClose={closeDialog} width={420}>
        {errorLine}
      </Dialog>
    );
  }

  const { label, description } = roleTexts[preview.role];
  const inviter = preview.invitedBy ? `${preview.invitedBy} invited you` : "You were invited";
  const isOther = user && user.email.toLowerCase() !== preview.email.toLowerCase();
  // The invited address goes along with the token, so the auth dialog gets both.
  const signIn = (mode: "signin" | "signup") =>
    openDialog({ kind: "auth", mode, email: preview.email, inviteToken: token });
  return (
    <Dialog kicker="Invitation" title={`Join ${preview.teamName}`} onClose={closeDialog} width={420}>
      <div className="invitation-card">
        <strong dir="auto">{preview.teamName}</strong>
        <p className="form-note">{`${inviter} as ${label.toLowerCase()} — ${description.toLowerCase()}.`}</p>
      </div>
      {isOther && (
        <p className="form-note">
          {`This invitation was sent to ${preview.email}, and you are signed in as ${user.email}. You can still join with this account.`}
        </p>
      )}
      {errorLine}
      {user ? (
        <div className="invitation-foot">
          <span className="form-note">{`Joining as ${user.name}`}</span>
          <Button variant="primary" data-autofocus busy={busy} onClick={() => void run(join)}>
            Join workspace
          </Button>
        </div>
      ) : (
        <div className="invitation-foot">
          <Button variant={preview.hasAccount ? "primary" : "quiet"} onClick={() => signIn("signin")}>
            I already have an account
          </Button>
          {!preview.hasAccount && (
            <Button variant="primary" data-autofocus onClick={() => signIn("signup")}>
              Create an account to join
            </Button>
          )}
        </div>
      )}
    </Dialog>
  );
}
