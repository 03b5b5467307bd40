/*
 * Turns the program's operations for notes into the bridge's functions for workspaces, pictures
 * and backups. Loading gets the notes and their pictures as separate files, parses them and puts
 * the pictures where their references stand. Ordinary saves wait for an answer, while the last
 * ones of a closing page are only sent off. Both kinds share the set of deleted keys, so that a
 * last save does not bring back notes that this window has deleted.
 */
import type { DesktopBridge, StoredNotes } from "../../src/platform/desktopBridge.ts";
import { desktopFailures } from "../../src/platform/desktopFailures.ts";
import type { Line } from "./line.ts";
import { loadAhead } from "./loadAhead.ts";
import { chooseWith } from "./pickers.ts";
import type { PageOperations } from "./wire.ts";

type Notes = PageOperations["notes"];

const mediaRef = /norvi-media:([0-9a-f]{64})/g;

/** The pictures by their hashes; those that cannot be read are left out, and keep their references. */
async function readPictures(files: Record<string, Blob>): Promise<Map<string, string>> {
  const pictures = new Map<string, string>();
  const read = async ([hash, file]: [string, Blob]) => void pictures.set(hash, await file.text());
  // Each failure is caught by itself, so one unreadable picture does not cost the others.
  await Promise.all(Object.entries(files).map((entry) => read(entry).catch(() => {})));
  return pictures;
}

/** Puts pictures into a value that nobody else has yet. As one text, all of them together could be too long. */
function putPictures(value: unknown, pictures: Map<string, string>): unknown {
  if (typeof value === "string")
    return value.includes("norvi-media:")
      ? value.replace(mediaRef, (ref, hash) => pictures.get(hash) ?? ref)
      : value;
  if (typeof value !== "object" || value === null) return value;
  const record = value as Record<string, unknown>;
  // Changes objects and arrays in place and returns the same one, so only texts that held a
  // reference are assigned anew.
  for (const name in record) {
    const [before, after] = [record[name], putPictures(record[name], pictures)];
    if (after !== before) record[name] = after;
  }
  return value;
}

async function load(notes: Notes, key: string, known: readonly string[]): Promise<StoredNotes> {
  const { trail, whole, changes, left, pictures: files } = await notes.load(key, known);
  // `whole` has three cases: undefined when none was sent, which leaves it out of the result; null
  // when there are no notes, which stays null; otherwise a file to be parsed.
  const [text, pictures] = await Promise.all([whole?.text(), readPictures(files)]);
  const inline = (value: unknown) => (pictures.size > 0 ? putPictures(value, pictures) : value);
  return {
    trail,
    ...(whole !== undefined && { whole: text === undefined ? null : inline(JSON.parse(text)) }),
    left: inline(left) as typeof left,
    ...(changes && { changes: { ...changes, patch: inline(changes.patch) as string } }),
  };
}

/** Reads again when the program has meanwhile put a newer file in the place of one that was being read. */
async function loadSettled(
  notes: Notes,
  key: string,
  known: readonly string[],
  tries = 3,
): Promise<StoredNotes> {
  try {
    return await load(notes, key, known);
  } catch (cause) {
    // Reading a file that was replaced fails with a `DOMException`. Other errors, such as text
    // that is not JSON, would only come again, so they are not retried. With 3 tries, the third
    // failure is final.
    const isReplaced = cause instanceof DOMException && tries > 1;
    if (isReplaced) return loadSettled(notes, key, known, tries - 1);
    throw new Error(desktopFailures.unreadableNotes.message, { cause });
  }
}

const asJson = (value: unknown) => new Blob([JSON.stringify(value)]);

/** Workspaces, pictures and backups. */
export function notesBridge(notes: Notes, line: Line): Partial<DesktopBridge> {
  /** Deleted here or elsewhere since this window last loaded or stored them. */
  const deleted = new Set<string>();
  // This already begins a load while the bridge is being built. `trailOf` later tells whether that
  // early result is still the newest.
  const load = loadAhead(
    (key, known = []) => loadSettled(notes, key, known),
    (key) => notes.trailOf(key),
  );
  return {
    loadWorkspace: (key, known) => {
      deleted.delete(key);
      return load(key, known);
    },
    trailOf: (key) => notes.trailOf(key),
    async saveWorkspace(key, data, trail) {
      // Marked before the save is sent, so that last words are refused even while the deletion is
      // still under way.
      if (data === null) deleted.add(key);
      else deleted.delete(key);
      return notes.save(key, data === null ? null : asJson(data), trail);
    },
    saveChanges: (key, changes, trail) => notes.saveChanges(key, changes, trail),
    leaveWords(key, { save, text }) {
      if (deleted.has(key)) return false;
      // The call has left the page when `tell` returns. True therefore means that it was sent, not
      // that it was stored.
      line.tell("notes.leave", [key, save], text);
      return true;
    },
    saveWorkspaceNow(key, data, trail) {
      if (deleted.has(key)) return false;
      // Turned into text here and now, since a closing page may not live to see a later step.
      line.tell("notes.saveLast", [key, trail ?? null], JSON.stringify(data));
      return true;
    },
    onWorkspaceChanged: (callback) => line.on("workspaceChanged", callback),
    hasMedia: (hash) => notes.hasMedia(hash),
    putMedia: (hash, dataUrl) => notes.putMedia(hash, new Blob([dataUrl])),
    revealWorkspace: (userId) => notes.reveal(userId),

    async exportWorkspace(workspace) {
      const backup = new Blob([JSON.stringify(workspace, null, 2)]);
      // The Swedish form of a date is year-month-day, so backups sort by age under their names.
      const name = `Ruvel-backup-${new Date().toLocaleDateString("sv")}.json`;
      try {
        const file = await window.showSaveFilePicker({ suggestedName: name });
        const writing = await file.createWritable();
        await writing.write(backup);
        await writing.close();
      } catch (error) {
        if (!(error instanceof DOMException)) throw error;
        // The dialog was closed without a choice, which is no failure.
        if (error.name === "AbortError") return { canceled: true };
        // The click that allows a dialog is forgotten while many pictures are being prepared.
        if (error.name !== "SecurityError") throw error;
        // Without a dialog the program puts the backup into its own folder and shows it there, so
        // this counts as done.
        await notes.keepBackup(name, backup);
      }
      return { canceled: false };
    },
    async importWorkspace() {
      const file = await chooseWith(".json,application/json");
      // No chosen file counts as canceled; a file that is not JSON makes the promise fail.
      return file ? { canceled: false, workspace: JSON.parse(await file.text()) } : { canceled: true };
    },
  };
}
