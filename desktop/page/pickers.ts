/*
 * Lets a person pick a file through the browser's own dialog and passes it on. A picture is
 * checked by its first bytes and its size and comes back as a data URL; other files are handed to
 * the program's file operations, which keep them. Both ways share one picker, whose null becomes a
 * `canceled` answer. The other file operations are passed through, with bytes turned into a `Blob`
 * or back where the two sides differ.
 */
import type { ChosenFile, ChosenImage, DesktopBridge, FileKind } from "../../src/platform/desktopBridge.ts";
import { desktopFailures } from "../../src/platform/desktopFailures.ts";
import type { PageOperations } from "./wire.ts";

declare global {
  interface Window {
    showSaveFilePicker(options: { suggestedName: string }): Promise<FileSystemFileHandle>;
  }
}

const accepted: Record<FileKind, string> = {
  any: "",
  pdf: ".pdf,application/pdf",
  video: "video/*",
  audio: "audio/*",
};

/** Whoever lets go of a field while its dialog is open never hears what was chosen. */
let openField: HTMLInputElement | null = null;

/** Lets the person choose one file; null when they close the dialog. */
export function chooseWith(accept: string): Promise<File | null> {
  const field = document.createElement("input");
  field.type = "file";
  field.accept = accept;
  openField = field;
  return new Promise((resolve) => {
    const end = (file: File | null) => {
      // A later dialog may have put its own field here by now; ending this one must not let go of
      // that one.
      if (openField === field) openField = null;
      resolve(file);
    };
    field.addEventListener("change", () => end(field.files?.[0] ?? null));
    field.addEventListener("cancel", () => end(null));
    field.click();
  });
}

const largestPicture = 15 * 1024 * 1024;

/** The type of a picture by its first bytes; null for everything that is none of these. */
export function pictureType(bytes: Uint8Array): string | null {
  // Each byte becomes the character with the same code, so signatures can be compared as text.
  // Fewer than twelve bytes give a shorter text.
  const start = String.fromCharCode(...bytes.subarray(0, 12));
  if (start.startsWith("\x89PNG\r\n\x1a\n")) return "image/png";
  if (start.startsWith("\xff\xd8\xff")) return "image/jpeg";
  if (/^GIF8[79]a/.test(start)) return "image/gif";
  // Bytes 4 to 7 hold a length that differs from file to file. "WEBP" is at the end only because
  // the text was cut to twelve bytes.
  return start.startsWith("RIFF") && start.endsWith("WEBP") ? "image/webp" : null;
}

function readDataUrl(file: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result));
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(file);
  });
}

export async function chooseImage(): Promise<ChosenImage> {
  const file = await chooseWith("image/png,image/jpeg,image/webp,image/gif");
  if (!file) return { canceled: true };
  const type = pictureType(new Uint8Array(await file.slice(0, 12).arrayBuffer()));
  if (!type) return { error: desktopFailures.wrongPicture.message };
  if (file.size > largestPicture) return { error: desktopFailures.largePicture.message };
  // A data URL takes its type from the blob, so the file is wrapped anew with the type that its
  // bytes showed.
  return { dataUrl: await readDataUrl(new Blob([file], { type })), fileName: file.name };
}

/** Files that the program keeps. */
export function filesBridge(files: PageOperations["files"]): Partial<DesktopBridge> {
  return {
    async chooseFile(kind): Promise<ChosenFile> {
      const file = await chooseWith(accepted[kind]);
      return file ? files.keep(file.name, file) : { canceled: true };
    },
    readFile: async (id) => (await files.read(id)).arrayBuffer(),
    openFile: (id) => files.open(id),
    revealFile: (id) => files.reveal(id),
    cacheFile: (hash, name, bytes) => files.cache(hash, name, new Blob([bytes])),
    fetchImage: (address) => files.fetchImage(address),
  };
}
