import { X } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import { useAccount } from "../../cloud/account/accountContext.ts";
import { Button } from "../../ui/Button.tsx";
import { Checkbox } from "../../ui/fields/Checkbox.tsx";
import { IconButton } from "../../ui/IconButton.tsx";
import { openInApp, readOpenInAppChoice, saveOpenInAppChoice } from "./openInApp.ts";
import "./openInApp.css";

interface OpenInAppPromptProps {
  /** Empty while no page is selected. */
  pageId: string;
  workspaceId: string;
}

/** Offers the desktop app to people who read in a browser on a system that has one. */
export function OpenInAppPrompt({ pageId, workspaceId }: OpenInAppPromptProps) {
  const [choice, setChoice] = useState(readOpenInAppChoice);
  const [wasPressed, setPressed] = useState(false);
  const hasOpened = useRef(false);
  const canDownload = useAccount().config?.windowsApp === true;
  useEffect(() => {
    if (choice !== "always" || !pageId || hasOpened.current) return;
    hasOpened.current = true;
    openInApp(pageId, workspaceId);
  }, [choice, pageId, workspaceId]);

  const choose = (next: typeof choice) => {
    saveOpenInAppChoice(next);
    setChoice(next);
  };
  // Whoever chose the app before has it, also from a server that does not offer it.
  if (choice === "dismissed" || (!canDownload && choice !== "always" && !wasPressed)) return null;
  return (
    <div role="dialog" aria-label="Open in Ruvel's desktop app" className="open-in-app">
      <div className="open-in-app-head">
        <h2>Open in Ruvel's desktop app?</h2>
        <IconButton icon={X} label="Close" onClick={() => choose("dismissed")} />
      </div>
      {wasPressed && <p>Allow "Open Ruvel" in the box at the top of your browser.</p>}
      {canDownload && (
        <p>
          <span>Don't have the app? </span>
          <a href="/download/windows">Download</a>
        </p>
      )}
      <Checkbox
        label="Always open in app"
        checked={choice === "always"}
        onChange={(isAlways) => choose(isAlways ? "always" : null)}
      />
      <Button
        variant="primary"
        onClick={() => {
          setPressed(true);
          openInApp(pageId, workspaceId);
        }}
      >
        Open in app
      </Button>
    </div>
  );
}
