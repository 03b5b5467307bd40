/*
 * Shows the first screen, which is either a form for the server address or one card for signing up
 * and signing in. `SignInScreen` picks between them from the account context. Both forms turn off
 * the browser's own validation, let `findMissing` name the first problem, and send their request
 * through `useRequest`, whose error fills an alert paragraph that is always rendered. What was
 * typed lives in `AccountForm` above the mode, so it outlasts a switch between signing up and
 * signing in.
 */
import { type ChangeEvent, type FormEvent, useState } from "react";
import { readLanguage, switchLanguage } from "../../i18n/language.ts";
import { serverBaseUrl } from "../../platform/serverAddress.ts";
import { Button } from "../../ui/Button.tsx";
import { Logo } from "../../ui/brand/Logo.tsx";
import { TextField } from "../../ui/fields/TextField.tsx";
import { useAccount } from "./accountContext.ts";
import { findMissing } from "./findMissing.ts";
import { GoogleSignInButton } from "./GoogleSignInButton.tsx";
import type { NotesHome } from "./googleSignIn.ts";
import { NotesHomeChoice } from "./NotesHomeChoice.tsx";
import { ServerLink } from "./ServerLink.tsx";
import { rememberTypedPassword } from "./typedPassword.ts";
import { useRequest } from "./useRequest.ts";
import "./account.css";

/** What a person sees first: a way in, and nothing else. */
export function SignInScreen() {
  const { available, config, openDialog } = useAccount();
  // Asks for an address only where `window.norvi` exists; a plain browser page gets the account
  // form even while `available` is false.
  const needsServer = !available && window.norvi !== undefined;
  // The download is for ordinary browser pages. A config that has not arrived or doesn't say true
  // hides the link.
  const canDownload = !window.norvi && !window.norviPhone && config?.windowsApp === true;
  return (
    <main className="account-screen">
      <OtherLanguage />
      <div className="account-column">
        <Logo />
        <h1>Welcome to Ruvel</h1>
        <p className="account-lead">
          {needsServer
            ? "Connect to your Ruvel server to get started."
            : "Create a free account, or sign in, to open your workspace."}
        </p>
        {needsServer ? (
          <ServerAddressForm />
        ) : (
          <AccountForm onForgot={(email) => openDialog({ kind: "auth", mode: "forgot", email })} />
        )}
        <footer className="account-foot">
          {canDownload && (
            <a className="link-button" href="/download">
              Download Ruvel for Windows
            </a>
          )}
          <p>
            <span>{"By continuing you agree to the "}</span>
            <ServerLink path="/terms">Terms</ServerLink>
            <span>{" and "}</span>
            <ServerLink path="/privacy">Privacy Policy</ServerLink>
            <span>.</span>
          </p>
        </footer>
      </div>
    </main>
  );
}

const languages = [
  { code: "ar", name: "العربية" },
  { code: "en", name: "English" },
] as const;

/** The settings come only with an account: whoever may not read this screen changes its language here. */
function OtherLanguage() {
  const current = readLanguage();
  // Compares only the part before the hyphen, so "ar-EG" counts as "ar". With the interface in
  // English and a browser that lists "en-US" and "ar-EG", Arabic is offered; with "en-US" alone,
  // `find` gives undefined and no button appears.
  const other = languages.find(
    ({ code }) => code !== current && navigator.languages.some((tag) => tag.split("-")[0] === code),
  );
  if (!other) return null;
  return (
    <button
      type="button"
      className="link-button other-language"
      lang={other.code}
      translate="no"
      onClick={() => switchLanguage(other.code)}
    >
      {other.name}
    </button>
  );
}

/** Where the desktop app finds its server. */
export function ServerAddressForm({ onDone }: { onDone?(): void }) {
  const { connect } = useAccount();
  // The function itself is passed, so React calls it just for the first render and later renders
  // keep what was typed.
  const [address, setAddress] = useState(serverBaseUrl);
  const { busy, error, setError, run } = useRequest("Could not connect. Try again.");
  return (
    <form
      className="account-form"
      noValidate
      onSubmit={(event) => {
        event.preventDefault();
        // `noValidate` keeps the browser from stopping the submit, so an empty address has to be
        // caught here.
        const missing = findMissing(event.currentTarget);
        if (missing) setError(missing);
        else void run(() => connect(address).then(onDone));
      }}
    >
      <p className="form-note">
        Connected workspaces live on a Ruvel server so everyone in them sees the same pages. Your personal
        pages stay separate.
      </p>
      <TextField
        label="Server address"
        hint="The address your team uses to open Ruvel in a browser."
        placeholder="https://notes.example.com"
        required
        autoFocus
        spellCheck={false}
        dir="ltr"
        value={address}
        onChange={(event) => setAddress(event.target.value)}
      />
      <p role="alert" className="form-error">
        {error}
      </p>
      <Button type="submit" variant="primary" busy={busy}>
        Continue
      </Button>
    </form>
  );
}

