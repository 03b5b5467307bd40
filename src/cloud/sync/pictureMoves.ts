import { ApiError } from "../../api/apiError.ts";
import { isDataImageUrl } from "../../model/media/mediaRefs.ts";
import { collectPageMedia, collectTrashMedia } from "../../model/media/mediaWalk.ts";
import type { MediaRef } from "../../model/records.ts";
import type { TeamFileStore } from "../../store/teamFileStore.ts";
import type { PendingChange } from "./serverCopy.ts";

/** Answers that say "never this picture" rather than "not now". */
const finalRefusals = [400, 413, 415];

/** Moves pictures that stand inside documents into the workspace's file store. */
export class PictureMoves {
  readonly #files: () => TeamFileStore | null;
  /** Pictures that the file store does not take. */
  readonly #staysInline = new Set<MediaRef>();

  constructor(files: () => TeamFileStore | null) {
    this.#files = files;
  }

  /** The pictures that a change would carry and that belong into the file store. */
  inlineIn(change: PendingChange): MediaRef[] {
    if (!this.#files()) return [];
    const isMovable = (value: MediaRef) => isDataImageUrl(value) && !this.#staysInline.has(value);
    if (change.kind === "meta") return collectTrashMedia(change.meta.trash, isMovable);
    return change.page ? collectPageMedia(change.page, isMovable) : [];
  }

  /** Uploads one after another and notes each reference at once, so that a failure costs no upload twice. */
  async upload(pictures: Iterable<MediaRef>, moved: Map<MediaRef, MediaRef>): Promise<void> {
    for (const picture of new Set(pictures)) {
      const ref = await this.#uploadOne(picture);
      if (ref) moved.set(picture, ref);
      else this.#staysInline.add(picture);
    }
  }

  async #uploadOne(picture: MediaRef): Promise<MediaRef | undefined> {
    try {
      return await this.#files()?.uploadDataUrl(picture);
    } catch (error) {
      if (error instanceof ApiError && finalRefusals.includes(error.status)) return undefined;
      throw error;
    }
  }
}
