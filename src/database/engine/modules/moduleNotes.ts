import type { DatabaseEntry } from "../../../model/databaseIndex.ts";
import { indexDatabases } from "../../../model/databaseIndex.ts";
import type { Person } from "../../../model/people.ts";
import type { Workspace } from "../../../model/records.ts";

/** The notes that tiles are worked out from, as one person may see them; an add-on's snapshot is one. */
export interface ModuleNotes {
  /** What `visibleWorkspace` hands out. */
  readonly workspace: Workspace;
  readonly people: readonly Person[];
  /** Empty when nobody is signed in. */
  readonly meId: string;
  /** While false, whatever needs the notes password counts as not there. */
  readonly notesUnlocked: boolean;
}

/** A database that tiles may name and read; one behind the notes password is none. */
export function openDatabase(notes: ModuleNotes, databaseId: string): DatabaseEntry | undefined {
  const entry = indexDatabases(notes.workspace.pages).get(databaseId);
  return entry && isDatabaseHidden(notes, entry) ? undefined : entry;
}

export const isDatabaseHidden = ({ notesUnlocked }: ModuleNotes, { isLocked }: DatabaseEntry): boolean =>
  isLocked && !notesUnlocked;