/** Signing up and signing in, on one card. */
export function AccountForm({ onDone, onForgot }: { onDone?(): void; onForgot?(email: string): void }) {
  const { config, signUp, signIn, openDialog } = useAccount();
  const [mode, setMode] = useState<"signup" | "signin">("signup");
  // Kept here and not in the cards, because both the submit and the Google button need it.
  const [home, setHome] = useState<NotesHome>("private");
  /** Stays while the mode changes: whoever learns here that they have an account goes on with it. */
  const [typed, setTyped] = useState({ name: "", email: "", password: "" });
  const { busy, error, setError, run } = useRequest();
  const isSignUp = mode === "signup";
  // Only an explicit false closes sign-ups, so a config that is still missing counts as open.
  // Signing in is never closed: in that mode the first half is false.
  const isClosed = isSignUp && config?.signupsEnabled === false;

  const submit = (event: FormEvent<HTMLFormElement>) => {
    event.preventDefault();
    const missing = findMissing(event.currentTarget);
    if (missing) return setError(missing);
    void run(async () => {
      // A rejected request throws here, so the password is not remembered, `onDone` is not called
      // and no dialog opens.
      if (isSignUp) await signUp(typed);
      else await signIn(typed.email, typed.password);
      rememberTypedPassword(typed.password);
      onDone?.();
      // Cloud notes need a workspace of their own, which this dialog sets up. The mode is checked
      // too, because `home` keeps "cloud" when somebody picks it and then switches to signing in.
      if (isSignUp && home === "cloud") openDialog({ kind: "create-team", workspace: "personal" });
    });
  };

  // Ties an input to one key of `typed`. Typing in the field made by `field("email")` replaces the
  // email and copies the name and password unchanged.
  const field = (name: keyof typeof typed) => ({
    name,
    value: typed[name],
    onChange: (event: ChangeEvent<HTMLInputElement>) => setTyped({ ...typed, [name]: event.target.value }),
  });

  return (
    <form className="account-form" noValidate onSubmit={submit}>
      {!isClosed && <GoogleSignInButton home={home} onDone={onDone} onError={setError} />}
      {isSignUp && (
        <TextField key="name" {...field("name")} label="Your name" required autoFocus autoComplete="name" />
      )}
      <TextField
        key={`email-${mode}`}
        {...field("email")}
        type="email"
        dir="ltr"
        label="Email"
        required
        autoFocus={!isSignUp}
        autoComplete="email"
      />
      <TextField
        key={`password-${mode}`}
        {...field("password")}
        type="password"
        dir="ltr"
        label="Password"
        hint={isSignUp ? "At least 8 characters." : undefined}
        minLength={isSignUp ? 8 : undefined}
        required
        autoComplete={isSignUp ? "new-password" : "current-password"}
      />
      {isSignUp && !isClosed && <NotesHomeChoice value={home} onChange={setHome} />}
      {isClosed && <p className="form-note">Sign-ups are closed on this server. Ask for an invitation.</p>}
      <p role="alert" className="form-error">
        {error}
      </p>
      <Button type="submit" variant="primary" busy={busy} disabled={isClosed}>
        {isSignUp ? "Create account" : "Sign in"}
      </Button>
      <p className="account-links">
        <button
          type="button"
          className="link-button"
          onClick={() => {
            setError("");
            // The mode is part of the keys of the email and password fields, so React mounts new
            // inputs and `autoFocus` works again. Their text comes back from `typed`.
            setMode(isSignUp ? "signin" : "signup");
          }}
        >
          {isSignUp ? "Already have an account? Sign in" : "New here? Create an account"}
        </button>
        {!isSignUp && onForgot && (
          <button type="button" className="link-button" onClick={() => onForgot(typed.email)}>
            Forgot password?
          </button>
        )}
      </p>
    </form>
  );
}
