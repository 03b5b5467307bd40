/*
 * Fills the workspace menu: the open workspace with the person's role in it, the settings, the
 * workspaces to switch to, and logging out. Nearly everything is read from the account value
 * handed in, and choices go back through its functions after the menu is closed. Logging out is
 * the exception: in a browser it first swaps the whole menu for a question.
 */
import { Check, LogOut, Plus, Settings, UserPlus } from "lucide-react";
import { useState } from "react";
import type { AccountContextValue } from "../../cloud/account/accountContext.ts";
import { isManagerRole, roleTexts } from "../../cloud/onboarding/roles.ts";
import { personalWorkspaceId } from "../../platform/openedWorkspace.ts";
import { desktop, phone } from "../../platform/shell.ts";
import { MenuDivider, MenuItem } from "../../ui/menu/MenuItem.tsx";
import { useCloudLocked } from "../gate/cloudLock.ts";
import { LogOutQuestion } from "./LogOutQuestion.tsx";
import { WorkspaceMark } from "./WorkspaceMark.tsx";

/** The person's workspaces, and what can be done with the open one and the account. */
export function WorkspaceMenu({
  account,
  workspaceName,
  personalName,
  onClose,
}: {
  account: AccountContextValue;
  workspaceName: string;
  /**
   * Handed in separately from workspaceName because the personal entry is listed even while
   * another workspace is open.
   */
  personalName: string;
  onClose(): void;
}) {
  // cloudTeam stands behind the personal workspace, so it is filtered out of the teams below and
  // shows just as "synced to cloud" on the personal entry. The filter compares objects, not ids,
  // so cloudTeam has to be the same object as the one in teams.
  const { user, teams, spaces, activeId, activeTeam, cloudTeam, openDialog, switchTo, signOut } = account;
  const isCloudLocked = useCloudLocked();
  // Once true, the question takes the place of the menu; nothing here sets it back, so leaving the
  // question means closing the menu.
  const [isLeaving, setLeaving] = useState(false);
  const closeAnd = (run: () => void) => () => {
    onClose();
    run();
  };
  // A plain function that returns one row, not a component, which is why it sets the key itself
  // for the mapped lists. The rows act as radio items: the one whose id is activeId is checked.
  const entry = (id: string, name: string, note: string) => (
    <button
      key={id}
      type="button"
      role="menuitemradio"
      aria-checked={id === activeId}
      className="menu-item workspace-entry"
      onClick={closeAnd(() => {
        // Picking the workspace that is already open just closes the menu.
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
  // An app belongs to its person; a browser may be shared.
  const logOut = () => (desktop() || phone() ? closeAnd(() => void signOut())() : setLeaving(true));
  // Stays below the hook calls, since React needs the same hooks in the same order on each render.
  if (isLeaving) return <LogOutQuestion account={account} onClose={onClose} />;
  // Undefined without a team and also when the team carries no member list; the hint then shows
  // the role without a count. A count of 1 reads "1 member", 2 reads "2 members".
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
        cloudTeam && !isCloudLocked ? "Private · synced to cloud" : "Private · on this device",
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
      <MenuItem icon={LogOut} label="Log out" onSelect={logOut} />
    </>
  );
}
