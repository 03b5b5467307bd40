import { isPlainObject } from "../../model/merge/deepEqual.ts";
import { healPageLinks } from "../../model/pageRules.ts";
import type { Page, TrashEntry, Workspace, WorkspaceSettings } from "../../model/records.ts";
import { keepLocalEntry, readLocalEntry, readLocalRecord, removeLocalEntry } from "./localEntries.ts";

/** Brings a stored workspace to the present form; the very workspace when it has that form already. */
export function migrateWorkspace<Stored extends Workspace | null>(stored: Stored): Stored {
  let workspace: Workspace | null = stored;
  if (workspace && (workspace.version ?? 1) < 2)
    workspace = { ...workspace, version: 2, settings: { ...workspace.settings, theme: "system" } };
  if (workspace && (workspace.version ?? 1) < 3)
    workspace = { ...workspace, version: 3, pages: healPageLinks(workspace.pages) };
  // Old notes may be from before there was a trash.
  if (workspace && !workspace.trash) workspace = { ...workspace, trash: [] };
  return workspace as Stored;
}

/** What a device remembers of a team workspace; the server never gets it. */
export interface TeamPrefs {
  favorites?: string[];
  recents?: string[];
  settings?: WorkspaceSettings;
}

const teamPrefsKey = (teamId: string) => `norvi-team-prefs:${teamId}`;

const textsIn = (list: unknown): string[] =>
  Array.isArray(list) ? list.filter((item) => typeof item === "string") : [];

/** Damaged preferences must not keep the workspace shut: whatever cannot be read counts as not chosen. */
export function loadTeamPrefs(teamId: string): TeamPrefs {
  const { favorites, recents, settings } = readLocalRecord(teamPrefsKey(teamId));
  return {
    ...(favorites !== undefined && { favorites: textsIn(favorites) }),
    ...(recents !== undefined && { recents: textsIn(recents) }),
    ...(isPlainObject(settings) && { settings }),
  };
}

export function saveTeamPrefs(teamId: string, { favorites, recents, settings }: Workspace): void {
  keepLocalEntry(teamPrefsKey(teamId), JSON.stringify({ favorites, recents, settings }));
}

export interface TeamPages {
  pages: Record<string, Page>;
  rootPageIds: string[];
  trash?: TrashEntry[];
}

/** A team workspace: its pages from the server, the rest as this device remembers it. */
export function buildTeamWorkspace(
  team: { id: string; name: string },
  { pages, rootPageIds, trash = [] }: TeamPages,
  prefs = loadTeamPrefs(team.id),
): Workspace {
  const isLive = (id: string) => Object.hasOwn(pages, id);
  return {
    version: 2,
    name: team.name,
    pages,
    rootPageIds,
    trash,
    favorites: (prefs.favorites ?? []).filter((id) => isLive(id) || id.startsWith("row:")),
    recents: (prefs.recents ?? []).filter(isLive),
    settings: prefs.settings ?? { theme: "system", sidebarWidth: 260 },
  };
}

const starterKey = (owner: string) => `norvi-starter:${owner}`;

/** Notes whether an owner's workspace is still the starter that nobody has touched. */
export function setStarterFlag(owner: string, isStarter: boolean): void {
  if (isStarter) keepLocalEntry(starterKey(owner), "1");
  else removeLocalEntry(starterKey(owner));
}

export function isStarterWorkspace(owner: string): boolean {
  return readLocalEntry(starterKey(owner)) === "1";
}

/** Every live page, then every page in the trash with its sub-pages. */
export function allPagesWithTrash(workspace: Workspace): Page[] {
  const trashed = (workspace.trash ?? []).flatMap((entry) => [entry.page, ...entry.descendants]);
  return [...Object.values(workspace.pages), ...trashed];
}
