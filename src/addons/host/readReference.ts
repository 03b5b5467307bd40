import { isFileRef } from "../../model/media/mediaRefs.ts";
import { readAsDataUrl, type TeamFileStore } from "../../store/files/teamFileStore.ts";

/** A picture or file as a `data:` address, wherever it is kept. It fails when it cannot be read. */
export async function readReference(reference: string, files: TeamFileStore | null): Promise<string> {
  if (reference.startsWith("data:")) return reference;
  if (isFileRef(reference) && files) return readAsDataUrl(await files.blob(reference));
  const answer = await fetch(reference);
  if (!answer.ok) throw new Error(`${reference} answered ${answer.status}`);
  return readAsDataUrl(await answer.blob());
}
