import { useEffect, useState } from "react";
import { apiPath } from "../../api/apiClient.ts";
import type { StorageUse, TeamRecord } from "../../api/contract/records.ts";
import { useAccount } from "../../cloud/account/accountContext.ts";
import { useRequest } from "../../cloud/account/useRequest.ts";
import { prepareCloudSyncTurnOff } from "../../cloud/sync/cloudTurnOff.ts";
import { formatByteSize } from "../../model/byteSize.ts";
import type { DesktopBridge } from "../../platform/desktopBridge.ts";
import { desktop } from "../../platform/shell.ts";
import { Button } from "../../ui/Button.tsx";
import { ConfirmDialog } from "../../ui/dialog/ConfirmDialog.tsx";

/** Where the cloud copy of the open workspace begins, shows its size and ends. */
export function CloudPane({ team }: { team: TeamRecord | null }) {
  const bridge = desktop();
  return (
    <section className="settings-content">
      <h2>Cloud sync & storage</h2>
      {team ? <StorageInUse teamId={team.id} /> : <CloudSyncOffer />}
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

function CloudSyncOffer() {
  const { user, openDialog } = useAccount();
  return (
    <div className="settings-block">
      <h3>Private cloud</h3>
      <p className="field-hint">Your notes on every device, encrypted with a password only you know.</p>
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

function StorageInUse({ teamId }: { teamId: string }) {
  const { api } = useAccount();
  const [use, setUse] = useState<StorageUse | null>(null);
  useEffect(() => {
    let isShown = true;
    api.get(apiPath`/api/teams/${teamId}/storage`).then(
      (answer) => isShown && setUse(answer as StorageUse),
      // The size is only good to know: without an answer nothing is said about it.
      () => {},
    );
    return () => {
      isShown = false;
    };
  }, [api, teamId]);
  if (!use) return null;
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
    </div>
  );
}

function TurnOffCloudSync({ team, bridge }: { team: TeamRecord; bridge: Partial<DesktopBridge> }) {
  const { api, dropTeam, closeDialog, notify } = useAccount();
  const { busy, error, run } = useRequest();
  const [asks, setAsks] = useState(false);
  const turnOff = () =>
    run(async () => {
      const finish = await prepareCloudSyncTurnOff(team.id, bridge);
      await api.deleteTeam(team.id, team.name);
      dropTeam(team.id);
      finish();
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
