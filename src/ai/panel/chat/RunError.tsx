/*
 * Shows the error of the run in view, with a way to the settings or a report where these apply.
 * The error's text decides on the first, the account and the pause on the second. Without an error
 * it draws nothing.
 */
import { useState } from "react";
import { useAccount } from "../../../cloud/account/accountContext.ts";
import { Button } from "../../../ui/Button.tsx";
import { reportAgentError } from "../desk/reportAgentError.ts";
import { useDesk, useDeskState, useRun } from "../desk/useDesk.ts";

/** Why the last run ended, and what helps. */
export function RunError() {
  const desk = useDesk();
  const { user } = useAccount();
  const error = useRun((run) => run.error);
  const isPaused = useRun((run) => run.isPaused);
  // The desk remembers the text that was sent, so this outlasts a remount. A later error with the
  // very same words counts as sent, too.
  const isReported = useDeskState(({ reportedError }) => reportedError === error);
  const [isSending, setSending] = useState(false);
  // Stays below the hooks: React needs them to run in the same order at each render.
  if (!error) return null;
  const send = async () => {
    setSending(true);
    await reportAgentError(desk);
    setSending(false);
  };
  // Found anywhere and in any case: "Invalid API Key" and "Error 401" both offer the settings.
  const isAboutKey = /key|401|403/i.test(error);
  const canReport = !isPaused && user !== null;
  return (
    <div className="agent-error" data-paused={isPaused || undefined}>
      <p role={isPaused ? "status" : "alert"}>{error}</p>
      {(isAboutKey || (canReport && !isReported)) && (
        <div>
          {isAboutKey && <Button onClick={() => desk.set({ view: "settings" })}>Open settings</Button>}
          {canReport && !isReported && (
            <Button variant="quiet" busy={isSending} onClick={() => void send()}>
              Send this error to Ruvel
            </Button>
          )}
        </div>
      )}
      {canReport && (
        <small>
          {isReported
            ? "Sent to the Ruvel team. Thank you."
            : "Sends the error, your last request and the failed steps to help us improve Ruvel AI. Nothing else from your notes."}
        </small>
      )}
    </div>
  );
}
