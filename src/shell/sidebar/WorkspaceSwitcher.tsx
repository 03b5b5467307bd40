import { Check, ChevronsUpDown, LogOut, Plus, Settings, UserPlus } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import { type AccountContextValue, useAccount } from "../../cloud/account/accountContext.ts";
import { personalWorkspaceId } from "../../cloud/account/accountStorage.ts";
import { isManagerRole, roleTexts } from "../../cloud/onboarding/roles.ts";
import { FloatingMenu } from "../../ui/menu/FloatingMenu.tsx";
import { MenuDivider, MenuItem } from "../../ui/menu/MenuItem.tsx";
import { keepPersonalName, readPersonalName } from "./personalName.ts";
import "./workspaceSwitcher.css";

const markOf = (name: string) => (Array.from(name.trim())[0] ?? "R").toUpperCase();

function WorkspaceMark({ name }: { name: string }) {
  return (
    <span className="workspace-mark" translate="no" aria-hidden="true">
      {markOf(name)}
    </span>
  );
}

/** Names the open workspace, and leads to the others and to the account. */
export function WorkspaceSwitcher({ workspaceName }: { workspaceName: string }) {
  const account = useAccount();
  const { user, activeTeam, activeSpace, cloudTeam, renameSpace } = account;
  const [isOpen, setOpen] = useState(false);
  const button = useRef<HTMLButtonElement>(null);

  const spaceId = activeSpace?.id;
  const isPersonal = !activeTeam && !activeSpace;
  const userId = user?.id ?? "";
  useEffect(() => {
    if (isPersonal) keepPersonalName(userId, workspaceName);
    else if (spaceId) renameSpace(spaceId, workspaceName);
  }, [isPersonal, spaceId, userId, workspaceName, renameSpace]);

  const kind = activeTeam
    ? "Connected workspace"
    : cloudTeam && !activeSpace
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
        <FloatingMenu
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
        </FloatingMenu>
      )}
    </>
  );
}

function WorkspaceMenu({
  account,
  workspaceName,
  personalName,
  onClose,
}: {
  account: AccountContextValue;
  workspaceName: string;
  personalName: string;
  onClose(): void;
}) {
  const { user, teams, spaces, activeId, activeTeam, cloudTeam, openDialog, switchTo, signOut } = account;
  const closeAnd = (run: () => void) => () => {
    onClose();
    run();
  };
  const entry = (id: string, name: string, note: string) => (
    <button
      key={id}
      type="button"
      role="menuitemradio"
      aria-checked={id === activeId}
      className="menu-item workspace-entry"
      onClick={closeAnd(() => {
        if (id !== activeId) switchTo(id);
      })}
    >
      <WorkspaceMark name={name} />
      <span className="workspace-names">
        <span className="workspace-name" dir="auto">
          {name}
        </span>
        <span className="field-hint">{note}</span>
      </span>
      {id === activeId && <Check size={15} className="menu-item-check" aria-hidden="true" />}
    </button>
  );
  const members = activeTeam?.members?.length;
  const role = activeTeam ? roleTexts[activeTeam.role].label : "";
  return (
    <>
      <div className="workspace-menu-head">
        <WorkspaceMark name={workspaceName} />
        <span className="workspace-names">
          <span className="workspace-name" dir="auto">
            {workspaceName}
          </span>
          {activeTeam && (
            <span className="field-hint">
              {members === undefined ? role : `${role} · ${members} ${members === 1 ? "member" : "members"}`}
            </span>
          )}
        </span>
      </div>
      <MenuItem
        icon={Settings}
        label="Settings"
        onSelect={closeAnd(() => openDialog({ kind: "settings" }))}
      />
      {activeTeam && isManagerRole(activeTeam.role) && (
        <MenuItem
          icon={UserPlus}
          label="Invite members"
          onSelect={closeAnd(() => openDialog({ kind: "settings", section: "members" }))}
        />
      )}
      <MenuDivider />
      {user && (
        <p className="menu-caption" translate="no">
          {user.email}
        </p>
      )}
      {entry(
        personalWorkspaceId,
        personalName,
        cloudTeam ? "Private · synced to cloud" : "Private · on this device",
      )}
      {spaces.map((space) => entry(space.id, space.name, "Private · on this device"))}
      {teams
        .filter((team) => team !== cloudTeam)
        .map((team) => entry(team.id, team.name, roleTexts[team.role].label))}
      <MenuItem
        icon={Plus}
        label="New workspace"
        onSelect={closeAnd(() => openDialog({ kind: "create-team", ask: true }))}
      />
      <MenuDivider />
      <MenuItem icon={LogOut} label="Log out" onSelect={closeAnd(() => void signOut())} />
    </>
  );
}
