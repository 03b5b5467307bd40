/*
 * Renames, hands over, leaves or deletes a team workspace, with the choices depending on the
 * person's role in it. The four operations go through one `run`, so they share a busy flag and an
 * error line. Each waits for the server before it touches the account state, so a refused call
 * skips everything after it. Transferring and leaving are confirmed first, by way of `question`,
 * while deleting asks for a typed name.
 */
import { useState } from "react";
import type { TeamRecord } from "../../api/contract/records.ts";
import { useAccount } from "../../cloud/account/accountContext.ts";
import { useRequest } from "../../cloud/account/useRequest.ts";
import { isManagerRole } from "../../cloud/onboarding/roles.ts";
import { Button } from "../../ui/Button.tsx";
import { ConfirmDialog } from "../../ui/dialog/ConfirmDialog.tsx";
import { Select } from "../../ui/fields/Select.tsx";
import { DeletionForm } from "./DeletionForm.tsx";
import { NameForm } from "./NameForm.tsx";

/** Name, owner and end of a team workspace. */
export function WorkspaceGeneralPane({ team }: { team: TeamRecord }) {
  const { api, user, upsertTeam, dropTeam, closeDialog, notify } = useAccount();
  const { busy: isBusy, error, run } = useRequest();
  const [newOwnerId, setNewOwnerId] = useState("");
  const [question, setQuestion] = useState<"transfer" | "leave" | null>(null);
  const isOwner = team.role === "owner";
  // Viewers and the person themselves can't be chosen. A record without `members` counts as having
  // no candidates, and then the whole transfer block is left out.
  const candidates = (team.members ?? []).filter(
    (member) => member.role !== "viewer" && member.id !== user?.id,
  );

  const rename = (name: string) =>
    run(async () => {
      // The record from the answer is stored, not the typed name, so the screen shows what the
      // server holds.
      upsertTeam((await api.renameTeam(team.id, name)).team);
      notify("Workspace renamed");
    });
  const transfer = () =>
    run(async () => {
      upsertTeam((await api.transferTeam(team.id, newOwnerId)).team);
      // Otherwise the id chosen before would still be selected if the block were shown again.
      setNewOwnerId("");
      notify("Ownership transferred");
    });
  const leave = () =>
    run(async () => {
      // Without a user there is no id to remove, so this ends without a request or a notice.
      if (!user) return;
      await api.removeMember(team.id, user.id);
      dropTeam(team.id);
      closeDialog();
      // `team` is the prop of the render that made this function, so its name can still be read
      // after `dropTeam`.
      notify(`You left ${team.name}`);
    });
  const deleteTeam = (typedName: string) =>
    run(async () => {
      // What was typed is sent along, so the server receives the name as the person entered it and
      // not a copy of `team.name`.
      await api.deleteTeam(team.id, typedName);
      dropTeam(team.id);
      closeDialog();
      notify("Workspace deleted");
    });

  return (
    <section className="settings-content">
      <h2>General</h2>
      <NameForm name={team.name} canChange={isManagerRole(team.role)} isBusy={isBusy} onSave={rename} />
      {isOwner && candidates.length > 0 && (
        <div className="settings-block">
          <h3>Transfer ownership</h3>
          <p className="field-hint">You become an admin.</p>
          <div className="settings-form">
            <Select
              aria-label="New owner"
              value={newOwnerId}
              onChange={setNewOwnerId}
              options={[
                { value: "", label: "Choose a member…" },
                ...candidates.map(({ id, name, email }) => ({
                  value: id,
                  label: `${name} (${email})`,
                  isOwnText: true,
                })),
              ]}
            />
            <Button disabled={!newOwnerId || isBusy} onClick={() => setQuestion("transfer")}>
              Transfer
            </Button>
          </div>
        </div>
      )}
      {!isOwner && (
        <div className="settings-block">
          <h3>Leave workspace</h3>
          <p className="field-hint">
            You will lose access to this workspace’s pages. An admin can invite you back.
          </p>
          <div>
            <Button disabled={isBusy} onClick={() => setQuestion("leave")}>
              Leave workspace
            </Button>
          </div>
        </div>
      )}
      {isOwner && (
        <DeletionForm
          name={team.name}
          isBusy={isBusy}
          notes={[
            { text: "Permanently deletes every page and removes all members." },
            { text: "This cannot be undone." },
          ]}
          onDelete={deleteTeam}
        />
      )}
      {error && (
        <p role="alert" className="form-error">
          {error}
        </p>
      )}
      {question === "transfer" && (
        <ConfirmDialog
          title="Make this person the owner of the workspace?"
          action="Transfer"
          onConfirm={() => void transfer()}
          onClose={() => setQuestion(null)}
        />
      )}
      {question === "leave" && (
        <ConfirmDialog
          title={`Leave “${team.name}”?`}
          action="Leave workspace"
          isDangerous
          onConfirm={() => void leave()}
          onClose={() => setQuestion(null)}
        />
      )}
    </section>
  );
}
