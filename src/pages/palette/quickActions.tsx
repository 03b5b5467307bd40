import {
  CalendarDays,
  FilePlus2,
  Moon,
  Puzzle,
  Redo2,
  Settings,
  Sun,
  TableProperties,
  Undo2,
} from "lucide-react";
import type { ReactNode } from "react";
import type { ThemeChoice } from "../../model/records.ts";
import { slots } from "../../seams/slots.ts";
import type { IconComponent } from "../../ui/Button.tsx";
import { shortcutHint } from "../../ui/shortcuts/shortcutText.ts";
import { AddonIcon } from "./AddonIcon.tsx";

/** An action that the workspace screen or an add-on brings along. */
export interface ExtraAction {
  key: string;
  title: string;
  /** What it does; without one it counts as an add-on's. */
  subtitle?: string;
  /** In lower case. */
  keywords: string;
  trailing?: string;
  icon?: IconComponent;
  iconUrl?: string;
  run(): void;
}

export interface PaletteActions {
  onCreatePage(kind: "page" | "database"): void;
  onToggleTheme(): void;
  onOpenSettings(): void;
  onOpenDailyNote(): void;
  onUndo(): void;
  onRedo(): void;
  canUndo: boolean;
  canRedo: boolean;
  extraActions?: readonly ExtraAction[];
}

export interface QuickAction {
  key: string;
  icon: ReactNode;
  title: string;
  subtitle: string;
  trailing?: string;
  keywords: string;
  run(): void;
}

const size = 17;
const themeNotes: Record<ThemeChoice, string> = {
  system: "Now following system",
  light: "Now following light",
  dark: "Now following dark",
};

/** Every action that can be run now, in the order in which it is offered. */
export function listActions(actions: PaletteActions, theme: ThemeChoice = "system"): QuickAction[] {
  const { extraActions = [] } = actions;
  const own: (QuickAction & { isOff?: boolean })[] = [
    {
      key: "new-page",
      icon: <FilePlus2 size={size} />,
      title: "Create a page",
      subtitle: "Start with a blank canvas",
      trailing: shortcutHint("newPage"),
      keywords: "new page create blank document add",
      run: () => actions.onCreatePage("page"),
    },
    {
      key: "new-database",
      icon: <TableProperties size={size} />,
      title: "Create a database",
      subtitle: "Plan work in a table or board",
      keywords: "new database table board kanban create",
      run: () => actions.onCreatePage("database"),
      isOff: !slots.database.value,
    },
    {
      key: "daily-note",
      icon: <CalendarDays size={size} />,
      title: "Open today's daily note",
      subtitle: "Create it if it does not exist yet",
      trailing: shortcutHint("dailyNote"),
      keywords: "daily note today journal date",
      run: actions.onOpenDailyNote,
    },
    {
      key: "undo",
      icon: <Undo2 size={size} />,
      title: "Undo",
      subtitle: "Step back through your edits",
      trailing: shortcutHint("undo"),
      keywords: "undo revert back mistake history",
      run: actions.onUndo,
      isOff: !actions.canUndo,
    },
    {
      key: "redo",
      icon: <Redo2 size={size} />,
      title: "Redo",
      subtitle: "Step forward again",
      trailing: shortcutHint("redo"),
      keywords: "redo forward again history",
      run: actions.onRedo,
      isOff: !actions.canRedo,
    },
    {
      key: "theme",
      icon: theme === "dark" ? <Moon size={size} /> : <Sun size={size} />,
      title: "Switch appearance",
      subtitle: themeNotes[theme],
      keywords: "theme dark light appearance mode colour color",
      run: actions.onToggleTheme,
    },
    {
      key: "settings",
      icon: <Settings size={size} />,
      title: "Open settings",
      subtitle: "Backups, theme and storage",
      keywords: "settings preferences backup export import storage",
      run: actions.onOpenSettings,
    },
  ];
  return [
    ...own.filter((action) => !action.isOff),
    ...extraActions.map(({ icon: Icon = Puzzle, iconUrl, subtitle = "Add-on", ...action }) => ({
      ...action,
      icon: iconUrl ? <AddonIcon url={iconUrl} size={size} /> : <Icon size={size} />,
      subtitle,
    })),
  ];
}

/** The actions that a query finds; people search in the language that they read. */
export function findActions(
  actions: readonly QuickAction[],
  query: string,
  translate: (text: string) => string,
): QuickAction[] {
  const wanted = query.trim().toLowerCase();
  return actions.filter(({ title, keywords }) =>
    [title.toLowerCase(), keywords, translate(title).toLowerCase()].some((text) => text.includes(wanted)),
  );
}
