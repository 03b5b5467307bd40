/*
 * Switches the desktop program's local connection on and off and shows the set-up text for the
 * chosen app. One McpStatus drives the whole view: it is read on mount and then replaced by the
 * answer to each change. The later steps wait until the connection is both enabled and running.
 * Asking for a new token goes through a confirmation and then down the same path as the switch.
 */
import { useEffect, useId, useState } from "react";
import type { McpControls, McpStatus } from "../../platform/desktopBridge.ts";
import { desktop } from "../../platform/shell.ts";
import { Button } from "../../ui/Button.tsx";
import { CopyButton } from "../../ui/CopyButton.tsx";
import { ConfirmDialog } from "../../ui/dialog/ConfirmDialog.tsx";
import { Select } from "../../ui/fields/Select.tsx";
import { Switch } from "../../ui/fields/Switch.tsx";
import { ConnectStep } from "./ConnectStep.tsx";
import { type LocalAppId, mcpClientSetups, mcpSetupSnippet } from "./connectorSetups.ts";

const apps = mcpClientSetups.map(({ id, label }) => ({ value: id, label }));

/** Connects AI apps on the same computer, through the desktop program. */
export function LocalMcpSection() {
  // Missing outside the desktop program. The steps take it as a prop, so they can rely on it being
  // there.
  const mcp = desktop()?.mcp;
  if (mcp) return <LocalSteps mcp={mcp} />;
  return (
    <p className="form-note">
      Local connections need the Ruvel desktop app. In the browser, use the Cloud tab.
    </p>
  );
}

function LocalSteps({ mcp }: { mcp: McpControls }) {
  // Null until the first answer. Nothing is drawn before that, nor if the first request fails.
  const [status, setStatus] = useState<McpStatus | null>(null);
  const [appId, setAppId] = useState<LocalAppId>("claude-desktop");
  const [isBusy, setBusy] = useState(false);
  const [isAsking, setAsking] = useState(false);
  /** Grows with each change of switch or token: what was copied before is out of date. */
  const [changes, setChanges] = useState(0);
  const switchLabel = useId();

  useEffect(() => {
    // Keeps an answer that comes after unmounting from being stored.
    let isShown = true;
    mcp.status().then(
      (answer) => isShown && setStatus(answer),
      () => {},
    );
    return () => {
      isShown = false;
    };
  }, [mcp]);

  // Takes a call that is already under way, from the switch or from a new token. The count grows
  // at once, before the answer, and as part of the CopyButton's key it makes React mount a new
  // button without the old one's state.
  const change = (call: Promise<McpStatus>) => {
    setBusy(true);
    setChanges((count) => count + 1);
    // A rejected call leaves the last status standing. Since the rejection is handled before
    // finally, the controls are released either way.
    call.then(setStatus, () => {}).finally(() => setBusy(false));
  };

  // Has to stay below the hooks, which must run in the same order on each render.
  if (!status) return null;
  // Enabled alone is not enough: with enabled true and running false the switch shows on, a status
  // error can appear under it, and the later steps still wait.
  const isLive = status.enabled && status.running;
  const app = mcpClientSetups.find(({ id }) => id === appId);
  // Built from the current status on each render, so a new token shows up as soon as its answer is
  // stored. While the connection is not live it is empty, and the token does not stand in the
  // page.
  const snippet = isLive ? mcpSetupSnippet(appId, status) : "";
  return (
    <>
      <p className="form-note">
        For AI apps installed on this computer: Claude Desktop, Claude Code, Gemini CLI, Kimi Code, Cursor and
        others. Your notes go only to the app you connect, and Ruvel needs to be open.
      </p>
      <ol className="connect-steps">
        <ConnectStep title="Turn it on">
          <div className="connect-switch">
            <span>
              <span id={switchLabel}>Allow AI apps on this computer</span>
              <span className="field-hint">Off until you turn it on.</span>
            </span>
            <Switch
              labelledBy={switchLabel}
              on={status.enabled}
              disabled={isBusy}
              onChange={(on) => change(mcp.setEnabled(on))}
            />
          </div>
          {status.error && (
            <p role="alert" className="form-error">
              {status.error}
            </p>
          )}
        </ConnectStep>
        <ConnectStep title="Pick your AI app" isWaiting={!isLive}>
          <Select<LocalAppId>
            aria-label="AI app"
            value={appId}
            options={apps}
            disabled={!isLive}
            onChange={setAppId}
          />
        </ConnectStep>
        <ConnectStep title="Copy the setup into it" isWaiting={!isLive}>
          {isLive && (
            <>
              <p className="form-note">{app?.where}</p>
              {/* biome-ignore lint/a11y/noNoninteractiveTabindex: long lines are scrolled with the keyboard, too */}
              <pre className="connect-snippet" dir="ltr" tabIndex={0}>
                {snippet}
              </pre>
              <div className="connect-actions">
                <CopyButton key={`${changes} ${appId}`} text={snippet} />
                <Button variant="quiet" disabled={isBusy} onClick={() => setAsking(true)}>
                  New token
                </Button>
              </div>
              <p className="field-hint">
                The token lets any program on this computer reach your notes. Keep it private.
              </p>
            </>
          )}
        </ConnectStep>
        <ConnectStep title="Restart and try it" isWaiting={!isLive}>
          {isLive && (
            <p className="form-note">
              <span>{app?.after}</span> <span>Then ask it something like “search my Ruvel notes for…”.</span>
            </p>
          )}
        </ConnectStep>
      </ol>
      {isAsking && (
        <ConfirmDialog
          title="Make a new token?"
          message="Apps set up with the old one stop working until you update them."
          action="New token"
          onConfirm={() => change(mcp.newToken())}
          onClose={() => setAsking(false)}
        />
      )}
    </>
  );
}
