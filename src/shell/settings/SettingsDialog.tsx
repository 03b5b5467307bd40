import { X } from "lucide-react";
import { type ReactNode, useEffect } from "react";
import { useAccount } from "../../cloud/account/accountContext.ts";
import type { Workspace } from "../../model/records.ts";
import { appVersion } from "../../platform/appVersion.ts";
import { phone } from "../../platform/shell.ts";
import { Avatar } from "../../ui/Avatar.tsx";
import { Dialog } from "../../ui/dialog/Dialog.tsx";
import { IconButton } from "../../ui/IconButton.tsx";
import { CloudPane } from "./CloudPane.tsx";
import { NotificationsPane } from "./NotificationsPane.tsx";
import { PeoplePane } from "./PeoplePane.tsx";
import { PersonalGeneralPane } from "./PersonalGeneralPane.tsx";
import { PreferencesPane, type PreferencesProps } from "./PreferencesPane.tsx";
import {
  type SettingsSection,
  type SettingsSetting,
  settingsSections,
  settingsTeam,
  shownSection,
} from "./settingsSections.ts";
import { UpdateCheck } from "./UpdateCheck.tsx";
import { WorkspaceGeneralPane } from "./WorkspaceGeneralPane.tsx";
import "./settings.css";

export interface SettingsDialogProps extends PreferencesProps {
  /** The section to show; nothing is drawn without one. */
  section: string | undefined;
  workspace: Workspace;
  /** Gives the open workspace a new name. */
  onRename(name: string): void;
  /** Panes that other rooms bring; a section without a pane stays hidden. */
  panes?: Partial<Record<SettingsSection, ReactNode>>;
}

/** On a phone the entries stand in one row that may be longer than the screen. */
const showEntry = (entry: HTMLElement | null) =>
  entry?.scrollIntoView({ block: "nearest", inline: "nearest" });

/** Everything that a person can set, for themselves and for the open workspace. */
export function SettingsDialog({ section, ...props }: SettingsDialogProps) {
  return section === undefined ? null : <OpenSettings section={section} {...props} />;
}

function OpenSettings({
  section,
  workspace,
  onRename,
  panes = {},
  ...preferences
}: SettingsDialogProps & { section: string }) {
  const account = useAccount();
  const { user, openDialog, closeDialog, refreshTeam } = account;
  const team = settingsTeam(account);
  const teamId = team?.id;
  useEffect(() => {
    // By id: the answer replaces the record, and must not ask for the next one.
    if (teamId) void refreshTeam(teamId);
  }, [teamId, refreshTeam]);

  const isTeam = team !== null && team.kind !== "personal";
  const all: Partial<Record<SettingsSection, ReactNode>> = {
    ...panes,
    preferences: <PreferencesPane workspace={workspace} {...preferences} />,
    notifications: <NotificationsPane />,
    general: isTeam ? (
      <WorkspaceGeneralPane key={team.id} team={team} />
    ) : (
      <PersonalGeneralPane workspace={workspace} onRename={onRename} cloud={team} />
    ),
    members: isTeam && <PeoplePane team={team} />,
    cloud: <CloudPane key={teamId} team={team} />,
  };
  const isBuilt = (key: SettingsSection) => all[key] !== undefined;
  const setting: SettingsSetting = { user, team, isPhone: phone() !== undefined };
  const shown = shownSection(section, setting, isBuilt);
  const entries = settingsSections.filter(
    (entry) => isBuilt(entry.key) && (!entry.isShown || entry.isShown(setting)),
  );

  return (
    <Dialog title="Settings" bare width={880} className="settings" onClose={closeDialog}>
      <nav className="settings-nav" aria-label="Settings">
        {(["Account", "Workspace", "Help"] as const).map((group) => {
          const inGroup = entries.filter((entry) => entry.group === group);
          if (inGroup.length === 0) return null;
          return (
            <div key={group} className="settings-group">
              <h3 className="settings-group-name">{group}</h3>
              {inGroup.map(({ key, label, icon: Icon }) => (
                <button
                  key={key}
                  type="button"
                  className="settings-entry"
                  aria-current={key === shown ? "page" : undefined}
                  data-autofocus={key === shown || undefined}
                  ref={key === shown ? showEntry : undefined}
                  onClick={() => openDialog({ kind: "settings", section: key })}
                >
                  {key === "account" && user ? (
                    <>
                      <Avatar id={user.id} name={user.name} size={18} photo={user.avatar} />
                      <span dir="auto">{user.name}</span>
                    </>
                  ) : (
                    <>
                      <Icon size={16} />
                      <span>{label}</span>
                    </>
                  )}
                </button>
              ))}
            </div>
          );
        })}
        <p className="settings-version">
          <span>Version </span>
          <span translate="no">{appVersion}</span>
          <UpdateCheck />
        </p>
      </nav>
      <div className="settings-pane">
        <IconButton icon={X} label="Close" className="settings-close" onClick={closeDialog} />
        {all[shown]}
      </div>
    </Dialog>
  );
}
