/*
 * Shows the form that creates a workspace on the server and gives a shared one its first pages.
 * Submitting runs create, which gets a team record from the server and then takes one of two ways:
 * a personal copy just switches to the personal workspace, while a shared one has its seed built,
 * handed over and then opened. Notes on this device that others may read are loaded beside the
 * form and offered as a seed; bringing their pictures and files along is left to the copyNotes
 * function of the caller. The record is kept between tries, so a failed copy can be tried again
 * without creating the workspace twice.
 */
import { KeyRound, MonitorSmartphone, WifiOff } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import type { TeamRecord } from "../../api/contract/records.ts";
import { notesForOthers } from "../../model/notesForOthers.ts";
import type { Workspace } from "../../model/records.ts";
import { createStarterWorkspace } from "../../model/starter/starterWorkspace.ts";
import { personalWorkspaceId } from "../../platform/openedWorkspace.ts";
import { loadPersonalWorkspace } from "../../store/device/storedValues.ts";
import { unnamedCloudCopy } from "../../store/syncContract.ts";
import { handOverSeedWorkspace } from "../../store/workspace/handOvers.ts";
import { Button } from "../../ui/Button.tsx";
import { CardChoice } from "../../ui/fields/Choice.tsx";
import { TextField } from "../../ui/fields/TextField.tsx";
import { useAccount } from "../account/accountContext.ts";
import { useRequest } from "../account/useRequest.ts";
import { emptyChoice, emptyWorkspace, type StartContent, starterChoice } from "./PrivateSpaceForm.tsx";

const promises = [
  {
    icon: MonitorSmartphone,
    title: "Your notes on every device",
    text: "Sign in on another computer or the web and your pages are there, kept in sync as you edit.",
  },
  {
    icon: WifiOff,
    title: "Still on this device",
    text: "Your notes keep working offline. Changes sync when you are back online.",
  },
  {
    icon: KeyRound,
    title: "Encrypted with your password",
    text: "Next you choose a notes password. Notes are encrypted on this device with it, so nobody else can read them, not even Ruvel.",
  },
];

/** What others may read of the notes on this device, when there is any to copy. */
function useCopySource(userId: string | undefined): Workspace | null {
  // Null stands for no user, a load still running and notes with nothing to copy alike. The form
  // offers the copy as soon as this is set.
  const [source, setSource] = useState<Workspace | null>(null);
  useEffect(() => {
    // The cleanup turns this off, so a load that ends after the form has closed or the user has
    // changed sets nothing.
    let isWanted = true;
    if (userId) {
      void loadPersonalWorkspace(userId).then((workspace) => {
        // The check counts pages after notesForOthers has done its work, not before. A workspace
        // that keeps no page through it is treated as nothing to copy.
        const open = workspace && notesForOthers(workspace);
        if (isWanted && open && Object.keys(open.pages).length > 0) setSource(open);
      });
    }
    return () => {
      isWanted = false;
    };
  }, [userId]);
  return source;
}

export interface CopiedNotes {
  /** The notes, naming their pictures and files by their new places. */
  workspace: Workspace;
  /** Pictures that stay inside their pages for now, and are sent as people work. */
  waiting: number;
  /** Pictures and files that are nowhere any more, or on another device alone. */
  missing: number;
}

/** Brings the pictures and files of notes into a new workspace. */
export type CopyNotes = (
  notes: Workspace,
  teamId: string,
  onStep: (step: string) => void,
) => Promise<CopiedNotes>;

interface CloudWorkspaceFormProps {
  kind: TeamRecord["kind"];
  copyNotes: CopyNotes;
  onDone(team: TeamRecord): void;
}

