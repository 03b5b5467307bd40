import { open, rename, rm } from "node:fs/promises";
import { dirname } from "node:path";

/** Names of files that are being written; whoever opens a folder may throw away what it finds under such names. */
export const unfinishedEnding = ".unfinished";

let count = 0;

/**
 * Writes a file so that, whatever happens, the old or the new one is there whole; resolves once it would outlast a
 * power cut. Its folder must exist.
 */
export async function writeWhole(path: string, content: string | Uint8Array): Promise<void> {
  const unfinished = `${path}.${process.pid}-${count++}${unfinishedEnding}`;
  try {
    const file = await open(unfinished, "w", 0o600);
    try {
      await file.writeFile(content);
      await file.sync();
    } finally {
      await file.close();
    }
    await rename(unfinished, path);
  } catch (error) {
    await rm(unfinished, { force: true }).catch(() => {});
    throw error;
  }
  await syncFolder(dirname(path));
}

/** Makes names last, too. Windows does this by itself, and refuses to open folders. */
export async function syncFolder(path: string): Promise<void> {
  if (process.platform === "win32") return;
  const folder = await open(path, "r");
  await folder.sync().finally(() => folder.close());
}
