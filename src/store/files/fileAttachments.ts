import { sha256 } from "../../model/bytes.ts";
import type { FileAttachment } from "../../model/fileCells.ts";
import { fileRefHash, isFileRef } from "../../model/media/mediaRefs.ts";
import type { MediaRef } from "../../model/records.ts";
import type { DesktopBridge, FileKind } from "../../platform/desktopBridge.ts";
import { downloadBlob } from "./downloadBlob.ts";
import { readAsDataUrl, type TeamFileStore } from "./teamFileStore.ts";

/** Where files can be kept; each may be missing. */
export interface FilePlaces {
  cloud: TeamFileStore | null;
  bridge: Partial<DesktopBridge> | undefined;
}

/** A file as it is recorded in a block or cell; a recording without any other place is kept inside. */
export interface AttachedFile extends FileAttachment {
  dataUrl?: string;
}

/** Records a file. It may be called again for the same file, once it is in the cloud as well. */
export type OnAttach = (file: AttachedFile) => void;

export type StepText = "" | "Copying…" | "Uploading…" | "Downloading…" | "Saving…";
type ShowStep = (text: StepText) => void;

/** Bytes of a recording that still fits into a page: written as text it grows by a third. */
const inlineRecordingLimit = 6 * 1024 * 1024;

/** A recording that is nowhere but in memory. */
export class UnsavedRecording extends Error {}

const messageOf = (error: unknown) => (error instanceof Error ? error.message : "");

/** The reference of the cloud copy: texts in pages come from other people, so only a true one counts. */
function cloudRef({ ref }: FileAttachment): MediaRef | undefined {
  return isFileRef(ref) ? ref : undefined;
}

/** The names under which the desktop shell may have a file: its own id, then that of a cached copy. */
function deviceNames(attachment: FileAttachment): string[] {
  return [deviceId(attachment), cachedName(attachment)].filter((name) => name !== "");
}

/** The id by which the desktop shell may know a file; empty unless it has the form of one: never a path. */
export function deviceId({ fileId }: Pick<FileAttachment, "fileId">): string {
  return /^[\w-]{1,100}$/.test(fileId) ? fileId : "";
}

/** The name under which the desktop shell keeps a copy of a cloud file. */
export function cachedName(attachment: FileAttachment): string {
  const ref = cloudRef(attachment);
  const extension = /\.[a-z0-9]{1,10}$/i.exec(attachment.name)?.[0].toLowerCase() ?? "";
  return ref ? fileRefHash(ref) + extension : "";
}

export async function chooseOnDesktop(
  { cloud, bridge }: FilePlaces,
  kind: FileKind,
  onAttach: OnAttach,
  showStep: ShowStep,
): Promise<void> {
  showStep("Copying…");
  const chosen = await bridge?.chooseFile?.(kind);
  if (chosen?.error) throw new Error(chosen.error);
  if (!chosen?.fileId || chosen.canceled) return;
  const file = { fileId: chosen.fileId, name: chosen.name ?? "File", size: chosen.size ?? 0 };
  onAttach(file);
  if (!cloud || !bridge?.readFile) return;

  showStep("Uploading…");
  try {
    const bytes = await bridge.readFile(file.fileId);
    onAttach({ ...file, ref: await cloud.uploadAttachment(new Blob([bytes])) });
  } catch (error) {
    throw new Error(`${messageOf(error) || "The upload failed."} The file is kept on this device only.`);
  }
}

export async function chooseInBrowser(
  { cloud }: FilePlaces,
  file: File,
  onAttach: OnAttach,
  showStep: ShowStep,
): Promise<void> {
  if (!cloud) return;
  showStep("Uploading…");
  onAttach({ fileId: "", ref: await cloud.uploadAttachment(file), name: file.name, size: file.size });
}

