import type { MediaRef } from "../../model/records.ts";
import { desktop } from "../../platform/shell.ts";
import { readAsDataUrl, type TeamFileStore } from "../../store/files/teamFileStore.ts";
import { coverFileError } from "./coverValues.ts";

/** Keeps a picture file where the page can refer to it. */
export async function storeFile(file: File, files: TeamFileStore | null): Promise<MediaRef> {
  const refusal = coverFileError(file);
  if (refusal) throw new Error(refusal);
  if (files) return files.upload(file);
  return readAsDataUrl(file).catch(() => {
    throw new Error("Ruvel could not read that image.");
  });
}

/** Asks the desktop shell for a picture; nothing when the person changed their mind. */
export async function choosePicture(files: TeamFileStore | null): Promise<MediaRef | undefined> {
  const answer = await desktop()
    ?.chooseImage?.()
    .catch(() => {
      throw new Error("Ruvel could not open that image.");
    });
  if (answer?.error) throw new Error(answer.error);
  if (!answer?.dataUrl || answer.canceled) return undefined;
  return (await files?.uploadDataUrl(answer.dataUrl)) ?? answer.dataUrl;
}
