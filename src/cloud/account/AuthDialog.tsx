/*
 * Runs signing in, signing up, asking for a reset link and choosing a new password in one dialog.
 * `mode` picks the title, the fields and the entry in `requests` that a submit runs, and `run`
 * from `useRequest` supplies the busy state and the error. After success the dialog closes or
 * hands over to another one: the invitation, the creation of a workspace, or signing in after a
 * reset. In the desktop app without a server, it asks for the server's address first.
 */
import { type FormEvent, useState } from "react";
import { Button } from "../../ui/Button.tsx";
import { Dialog } from "../../ui/dialog/Dialog.tsx";
import { TextField } from "../../ui/fields/TextField.tsx";
import { refuseNotesPassword } from "../vault/notesPassword.ts";
import { type AccountDialog, useAccount } from "./accountContext.ts";
import { findMissing } from "./findMissing.ts";
import { GoogleSignInButton } from "./GoogleSignInButton.tsx";
import type { NotesHome } from "./googleSignIn.ts";
import { HeldKeys } from "./HeldKeys.tsx";
import { NotesHomeChoice } from "./NotesHomeChoice.tsx";
import { ServerAddressForm } from "./SignInScreen.tsx";
import { rememberTypedPassword } from "./typedPassword.ts";
import { useRequest } from "./useRequest.ts";
import "./account.css";

/**
 * Taken out of the union of all dialogs, so the modes here follow the descriptor; a mode added
 * there must also get an entry in `modes` and `requests` before this compiles.
 */
type AuthDescriptor = Extract<AccountDialog, { kind: "auth" }>;
type Mode = AuthDescriptor["mode"];

const modes: Record<Mode, { title: string; action: string }> = {
  signin: { title: "Sign in to Ruvel", action: "Sign in" },
  signup: { title: "Create your account", action: "Create account" },
  forgot: { title: "Reset your password", action: "Send reset link" },
  reset: { title: "Choose a new password", action: "Change password" },
};

