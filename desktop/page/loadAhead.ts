import type { DesktopBridge } from "../../src/platform/desktopBridge.ts";
import {
  accountCacheKey,
  localSpaceOwner,
  personalWorkspaceId,
  readActiveId,
} from "../../src/platform/openedWorkspace.ts";

type Load = DesktopBridge["loadWorkspace"];

/** The notes that the interface is about to open; null when nobody is signed in. */
function notesToOpen(): string | null {
  try {
    const userId = JSON.parse(localStorage.getItem(accountCacheKey) ?? "null")?.user?.id;
    if (typeof userId !== "string") return null;
    const workspace = readActiveId();
    return workspace === personalWorkspaceId ? userId : localSpaceOwner(userId, workspace);
  } catch {
    return null;
  }
}

/**
 * Begins to load the notes while the interface's scripts are still on their way, and hands them over to its first
 * call, if that is for these and nobody has saved others since.
 */
export function loadAhead(load: Load, trailOf: DesktopBridge["trailOf"]): Load {
  const key = notesToOpen();
  let early = key === null ? null : { key, notes: load(key).catch(() => null) };
  return async (asked, known) => {
    const loaded = early?.key === asked ? early.notes : null;
    early = null;
    if (!loaded) return load(asked, known);
    const [notes, trail] = await Promise.all([loaded, trailOf(asked)]);
    const newest = notes?.left?.at(-1)?.save ?? notes?.trail[0];
    return notes && newest === trail[0] ? notes : load(asked, known);
  };
}
