import type { ImageBlock } from "../records.ts";

export const withoutEnding = (fileName: string): string => fileName.replace(/\.[^.]*$/, "");

/** What somebody wrote about a picture for those who cannot see it. The name of its file says less than a caption. */
export function pictureDescription({ alt, caption, fileName }: ImageBlock): string {
  return caption && alt === withoutEnding(fileName) ? "" : alt;
}
