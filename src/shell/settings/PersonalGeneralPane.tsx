/*
 * Renames a personal workspace and, when a private space is active, offers its deletion. A rename
 * goes to the cloud team first, if there is one, and then to the local workspace, with a notice at
 * the end or an error text on failure.
 */
import { useState } from "react";
import type { TeamRecord } from "../../api/contract/records.ts";
import { useAccount } from "../../cloud/account/accountContext.ts";
import type { Workspace } from "../../model/records.ts";
import { useCloudLocked } from "../gate/cloudLock.ts";
import { DeleteSpaceSection } from "./DeleteSpaceSection.tsx";
import { NameForm } from "./NameForm.tsx";

/** Name and end of a workspace that is only this person's. */
export function PersonalGeneralPane({
  workspace,
  onRename,
  cloud,
}: {
  workspace: Workspace;
  onRename(name: string): void;
  /**
   * Null when the workspace has no cloud team; a rename is then purely local.
   */
  cloud: TeamRecord | null;
}) {
  const { api, activeSpace, upsertTeam, notify } = useAccount();
  const isCloudLocked = useCloudLocked();
  const [isSaving, setSaving] = useState(false);
  const [hasFailed, setFailed] = useState(false);
  // A cloud team that already carries the wanted name is skipped, yet the local rename still runs,
  // so the two names can be brought back together.
  const rename = async (name: string) => {
    setSaving(true);
    setFailed(false);
    try {
      // The server first: when it refuses, both names stay as they are.
      if (cloud && cloud.name !== name) upsertTeam((await api.renameTeam(cloud.id, name)).team);
      // Reached only after the server accepted the name or did not need to be asked.
      onRename(name);
      notify("Workspace renamed");
    } catch {
      setFailed(true);
    }
    // Runs after success and failure alike, since the catch does not rethrow, and so the form
    // becomes usable again.
    setSaving(false);
  };
  return (
    <section className="settings-content">
      <h2>General</h2>
      <NameForm name={workspace.name} isBusy={isSaving} onSave={(name) => void rename(name)} />
      <p className="form-note">
        <span>Your personal workspace is only yours. </span>
        <span>
          {cloud && !isCloudLocked
            ? "It is saved on this device and synced to your cloud."
            : "It is saved on this device."}
        </span>
      </p>
      {hasFailed && (
        <p role="alert" className="form-error">
          Could not rename the workspace. Try again.
        </p>
      )}
      {activeSpace && <DeleteSpaceSection key={activeSpace.id} space={activeSpace} />}
    </section>
  );
}
