/*
 * Shows one form whose fields, texts and task depend on the current mode. A submit is checked by
 * `submitNotesPassword`, and `run` then carries out the mode's entry in `tasks`, which calls the
 * one `NotesLockSteps` kept for the life of the dialog. A task either moves on to another mode or
 * ends in `finish`, which remembers the key and passes it to `onDone`. Every new password leads
 * through `showBackupCode` first, so its key waits in `made` until the person confirms that the
 * code is saved.
 */
import { type FormEvent, useEffect, useId, useRef, useState } from "react";
import { desktop } from "../../platform/shell.ts";
import { Button } from "../../ui/Button.tsx";
import { Dialog } from "../../ui/dialog/Dialog.tsx";
import { TextField } from "../../ui/fields/TextField.tsx";
import { focusFirst } from "../../ui/focus.ts";
import { useAccount } from "../account/accountContext.ts";
import { findMissing } from "../account/findMissing.ts";
import { BackupCode } from "./BackupCode.tsx";
import { rememberNotesKey } from "./notesKeyCache.ts";
import { NotesLockSteps, notesLockErrorText } from "./notesLock.ts";
import { ResetCodeField } from "./ResetCodeField.tsx";
import { ShowSecretDialog } from "./ShowSecretDialog.tsx";
import "./notesPassword.css";
import type { CreatedVault } from "./vault.ts";

/**
 * `unlock` can lead to `upgrade` or `forgot`, and `setup` can fall back to `unlock`. `backup`
 * comes last, after any new password.
 */
type Mode = "unlock" | "setup" | "upgrade" | "forgot" | "backup";

export interface NotesPasswordDialogProps {
  /**
   * Read on the first render only. `unlock` and `setup` may still be swapped for each other when
   * `load` answers.
   */
  initial: Mode;
  /** What the password is asked for: password-locked pages, or the encrypted cloud copy. */
  purpose?: "lock" | "cloud";
  /** The locked page stands in a workspace with others. */
  isShared?: boolean;
  /** A new password is set. Its backup code is on screen until `onDone`, and the page may be loaded anew before that. */
  onSet?(): void;
  /** Receives the notes key, which this device remembers by then. Close the dialog here. */
  onDone(key: CryptoKey): void;
  /**
   * Not passed on in mode `backup`, where the way out is the button that confirms the code.
   */
  onClose(): void;
}

const modes: Record<Mode, { title: string; action: string }> = {
  unlock: { title: "Unlock your notes", action: "Unlock" },
  setup: { title: "Set a notes password", action: "Set password" },
  upgrade: { title: "Choose a new notes password", action: "Change password" },
  forgot: { title: "Reset your notes password", action: "Change password" },
  backup: { title: "Save your backup code", action: "I saved it" },
};

/**
 * Shown when `setUp` gives no vault. The person then stands in mode `unlock` without having asked
 * for it.
 */
const setElsewhere = "A notes password was set on another device. Unlock your notes with it.";

/**
 * Null means no lead text: for `forgot`, for `backup`, and for `unlock` when only locked pages are
 * concerned. The text for `upgrade` is the same for both purposes.
 */
function explanation(mode: Mode, isForCloud: boolean): string | null {
  if (mode === "unlock" && isForCloud) {
    return "Your cloud copy is encrypted. Enter your notes password once on this device to sync your notes with it; until then they stay on this device only.";
  }
  if (mode === "upgrade") {
    return "Until now your notes password was checked on Ruvel's server. To encrypt your notes, choose a new one: from here on it never leaves this device.";
  }
  if (mode !== "setup") return null;
  return isForCloud
    ? "This password encrypts your cloud notes on your device, so nobody else can read them, not even Ruvel. Keep it different from your account password. Ruvel cannot see or reset it."
    : "One password opens every page you lock, and encrypts your cloud notes. Keep it different from your account password. Ruvel cannot see or reset it.";
}

