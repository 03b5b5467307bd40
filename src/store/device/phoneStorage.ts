import type { PhoneShell } from "../../platform/phoneShell.ts";
import { MediaStore, resolveMediaRefs } from "../files/mediaStore.ts";
import { type DeviceStorage, unreadableNotes } from "./deviceStorage.ts";
import { latestWrites } from "./latestWrites.ts";
import { adoptOlderWorkspace } from "./olderWorkspace.ts";

type Files = PhoneShell["files"];

/** The file of a value; the key is that of the browser's storage. */
export function workspaceFilePath(key: string): string {
  return `notes/${encodeURIComponent(key)}.json`;
}

export function mediaFilePath(hash: string): string {
  return `notes/media/${hash}`;
}

/** Whether a file operation failed because there is no such file. */
function isMissing(error: unknown): boolean {
  const { code, message } = Object(error) as { code?: unknown; message?: unknown };
  return /does not exist|OS-PLUG-FILE-0008/i.test(`${code} ${message}`);
}

async function readIfThere(files: Files, path: string): Promise<string | null> {
  try {
    return await files.read(path);
  } catch (error) {
    if (isMissing(error)) return null;
    throw error;
  }
}

/** The JSON text of a value: that of a finished write, or of one cut short before its last step. */
async function readValueText(files: Files, path: string): Promise<string | null> {
  const text = await readIfThere(files, path);
  if (text !== null) return text;
  const unfinished = await readIfThere(files, `${path}.tmp`);
  try {
    JSON.parse(unfinished ?? "null");
    return unfinished;
  } catch {
    // The very first write broke off half way: nothing was stored before it.
    return null;
  }
}

/** At every moment either the old or the new text is there whole. */
async function writeAppFileAtomically(files: Files, path: string, text: string): Promise<void> {
  const temporary = `${path}.tmp`;
  await files.write(temporary, text);
  try {
    await files.rename(temporary, path);
  } catch {
    // Some systems do not rename over a file. The old one may only go while the new one is there.
    await files.stat(temporary);
    await files.remove(path).catch(() => {});
    await files.rename(temporary, path);
  }
}

/** One writer for each name, so that two writes of it never meet. */
function writerByName<Value>(write: (name: string, value: Value) => Promise<void>) {
  const writers = new Map<string, (value: Value) => Promise<void>>();
  return (name: string, value: Value): Promise<void> => {
    const writer = writers.get(name) ?? latestWrites((newest: Value) => write(name, newest));
    writers.set(name, writer);
    return writer(value);
  };
}

/** Keeps values as text files in the app's data folder, and each picture in a file of its own. */
export function createPhoneStorage(files: Files): DeviceStorage {
  const pathOf = (key: string) => workspaceFilePath(`norvi-workspace:${key}`);
  const writeFile = writerByName<string>((path, text) => writeAppFileAtomically(files, path, text));
  const media = new MediaStore({
    has: (hash) =>
      files.stat(mediaFilePath(hash)).then(
        () => true,
        (error) => {
          if (isMissing(error)) return false;
          throw error;
        },
      ),
    put: (hash, dataUrl) => writeFile(mediaFilePath(hash), dataUrl),
  });
  const write = writerByName<unknown>(async (key, value) => {
    await writeFile(pathOf(key), JSON.stringify(await media.prepare(value)));
  });

  return {
    savesBlock: false,
    async read(key) {
      try {
        const text = await readValueText(files, pathOf(key));
        const value: unknown = JSON.parse(text ?? "null");
        return {
          value: await resolveMediaRefs(value, (hash) => files.read(mediaFilePath(hash))),
          trail: [],
        };
      } catch (cause) {
        throw new Error(unreadableNotes, { cause });
      }
    },
    readTrail: async () => [],
    write: (key, value) => write(key, value),
    writeNow: (key, value) => write(key, value),
    adoptOlderWorkspace: (owner) => adoptOlderWorkspace(owner, (workspace) => write(owner, workspace)),
    // The app has one window.
    onChanged: () => () => {},
  };
}
