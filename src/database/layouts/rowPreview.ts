import { coverBackground } from "../../model/media/coverBackground.ts";
import { isPictureRef } from "../../model/media/mediaRefs.ts";
import type { Block, DatabaseBlock, MediaRef, Row } from "../../model/records.ts";

/** The first picture of a page, also in its columns. */
export function firstPicture(blocks: readonly Block[] = []): MediaRef | undefined {
  for (const block of blocks) {
    const found =
      block.type === "image"
        ? block.dataUrl
        : block.type === "columns"
          ? firstPicture(block.columns.flatMap((column) => column.blocks))
          : undefined;
    if (found) return found;
  }
  return undefined;
}

export function firstTextLine(blocks: readonly Block[] = []): string {
  for (const block of blocks) {
    const text = "content" in block ? block.content.trim() : "";
    if (text) return text;
  }
  return "";
}

/** What a card shows of the page of a row. */
export type RowPreview =
  | { kind: "background"; background: string }
  | { kind: "picture"; picture: MediaRef; position?: Row["coverPosition"] }
  | { kind: "text"; text: string };

/** A locked page shows nothing of itself. */
export function rowPreview({ galleryCard }: Pick<DatabaseBlock, "galleryCard">, row: Row): RowPreview {
  if (row.passwordLocked) return { kind: "text", text: "" };
  const cover = galleryCard === "cover" ? row.cover : undefined;
  if (cover && isPictureRef(cover)) {
    return { kind: "picture", picture: cover, position: row.coverPosition };
  }
  // Anything else that calls itself a cover could lead readers to a stranger's server.
  const background = cover && coverBackground(cover);
  if (background) return { kind: "background", background };
  const picture = firstPicture(row.blocks);
  return picture ? { kind: "picture", picture } : { kind: "text", text: firstTextLine(row.blocks) };
}
