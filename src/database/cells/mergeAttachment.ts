import type { FileAttachment } from "../../model/fileCells.ts";

/** The files of a cell with one more; a file that is known already gains what is new about it. */
export function mergeAttachment(
  attachments: readonly FileAttachment[],
  added: FileAttachment,
): FileAttachment[] {
  const isSame = (file: FileAttachment) =>
    added.fileId ? file.fileId === added.fileId : added.ref !== undefined && file.ref === added.ref;
  return attachments.some(isSame)
    ? attachments.map((file) =>
        isSame(file) ? { ...file, ...added, fileId: added.fileId || file.fileId } : file,
      )
    : [...attachments, added];
}
