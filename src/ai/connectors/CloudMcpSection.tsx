/*
 * Takes a signed-in person through connecting an AI app over the server, and manages the
 * connections and the personal link that already exist. Without a user only a note is drawn, so
 * the requests start once there is an account. On mount the steps ask for the state of the link
 * and for the connected apps. After that each button sends one request through the shared run and
 * then adjusts the local state by hand, without loading again. The app chosen in the list changes
 * the instructions alone and is not sent anywhere.
 */
import { Fragment, useEffect, useState } from "react";
import { apiPath } from "../../api/apiClient.ts";
import type { ConnectedApp } from "../../api/contract/connectedApps.ts";
import { openLink } from "../../api/links.ts";
import { useAccount } from "../../cloud/account/accountContext.ts";
import { useRequest } from "../../cloud/account/useRequest.ts";
import { serverBaseUrl } from "../../platform/serverAddress.ts";
import { Button } from "../../ui/Button.tsx";
import { CopyRow } from "../../ui/CopyButton.tsx";
import { Select } from "../../ui/fields/Select.tsx";
import { ConnectStep } from "./ConnectStep.tsx";
import { remoteConnectorSetups, type StepPiece } from "./connectorSetups.ts";

const mcpPath = "/api/mcp";
/**
 * The list needs just id and label; the steps are looked up again by id when an app is chosen.
 */
const apps = remoteConnectorSetups.map(({ id, label }) => ({ value: id, label }));

/** Connects AI apps in the browser and on phones, through the server. */
export function CloudMcpSection() {
  // The state lives in CloudSteps, so this early return skips no hooks. Signing out unmounts the
  // steps and drops a freshly made link with them.
  if (useAccount().user) return <CloudSteps />;
  return (
    <p className="form-note">
      <span>Cloud connectors reach your synced notes from AI apps in the browser and on your phone.</span>{" "}
      <span>Sign in and turn on Cloud Sync to use them.</span>
    </p>
  );
}

function CloudSteps() {
  const { api } = useAccount();
  // One request state serves all three actions: while one runs, their buttons are disabled, and
  // their failures share one alert.
  const { busy: isBusy, error, run } = useRequest();
  // Has to be an id from remoteConnectorSetups, or the lookup below finds no steps and no label.
  const [appId, setAppId] = useState("claude");
  const [connected, setConnected] = useState<readonly ConnectedApp[]>([]);
  // Says that the server has a link, whereas newLink holds its text only if it was made since this
  // mount. True with an empty newLink therefore shows the note that a link is active.
  const [hasLink, setHasLink] = useState(false);
  /** Shown once, right after it was made. */
  const [newLink, setNewLink] = useState("");

  useEffect(() => {
    // Cleared on unmount or when api changes, so that a late answer does not write into state that
    // is no longer current.
    let isShown = true;
    // The comma in the type parameter keeps TSX from reading it as a tag. A failed request is
    // dropped without a message, which leaves the starting values: no link and no apps.
    const ask = <Answer,>(path: string, take: (answer: Answer) => void) =>
      api.get(path).then(
        (answer) => isShown && take(answer as Answer),
        () => {},
      );
    void ask<{ active: boolean }>("/api/mcp-token", ({ active }) => setHasLink(active));
    void ask<{ apps: ConnectedApp[] }>("/api/oauth/grants", (answer) => setConnected(answer.apps));
    return () => {
      isShown = false;
    };
  }, [api]);

  const disconnect = ({ id }: ConnectedApp) =>
    run(async () => {
      // The entry leaves the list after the server has answered; if the request is rejected the
      // next line is not reached and the app stays listed.
      await api.del(apiPath`/api/oauth/grants/${id}`);
      setConnected((list) => list.filter((app) => app.id !== id));
    });
  const makeLink = () =>
    run(async () => {
      // Also used to replace a link. The address comes back in this answer alone; the request on
      // mount tells no more than whether a link is active.
      const { url } = (await api.post("/api/mcp-token")) as { url: string };
      setNewLink(url);
      setHasLink(true);
    });
  const turnOff = () =>
    run(async () => {
      // Both states are cleared together: with newLink left in place, the copy row would go on
      // offering a link that has been turned off.
      await api.del("/api/mcp-token");
      setNewLink("");
      setHasLink(false);
    });

  const app = remoteConnectorSetups.find(({ id }) => id === appId);
  return (
    <>
      <p className="form-note">
        For AI apps in the browser and on your phone. Encrypted workspaces and password-locked pages stay
        private.
      </p>
      <ol className="connect-steps">
        <ConnectStep title="Copy the Ruvel address">
          <CopyRow label="The Ruvel address" text={(serverBaseUrl() || window.location.origin) + mcpPath} />
        </ConnectStep>
        <ConnectStep title="Add it to your AI app">
          <Select aria-label="AI app" value={appId} options={apps} onChange={setAppId} />
          <p className="form-note">
            {app?.steps.map((piece, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: the pieces of a step never change
              <Fragment key={index}>{drawPiece(piece)}</Fragment>
            ))}
          </p>
        </ConnectStep>
        <ConnectStep title="Sign in to Ruvel">
          <p className="form-note">
            {`${app?.label} opens a Ruvel sign-in window. Sign in and choose Allow. Connected apps show up below.`}
          </p>
        </ConnectStep>
      </ol>
      {error && (
        <p role="alert" className="form-error">
          {error}
        </p>
      )}
      {connected.length > 0 && (
        <div className="settings-block">
          <h3>Connected apps</h3>
          <ul className="connected-apps">
            {connected.map((one) => (
              <li key={one.id}>
                <span>
                  <span dir="auto">{one.name}</span>
                  {one.encryptedNotes && <span> · Can read encrypted notes</span>}
                </span>
                <Button variant="quiet" disabled={isBusy} onClick={() => void disconnect(one)}>
                  Disconnect
                </Button>
              </li>
            ))}
          </ul>
        </div>
      )}
      <div className="settings-block">
        <h3>Apps without sign-in</h3>
        <p className="form-note">
          For the Grok and OpenAI APIs or your own scripts: make a personal link and use it as the server
          address.
        </p>
        {newLink && (
          <div role="status" className="new-link">
            <p>Copy it now; it is shown once. Anyone with this link can reach your notes.</p>
            <CopyRow label="Personal link" text={newLink} />
          </div>
        )}
        {hasLink && !newLink && (
          <p className="form-note">A link is active. Making a new one stops the old one.</p>
        )}
        <div className="connect-actions">
          <Button disabled={isBusy} onClick={() => void makeLink()}>
            {hasLink ? "Make a new link" : "Make a link"}
          </Button>
          {hasLink && (
            <Button variant="quiet" disabled={isBusy} onClick={() => void turnOff()}>
              Turn off
            </Button>
          )}
        </div>
      </div>
    </>
  );
}

/**
 * Strings have to be sorted out first, because the in operator throws on a plain string. A piece
 * with code, such as /mcp auth ruvel, becomes a code element, and what remains has a label and an
 * href.
 */
function drawPiece(piece: StepPiece) {
  if (typeof piece === "string") return piece;
  if ("code" in piece) return <code dir="ltr">{piece.code}</code>;
  return (
    <button type="button" className="link-button" dir="ltr" onClick={() => void openLink(piece.href)}>
      {piece.label}
    </button>
  );
}
