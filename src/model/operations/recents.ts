import type { Workspace } from "../records.ts";

const maxRecents = 12;

/** The workspace with a page as the latest that was opened. */
export function withRecent(workspace: Workspace, pageId: string): Workspace {
  if (workspace.recents[0] === pageId && workspace.recents.length <= maxRecents) return workspace;
  const recents = [pageId, ...workspace.recents.filter((id) => id !== pageId)].slice(0, maxRecents);
  return { ...workspace, recents };
}
