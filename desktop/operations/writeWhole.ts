import { constants } from "node:fs";
import { chmod, copyFile, mkdir, open, rename, rm, writeFile } from "node:fs/promises";
import { dirname } from "node:path";

/** Names of files that are being written; whoever opens a folder may throw away what it finds under such names. */
export const unfinishedEnding = ".unfinished";

const ownerOnly = 0o600;
let count = 0;

/**
 * Writes a file so that, whatever happens, the old or the new one is there whole; resolves once it would outlast a
 * power cut. Its folder must exist.
 */
export const writeWhole = (path: string, content: string | Uint8Array): Promise<void> =>
  putWhole(path, (unfinished) => writeFile(unfinished, content, { mode: ownerOnly }));

/** The same with the content of another file. */
export const copyWhole = (from: string, path: string): Promise<void> =>
  putWhole(path, async (unfinished) => {
    await copyFile(from, unfinished, constants.COPYFILE_FICLONE);
    // The copy of a file that nobody may change could not be brought to the disk.
    await chmod(unfinished, ownerOnly);
  });

async function putWhole(path: string, write: (unfinished: string) => Promise<void>): Promise<void> {
  const unfinished = `${path}.${process.pid}-${count++}${unfinishedEnding}`;
  try {
    await write(unfinished);
    const file = await open(unfinished, "r+");
    await file.sync().finally(() => file.close());
    await rename(unfinished, path);
  } catch (error) {
    await rm(unfinished, { force: true }).catch(() => {});
    throw error;
  }
  await syncFolder(dirname(path));
}

/** Makes a folder that only its owner can look into, and that outlasts a power cut with what is written there. */
export async function makeFolder(path: string): Promise<void> {
  const first = await mkdir(path, { recursive: true, mode: 0o700 });
  if (first !== undefined) await syncFolder(dirname(first));
}

/** Makes names last, too. Windows does this by itself, and refuses to open folders. */
export async function syncFolder(path: string): Promise<void> {
  if (process.platform === "win32") return;
  const folder = await open(path, "r");
  await folder.sync().finally(() => folder.close());
}
