import { ApiError } from "../../api/apiError.ts";
import { apiErrors } from "../../api/contract/errors.ts";
import type { Id } from "../../api/contract/records.ts";
import type { AccountContextValue } from "../../cloud/account/accountContext.ts";
import type { CopiedNotes } from "../../cloud/onboarding/CloudWorkspaceForm.tsx";
import { withKnownSeal } from "../../cloud/sync/sealMarks.ts";
import { recallNotesKey } from "../../cloud/vault/notesKeyCache.ts";
import { type FileAttachment, listAttachments, mapAttachments } from "../../model/fileCells.ts";
import { isDataImageUrl, isFileRef } from "../../model/media/mediaRefs.ts";
import { collectWorkspaceMedia, mapWorkspaceMedia } from "../../model/media/mediaWalk.ts";
import type { MediaRef, Workspace } from "../../model/records.ts";
import { desktop } from "../../platform/shell.ts";
import { type FilePlaces, readAttachment } from "../../store/files/fileAttachments.ts";
import { TeamFileStore } from "../../store/files/teamFileStore.ts";
import { keepFile, keepPicture } from "./unpackArrival.ts";

type CopyingAccount = Pick<AccountContextValue, "api" | "user" | "cloudTeam">;

/** Where the files of the private notes are, whichever workspace is open. */
async function privateFiles({ api, user, cloudTeam }: CopyingAccount): Promise<TeamFileStore | null> {
  if (!cloudTeam) return null;
  if (!withKnownSeal(cloudTeam).encrypted) return new TeamFileStore(api, cloudTeam.id);
  const key = user && (await recallNotesKey(user.id));
  if (key) return new TeamFileStore(api, cloudTeam.id, key);
  const [status, sentence] = apiErrors.encrypted;
  throw new ApiError(status, sentence, "encrypted");
}

/** Whether another try may bring what this one did not: the server rests, is too busy, or wants a new sign-in. */
const mayComeLater = (error: unknown) =>
  error instanceof ApiError && (error.isNetwork || error.status >= 500 || [401, 429].includes(error.status));

/** What cannot be had now may be there later, and then nothing of the copy counts; what is gone stays away. */
async function unlessGone<Result>(work: Promise<Result>): Promise<Result | undefined> {
  try {
    return await work;
  } catch (error) {
    if (mayComeLater(error)) throw error;
    return undefined;
  }
}

interface FileCopy {
  from: FilePlaces;
  to: { cloud: TeamFileStore; bridge: undefined };
  onStep(step: string): void;
}

/** The new places of pictures; those without one stay as they are. */
async function copyPictures(refs: readonly MediaRef[], { from, to, onStep }: FileCopy) {
  const copied = new Map<MediaRef, MediaRef>();
  for (const [index, ref] of refs.entries()) {
    onStep(`Uploading pictures (${index + 1} of ${refs.length})…`);
    if (isFileRef(ref)) {
      const picture = await unlessGone(from.cloud?.downloadAttachment(ref) ?? Promise.reject());
      if (picture) copied.set(ref, await keepPicture(to, picture));
    } else {
      const stored = await to.cloud.uploadDataUrl(ref).catch(() => undefined);
      if (stored) copied.set(ref, stored);
    }
  }
  return copied;
}

/** The same for attached files, by what their pages say of them. */
async function copyAttachments(files: ReadonlyMap<string, FileAttachment>, { from, to, onStep }: FileCopy) {
  const copied = new Map<string, FileAttachment>();
  for (const [index, [key, file]] of [...files].entries()) {
    onStep(`Uploading files (${index + 1} of ${files.size})…`);
    const content = await unlessGone(readAttachment(from, file));
    if (content) copied.set(key, await keepFile(to, file, content));
  }
  return copied;
}

/**
 * Gives the pictures and files of private notes a place in another workspace. It fails as a whole when the server
 * cannot be reached.
 */
export async function copyNotes(
  notes: Workspace,
  teamId: Id,
  account: CopyingAccount,
  onStep: (step: string) => void,
): Promise<CopiedNotes> {
  const refs = collectWorkspaceMedia(notes, (ref) => isDataImageUrl(ref) || isFileRef(ref));
  const keyOf = (file: FileAttachment) => JSON.stringify(file);
  const files = new Map(listAttachments(notes.pages).map((file) => [keyOf(file), file]));
  const isStored = refs.some(isFileRef) || [...files.values()].some(({ ref }) => isFileRef(ref));
  const from: FilePlaces = { cloud: isStored ? await privateFiles(account) : null, bridge: desktop() };
  const to = { cloud: new TeamFileStore(account.api, teamId), bridge: undefined };
  try {
    const pictures = await copyPictures(refs, { from, to, onStep });
    const attachments = await copyAttachments(files, { from, to, onStep });
    const { pages, ...rest } = mapWorkspaceMedia(notes, (ref) => pictures.get(ref));
    const left = refs.filter((ref) => !pictures.has(ref));
    const waiting = left.filter(isDataImageUrl).length;
    return {
      workspace: { ...rest, pages: mapAttachments(pages, (file) => attachments.get(keyOf(file)) ?? file) },
      waiting,
      missing: left.length - waiting + files.size - attachments.size,
    };
  } finally {
    to.cloud.dispose();
  }
}
