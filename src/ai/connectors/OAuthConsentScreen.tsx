/*
 * Asks the signed-in person whether an outside app may connect, and sends the answer to the
 * server. The request is read from the address once, the server describes the app behind it, and
 * only then can Allow or Cancel be pressed. Both go through decide, which posts the request
 * together with the answer and follows the redirect it gets back. If encrypted notes are to be
 * shared and no key is at hand, decide stops, opens the password dialog and is run again with the
 * key from there.
 */
import { useEffect, useRef, useState } from "react";
import { errorText } from "../../api/apiError.ts";
import type { AppDescription } from "../../api/contract/connectedApps.ts";
import { isRedirectAddress } from "../../api/redirectAddress.ts";
import { exportNotesKey } from "../../api/sealing.ts";
import { useAccount } from "../../cloud/account/accountContext.ts";
import "../../cloud/account/account.css";
import { NotesPasswordDialog } from "../../cloud/vault/NotesPasswordDialog.tsx";
import { recallNotesKey } from "../../cloud/vault/notesKeyCache.ts";
import { Button } from "../../ui/Button.tsx";
import { Logo } from "../../ui/brand/Logo.tsx";
import { useInFront } from "./useInFront.ts";
import "./consent.css";

/** What the app asks for stands in the address. */
const readRequest = () => Object.fromEntries(new URLSearchParams(window.location.search));

/** The page to which an app outside sends people: they see who asks, and allow it or not. */
export function OAuthConsentScreen() {
  const { api, user, teams } = useAccount();
  // Passing the function makes React read the address on the first render only, so the object
  // stays the same and the effect below does not ask again. A repeated parameter keeps its last
  // value: state=a&state=b gives b.
  const [request] = useState(readRequest);
  const [app, setApp] = useState<AppDescription | null>(null);
  const [error, setError] = useState("");
  const [isBusy, setBusy] = useState(false);
  const [sharesNotes, setSharesNotes] = useState(false);
  const [isUnlocking, setUnlocking] = useState(false);
  // Gets false until the app has been described; Allow is disabled as long as the result is false.
  const isSeen = useInFront(app !== null);
  // One encrypted workspace among several is enough to offer the checkbox.
  const hasEncryptedNotes = teams.some((team) => team.encrypted);
  const heading = useRef<HTMLHeadingElement>(null);
  // Moves the focus to the heading once, on mount; its tabIndex of -1 makes that possible without
  // adding a tab stop.
  useEffect(() => heading.current?.focus(), []);

  useEffect(() => {
    let isShown = true;
    // A missing parameter is sent as an empty string, and the server's refusal is then shown.
    // After a failure app stays null, so neither Allow nor Cancel can be used.
    const { client_id = "", redirect_uri = "" } = request;
    api.get(`/api/oauth/client?${new URLSearchParams({ client_id, redirect_uri })}`).then(
      (answer) => isShown && setApp(answer as AppDescription),
      (failure: unknown) => isShown && setError(errorText(failure)),
    );
    return () => {
      isShown = false;
    };
  }, [api, request]);

  // The dialog passes unlocked on the second run; the buttons leave it out.
  const decide = async (approve: boolean, unlocked?: CryptoKey) => {
    setBusy(true);
    setError("");
    try {
      // All three must hold, so Cancel sends no key even while the box is ticked.
      const givesKey = approve && sharesNotes && hasEncryptedNotes;
      // A key just unlocked comes before the one remembered on this device.
      const key = givesKey ? (unlocked ?? (user && (await recallNotesKey(user.id)))) : null;
      // Leaves before anything is posted. Busy is released, so that closing the dialog without a
      // key returns to a usable page.
      if (givesKey && !key) {
        setUnlocking(true);
        setBusy(false);
        return;
      }
      // The parameters are spread first, so an approve or notesKey in the address cannot replace
      // the values set here.
      const { redirect } = (await api.post("/api/oauth/authorize", {
        ...request,
        approve,
        notesKey: key ? await exportNotesKey(key) : undefined,
      })) as { redirect: string };
      // Checked before the page is moved; a refused address ends in the catch below and shows as
      // an error.
      if (!isRedirectAddress(redirect)) throw new Error("No place to return to");
      // For an http or https address busy stays set while the page is being left, which keeps
      // Cancel disabled meanwhile.
      window.location.assign(redirect);
      // An app of its own opens beside this page, which stays.
      if (!/^https?:/i.test(redirect)) setBusy(false);
    } catch (failure) {
      setError(errorText(failure));
      setBusy(false);
    }
  };

  return (
    <main className="account-screen">
      <div className="account-column consent">
        <Logo />
        <h1 ref={heading} tabIndex={-1}>
          {app ? `Connect ${app.name} to Ruvel?` : "Connect an app to Ruvel"}
        </h1>
        {app && (
          <p className="account-lead">
            {`It will be able to search, read and change pages and databases in your Connected workspaces, as ${user?.name}. You can disconnect it any time in Settings → AI connectors.`}
          </p>
        )}
        <div className="consent-card">
          {error && (
            <p role="alert" className="form-error">
              {error}
            </p>
          )}
          {app && hasEncryptedNotes && (
            <label className="checkbox-row consent-notes">
              <input
                type="checkbox"
                className="checkbox"
                checked={sharesNotes}
                disabled={isBusy}
                aria-describedby="consent-notes-hint"
                onChange={(event) => setSharesNotes(event.target.checked)}
              />
              <span>
                <span>Also read and change my encrypted notes</span>
                <span id="consent-notes-hint" className="field-hint">
                  Ruvel's server keeps a copy of your notes key for this app, so it can open them until you
                  disconnect it. Left off, they stay readable only on your devices.
                </span>
              </span>
            </label>
          )}
          {app && <p className="consent-return">{`You will return to ${app.redirectHost}.`}</p>}
          <Button variant="primary" disabled={!isSeen} busy={isBusy} onClick={() => void decide(true)}>
            Allow
          </Button>
        </div>
        <p className="account-links">
          <button
            type="button"
            className="link-button"
            disabled={!app || isBusy}
            onClick={() => void decide(false)}
          >
            Cancel
          </button>
          <button type="button" className="link-button" onClick={() => window.location.assign("/")}>
            Open Ruvel instead
          </button>
        </p>
      </div>
      {isUnlocking && (
        <NotesPasswordDialog
          initial="unlock"
          purpose="cloud"
          onDone={(key) => {
            // The key is handed on as an argument, so this run does not depend on the device
            // having remembered it.
            setUnlocking(false);
            void decide(true, key);
          }}
          onClose={() => setUnlocking(false)}
        />
      )}
    </main>
  );
}
