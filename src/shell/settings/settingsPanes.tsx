import {
  ArrowUpDown,
  Bell,
  Blocks,
  Cloud,
  Keyboard,
  LifeBuoy,
  Mic,
  Plug,
  Settings,
  SlidersHorizontal,
  Sparkles,
  User,
  Users,
} from "lucide-react";
import type { ReactNode } from "react";
import { AddonsSettingsPane } from "../../addons/settings/AddonsSettingsPane.tsx";
import { ConnectorsPane } from "../../ai/connectors/ConnectorsPane.tsx";
import { IntegrationsPane } from "../../ai/integrations/IntegrationsPane.tsx";
import { VoiceSettingsPane } from "../../ai/voice/VoiceSettingsPane.tsx";
import type { TeamRecord, UserRecord } from "../../api/contract/records.ts";
import { AccountPane } from "../../cloud/account/AccountPane.tsx";
import type { AccountState } from "../../cloud/account/accountContext.ts";
import type { Workspace } from "../../model/records.ts";
import { ShortcutSettings } from "../../pages/shortcuts/ShortcutSettings.tsx";
import type { IconComponent } from "../../ui/Button.tsx";
import { CloudPane } from "./CloudPane.tsx";
import { HelpPane } from "./HelpPane.tsx";
import { type ExchangeActions, ImportExportPane } from "./ImportExportPane.tsx";
import { NotificationsPane } from "./NotificationsPane.tsx";
import { PeoplePane } from "./PeoplePane.tsx";
import { PersonalGeneralPane } from "./PersonalGeneralPane.tsx";
import { PreferencesPane, type PreferencesProps } from "./PreferencesPane.tsx";
import { WorkspaceGeneralPane } from "./WorkspaceGeneralPane.tsx";

/** Whose settings are on screen, as far as it decides which panes there are. */
export interface SettingsSetting {
  user: UserRecord | null;
  team: TeamRecord | null;
  isPhone: boolean;
}

/** What every pane is given; it takes what it needs. */
export interface PaneProps extends PreferencesProps, ExchangeActions {
  workspace: Workspace;
  /** The server workspace that the settings concern. */
  team: TeamRecord | null;
  /** Gives the open workspace a new name. */
  onRename(name: string): void;
}

interface SettingsPane {
  /** By this name `openDialog` asks for it. */
  key: string;
  label: string;
  group: "Account" | "Workspace" | "Help";
  icon: IconComponent;
  /** Absent for those that everybody has. */
  isShown?(setting: SettingsSetting): boolean;
  /** Absent while its room is not there: the entry is hidden. */
  Pane?(props: PaneProps): ReactNode;
}

const isShared = (team: TeamRecord | null): team is TeamRecord => team !== null && team.kind !== "personal";
const notOnPhones = ({ isPhone }: SettingsSetting) => !isPhone;

const GeneralPane = ({ team, workspace, onRename }: PaneProps) =>
  isShared(team) ? (
    <WorkspaceGeneralPane key={team.id} team={team} />
  ) : (
    <PersonalGeneralPane workspace={workspace} onRename={onRename} cloud={team} />
  );

const AddonsPane = ({ team }: PaneProps) => <AddonsSettingsPane team={isShared(team) ? team : null} />;

/** Everything that the settings show, in the order of their navigation. A new pane is a row here. */
export const settingsPanes: readonly SettingsPane[] = [
  {
    key: "account",
    label: "Account",
    group: "Account",
    icon: User,
    isShown: ({ user }) => user !== null,
    Pane: AccountPane,
  },
  {
    key: "preferences",
    label: "Preferences",
    group: "Account",
    icon: SlidersHorizontal,
    Pane: PreferencesPane,
  },
  { key: "notifications", label: "Notifications", group: "Account", icon: Bell, Pane: NotificationsPane },
  {
    key: "shortcuts",
    label: "Keyboard shortcuts",
    group: "Account",
    icon: Keyboard,
    isShown: notOnPhones,
    Pane: ShortcutSettings,
  },
  { key: "voice", label: "Voice notes", group: "Account", icon: Mic, Pane: VoiceSettingsPane },
  { key: "addons", label: "Add-ons", group: "Account", icon: Blocks, isShown: notOnPhones, Pane: AddonsPane },
  {
    key: "connectors",
    label: "AI connectors",
    group: "Account",
    icon: Sparkles,
    Pane: ConnectorsPane,
  },
  { key: "general", label: "General", group: "Workspace", icon: Settings, Pane: GeneralPane },
  {
    key: "members",
    label: "People",
    group: "Workspace",
    icon: Users,
    isShown: ({ team }) => isShared(team),
    Pane: ({ team }) => team && <PeoplePane team={team} />,
  },
  {
    key: "integrations",
    label: "Integrations",
    group: "Workspace",
    icon: Plug,
    isShown: ({ team }) => team !== null,
    Pane: ({ team }) => team && <IntegrationsPane team={team} />,
  },
  {
    key: "cloud",
    label: "Cloud sync & storage",
    group: "Workspace",
    icon: Cloud,
    isShown: notOnPhones,
    Pane: ({ team }) => <CloudPane key={team?.id} team={team} />,
  },
  {
    key: "data",
    label: "Import & export",
    group: "Workspace",
    icon: ArrowUpDown,
    Pane: ImportExportPane,
  },
  { key: "help", label: "Help & support", group: "Help", icon: LifeBuoy, Pane: HelpPane },
];

/** The server workspace that the settings concern: the open one, or the personal cloud copy. */
export function settingsTeam({
  activeTeam,
  activeSpace,
  cloudTeam,
}: Pick<AccountState, "activeTeam" | "activeSpace" | "cloudTeam">): TeamRecord | null {
  return activeTeam ?? (activeSpace ? null : cloudTeam);
}

/** The pane that is shown for the one that was asked for: the preferences when that one is not there. */
export function shownPane(
  asked: string,
  setting: SettingsSetting,
  panes: readonly SettingsPane[] = settingsPanes,
): SettingsPane | undefined {
  // On phones some entries are only left out of the navigation.
  const anywhere = { ...setting, isPhone: false };
  const isThere = (pane: SettingsPane) => pane.Pane && (!pane.isShown || pane.isShown(anywhere));
  return (
    panes.find((pane) => pane.key === asked && isThere(pane)) ??
    panes.find((pane) => pane.key === "preferences")
  );
}
