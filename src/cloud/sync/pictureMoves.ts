import { ApiError } from "../../api/apiError.ts";
import { isDataImageUrl } from "../../model/media/mediaRefs.ts";
import { collectPageMedia } from "../../model/media/mediaWalk.ts";
import type { MediaRef } from "../../model/records.ts";
import type { TeamFileStore } from "../../store/files/teamFileStore.ts";
import type { PendingChange } from "./serverCopy.ts";

/** Answers that say "never this picture" rather than "not now". */
const finalRefusals = [400, 413, 415];

interface MoveHandler {
  files(): TeamFileStore | null;
  /** Runs an upload and answers for its failure. */
  attempt(upload: () => Promise<void>): Promise<void>;
  /** These pictures have a place in the file store now. */
  onMoved(moved: ReadonlyMap<MediaRef, MediaRef>): void;
  onEnd(hasFailed: boolean): void;
}

/** Moves pictures that stand inside documents into the workspace's file store. */
export class PictureMoves {
  readonly #handler: MoveHandler;
  /** Pictures that the file store does not take. */
  readonly #staysInline = new Set<MediaRef>();
  /** Ends when the present uploads have. */
  uploading: Promise<void> | null = null;

  constructor(handler: MoveHandler) {
    this.#handler = handler;
  }

  /** Begins to upload what the changes would carry, and answers those that need not wait for it. */
  setAside(changes: PendingChange[]): PendingChange[] {
    if (!this.#handler.files()) return changes;
    const ready: PendingChange[] = [];
    const pictures: MediaRef[] = [];
    for (const change of changes) {
      const inline = this.#inlineIn(change);
      if (inline.length === 0) ready.push(change);
      pictures.push(...inline);
    }
    if (pictures.length > 0) this.uploading ??= this.#upload(new Set(pictures));
    return ready;
  }

  #inlineIn(change: PendingChange): MediaRef[] {
    const isMovable = (value: MediaRef) => isDataImageUrl(value) && !this.#staysInline.has(value);
    return change.kind === "page" && change.page ? collectPageMedia(change.page, isMovable) : [];
  }

  async #upload(pictures: ReadonlySet<MediaRef>): Promise<void> {
    const moved = new Map<MediaRef, MediaRef>();
    let hasFailed = true;
    await this.#handler.attempt(async () => {
      try {
        for (const picture of pictures) {
          const ref = await this.#uploadOne(picture);
          if (ref) moved.set(picture, ref);
          else this.#staysInline.add(picture);
        }
        hasFailed = false;
      } finally {
        // What was uploaded before a failure need not be uploaded again.
        if (moved.size > 0) this.#handler.onMoved(moved);
      }
    });
    this.uploading = null;
    this.#handler.onEnd(hasFailed);
  }

  async #uploadOne(picture: MediaRef): Promise<MediaRef | undefined> {
    try {
      return await this.#handler.files()?.uploadDataUrl(picture);
    } catch (error) {
      if (error instanceof ApiError && finalRefusals.includes(error.status)) return undefined;
      throw error;
    }
  }
}
