/*
 * Serves the notes, pictures and backups of one data folder to the windows that connect to it.
 * Each storage key gets one `NotesFile`, kept in a map until the end, so that windows with the
 * same notes work on the same state. After a successful store, the other windows that have loaded
 * that key are told. Changes stored by themselves are joined after a quiet time, before the file
 * is revealed, and at the end. `end` comes last: it waits for that joining, then empties the
 * reading folder and may clean up pictures.
 */
import { readdir, rm, stat, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { desktopFailures } from "../../../src/platform/desktopFailures.ts";
import { checked, cleanFileName } from "../forms.ts";
import type { Host, HostRoom, HostWindow, NotesOperations } from "../hostOperations.ts";
import { makeFolder, unfinishedEnding, writeWhole } from "../writeWhole.ts";
import { NotesFile } from "./notesFile.ts";
import { Pictures } from "./pictures.ts";

const quietTime = 10_000;
const day = 24 * 60 * 60 * 1000;

/** Kept beside workspaces, and made anew from them or from the server. */
const isBeside = (key: string) => /^team_|-(cloud|before-cloud)$/.test(key);

/** Some disks take "A" and "a" for the same name. */
const folderOf = (key: string) => key.replace(/[A-Z]/g, (letter) => `%${letter.charCodeAt(0).toString(16)}`);

/** The key of the notes that were written last, if any are there. */
async function newestIn(workspaces: string): Promise<string | undefined> {
  // Decoding undoes `folderOf`: the key "aB" lies in the folder "a%42" and comes back as "aB".
  const keys = (await readdir(workspaces)).map(decodeURIComponent).filter((key) => !isBeside(key));
  const timeOf = async (key: string) => {
    // A folder without this file gets the time 0, so it is chosen only if no other has a later
    // one.
    const file = await stat(join(workspaces, folderOf(key), "workspace.json")).catch(() => null);
    return { key, time: file?.mtimeMs ?? 0 };
  };
  const found = await Promise.all(keys.map(timeOf));
  return found.sort((a, b) => b.time - a.time)[0]?.key;
}

interface OpenNotes {
  file: NotesFile;
  /** The windows that have loaded it, and so hear when others store it. */
  readers: Set<HostWindow>;
  timer?: NodeJS.Timeout;
}

/** Notes, pictures and backups in the data folder. */
export async function openNotes({ folder, system, log }: Host): Promise<HostRoom<NotesOperations>> {
  const workspaces = join(folder, "workspaces");
  const pictures = new Pictures(join(folder, "media"));
  const open = new Map<string, OpenNotes>();
  const reading = join(folder, "reading");
  // A run that was killed never reached `end`, so what it left here goes now.
  await rm(reading, { recursive: true, force: true });
  for (const place of [workspaces, reading]) await makeFolder(place);

  const notesOf = (key: string): OpenNotes => {
    const folderName = folderOf(checked(key, "storageKey"));
    // There is no await between looking up and setting, so two calls at the same moment still
    // share one `NotesFile`.
    const notes = open.get(key) ?? {
      file: new NotesFile(join(workspaces, folderName), reading, !isBeside(key)),
      readers: new Set(),
    };
    open.set(key, notes);
    return notes;
  };

  // Each call starts the wait anew: changes stored at 0 and 8 seconds are joined once, at 18
  // seconds.
  const joinInQuiet = (notes: OpenNotes) => {
    clearTimeout(notes.timer);
    notes.timer = setTimeout(() => {
      notes.file.joinChanges().catch((error) => log("putting notes together", error));
    }, quietTime);
  };

  const tellOthers = (window: HostWindow, key: string, { readers }: OpenNotes) => {
    for (const reader of readers) if (reader !== window) reader.tell("workspaceChanged", key);
  };

  // They will most likely be opened, and until then the browser takes its time to start.
  newestIn(workspaces)
    .then((key) => (key === undefined ? undefined : notesOf(key).file.lookThrough()))
    // Whoever opens them is told of what is wrong.
    .catch(() => {});

  return {
    connect: (window) => ({
      async load(key, known) {
        const notes = notesOf(key);
        // The check keeps a window that loads the same key again from adding a second listener. It
        // becomes a reader before the load is awaited, so it also hears of what others store
        // meanwhile.
        if (!notes.readers.has(window)) {
          notes.readers.add(window);
          window.closed.addEventListener("abort", () => notes.readers.delete(window));
        }
        // The hashes stay here; the page gets files instead, and only for pictures that are there.
        const { hashes, ...stored } = await notes.file.load(known);
        return { ...stored, pictures: await pictures.find(hashes) };
      },
      trailOf: (key) => notesOf(key).file.trail(),
      async save(key, value, trail) {
        const notes = notesOf(key);
        const isStored = await notes.file.save(value, trail);
        if (isStored) tellOthers(window, key, notes);
        return isStored;
      },
      async saveChanges(key, changes, trail) {
        const notes = notesOf(key);
        const isStored = await notes.file.saveChanges(changes, trail);
        // Only changes need joining later; `save` hands over a whole value and starts no timer.
        if (isStored) {
          tellOthers(window, key, notes);
          joinInQuiet(notes);
        }
        return isStored;
      },
      async leave(key, save, text) {
        const notes = notesOf(key);
        const words = { save: checked(save, "storageKey"), text };
        if (await notes.file.leave(words)) tellOthers(window, key, notes);
      },
      // The value stands last because the page sends it as a separate long text, which follows the
      // other arguments.
      async saveLast(key, trail, value) {
        const notes = notesOf(key);
        if (await notes.file.saveLast(value, trail)) tellOthers(window, key, notes);
      },
      hasMedia: (hash) => pictures.has(hash),
      putMedia: (hash, dataUrl) => pictures.put(hash, dataUrl),
      async reveal(userId) {
        const { file } = notesOf(userId);
        // Also where they cannot be read: whoever looks there may put a copy back.
        await file.joinChanges().catch((error) => log("putting notes together", error));
        if (!(await stat(file.path).catch(() => null))) throw new Error(desktopFailures.missingFile.message);
        await system.showInFolder(file.path);
      },
      async keepBackup(name, backup) {
        const backups = join(folder, "backups");
        await makeFolder(backups);
        const path = join(backups, cleanFileName(name));
        await writeWhole(path, backup);
        await system.showInFolder(path);
      },
    }),

    async end() {
      for (const { file, timer } of open.values()) {
        // Without this a timer could still fire after the room has ended. A failed joining is only
        // logged, so the notes of the other keys get their turn.
        clearTimeout(timer);
        await file.joinChanges().catch((error) => log("putting notes together", error));
      }
      await rm(reading, { recursive: true, force: true });
      await cleanUpOnceADay(folder, workspaces, pictures).catch((error) => log("old pictures", error));
    },
  };
}

async function cleanUpOnceADay(folder: string, workspaces: string, pictures: Pictures): Promise<void> {
  const mark = join(folder, "media/cleaned");
  const last = await stat(mark).catch(() => null);
  // The age of the mark decides: one from 23 hours ago ends it here, one from 25 hours ago lets it
  // go on.
  if (last && last.mtimeMs > Date.now() - day) return;
  // Takes in the files of all folders below, so a picture that only an older copy names is kept as
  // well.
  const files = await readdir(workspaces, { recursive: true, withFileTypes: true });
  const texts = files.filter((file) => file.isFile() && !file.name.endsWith(unfinishedEnding));
  await pictures.cleanUp(texts.map((file) => join(file.parentPath ?? file.path, file.name)));
  await makeFolder(join(folder, "media"));
  // Written only after the cleaning went through, so that a failed one is tried again at the next
  // end. Only its time counts, not its content.
  await writeFile(mark, "");
}
