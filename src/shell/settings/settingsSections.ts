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
import type { TeamRecord, UserRecord } from "../../api/contract/records.ts";
import type { AccountState } from "../../cloud/account/accountContext.ts";
import type { IconComponent } from "../../ui/Button.tsx";

export type SettingsSection =
  | "account"
  | "preferences"
  | "notifications"
  | "shortcuts"
  | "voice"
  | "addons"
  | "connectors"
  | "general"
  | "members"
  | "integrations"
  | "cloud"
  | "data"
  | "help";

/** Whose settings are on screen, as far as it decides which sections there are. */
export interface SettingsSetting {
  user: UserRecord | null;
  team: TeamRecord | null;
  isPhone: boolean;
}

interface SectionEntry {
  key: SettingsSection;
  label: string;
  group: "Account" | "Workspace" | "Help";
  icon: IconComponent;
  isShown?(setting: SettingsSetting): boolean;
}

const notOnPhones = ({ isPhone }: SettingsSetting) => !isPhone;
const inTeams = ({ team }: SettingsSetting) => team !== null && team.kind !== "personal";

/** Every section in the order of the navigation. */
export const settingsSections: readonly SectionEntry[] = [
  { key: "account", label: "Account", group: "Account", icon: User, isShown: ({ user }) => user !== null },
  { key: "preferences", label: "Preferences", group: "Account", icon: SlidersHorizontal },
  { key: "notifications", label: "Notifications", group: "Account", icon: Bell },
  { key: "shortcuts", label: "Keyboard shortcuts", group: "Account", icon: Keyboard, isShown: notOnPhones },
  { key: "voice", label: "Voice notes", group: "Account", icon: Mic },
  { key: "addons", label: "Add-ons", group: "Account", icon: Blocks, isShown: notOnPhones },
  { key: "connectors", label: "AI connectors", group: "Account", icon: Sparkles },
  { key: "general", label: "General", group: "Workspace", icon: Settings },
  { key: "members", label: "People", group: "Workspace", icon: Users, isShown: inTeams },
  {
    key: "integrations",
    label: "Integrations",
    group: "Workspace",
    icon: Plug,
    isShown: ({ team }) => team !== null,
  },
  { key: "cloud", label: "Cloud sync & storage", group: "Workspace", icon: Cloud, isShown: notOnPhones },
  { key: "data", label: "Import & export", group: "Workspace", icon: ArrowUpDown },
  { key: "help", label: "Help & support", group: "Help", icon: LifeBuoy },
];

/** The server workspace that the settings concern: the open one, or the personal cloud copy. */
export function settingsTeam({
  activeTeam,
  activeSpace,
  cloudTeam,
}: Pick<AccountState, "activeTeam" | "activeSpace" | "cloudTeam">): TeamRecord | null {
  return activeTeam ?? (activeSpace ? null : cloudTeam);
}

/** The section that is shown for the one that was asked for. */
export function shownSection(
  asked: string,
  setting: SettingsSetting,
  isBuilt: (section: SettingsSection) => boolean,
): SettingsSection {
  const entry = settingsSections.find(({ key }) => key === asked);
  if (!entry || !isBuilt(entry.key)) return "preferences";
  // On phones some entries are only left out of the navigation.
  return !entry.isShown || entry.isShown({ ...setting, isPhone: false }) ? entry.key : "preferences";
}
