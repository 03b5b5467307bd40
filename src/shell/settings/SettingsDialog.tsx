/*
 * Shows the settings as a navigation beside one pane. The account context supplies the user and
 * the workspaces, and from these follow the entries on offer, the pane on screen and the `team`
 * that the pane is given. Pressing an entry changes no state in here: it calls `openDialog` with
 * that entry's key, and the choice comes back as `section`. The other pane props pass through as
 * they came.
 */
import { X } from "lucide-react";
import { useEffect } from "react";
import { useAccount } from "../../cloud/account/accountContext.ts";
import { appVersion } from "../../platform/appVersion.ts";
import { phone } from "../../platform/shell.ts";
import { Avatar } from "../../ui/Avatar.tsx";
import { Dialog } from "../../ui/dialog/Dialog.tsx";
import { IconButton } from "../../ui/IconButton.tsx";
import {
  type PaneProps,
  type SettingsSetting,
  settingsPanes,
  settingsTeam,
  shownPane,
} from "./settingsPanes.tsx";
import { UpdateCheck } from "./UpdateCheck.tsx";
import "./settings.css";

/** On a phone the entries stand in one row that may be longer than the screen. */
const showEntry = (entry: HTMLElement | null) =>
  entry?.scrollIntoView({ block: "nearest", inline: "nearest" });

/** Everything that a person can set, for themselves and for the open workspace. */
export function SettingsDialog({ section, ...props }: Omit<PaneProps, "team"> & { section: string }) {
  const account = useAccount();
  const { user, openDialog, closeDialog, refreshTeam } = account;
  const team = settingsTeam(account);
  const teamId = team?.id;
  // Without a server workspace there is no id, and nothing is asked for.
  useEffect(() => {
    // By id: the answer replaces the record, and must not ask for the next one.
    if (teamId) void refreshTeam(teamId);
  }, [teamId, refreshTeam]);

  const setting: SettingsSetting = { user, team, isPhone: phone() !== undefined };
  // Entries and pane can differ. On a phone "shortcuts" is missing from the entries, yet
  // `shownPane` ignores the phone and still returns it when asked; then no entry is marked as the
  // current page.
  const shown = shownPane(section, setting);
  // Two things hide an entry: a row without a `Pane`, or an `isShown` that says no. A row without
  // `isShown` counts as shown.
  const entries = settingsPanes.filter(({ Pane, isShown }) => Pane && (!isShown || isShown(setting)));

  return (
    <Dialog title="Settings" bare width={880} className="settings" onClose={closeDialog}>
      <nav className="settings-nav" aria-label="Settings">
        {(["Account", "Workspace", "Help"] as const).map((group) => {
          const inGroup = entries.filter((entry) => entry.group === group);
          // A group with no entries left must not leave its heading behind.
          if (inGroup.length === 0) return null;
          return (
            <div key={group} className="settings-group">
              <h3 className="settings-group-name">{group}</h3>
              {inGroup.map(({ key, label, icon: Icon }) => (
                <button
                  key={key}
                  type="button"
                  className="settings-entry"
                  aria-current={key === shown?.key ? "page" : undefined}
                  data-autofocus={key === shown?.key || undefined}
                  ref={key === shown?.key ? showEntry : undefined}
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
        {shown?.Pane && <shown.Pane team={team} {...props} />}
      </div>
    </Dialog>
  );
}
