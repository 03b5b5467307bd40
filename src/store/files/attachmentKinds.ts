import { File, FileHeadphone, FilePlay, FileText } from "lucide-react";
import type { FileBlock } from "../../model/records.ts";

export type AttachmentKind = FileBlock["accept"];

/** What the platform's file chooser offers for each kind. */
export const attachmentAcceptTypes: Record<AttachmentKind, string | undefined> = {
  any: undefined,
  pdf: "application/pdf,.pdf",
  video: "video/*",
  audio: "audio/*",
};

const videoExtensions = ["mp4", "mov", "m4v", "webm", "mkv", "avi", "wmv"];
const audioExtensions = ["mp3", "m4a", "wav", "ogg", "flac", "aac", "opus"];

export function fileExtension(fileName: string): string {
  return fileName.slice(fileName.lastIndexOf(".") + 1).toLowerCase();
}

/** The kind decides before the name does: a voice note may end in ".webm" like a video. */
export function attachmentIcon(fileName: string, kind?: AttachmentKind): typeof File {
  if (kind === "pdf") return FileText;
  if (kind === "video") return FilePlay;
  if (kind === "audio") return FileHeadphone;
  const extension = fileExtension(fileName);
  if (extension === "pdf") return FileText;
  if (videoExtensions.includes(extension)) return FilePlay;
  return audioExtensions.includes(extension) ? FileHeadphone : File;
}

/** Whether a file is played in place. */
export function isAudioAttachment({ accept, name }: Pick<FileBlock, "accept" | "name">): boolean {
  return accept === "audio" || (name.includes(".") && audioExtensions.includes(fileExtension(name)));
}
