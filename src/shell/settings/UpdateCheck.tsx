/*
 * Offers a check for updates where the desktop bridge has one, and renders nothing elsewhere. The
 * state goes from "idle" to "checking" to the answer, whose sentence then replaces the button for
 * as long as the component stays mounted.
 */
import { useState } from "react";
import type { UpdateState } from "../../platform/desktopBridge.ts";
import { desktop } from "../../platform/shell.ts";

const updateCheckTexts: Record<UpdateState, { text: string }> = {
  latest: { text: "You're up to date" },
  downloading: { text: "Downloading — you'll be asked to install" },
  unavailable: { text: "Updates come from where you installed Ruvel" },
  failed: { text: "Couldn't check. Try again later" },
};

/** Asks the desktop program whether there is a newer one. */
export function UpdateCheck() {
  const [state, setState] = useState<UpdateState | "idle" | "checking">("idle");
  const checkForUpdates = desktop()?.checkForUpdates;
  if (!checkForUpdates) return null;
  if (state !== "idle" && state !== "checking") return <span>{updateCheckTexts[state].text}</span>;
  return (
    <button
      type="button"
      className="link-button"
      disabled={state === "checking"}
      onClick={() => {
        setState("checking");
        // A rejected call ends as "failed", so the button can't stay disabled on "Checking…".
        checkForUpdates().then(setState, () => setState("failed"));
      }}
    >
      {state === "checking" ? "Checking…" : "Check for updates"}
    </button>
  );
}
