/*
 * Turns the stored pictures and attachments of an export into image and file blocks, and keeps
 * track of which paths have been placed. Both block makers look a path up, give null when nothing
 * is stored under it, and otherwise record the path before building the block. `placeRest` goes by
 * those records, so it must run after the pages have been read: any earlier, and a file that a
 * page links later would be placed twice.
 */
import type { FileBlock, ImageBlock } from "../../../model/records.ts";
import { audioExtensions, fileExtension, videoExtensions } from "../fileNames.ts";
import type { ExportFiles } from "./exportFiles.ts";
import type { ImportContext } from "./importContext.ts";
import { plainNotionText } from "./text/plainText.ts";

/**
 * Decided by the ending alone, never by the content; an ending that is neither `.pdf` nor in the
 * two lists gives "any".
 */
function kindOfFile(name: string): FileBlock["accept"] {
  const extension = fileExtension(name);
  if (extension === ".pdf") return "pdf";
  if (videoExtensions.includes(extension)) return "video";
  return audioExtensions.includes(extension) ? "audio" : "any";
}

/** The stored pictures and files of an import, and which of them stand on a page already. */
export class StoredMedia {
  readonly #files: Pick<ExportFiles, "pictures" | "attachments">;
  readonly #newImportId: ImportContext["newImportId"];
  /**
   * Sets of paths, not counters: a picture linked from two pages gets two blocks but counts once
   * in `placed`.
   */
  readonly #placedPictures = new Set<string>();
  readonly #placedFiles = new Set<string>();

  constructor(
    files: Pick<ExportFiles, "pictures" | "attachments">,
    newImportId: ImportContext["newImportId"],
  ) {
    this.#files = files;
    this.#newImportId = newImportId;
  }

  pictureBlock(path: string, label: string): ImageBlock | null {
    const picture = this.#files.pictures.get(path);
    if (!picture) return null;
    this.#placedPictures.add(path);
    return {
      id: this.#newImportId("image"),
      type: "image",
      dataUrl: picture.ref,
      fileName: picture.name,
      caption: "",
      alt: plainNotionText(label) || picture.name,
      width: 100,
      alignment: "center",
    };
  }

  fileBlock(path: string): FileBlock | null {
    const file = this.#files.attachments.get(path);
    if (!file) return null;
    this.#placedFiles.add(path);
    // `fileId` falls back to an empty string, while a missing `ref` is left out of the block
    // altogether instead of standing there as undefined.
    const { name, size, ref, fileId = "" } = file;
    return {
      id: this.#newImportId("file"),
      type: "file",
      fileId,
      ...(ref !== undefined && { ref }),
      name,
      size,
      accept: kindOfFile(name),
    };
  }

  /** Places every picture, then every file, that no page has linked. */
  placeRest(place: (path: string, block: ImageBlock | FileBlock) => void): void {
    for (const path of this.#files.pictures.keys()) {
      // No link supplies a label here, hence the empty one.
      const block = this.#placedPictures.has(path) ? null : this.pictureBlock(path, "");
      if (block) place(path, block);
    }
    for (const path of this.#files.attachments.keys()) {
      const block = this.#placedFiles.has(path) ? null : this.fileBlock(path);
      if (block) place(path, block);
    }
  }

  /** How many stand on pages. */
  get placed(): { images: number; files: number } {
    return { images: this.#placedPictures.size, files: this.#placedFiles.size };
  }
}