/** Signing in over whatever is on screen: for invitations, forgotten passwords and new ones. */
export function AuthDialog({ dialog }: { dialog: AuthDescriptor }) {
  const { available, config, api, signIn, signUp, refresh, openDialog, closeDialog } = useAccount();
  // The descriptor only gives the starting values of this state. Another descriptor passed to the
  // same mounted dialog would not change them.
  const [mode, setMode] = useState(dialog.mode);
  const [email, setEmail] = useState(dialog.email ?? "");
  const [home, setHome] = useState<NotesHome>("private");
  const [information, setInformation] = useState(
    dialog.passwordChanged ? "Password changed. Sign in with the new one." : "",
  );
  const { busy, error, setError, run } = useRequest();
  const { inviteToken } = dialog;
  const needsServer = !available && window.norvi !== undefined;
  // Only an explicit false closes sign-ups, so they count as open while `config` is not there. An
  // invitation lets a person sign up even on a closed server.
  const isClosed = mode === "signup" && config?.signupsEnabled === false && !inviteToken;

  // Clears the messages of the mode that is left, but keeps the email, so that it need not be
  // typed again under "Forgot password?".
  const changeMode = (next: Mode) => {
    setMode(next);
    setError("");
    setInformation("");
  };

  /** Closes the dialog, or goes on to the invitation that it was opened for. */
  const finish = () => {
    if (inviteToken) openDialog({ kind: "invite", token: inviteToken });
    else closeDialog();
  };

  // One request for each mode. The email comes from state, while name and password are passed in
  // from the form. A rejection skips the remaining steps, so the dialog stays open for another
  // try.
  const requests: Record<Mode, (fields: { name: string; password: string }) => Promise<void>> = {
    signin: async ({ password }) => {
      await signIn(email, password);
      // Comes after `signIn`, so that a password the server refused is not remembered.
      rememberTypedPassword(password);
      finish();
    },
    signup: async ({ name, password }) => {
      // The token is left out altogether when there is none, instead of being sent as undefined.
      await signUp({ name, email, password, ...(inviteToken && { inviteToken }) });
      rememberTypedPassword(password);
      // An invitation goes first: even with "cloud" chosen, someone invited goes on to the
      // invitation and not to creating a personal workspace.
      if (home === "cloud" && !inviteToken) openDialog({ kind: "create-team", workspace: "personal" });
      else finish();
    },
    // Leaves the dialog open and answers in place. The sentence is the same whether or not the
    // email has an account, so it does not tell which addresses are registered.
    forgot: async () => {
      const { emailEnabled } = await api.forgotPassword(email);
      setInformation(
        emailEnabled
          ? "If that email has an account, a reset link is on its way."
          : "This server cannot send email yet. Ask its administrator to reset your password.",
      );
    },
    reset: async ({ password }) => {
      const { resetToken = "" } = dialog;
      // Checked before `resetPassword`, so that a refused password changes nothing. The person is
      // known here only by the reset token, not by a user id.
      await refuseNotesPassword(api, { resetToken }, password);
      const passwordChanged = await api.resetPassword(resetToken, password);
      // Whoever is signed in here with the old password is not any more, and the screen beneath is drawn anew.
      openDialog({ kind: "auth", mode: "signin", passwordChanged });
      await refresh();
    },
  };

  const submit = (event: FormEvent<HTMLFormElement>) => {
    event.preventDefault();
    const fields = new FormData(event.currentTarget);
    // The error is drawn only while there is no information, so an old notice would hide what this
    // submit reports.
    setInformation("");
    // Replaces the browser's own checks, which `noValidate` turns off. Nothing is sent while a
    // field is missing or wrong.
    const missing = findMissing(event.currentTarget);
    if (missing) return setError(missing);
    // A field that the mode does not draw arrives as an empty string, such as `name` when signing
    // in.
    void run(() =>
      requests[mode]({
        name: String(fields.get("name") ?? ""),
        password: String(fields.get("password") ?? ""),
      }),
    );
  };

  // Only swaps what is drawn: the component stays mounted, so the mode and invitation are still
  // there once a server is available and the form appears.
  if (needsServer) {
    return (
      <Dialog kicker="Ruvel for teams" title="Connect to your server" onClose={closeDialog} width={420}>
        <ServerAddressForm />
      </Dialog>
    );
  }
  return (
    <Dialog kicker="Ruvel for teams" title={modes[mode].title} onClose={closeDialog} width={420}>
      <form className="account-form" noValidate onSubmit={submit}>
        {inviteToken && (
          <p className="form-note">Sign in or create an account to join the workspace you were invited to.</p>
        )}
        {(mode === "signin" || (mode === "signup" && !isClosed)) && (
          <GoogleSignInButton home={home} inviteToken={inviteToken} onError={setError} />
        )}
        {mode === "signup" && (
          <TextField name="name" label="Your name" required data-autofocus autoComplete="name" />
        )}
        {mode !== "reset" && (
          <TextField
            type="email"
            dir="ltr"
            label="Email"
            required
            autoComplete="email"
            data-autofocus={mode === "signup" ? undefined : true}
            value={email}
            onChange={(event) => setEmail(event.target.value)}
          />
        )}
        {mode !== "forgot" && (
          // A new field for each mode: what was typed as the new password must not stay in the old one.
          <TextField
            key={mode}
            name="password"
            type="password"
            dir="ltr"
            label={mode === "reset" ? "New password" : "Password"}
            hint={mode === "signin" ? undefined : "At least 8 characters."}
            minLength={mode === "signin" ? undefined : 8}
            required
            data-autofocus={mode === "reset" ? true : undefined}
            autoComplete={mode === "signin" ? "current-password" : "new-password"}
          />
        )}
        {mode === "signup" && !inviteToken && !isClosed && (
          <NotesHomeChoice value={home} onChange={setHome} />
        )}
        {isClosed && <p className="form-note">Sign-ups are closed on this server. Ask for an invitation.</p>}
        {!information && (
          <p role="alert" className="form-error">
            {error}
          </p>
        )}
        {information && (
          <p role="status" className="form-note">
            {information}
          </p>
        )}
        {mode === "signin" && <HeldKeys keys={dialog.passwordChanged?.keys} />}
        <Button type="submit" variant="primary" busy={busy} disabled={isClosed}>
          {modes[mode].action}
        </Button>
        <p className="account-links">
          {mode === "signin" && (
            <>
              <button type="button" className="link-button" onClick={() => changeMode("signup")}>
                Create an account
              </button>
              <button type="button" className="link-button" onClick={() => changeMode("forgot")}>
                Forgot password?
              </button>
            </>
          )}
          {(mode === "signup" || mode === "forgot") && (
            <button type="button" className="link-button" onClick={() => changeMode("signin")}>
              Back to sign in
            </button>
          )}
        </p>
      </form>
    </Dialog>
  );
}
