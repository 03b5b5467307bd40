/*
 * Tells where the open workspace's pages are kept and runs the export and import actions passed in
 * by the parent. The three exchange entries share one action state, so while one runs the others
 * are disabled, and a finished one shows its done state briefly before the effect clears it. A
 * shared team workspace loses the storage location and backup import entries, and some entries
 * work only where the desktop shell provides the matching function.
 */
import { Download, FileInput, FolderOpen, Upload } from "lucide-react";
import { useEffect, useState } from "react";
import type { TeamRecord } from "../../api/contract/records.ts";
import { useAccount } from "../../cloud/account/accountContext.ts";
import type { Workspace } from "../../model/records.ts";
import { desktop } from "../../platform/shell.ts";
import { lockedCloudText, useCloudLocked } from "../gate/cloudLock.ts";
import { SettingsAction } from "./SettingsAction.tsx";

/** What goes out of the open workspace and into it. Each says itself how that went, and answers whether it is done. */
export interface ExchangeActions {
  /**
   * A failure or a cancelled choice should resolve to false instead of rejecting, because the pane
   * leaves its running state only when an answer arrives.
   */
  onExport(): Promise<boolean>;
  onImport(): Promise<boolean>;
  onImportNotion(): Promise<boolean>;
}

interface ImportExportPaneProps extends ExchangeActions {
  workspace: Workspace;
  team: TeamRecord | null;
}

/**
 * Milliseconds that a finished action keeps its done state.
 */
const checkTime = 2200;

/** Where the pages of the open workspace are, and how they come out and in. */
export function ImportExportPane({ workspace, team, ...actions }: ImportExportPaneProps) {
  const { user } = useAccount();
  // Null means idle. A single value for the three actions means that at most one can be running or
  // done at a time.
  const [action, setAction] = useState<{ name: keyof ExchangeActions; state: "running" | "done" } | null>(
    null,
  );
  const isDone = action?.state === "done";
  // Depends on isDone and not on the whole action. Starting another action 1000 ms after one
  // finished turns isDone false, so the cleanup cancels the pending timer before it can wipe the
  // new running state.
  useEffect(() => {
    if (!isDone) return;
    const timer = setTimeout(() => setAction(null), checkTime);
    return () => clearTimeout(timer);
  }, [isDone]);

  // Builds the props an entry needs from the name of its action. A running action disables each
  // entry built here, but only the entry with the same name receives the state to display.
  const exchange = (name: keyof ExchangeActions, isPossible = true) => ({
    disabled: !isPossible || action?.state === "running",
    state: action?.name === name ? action.state : undefined,
    onRun: async () => {
      setAction({ name, state: "running" });
      // True leads to the done state and so to the timer; false goes straight back to idle without
      // a sign of success.
      setAction((await actions[name]()) ? { name, state: "done" } : null);
    },
  });
  // No team and a personal team both count as not shared.
  const isShared = team !== null && team.kind !== "personal";
  // Outside the desktop app the empty object leaves both names undefined, which switches the hints
  // and disables the two entries. importWorkspace is only tested for presence here; the import
  // itself runs through onImport.
  const { revealWorkspace: reveal, importWorkspace } = desktop() ?? {};
  const onlyOnDesktop = "Available in the desktop app";
  const count = Object.keys(workspace.pages).length;
  return (
    <section className="settings-content">
      <h2>Import & export</h2>
      <div className="settings-home">
        <Home team={team} />
        <p className="field-hint">
          {count === 1 ? "1 page in this workspace." : `${count.toLocaleString()} pages in this workspace.`}
        </p>
      </div>
      <div className="settings-actions">
        {!isShared && (
          <SettingsAction
            icon={FolderOpen}
            label="Open storage location"
            hint={reveal ? "Reveal workspace.json in File Explorer" : onlyOnDesktop}
            disabled={!reveal || !user}
            onRun={() => user && void reveal?.(user.id)}
          />
        )}
        <SettingsAction
          icon={Download}
          label="Export a backup"
          hint="Save all pages with their pictures as a JSON file. Attached files are not in it."
          {...exchange("onExport")}
        />
        {!isShared && (
          <SettingsAction
            icon={Upload}
            label="Import a backup"
            hint={importWorkspace ? "Replace this workspace with a Ruvel backup" : onlyOnDesktop}
            {...exchange("onImport", importWorkspace !== undefined)}
          />
        )}
        <SettingsAction
          icon={FileInput}
          label="Import from Notion"
          hint="Add pages from a Notion “Markdown & CSV” export (.zip)"
          {...exchange("onImportNotion")}
        />
      </div>
    </section>
  );
}

function Home({ team }: { team: TeamRecord | null }) {
  const isCloudLocked = useCloudLocked();
  if (team && team.kind !== "personal") {
    return (
      <>
        <h3>{`Shared with ${team.name}`}</h3>
        <p className="field-hint">
          These pages are stored on the Ruvel server, so integrations and shared pages can reach them, and
          they sync between everyone who has access.
        </p>
      </>
    );
  }
  // Reached with no team or a personal one. A personal team whose cloud is locked gets the device
  // heading with the lock text, while no team at all gets the sentence about nothing being
  // uploaded.
  return team && !isCloudLocked ? (
    <>
      <h3>Synced to your cloud</h3>
      <p className="field-hint">
        Your pages are saved on this device first, so they work offline, and sync encrypted to your Ruvel
        cloud.
      </p>
    </>
  ) : (
    <>
      <h3>Saved on this device</h3>
      <p className="field-hint">
        {team ? lockedCloudText(team) : "Your pages are saved on this device and are not uploaded anywhere."}
      </p>
    </>
  );
}
