import { unreadableNotes } from "./deviceStorage.ts";
import { readLocalEntry, removeLocalEntry } from "./localEntries.ts";

/** The one workspace of versions that knew no owners, and the owner who took it over. */
const workspaceKey = "norvi-workspace";
const takenByKey = "norvi-workspace-owner";

/**
 * Hands the workspace of an older version to the first owner who asks; false when there is none.
 * The owner is noted before the notes are written and the old entry goes last: a move that was cut
 * short goes on at the next start, and nobody else can take the notes.
 */
export async function adoptOlderWorkspace(
  owner: string,
  write: (workspace: unknown) => Promise<void>,
): Promise<boolean> {
  const text = readLocalEntry(workspaceKey);
  const takenBy = readLocalEntry(takenByKey);
  if (text === null || (takenBy !== null && takenBy !== owner)) return false;
  try {
    const workspace: unknown = JSON.parse(text);
    localStorage.setItem(takenByKey, owner);
    await write(workspace);
  } catch (cause) {
    throw new Error(unreadableNotes, { cause });
  }
  removeLocalEntry(workspaceKey);
  return true;
}
