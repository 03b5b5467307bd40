/*
 * Decides where the pictures and files of one import are kept, and answers with a reference or
 * with the reason for skipping them. Both stores hash the content first and reuse the answer for
 * equal content, then try the workspace's file store through `uploadWithRetry`. When there is no
 * such store, or the upload answers with `offlineMarker`, pictures may go inside the notes and
 * files into the desktop shell's cache. The answers, the budget and the record of full storage
 * belong to one instance, so each run needs new ones.
 */
import type { MediaRef } from "../../../model/records.ts";
import { desktop } from "../../../platform/shell.ts";
import {
  blobSha256,
  InlineImageStore,
  readAsDataUrl,
  type TeamFileStore,
} from "../../../store/files/teamFileStore.ts";
import { baseName } from "../fileNames.ts";
import type { StoredFile } from "../importTypes.ts";
import {
  type OnWait,
  offlineMarker,
  type Skipped,
  type StorageState,
  skippedOffline,
  tooLarge,
  uploadWithRetry,
} from "./uploadWithRetry.ts";

const megabyte = 1024 * 1024;
/** The largest file that is stored. */
export const maxAttachmentBytes = 512 * megabyte;

/** Bytes of pictures that notes on the device have room for. */
const importUploadBudget = (isDesktop: boolean) => (isDesktop ? 300 : 2) * megabyte;

export type PictureAnswer = MediaRef | Skipped;
export type FileAnswer = (StoredFile & { size: number }) | Skipped;

interface StoreOptions {
  /** The workspace's file store, when it has one. */
  files: TeamFileStore | null;
  signal: AbortSignal;
  onWait: OnWait;
}

/** Answers once for the same content, however often it comes. */
class AnswersByContent<Answer> {
  /**
   * Holds promises and not results, so content that comes again while its first upload is under
   * way waits for that same upload.
   */
  readonly #answers = new Map<string, Promise<Answer>>();

  async answer(content: Blob, store: (hash: string) => Promise<Answer>): Promise<Answer> {
    const hash = await blobSha256(content);
    // Nothing is awaited between looking up and setting, so two equal pictures cannot both start
    // an upload. A skipped answer is kept as well and is not tried again.
    const answer = this.#answers.get(hash) ?? store(hash);
    this.#answers.set(hash, answer);
    return answer;
  }
}

/** Stores the pictures of one import: on the server, or inside the notes while there is room. */
export class ImportPictureStore {
  readonly #options: StoreOptions & { desktop: boolean };
  readonly #answers = new AnswersByContent<PictureAnswer>();
  /**
   * One object for all uploads of this store, so they share what is known about full storage.
   */
  readonly #full: StorageState = { isFull: false };
  /**
   * What is left for pictures inside the notes, counted in their own bytes. As data URLs they take
   * about a third more: 2 MB become some 2.7 MB of text.
   */
  #budget: number;

  constructor(options: StoreOptions & { desktop: boolean }) {
    this.#options = options;
    this.#budget = importUploadBudget(options.desktop);
  }

  /**
   * An arrow function, because the hook passes `store` on without its object, and a method would
   * lose `this`.
   */
  store = (picture: Blob): Promise<PictureAnswer> => this.#answers.answer(picture, () => this.#save(picture));

  async #save(picture: Blob): Promise<PictureAnswer> {
    const { files, signal, onWait } = this.#options;
    if (!files) return this.#keepInline(picture);
    const answer = await uploadWithRetry(() => files.uploadPicture(picture), {
      signal,
      onWait,
      full: this.#full,
      unsupported: "Not a picture the server accepts (damaged or unusual format)",
    });
    if (answer !== offlineMarker) return answer;
    // A workspace that keeps pictures inline by design gets them in the notes. For any other the
    // picture is skipped, so the notes do not fill up because the server is out of reach.
    return files instanceof InlineImageStore ? this.#keepInline(picture) : skippedOffline;
  }

  async #keepInline(picture: Blob): Promise<PictureAnswer> {
    // Each picture is judged alone. With 2 MB, one of 1.5 MB leaves 0.5: the next of 0.8 is
    // skipped, but a later one of 0.4 still fits.
    if (picture.size > this.#budget) {
      return {
        skipped: this.#options.desktop
          ? "More pictures than a workspace kept only on this device can hold. Turn on cloud sync, then import again"
          : "This browser keeps only about 5 MB of notes. Sign in with cloud sync, or use the desktop app, to bring in pictures",
      };
    }
    // Taken off before the picture is read, so that others arriving meanwhile cannot spend the
    // same room.
    this.#budget -= picture.size;
    return readAsDataUrl(picture);
  }
}

/** Stores all other files of one import: on the server, or in the desktop shell's cache. */
export class ImportFileStore {
  readonly #options: StoreOptions;
  readonly #answers = new AnswersByContent<FileAnswer>();
  readonly #full: StorageState = { isFull: false };

  constructor(options: StoreOptions) {
    this.#options = options;
  }

  store = async (file: Blob, path: string): Promise<FileAnswer> => {
    // Checked before hashing, which would have to read the whole file.
    if (file.size > maxAttachmentBytes) return tooLarge;
    // For equal content under several paths, the name of the first one is handed on.
    return this.#answers.answer(file, (hash) => this.#save(file, baseName(path), hash));
  };

  async #save(file: Blob, name: string, hash: string): Promise<FileAnswer> {
    const { files, signal, onWait } = this.#options;
    const { size } = file;
    if (files) {
      const answer = await uploadWithRetry(() => files.uploadAttachment(file), {
        signal,
        onWait,
        full: this.#full,
        unsupported: "The server does not take this kind of file",
      });
      // A string is a reference into the file store. Anything else but the marker is a reason to
      // skip, and the cache is not tried then.
      if (typeof answer === "string") return { ref: answer, size };
      if (answer !== offlineMarker) return answer;
    }
    const bridge = desktop();
    // Here either there is no file store or it is offline, and the reason given tells the two
    // apart.
    if (!bridge?.cacheFile) {
      return files
        ? skippedOffline
        : {
            skipped:
              "Files need cloud sync or the desktop app. Sign in with cloud sync, or import in the desktop app",
          };
    }
    const { ok, fileId, error } = await bridge.cacheFile(hash, name, await file.arrayBuffer());
    // An answer without an id counts as a failure even when `ok` is set, since pages could not
    // refer to the file.
    return ok && fileId ? { fileId, size } : { skipped: error || "Could not be saved on this device" };
  }
}

export interface ImportStores {
  image: Pick<ImportPictureStore, "store">;
  file: Pick<ImportFileStore, "store">;
}