/** Makes a workspace on the server: one for people to share, or the person's own encrypted copy. */
export function CloudWorkspaceForm({ kind, copyNotes, onDone }: CloudWorkspaceFormProps) {
  const { user, api, upsertTeam, switchTo, notify } = useAccount();
  const isPersonal = kind === "personal";
  // The personal form has no name field, so this preset is the name that goes to the server, and
  // it also decides whether the submit button is enabled.
  const [name, setName] = useState(isPersonal ? unnamedCloudCopy : "");
  const [start, setStart] = useState<StartContent>("starter");
  const [status, setStatus] = useState("");
  const copySource = useCopySource(user?.id);
  const { busy, error, run } = useRequest("Could not create the workspace");
  /** Made by an earlier try that failed later on; a second one is not wanted. */
  const made = useRef<TeamRecord | null>(null);

  // Gets the seed out of copyNotes and reports what did not come along. Such losses do not stop
  // the creation: the workspace is returned either way. If copyNotes itself fails, the error goes
  // up through create.
  const copyInto = async (team: TeamRecord, source: Workspace) => {
    const { workspace, waiting, missing } = await copyNotes(source, team.id, setStatus);
    // One notice at most is shown, and lost files go before waiting ones: with missing 2 and
    // waiting 3, the message is about the 2.
    if (missing > 0) {
      notify(
        missing === 1
          ? "1 picture or file could not be found, so the copy lacks it."
          : `${missing} pictures and files could not be found, so the copy lacks them.`,
        "error",
      );
    } else if (waiting > 0) {
      const pictures = waiting === 1 ? "picture" : "pictures";
      notify(`${waiting} ${pictures} could not be uploaded yet. Ruvel will try again as you work.`, "error");
    }
    return workspace;
  };

  // The order matters: the server's record comes first because copying needs its id, then the
  // seed, and the account learns of a shared team last. An error on the way leaves the form open,
  // as onDone is not reached.
  const create = async () => {
    // After a failed copy into a workspace recorded as "Bakers", a retry with "Bakers" or "Bakers
    // " finds the same name and skips the request. Another name asks the server for a new record.
    if (made.current?.name !== name.trim()) made.current = (await api.createTeam(name, kind)).team;
    const team = made.current;
    if (!team) return;
    if (isPersonal) {
      upsertTeam(team);
      // No seed is made here. The person goes on in the workspace that is already on the device.
      switchTo(personalWorkspaceId);
    } else {
      // Choosing the copy counts while there is a source; without one, "copy" falls through to the
      // starter pages. The copy is awaited here, before the account hears of the team, so a
      // failure does not switch to a half-filled workspace.
      const seed =
        start === "copy" && copySource
          ? await copyInto(team, copySource)
          : start === "empty"
            ? emptyWorkspace(team.name)
            : createStarterWorkspace({ isShared: true });
      upsertTeam(team);
      // The seed is handed over before the switch, so it is already there when the workspace is
      // opened.
      handOverSeedWorkspace(team.id, seed);
      switchTo(team.id);
    }
    onDone(team);
  };

  // Is 0 without a source, but the hint that shows the number is then left out along with its
  // option.
  const pageCount = Object.keys(copySource?.pages ?? {}).length;
  return (
    <form
      className="setup-form"
      onSubmit={(event) => {
        event.preventDefault();
        // Clears the last step of the copy after success and failure alike, so that no old
        // progress text stands beside an error.
        void run(create).finally(() => setStatus(""));
      }}
    >
      {isPersonal ? (
        <>
          <ul className="setup-promises">
            {promises.map(({ icon: Icon, title, text }) => (
              <li key={title}>
                <Icon size={18} />
                <div>
                  <strong>{title}</strong>
                  <p className="form-note">{text}</p>
                </div>
              </li>
            ))}
          </ul>
          <p className="form-note">
            Cloud sync can be turned off only in the Ruvel desktop app, where your notes stay on the device.
          </p>
        </>
      ) : (
        <>
          <TextField
            label="Workspace name"
            placeholder="Acme Inc."
            required
            maxLength={80}
            data-autofocus
            value={name}
            onChange={(event) => setName(event.target.value)}
          />
          <CardChoice<StartContent>
            label="Start with"
            value={start}
            onChange={setStart}
            options={[
              starterChoice,
              ...(copySource
                ? [
                    {
                      value: "copy" as const,
                      label: "Copy my personal workspace",
                      hint: `${pageCount} pages. The copy on this device stays as it is. The trash and what your notes password hides are not copied.`,
                    },
                  ]
                : []),
              emptyChoice,
            ]}
          />
        </>
      )}
      <div className="setup-news">
        <p role="alert" className="form-error">
          {error}
        </p>
        <p role="status" className="form-note">
          {status}
        </p>
      </div>
      <Button type="submit" variant="primary" busy={busy} disabled={!name.trim()}>
        {isPersonal ? "Turn on cloud sync" : "Create workspace"}
      </Button>
    </form>
  );
}
