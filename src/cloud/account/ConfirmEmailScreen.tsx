import { useEffect, useRef, useState } from "react";
import { errorText } from "../../api/apiError.ts";
import { Button } from "../../ui/Button.tsx";
import { Logo } from "../../ui/brand/Logo.tsx";
import { useActions } from "./accountActions.tsx";
import { useAccount } from "./accountContext.ts";
import { ChangeEmailForm } from "./ChangeEmailForm.tsx";
import "./account.css";

/** Shown until the person has opened the link that was sent to them. */
export function ConfirmEmailScreen() {
  const { user, api, refresh, signOut, offline } = useAccount();
  const [busy, setBusy] = useState(false);
  const [checked, setChecked] = useState(false);
  const [message, setMessage] = useState("");
  // The address that is being corrected; with another one the form has done its work.
  const [wrongAddress, setWrongAddress] = useState<string | null>(null);
  const actions = useActions();
  // The form that led here is gone, and the focus with it.
  const heading = useRef<HTMLHeadingElement>(null);
  useEffect(() => heading.current?.focus(), []);
  // The link opens elsewhere; whoever comes back from there goes on without another word.
  useEffect(() => {
    const look = () => void refresh();
    window.addEventListener("focus", look);
    return () => window.removeEventListener("focus", look);
  }, [refresh]);

  const run = (request: () => Promise<unknown>, done: string) => {
    setMessage("");
    setBusy(true);
    void request()
      .then(() => setMessage(done))
      .catch((error: unknown) => setMessage(errorText(error)))
      .finally(() => setBusy(false));
  };
  // A confirmed address leaves this screen, so whoever still sees it has not confirmed, or is offline.
  const answer = offline
    ? "Could not reach the server. Check your connection."
    : "Not confirmed yet. Check your inbox and spam folder.";
  const shown = message || (checked && !busy ? answer : "");

  return (
    <main className="account-screen">
      <div className="account-column">
        <Logo />
        <h1 ref={heading} tabIndex={-1}>
          Confirm your email
        </h1>
        <p className="account-lead">
          {`We sent a link to ${user?.email ?? ""}. Open it to start using Ruvel, then come back here.`}
        </p>
        <div className="account-form">
          {shown && (
            <p role="status" className="form-note">
              {shown}
            </p>
          )}
          <Button
            variant="primary"
            busy={busy}
            onClick={() => {
              setChecked(true);
              run(refresh, "");
            }}
          >
            I confirmed it
          </Button>
          <p className="account-links">
            <button
              type="button"
              className="link-button"
              disabled={busy}
              onClick={() => run(api.resendVerification, "A new link is on its way.")}
            >
              Send the link again
            </button>
            {user?.hasPassword && wrongAddress !== user.email && (
              <button type="button" className="link-button" onClick={() => setWrongAddress(user.email)}>
                Change email
              </button>
            )}
            <button type="button" className="link-button" onClick={() => void signOut()}>
              Log out
            </button>
          </p>
          {user?.hasPassword && wrongAddress === user.email && (
            <div className="account-pane">
              <ChangeEmailForm user={user} actions={actions} autoFocus />
            </div>
          )}
        </div>
      </div>
    </main>
  );
}
