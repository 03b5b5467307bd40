/*
 * Draws the button that names the open workspace and opens the menu of workspaces from it. It also
 * records the name of a personal or local workspace whenever that is open, so the menu can still
 * list it by name later. The menu's code is loaded apart from the button.
 */
import { ChevronsUpDown } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import { useAccount } from "../../cloud/account/accountContext.ts";
import { lazyPart } from "../../ui/lazyPart.tsx";
import { LateMenu } from "../../ui/menu/LateMenu.tsx";
import { useCloudLocked } from "../gate/cloudLock.ts";
import { keepPersonalName, readPersonalName } from "./personalName.ts";
import { WorkspaceMark } from "./WorkspaceMark.tsx";
import "./workspaceSwitcher.css";

/**
 * The import yields a module with a named export, so the component is picked out of it here.
 */
const WorkspaceMenu = lazyPart(() => import("./WorkspaceMenu.tsx").then((file) => file.WorkspaceMenu));

/** Names the open workspace, and leads to the others and to the account. */
export function WorkspaceSwitcher({ workspaceName }: { workspaceName: string }) {
  const account = useAccount();
  const { user, activeTeam, activeSpace, cloudTeam, renameSpace } = account;
  const [isOpen, setOpen] = useState(false);
  const button = useRef<HTMLButtonElement>(null);

  // Taken out as a plain id so that the effect below depends on the id and not on the identity of
  // the activeSpace object.
  const spaceId = activeSpace?.id;
  const isCloudLocked = useCloudLocked();
  const isPersonal = !activeTeam && !activeSpace;
  const userId = user?.id ?? "";
  // Stores the name under the user's id for the personal workspace, or renames the open space.
  // With a team open it does neither, or the team's name would overwrite the personal one.
  useEffect(() => {
    if (isPersonal) keepPersonalName(userId, workspaceName);
    else if (spaceId) renameSpace(spaceId, workspaceName);
  }, [isPersonal, spaceId, userId, workspaceName, renameSpace]);

  // A team is tested first, then syncing, which needs a cloud team, no local space open and an
  // unlocked cloud. With a cloud team that is locked, the result is plain "Private".
  const kind = activeTeam
    ? "Connected workspace"
    : cloudTeam && !activeSpace && !isCloudLocked
      ? "Private · synced"
      : "Private";
  return (
    <>
      <button
        ref={button}
        type="button"
        className="workspace-switcher"
        aria-haspopup="menu"
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
      >
        <WorkspaceMark name={workspaceName} />
        <span className="workspace-names">
          <span className="workspace-name" dir="auto">
            {workspaceName}
          </span>
          <span className="field-hint">{kind}</span>
        </span>
        <ChevronsUpDown size={14} aria-hidden="true" />
      </button>
      {isOpen && (
        <LateMenu
          anchorRef={button}
          className="workspace-menu"
          label="Workspaces"
          onClose={() => setOpen(false)}
        >
          <WorkspaceMenu
            account={account}
            workspaceName={workspaceName}
            personalName={isPersonal ? workspaceName : readPersonalName(userId)}
            onClose={() => setOpen(false)}
          />
        </LateMenu>
      )}
    </>
  );
}
