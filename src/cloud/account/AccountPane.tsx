/*
 * Draws the account settings as separate blocks for photo, name, ways to sign in, email and
 * password. The pane makes one `actions` object and hands it to the blocks with forms, so a
 * request running in one disables the buttons of the others, and a key such as "name" or
 * "password" leads an error back to its own block. The photo block stands apart with its own busy
 * and error state. Changes to photo, name and Google sign-in go to the server first and then call
 * `refresh`, through which the blocks get the new `user`.
 */
import { KeyRound } from "lucide-react";
import { type FormEvent, useRef, useState } from "react";
import { ApiError } from "../../api/apiError.ts";
import type { PasswordChanged } from "../../api/contract/integrations.ts";
import type { ServerConfig, UserRecord } from "../../api/contract/records.ts";
import { Avatar } from "../../ui/Avatar.tsx";
import { Button } from "../../ui/Button.tsx";
import { TextField } from "../../ui/fields/TextField.tsx";
import { refuseNotesPassword } from "../vault/notesPassword.ts";
import { type Actions, FormError, useActions } from "./accountActions.tsx";
import { useAccount } from "./accountContext.ts";
import { ChangeEmailForm } from "./ChangeEmailForm.tsx";
import { cropProfilePhoto } from "./cropPhoto.ts";
import { findMissing } from "./findMissing.ts";
import { GoogleMark, offersGoogleSignIn } from "./GoogleSignInButton.tsx";
import { HeldKeys } from "./HeldKeys.tsx";
import { rememberTypedPassword } from "./typedPassword.ts";
import "./accountPane.css";

/** Everything a person can change about their account. */
export function AccountPane() {
  const { user } = useAccount();
  const actions = useActions();
  // Stands after the hooks, since React needs the same hooks to run on every render, signed in or
  // not.
  if (!user) return null;
  return (
    <div className="account-pane">
      <h2>Account</h2>
      <PhotoBlock user={user} />
      <NameBlock user={user} actions={actions} />
      <SignInBlock user={user} actions={actions} />
      {user.hasPassword && <ChangeEmailForm user={user} actions={actions} />}
      {user.hasPassword && <PasswordBlock user={user} actions={actions} />}
    </div>
  );
}

/**
 * Choosing and removing a photo both go through `change`, which takes a function that yields the
 * new picture as text, or null for no photo. The visible button only clicks the hidden file input.
 */
function PhotoBlock({ user }: { user: UserRecord }) {
  const { api, refresh } = useAccount();
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState("");
  const chooser = useRef<HTMLInputElement>(null);

  const change = (photo: () => Promise<string | null>) => {
    setBusy(true);
    setError("");
    // `setAvatar` and `refresh` are handed over as bare functions, so they must work without a
    // `this`. A failure at any step ends in the one `catch`: an `ApiError` shows its own message,
    // anything else, such as a file that cannot be decoded, the general sentence. `busy` is
    // cleared either way.
    void photo()
      .then(api.setAvatar)
      .then(refresh)
      .catch((failure: unknown) =>
        setError(
          failure instanceof ApiError
            ? failure.message
            : "That picture could not be read. Try a JPEG or PNG.",
        ),
      )
      .finally(() => setBusy(false));
  };
  return (
    <section>
      <h3>Profile photo</h3>
      <div className="photo-line">
        <Avatar id={user.id} name={user.name} photo={user.avatar} size={56} />
        <Button busy={busy} onClick={() => chooser.current?.click()}>
          {user.avatar ? "Change photo" : "Upload photo"}
        </Button>
        {user.avatar && (
          <button
            type="button"
            className="link-button"
            disabled={busy}
            onClick={() => change(() => Promise.resolve(null))}
          >
            Remove
          </button>
        )}
        <input
          ref={chooser}
          type="file"
          hidden
          accept="image/png,image/jpeg,image/webp,image/gif"
          onChange={(event) => {
            // The file has to be taken out before the input is emptied, because emptying it also
            // clears the list of files.
            const file = event.target.files?.[0];
            // Emptied, so that the same file can be chosen again.
            event.target.value = "";
            // Without a chosen file there is nothing to do, and the present photo stays.
            if (file) change(() => cropProfilePhoto(file));
          }}
        />
      </div>
      <FormError text={error} />
    </section>
  );
}

function NameBlock({ user, actions }: { user: UserRecord; actions: Actions }) {
  const { api, refresh, notify } = useAccount();
  // Read from `user` on the first render only, so a later refresh does not overwrite what is being
  // typed.
  const [name, setName] = useState(user.name);
  // The trimmed name is both compared and sent: with "Ada" stored, typing " Ada " leaves Save
  // disabled, and so does a field of spaces.
  const trimmed = name.trim();
  // The notice comes last, so it appears only when both the update and the refresh went through.
  // After the refresh the stored name equals the field again, which disables Save.
  const save = async () => {
    await api.updateProfile(trimmed);
    await refresh();
    notify("Name updated");
  };
  return (
    <section>
      <h3>Name</h3>
      <form
        className="pane-line"
        onSubmit={(event) => {
          event.preventDefault();
          // The same key is used for `running` and `errorOf` below; a different one here would
          // detach the spinner and the error from this form.
          actions.run("name", save);
        }}
      >
        <TextField
          label="Shown to people you work with"
          required
          maxLength={80}
          autoComplete="name"
          value={name}
          onChange={(event) => setName(event.target.value)}
        />
        <Button
          type="submit"
          busy={actions.running === "name"}
          disabled={actions.running !== null || !trimmed || trimmed === user.name}
        >
          Save
        </Button>
      </form>
      <FormError text={actions.errorOf("name")} />
    </section>
  );
}

