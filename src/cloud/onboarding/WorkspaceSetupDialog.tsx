/*
 * Leads through making a workspace, with the path set by kind and by the choice between private
 * and connected. A private one is finished by its own form; a connected one goes from "create" to
 * "invite", and a personal cloud copy from "create" to "ready". The dialog keeps the step and the
 * created team, while the forms do the work and report back through onDone.
 */
import { Check } from "lucide-react";
import { useState } from "react";
import type { TeamRecord } from "../../api/contract/records.ts";
import { Button } from "../../ui/Button.tsx";
import { Dialog } from "../../ui/dialog/Dialog.tsx";
import { CardChoice } from "../../ui/fields/Choice.tsx";
import { useAccount } from "../account/accountContext.ts";
import { CloudWorkspaceForm, type CopyNotes } from "./CloudWorkspaceForm.tsx";
import { InviteForm } from "./InviteForm.tsx";
import { PrivateSpaceForm } from "./PrivateSpaceForm.tsx";
import "./onboarding.css";

/**
 * "invite" follows for a team and "ready" for a personal copy, so no path goes through all three.
 */
type Step = "create" | "invite" | "ready";

/**
 * Private is tested first, since kind is still "team" while the private form is shown. An empty
 * team name falls back to "your workspace", as does a missing team.
 */
function titleOf(kind: TeamRecord["kind"], isPrivate: boolean, step: Step, team: TeamRecord | null): string {
  if (isPrivate) return "New workspace";
  if (kind === "personal") return step === "ready" ? "Cloud sync is set up" : "Sync your notes to the cloud";
  return step === "create" ? "New Connected workspace" : `Invite people to ${team?.name || "your workspace"}`;
}

function Steps({ current }: { current: Step }) {
  const steps = [
    { step: "create", label: "Workspace" },
    { step: "invite", label: "Invite" },
  ] as const;
  // At "invite" this is 1: the first entry, index 0, is done and gets a check mark, and the second
  // is current and shows the number 2.
  const at = steps.findIndex(({ step }) => step === current);
  return (
    <ol className="setup-steps">
      {steps.map(({ step, label }, index) => (
        <li key={step} aria-current={index === at ? "step" : undefined} data-done={index < at || undefined}>
          <span className="setup-step-number">{index < at ? <Check size={12} /> : index + 1}</span>
          {label}
        </li>
      ))}
    </ol>
  );
}

/** Makes a further workspace: on this device, with others, or the person's own copy in the cloud. */
export function WorkspaceSetupDialog({
  kind = "team",
  ask = false,
  copyNotes,
}: {
  /**
   * Without these two props the dialog goes straight to the form for a connected team.
   */
  kind?: TeamRecord["kind"];
  ask?: boolean;
  copyNotes: CopyNotes;
}) {
  const { closeDialog, notify } = useAccount();
  // Where the choice is offered, private is selected at first. The choice disappears after the
  // "create" step, when the workspace already exists.
  const [isPrivate, setPrivate] = useState(ask);
  const [step, setStep] = useState<Step>("create");
  const [team, setTeam] = useState<TeamRecord | null>(null);

  // Serves both the dialog's own close and the last button of the invite form. At the "invite"
  // step the workspace has been made, so leaving is reported as success, even when nobody was
  // invited.
  const close = () => {
    closeDialog();
    if (step === "invite") {
      notify(`${team?.name ?? ""} is ready. Invite more people any time from Members in the sidebar.`);
    }
  };

  return (
    <Dialog
      kicker={kind === "personal" ? "Ruvel cloud" : "Ruvel"}
      title={titleOf(kind, isPrivate, step, team)}
      onClose={close}
      width={460}
    >
      {kind === "team" && !isPrivate && <Steps current={step} />}
      {ask && step === "create" && (
        <CardChoice
          label="Workspace for"
          value={isPrivate ? "private" : "connected"}
          onChange={(choice) => setPrivate(choice === "private")}
          options={[
            {
              value: "private",
              label: "Private",
              hint: "Just for you. Kept on this device, and encrypted if you sync it. Ruvel can't read it.",
            },
            {
              value: "connected",
              label: "Connected",
              hint: "Works with integrations and shared pages. Use it alone or invite people.",
            },
          ]}
        />
      )}
      {isPrivate && <PrivateSpaceForm />}
      {!isPrivate && step === "create" && (
        <CloudWorkspaceForm
          kind={kind}
          copyNotes={copyNotes}
          onDone={(created) => {
            // Both are set together because the invite form is rendered only when the step is
            // "invite" and a team is there.
            setTeam(created);
            setStep(kind === "personal" ? "ready" : "invite");
          }}
        />
      )}
      {step === "invite" && team && <InviteForm team={team} onDone={close} />}
      {step === "ready" && <CloudReadyStep onDone={closeDialog} />}
    </Dialog>
  );
}

/** The copy in the cloud stays empty until the notes can be encrypted. */
function CloudReadyStep({ onDone }: { onDone(): void }) {
  // The button just closes the dialog; no password is asked for or set here.
  return (
    <>
      <p>
        <strong>One more step: choose a notes password.</strong>
      </p>
      <p className="form-note">
        It encrypts your notes on this device before they upload. Ruvel never sees it, so keep it safe; you
        will also get a backup code in case you forget it.
      </p>
      <Button variant="primary" data-autofocus onClick={onDone}>
        Choose notes password
      </Button>
    </>
  );
}
