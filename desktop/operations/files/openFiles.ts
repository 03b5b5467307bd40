/*
 * Keeps, reads, opens, shows and caches files for pages, and fetches pictures for them. The
 * windows share one store under the data folder and one set of operations; only the fetching of
 * pictures is tied to the window that asks. Opening, showing and caching run through one wrapper
 * that logs an error and turns it into an answer, while reading passes its rejection on.
 */
import { extname, join } from "node:path";
import type { Done } from "../../../src/platform/desktopBridge.ts";
import { desktopFailures } from "../../../src/platform/desktopFailures.ts";
import { hasForm } from "../forms.ts";
import { DiskFile, type FileOperations, type Host, type HostRoom } from "../hostOperations.ts";
import { fetchImage } from "./fetchImage.ts";
import { KeptFiles } from "./keptFiles.ts";

/** One click must not start a program: only these are opened, and all others shown in their folder. */
const opened = new Set(
  (
    "pdf txt md csv rtf epub doc docx xls xlsx ppt pptx odt ods odp pages numbers key " +
    "png jpg jpeg gif webp avif heic bmp tif tiff mp3 m4a wav ogg oga opus flac aac weba " +
    "mp4 m4v mov webm mkv avi ogv zip 7z tar gz rar"
  ).split(" "),
);

/**
 * A missing file is known by its message alone and a full disk by the code ENOSPC; other errors
 * become the general refusal, so their own texts go to the log and not to the page.
 */
const failed = (error: unknown): Done => {
  const isFull = (error as NodeJS.ErrnoException).code === "ENOSPC";
  const message = error instanceof Error && error.message === desktopFailures.missingFile.message;
  if (message) return { ok: false, error: desktopFailures.missingFile.message };
  return { ok: false, error: (isFull ? desktopFailures.fullDisk : desktopFailures.refused).message };
};

/** Files that people added, copies of cloud files, and pictures from the web. */
export function openFiles({ folder, system, log }: Host): HostRoom<FileOperations> {
  const files = new KeptFiles(join(folder, "files"));
  const answer = async (attempt: string, run: () => Promise<void>): Promise<Done> => {
    try {
      await run();
      return { ok: true };
    } catch (error) {
      log(attempt, error);
      return failed(error);
    }
  };
  const operations: Omit<FileOperations, "fetchImage"> = {
    async keep(name, file) {
      try {
        return await files.keep(name, file);
      } catch (error) {
        log("keeping a file", error);
        return { error: failed(error).error ?? desktopFailures.refused.message };
      }
    },
    read: async (id) => new DiskFile(await files.find(id)),
    open: (id) =>
      answer("opening a file", async () => {
        const path = await files.find(id);
        // `Report.PDF` gives `.PDF`, then `pdf`, and is opened; `run.exe` gives `exe`, which is
        // not in the set, and is shown in its folder.
        const isHarmless = opened.has(extname(path).slice(1).toLowerCase());
        await (isHarmless ? system.openFile(path) : system.showInFolder(path));
      }),
    reveal: (id) => answer("showing a file", async () => system.showInFolder(await files.find(id))),
    async cache(hash, name, file) {
      // The hash comes from a page, so its form is checked before the store gets it.
      if (!hasForm(hash, "hash")) return { ok: false, error: desktopFailures.refused.message };
      let fileId: string | undefined;
      const done = await answer("keeping a file", async () => {
        fileId = await files.cache(hash, name, file);
      });
      // After a failure `fileId` is still undefined, and its key is left out of the answer.
      return { ...done, ...(fileId !== undefined && { fileId }) };
    },
  };
  return {
    connect: (window) => ({ ...operations, fetchImage: (address) => fetchImage(address, window.closed) }),
  };
}