/**
 * The order decides: a connected account shows its `google` text even if other flags are set, and
 * a switched-off one comes before the advice to connect. A `config` of null counts as a server
 * that sends mail, since only an explicit false gives the short answer.
 */
function googleState(user: UserRecord, config: ServerConfig | null): string {
  if (user.google) return user.google;
  if (user.googleOff) return "Turned off for this account.";
  // Where no mails are sent, nobody can tell that account and address have the same owner.
  if (config?.emailEnabled === false) return "Not connected.";
  return `Not connected. Choose Continue with Google next time you sign in, with the Google account for ${user.email}.`;
}

/**
 * Lists Google and the password as ways to sign in. Disconnecting Google is offered only to
 * someone with a password, so that a way in remains; without a password, the other row offers to
 * add one.
 */
function SignInBlock({ user, actions }: { user: UserRecord; actions: Actions }) {
  const { api, config, refresh, notify } = useAccount();
  // An account that is already connected keeps this block even where the server does not offer
  // Google sign-in, so that it can still be disconnected.
  if (!user.google && !offersGoogleSignIn(config)) return null;

  // Both Google buttons share this order: request, refresh, then notice. If the request rejects,
  // neither of the other two happens.
  const run = (request: () => Promise<unknown>, done: string) =>
    actions.run("signin", async () => {
      await request();
      await refresh();
      notify(done);
    });
  // Sets no password itself: it asks for the mail that a forgotten password would bring, and the
  // link in it leads to the choice. Where the server sends no mail, the answer becomes an error in
  // this block instead of a notice.
  const addPassword = () =>
    actions.run("signin", async () => {
      const { emailEnabled } = await api.forgotPassword(user.email);
      if (emailEnabled) notify("Check your email for a link to choose a password.");
      else
        actions.fail(
          "signin",
          "This server cannot send email yet. Ask its administrator to reset your password.",
        );
    });
  // True for an action of any block, not just this one, because `actions` is shared by the pane.
  const isWaiting = actions.running !== null;
  return (
    <section>
      <h3>How you sign in</h3>
      <ul className="sign-in-ways">
        <li>
          <GoogleMark />
          <div>
            <strong translate="no">Google</strong>
            <p className="form-note">{googleState(user, config)}</p>
          </div>
          {!user.google && user.googleOff && (
            <button
              type="button"
              className="link-button"
              disabled={isWaiting}
              onClick={() =>
                run(
                  api.allowGoogle,
                  "Google sign-in is back on. Choose Continue with Google next time you sign in.",
                )
              }
            >
              Turn back on
            </button>
          )}
          {user.google && user.hasPassword && (
            <button
              type="button"
              className="link-button"
              disabled={isWaiting}
              onClick={() =>
                run(api.disconnectGoogle, "Google disconnected. Sign in with your email and password.")
              }
            >
              Disconnect
            </button>
          )}
        </li>
        <li>
          <KeyRound size={18} />
          <div>
            <strong>Password</strong>
            <p className="form-note">
              {user.hasPassword ? "Set" : "None yet. Add one to sign in with your email too."}
            </p>
          </div>
          {!user.hasPassword && (
            <Button busy={actions.running === "signin"} disabled={isWaiting} onClick={addPassword}>
              Add a password
            </Button>
          )}
        </li>
      </ul>
      <FormError text={actions.errorOf("signin")} />
    </section>
  );
}

/**
 * Changes the password from fields that React does not control, read by name on submit. The
 * server's answer is kept in `changed`, because `HeldKeys` shows the keys that came with it.
 */
function PasswordBlock({ user, actions }: { user: UserRecord; actions: Actions }) {
  const { api, notify } = useAccount();
  const [changed, setChanged] = useState<PasswordChanged | null>(null);
  const submit = (event: FormEvent<HTMLFormElement>) => {
    event.preventDefault();
    // Kept in a variable because React clears `currentTarget` once the handler returns, and
    // `reset` runs only after several awaits.
    const form = event.currentTarget;
    // The form is `noValidate`, so the browser does not stop a submit with bad fields; the text
    // found here is shown as the error instead.
    const missing = findMissing(form);
    if (missing) return actions.fail("password", missing);
    const fields = new FormData(form);
    const [current, next, repeated] = ["current", "next", "repeated"].map((name) =>
      String(fields.get(name) ?? ""),
    );
    // Compared exactly as typed, without trimming, since spaces count in a password.
    if (next !== repeated) return actions.fail("password", "The two passwords do not match");
    actions.run("password", async () => {
      // Must come before the change: when it rejects, the old password stays in force.
      await refuseNotesPassword(api, { userId: user.id }, next ?? "");
      setChanged(await api.changePassword(current ?? "", next ?? ""));
      // Only a password that the server has accepted is remembered. The form is emptied after that
      // too, so a failed attempt leaves the fields filled for another try.
      rememberTypedPassword(next ?? "");
      form.reset();
      notify("Password changed. Other devices will need to sign in again.");
    });
  };
  return (
    <section>
      <h3>Change password</h3>
      <form className="pane-form" noValidate onSubmit={submit}>
        <TextField
          name="current"
          type="password"
          dir="ltr"
          label="Current password"
          required
          autoComplete="current-password"
        />
        <TextField
          name="next"
          type="password"
          dir="ltr"
          label="New password"
          hint="At least 8 characters."
          minLength={8}
          required
          autoComplete="new-password"
        />
        <TextField
          name="repeated"
          type="password"
          dir="ltr"
          label="Repeat the new password"
          required
          autoComplete="new-password"
        />
        <FormError text={actions.errorOf("password")} />
        <HeldKeys keys={changed?.keys} />
        <Button type="submit" busy={actions.running === "password"} disabled={actions.running !== null}>
          Change password
        </Button>
      </form>
    </section>
  );
}