/** The one place where the notes password is set, entered, changed and reset. */
export function NotesPasswordDialog({
  initial,
  purpose = "lock",
  isShared = false,
  onSet,
  onDone,
  onClose,
}: NotesPasswordDialogProps) {
  const { api, user, teams } = useAccount();
  /** Answers whether the server may see what was typed, while that is asked. */
  const [answer, setAnswer] = useState<((mayShow: boolean) => void) | null>(null);
  // The initializer runs once per mounted dialog, so loading, unlocking and resetting all work on
  // the same instance.
  const [steps] = useState(() => {
    // The promise stays open until `ShowSecretDialog` answers, and the step that asked waits with
    // it. `resolve` is wrapped in a function because React calls a function given to a setter as
    // an updater; passed bare, it would settle the promise at once.
    const askToShow = () => new Promise<boolean>((resolve) => setAnswer(() => resolve));
    return new NotesLockSteps(api, user?.id, teams, askToShow);
  });
  const [mode, setMode] = useState(initial);
  const [password, setPassword] = useState("");
  const [repeat, setRepeat] = useState("");
  const [code, setCode] = useState("");
  // Turned on by `load` alone. With a vault, `ResetCodeField` gets no `onMail` and takes the
  // backup code only.
  const [hasVault, setHasVault] = useState(false);
  /** Accepted by the server; its key is handed over once the backup code is safe. */
  const [made, setMade] = useState<CreatedVault | null>(null);
  /** The same notes key was sealed anew: old copies of its seal still open. */
  const [isChanged, setChanged] = useState(false);
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState("");
  const [information, setInformation] = useState("");
  const formId = useId();
  const form = useRef<HTMLFormElement>(null);

  useEffect(() => {
    // An answer that arrives after the dialog has gone must not set state any more.
    let isOpen = true;
    steps.load().then(
      ({ enabled, vault }) => {
        if (!isOpen) return;
        setHasVault(vault !== null);
        // The first password is chosen once; a known one is asked for.
        const fitting = enabled ? "unlock" : "setup";
        // Looks at the mode as it is when the answer comes. Opened as `setup` with a password
        // already set, the form turns to `unlock`; somebody who has gone on to `forgot` meanwhile
        // stays there.
        setMode((now) => (now === "unlock" || now === "setup" ? fitting : now));
      },
      // Submitting asks again, and says what is wrong.
      () => {},
    );
    return () => {
      isOpen = false;
    };
  }, [steps]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each mode has its own first field
  useEffect(() => {
    if (form.current) focusFirst(form.current);
  }, [mode]);

  // The code is shown once: leaving is asked about.
  useEffect(() => {
    if (mode !== "backup" || desktop()) return;
    // Cancelling this event makes the browser ask before it leaves the page. The listener goes
    // again with the mode or the dialog.
    const stay = (event: Event) => event.preventDefault();
    window.addEventListener("beforeunload", stay);
    return () => window.removeEventListener("beforeunload", stay);
  }, [mode]);

  // Empties the password fields, so that what was typed to unlock is not taken over as a new
  // password. The reset code stays, and is still there after going back and forth. Messages are
  // cleared too, so a message for the next mode has to be set after this call.
  const changeMode = (next: Mode) => {
    setMode(next);
    setPassword("");
    setRepeat("");
    setError("");
    setInformation("");
  };

  // Failures end as text in the form instead of a rejection, so callers may drop the promise with
  // `void`. The button stays busy as long as the task runs, which includes the time that
  // `askToShow` waits for an answer.
  const run = async (task: () => Promise<void>) => {
    setBusy(true);
    setError("");
    setInformation("");
    try {
      await task();
    } catch (failure) {
      setError(notesLockErrorText(failure));
    } finally {
      setBusy(false);
    }
  };

  // The key is remembered before `onDone` hears of it, as the props promise. If remembering fails,
  // `onDone` is not called and `run` shows the error. Without a user there is nobody to remember
  // it for, and the key is handed over directly.
  const finish = async (key: CryptoKey) => {
    if (user) await rememberNotesKey(user.id, key);
    onDone(key);
  };

  // The new password already holds by now, so `onSet` is told at once, while the key itself is
  // held back in `made`.
  const showBackupCode = (vault: CreatedVault) => {
    setMade(vault);
    onSet?.();
    changeMode("backup");
  };

  const tasks: Record<Mode, () => Promise<void>> = {
    unlock: async () => {
      // Three outcomes: nothing means that a new password must be chosen, an object with a
      // `backupCode` is a vault just made, and anything else is the notes key itself.
      const opened = await steps.unlock(password);
      if (!opened) changeMode("upgrade");
      else if ("backupCode" in opened) showBackupCode(opened);
      else await finish(opened);
    },
    setup: async () => {
      const vault = await steps.setUp(password);
      if (vault) return showBackupCode(vault);
      // The mode has to change first, since `changeMode` would wipe the message set on the next
      // line.
      changeMode("unlock");
      setInformation(setElsewhere);
    },
    upgrade: async () => showBackupCode(await steps.upgrade(password)),
    forgot: async () => {
      showBackupCode(await steps.reset(code, password));
      // Reached only when the reset succeeded. `setup` and `upgrade` show their backup code
      // without the note about old copies.
      setChanged(true);
    },
    backup: async () => {
      // `made` is empty when the dialog was opened in this mode directly; submitting then does
      // nothing.
      if (made) await finish(made.key);
    },
  };

  const submitNotesPassword = (event: FormEvent<HTMLFormElement>) => {
    // Otherwise the browser would load the page anew, and the key in `made` would be gone with its
    // backup code.
    event.preventDefault();
    // The form is `noValidate`, so the browser holds nothing back itself; what `findMissing`
    // reports is shown as the error instead.
    const missing = findMissing(event.currentTarget);
    if (missing) return setError(missing);
    // These are the modes that show the second password field. In the others `repeat` is empty,
    // and comparing it would block every unlock.
    const needsRepeat = mode !== "unlock" && mode !== "backup";
    if (needsRepeat && password !== repeat) setError("The two passwords do not match");
    else void run(tasks[mode]);
  };

  // Runs through `run`, which clears older messages and shows failures. An answer of false is no
  // failure: it points to the backup code.
  const mailCode = async () => {
    const isMailed = await steps.mailCode();
    setInformation(
      isMailed
        ? "A code is on its way to your email. It works for one hour."
        : "This server cannot send email yet. Use your backup code instead.",
    );
  };

  // Also true in `backup`, where no password field is drawn. It picks the field's `key` as well,
  // so going from `unlock` to a new password gives a fresh input instead of the same one with
  // other settings.
  const isChoosing = mode !== "unlock";
  const lead = explanation(mode, purpose === "cloud");
  return (
    <Dialog
      kicker={purpose === "cloud" ? "Encrypted cloud" : "Password-locked notes"}
      title={modes[mode].title}
      onClose={mode === "backup" ? undefined : onClose}
      width={430}
      footer={
        <>
          {mode === "unlock" && (
            <button type="button" className="link-button notes-way" onClick={() => changeMode("forgot")}>
              Forgot notes password?
            </button>
          )}
          {mode === "forgot" && (
            <button type="button" className="link-button notes-way" onClick={() => changeMode("unlock")}>
              Back
            </button>
          )}
          <Button type="submit" form={formId} variant="primary" busy={busy}>
            {modes[mode].action}
          </Button>
        </>
      }
    >
      <form ref={form} id={formId} className="notes-form" noValidate onSubmit={submitNotesPassword}>
        {lead && <p className="form-note">{lead}</p>}
        {isShared && mode !== "backup" && (
          <p className="form-note">
            In this workspace the lock hides a page on the screen alone: other members open it with their own
            notes password, and the server can read it.
          </p>
        )}
        {mode === "backup" ? (
          <>
            <BackupCode code={made?.backupCode ?? ""} />
            {isChanged && (
              <p className="form-note">
                Somebody who knows your old password or backup code, and has an old copy of the server, can
                still read your notes.
              </p>
            )}
          </>
        ) : (
          <>
            {/* Keeps password managers from mistaking this password for that of the account. */}
            <input
              className="only-read-aloud"
              autoComplete="username"
              value={`${user?.email ?? ""} (notes)`}
              readOnly
              tabIndex={-1}
              aria-hidden="true"
            />
            {mode === "forgot" && (
              <ResetCodeField
                code={code}
                onChange={setCode}
                onMail={hasVault ? undefined : () => void run(mailCode)}
                busy={busy}
              />
            )}
            <TextField
              key={isChoosing ? "new" : "current"}
              type="password"
              dir="ltr"
              label={isChoosing ? "New notes password" : "Notes password"}
              hint={isChoosing ? "At least 8 characters." : undefined}
              minLength={isChoosing ? 8 : undefined}
              required
              autoComplete={isChoosing ? "new-password" : "current-password"}
              data-autofocus={mode === "forgot" ? undefined : true}
              value={password}
              onChange={(event) => setPassword(event.target.value)}
            />
            {isChoosing && (
              <TextField
                type="password"
                dir="ltr"
                label="Repeat the password"
                required
                autoComplete="new-password"
                value={repeat}
                onChange={(event) => setRepeat(event.target.value)}
              />
            )}
          </>
        )}
        {error && (
          <p role="alert" className="form-error">
            {error}
          </p>
        )}
        {information && (
          <p role="status" className="form-note">
            {information}
          </p>
        )}
      </form>
      {answer && (
        <ShowSecretDialog
          onAnswer={(mayShow) => {
            // `answer` is still the function from this render, so the question can be taken away
            // first and the waiting step gets its reply all the same.
            setAnswer(null);
            answer(mayShow);
          }}
        />
      )}
    </Dialog>
  );
}