/** Opens a file in the system's application, or downloads it where there is no desktop shell. */
export async function openAttachment(
  places: FilePlaces,
  attachment: FileAttachment,
  showStep: ShowStep,
): Promise<void> {
  const { cloud, bridge } = places;
  const ref = cloudRef(attachment);
  if (!bridge?.openFile) {
    if (!ref || !cloud) throw new Error("This file is only on the device that added it.");
    showStep("Downloading…");
    return downloadBlob(await cloud.downloadAttachment(ref), attachment.name);
  }

  const fileId = deviceId(attachment);
  if (fileId) {
    const opened = await bridge.openFile(fileId);
    if (opened.ok) return;
    if (!ref) throw new Error(opened.error || "Ruvel could not open that file.");
  }
  if (!ref || !cloud || !bridge.cacheFile) throw new Error("This file is not on this device.");
  if ((await bridge.openFile(cachedName(attachment))).ok) return;

  showStep("Downloading…");
  const bytes = await (await cloud.downloadAttachment(ref)).arrayBuffer();
  const cached = await bridge.cacheFile(fileRefHash(ref), attachment.name, bytes);
  if (!cached.ok || !cached.fileId)
    throw new Error(cached.error || "Ruvel could not save that file on this device.");
  const opened = await bridge.openFile(cached.fileId);
  if (!opened.ok) throw new Error(opened.error || "Ruvel could not open that file.");
}

/** The file's bytes, from this device when it has them. */
export async function readAttachment(
  { cloud, bridge }: FilePlaces,
  attachment: FileAttachment,
): Promise<Blob> {
  for (const name of bridge?.readFile ? deviceNames(attachment) : []) {
    const bytes = await bridge?.readFile?.(name).catch(() => null);
    if (bytes) return new Blob([bytes]);
  }
  const ref = cloudRef(attachment);
  if (!ref || !cloud) throw new Error("This file is only on the device that added it.");
  return cloud.downloadAttachment(ref);
}

export async function downloadAttachment(
  places: FilePlaces,
  attachment: FileAttachment,
  showStep: ShowStep,
): Promise<void> {
  showStep("Downloading…");
  await downloadBlob(await readAttachment(places, attachment), attachment.name);
}

export async function revealAttachment({ bridge }: FilePlaces, attachment: FileAttachment): Promise<void> {
  for (const name of deviceNames(attachment)) if ((await bridge?.revealFile?.(name))?.ok) return;
  throw new Error("Open the file once to keep a copy on this device.");
}

/**
 * Keeps a new recording on the device, in the cloud, or both. One that neither takes goes into the
 * note itself; when it is too long for that, it fails with `UnsavedRecording` and only the caller
 * still has it.
 */
export async function keepRecording(
  { cloud, bridge }: FilePlaces,
  blob: Blob,
  name: string,
  onAttach: OnAttach,
  showStep: ShowStep,
): Promise<void> {
  showStep("Saving…");
  const file = { fileId: "", name, size: blob.size };
  let failure = "";
  if (bridge?.cacheFile) {
    const bytes = await blob.arrayBuffer();
    const cached = await bridge
      .cacheFile(await sha256(bytes), name, bytes)
      .catch((error) => ({ ok: false, fileId: "", error: messageOf(error) }));
    if (cached.ok && cached.fileId) {
      file.fileId = cached.fileId;
      onAttach(file);
    } else failure = cached.error || "Ruvel could not save that recording on this device.";
  }
  if (cloud) {
    showStep("Uploading…");
    try {
      onAttach({ ...file, ref: await cloud.uploadAttachment(blob) });
      return;
    } catch (error) {
      failure = messageOf(error) || "The upload failed.";
    }
  }
  if (!failure) return;
  if (file.fileId) throw new Error(`${failure} The recording is kept on this device only.`);
  if (blob.size > inlineRecordingLimit) throw new UnsavedRecording(failure);
  onAttach({ ...file, dataUrl: await readAsDataUrl(blob) });
  throw new Error(`${failure} The recording is kept inside the note.`);
}
