import type { Bytes } from "../../../model/bytes.ts";

/** A file that is being written, and is read once it is finished. */
export interface TemporaryFile {
  write(bytes: Bytes): Promise<void>;
  finish(): Promise<Blob>;
  /** Frees its place. What was read from it before is gone, too. */
  discard(): Promise<void>;
}

const folderName = "import";
const day = 24 * 60 * 60 * 1000;

/**
 * A place for a large file until it is stored: on the disk. In memory, browsers have room for a few hundred
 * megabytes of such files, and then lose them.
 */
export async function createTemporaryFile(): Promise<TemporaryFile> {
  const folder = await openFolder().catch(() => null);
  if (!folder) return fileInMemory();
  const name = crypto.randomUUID();
  const handle = await folder.getFileHandle(name, { create: true });
  const stream = await handle.createWritable();
  return {
    write: (bytes) => stream.write(bytes),
    finish: async () => {
      await stream.close();
      return handle.getFile();
    },
    discard: async () => {
      await stream.abort().catch(() => {});
      await folder.removeEntry(name);
    },
  };
}

/** The folder of these files, or null where the browser offers none. */
async function openFolder(): Promise<FileSystemDirectoryHandle | null> {
  if (typeof FileSystemFileHandle === "undefined" || !("createWritable" in FileSystemFileHandle.prototype))
    return null;
  const root = await navigator.storage.getDirectory();
  return root.getDirectoryHandle(folderName, { create: true });
}

/** Deletes what imports left behind that ended with their window. */
export async function deleteOldTemporaryFiles(): Promise<void> {
  const folder = await openFolder().catch(() => null);
  if (!folder) return;
  for await (const handle of folder.values()) {
    const isOld = handle.kind === "file" && (await handle.getFile()).lastModified < Date.now() - day;
    if (isOld) await folder.removeEntry(handle.name);
  }
}

function fileInMemory(): TemporaryFile {
  const parts: Blob[] = [];
  return {
    write: async (bytes) => {
      parts.push(new Blob([bytes]));
    },
    finish: async () => new Blob(parts),
    discard: async () => {
      parts.length = 0;
    },
  };
}
