/*
 * Offers cloud sync when the open workspace has no team, and otherwise shows the team's storage
 * use. Turning sync off appears only to the owner of a personal team, and works only where the
 * desktop bridge is present; elsewhere a hint points to the desktop app. Freeing space and turning
 * off both go through useRequest, which supplies the busy state of the button and the error shown
 * below it.
 */
import { useEffect, useState } from "react";
import { apiPath } from "../../api/apiClient.ts";
import type { StorageUse, TeamRecord } from "../../api/contract/records.ts";
import { useAccount } from "../../cloud/account/accountContext.ts";
import { useRequest } from "../../cloud/account/useRequest.ts";
import { turnOffCloudSync } from "../../cloud/sync/cloudTurnOff.ts";
import { cleanUpStorage } from "../../cloud/sync/storageCleanup.ts";
import { formatByteSize } from "../../model/byteSize.ts";
import type { DesktopBridge } from "../../platform/desktopBridge.ts";
import { desktop } from "../../platform/shell.ts";
import { Button } from "../../ui/Button.tsx";
import { ConfirmDialog } from "../../ui/dialog/ConfirmDialog.tsx";

/** Where the cloud copy of the open workspace begins, shows its size and ends. */
export function CloudPane({ team }: { team: TeamRecord | null }) {
  // Turning off needs the bridge as an argument, so its presence decides between the button and
  // the hint.
  const bridge = desktop();
  return (
    <section className="settings-content">
      <h2>Cloud sync & storage</h2>
      {team ? <StorageInUse team={team} /> : <CloudSyncOffer />}
      {team?.kind === "personal" && team.role === "owner" && (
        <div className="settings-block">
          <h3>Turn off cloud sync</h3>
          {bridge ? (
            <TurnOffCloudSync team={team} bridge={bridge} />
          ) : (
            <p className="field-hint">
              Turn cloud sync off from the Ruvel desktop app, where your notes stay on the device.
            </p>
          )}
        </div>
      )}
    </section>
  );
}

/**
 * Without a signed-in user the description stands alone, and the button is left out.
 */
function CloudSyncOffer() {
  const { user, openDialog } = useAccount();
  return (
    <div className="settings-block">
      <h3>Private cloud</h3>
      <p className="field-hint">
        Your notes on every device, encrypted with a password only you know, plus AI connectors for Claude,
        ChatGPT, Gemini and Grok in the browser and on your phone.
      </p>
      {user && (
        <div>
          <Button
            variant="primary"
            onClick={() => openDialog({ kind: "create-team", workspace: "personal" })}
          >
            Turn on cloud sync
          </Button>
        </div>
      )}
    </div>
  );
}

/**
 * Stays empty until the storage request has answered, so the button for freeing space waits for
 * the figures too.
 */
function StorageInUse({ team }: { team: TeamRecord }) {
  const { api, notify } = useAccount();
  const { busy, error, run } = useRequest();
  const [use, setUse] = useState<StorageUse | null>(null);
  useEffect(() => {
    // Each run of the effect has its own flag. An answer that comes after the pane has closed, or
    // after the team has changed, finds it false and is dropped instead of overwriting newer
    // figures.
    let isShown = true;
    api.get(apiPath`/api/teams/${team.id}/storage`).then(
      (answer) => isShown && setUse(answer as StorageUse),
      // The size is only good to know: without an answer nothing is said about it.
      () => {},
    );
    return () => {
      isShown = false;
    };
  }, [api, team.id]);
  if (!use) return null;

  // When the cleanup fails, the lines after it don't run: the old figures stay and no success
  // message appears.
  const freeUp = () =>
    run(async () => {
      // The answer carries the new figures next to the count, so the size is updated without a
      // second storage request. A missing count is taken as 0.
      const { marked = 0, ...left } = await cleanUpStorage(api, team);
      setUse(left);
      // With marked at 1 this reads "1 unused file", with 3 "3 unused files"; at 0 the text is
      // built but the other message is shown.
      const files = `${marked} unused ${marked === 1 ? "file" : "files"} will be deleted in 30 days`;
      notify(marked > 0 ? files : "Nothing to free up: every stored file is in use");
    });
  // Everybody who gets here sees the sizes, but only owners and admins get the button. The held
  // amount has its own lines, and just when it is above zero.
  return (
    <div className="settings-block">
      <h3>Cloud storage</h3>
      <p className="field-hint">{`${formatByteSize(use.used)} of ${formatByteSize(use.quota)} used`}</p>
      {use.held > 0 && (
        <>
          <h3>Unused, deleting soon</h3>
          <p className="field-hint">{`${formatByteSize(use.held)} (kept 30 days, not counted)`}</p>
        </>
      )}
      {(team.role === "owner" || team.role === "admin") && (
        <>
          <p className="field-hint">
            Files and pictures no page uses stop counting, and are deleted after 30 days unless something uses
            them again.
          </p>
          <div>
            <Button busy={busy} onClick={() => void freeUp()}>
              Free up space
            </Button>
          </div>
        </>
      )}
      {error && (
        <p role="alert" className="form-error">
          {error}
        </p>
      )}
    </div>
  );
}

/**
 * Asks before it deletes: the button merely opens the confirmation, and turnOff starts from there.
 */
function TurnOffCloudSync({ team, bridge }: { team: TeamRecord; bridge: Partial<DesktopBridge> }) {
  const { api, dropTeam, closeDialog, notify } = useAccount();
  const { busy, error, run } = useRequest();
  const [asks, setAsks] = useState(false);
  const turnOff = () =>
    run(async () => {
      // Dropping the team from the account is handed over as a callback, so turnOffCloudSync
      // decides when it happens. The dialog closes and the success message appears only once the
      // whole call has resolved; if it rejects, the pane stays open and can show the error.
      await turnOffCloudSync(team, api, bridge, () => dropTeam(team.id));
      closeDialog();
      notify("Cloud sync is off. Your notes are still on this device.");
    });
  return (
    <>
      <p className="field-hint">
        <span>The encrypted cloud copy is deleted. </span>
        <span>Your notes stay on this device, but your other devices and the web app stop syncing.</span>
      </p>
      <div>
        <Button variant="danger" busy={busy} onClick={() => setAsks(true)}>
          Turn off cloud sync
        </Button>
      </div>
      {error && (
        <p role="alert" className="form-error">
          {error}
        </p>
      )}
      {asks && (
        <ConfirmDialog
          title="Turn off cloud sync and delete the cloud copy of your notes?"
          message="The notes on this device are kept."
          action="Turn off"
          isDangerous
          onConfirm={() => void turnOff()}
          onClose={() => setAsks(false)}
        />
      )}
    </>
  );
}
