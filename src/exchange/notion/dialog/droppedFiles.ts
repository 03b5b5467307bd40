/*
 * Turns a drop into the list of sources that the import reads. Plain files go the way of picked
 * files, while a drop with a folder is walked entry by entry.
 */
import { type ImportSource, isSystemFile, listPickedFiles } from "../archive/pickedFiles.ts";

/** Everything that was dropped, with what lies in dropped folders. */
export async function listDroppedFiles(dropped: DataTransfer): Promise<ImportSource[]> {
  // They can be asked for only until the event is over.
  const entries = Array.from(dropped.items, (item) => item.webkitGetAsEntry?.() ?? null);
  // Nothing was awaited up to here, so `dropped.files` can still be read.
  if (!entries.some((entry) => entry?.isDirectory)) return listPickedFiles(dropped.files);
  const sources: ImportSource[] = [];
  for (const entry of entries) if (entry) await addFiles(entry, sources);
  return sources.filter(({ path }) => !isSystemFile(path));
}

async function addFiles(entry: FileSystemEntry, sources: ImportSource[]): Promise<void> {
  if (entry.isFile) {
    const file = await new Promise<File>((resolve, reject) => {
      (entry as FileSystemFileEntry).file(resolve, reject);
    });
    // `fullPath` starts with a slash: "/Export/a.md" becomes "Export/a.md".
    sources.push({ file, path: entry.fullPath.slice(1) });
    return;
  }
  const reader = (entry as FileSystemDirectoryEntry).createReader();
  // `readEntries` may hand over a large folder in batches; only an empty one means the end.
  for (;;) {
    const some = await new Promise<FileSystemEntry[]>((resolve, reject) => {
      reader.readEntries(resolve, reject);
    });
    if (some.length === 0) return;
    for (const inner of some) await addFiles(inner, sources);
  }
}
