import type { MediaRef } from "../records.ts";

const fileRefPrefix = "norvi-file:";
const coverArtPrefix = "norvi-art:";
const unsplashPrefix = "https://images.unsplash.com/";

/** References to pictures that a device keeps beside a stored workspace; the hash is captured. */
export const mediaRefPattern = /norvi-media:([0-9a-f]{64})/g;

/** Base64 data URLs of any kind, recordings as well as pictures. */
export const dataUrlPattern = /data:[\w.+-]+\/[\w.+-]+(?:;[\w.+=-]+)*;base64,[A-Za-z0-9+/]+=*/g;

/** A picture or attachment in the file store of a cloud workspace. */
export function isFileRef(value: unknown): value is MediaRef {
  return typeof value === "string" && /^norvi-file:[0-9a-f]{64}$/.test(value);
}

export function fileRef(hash: string): MediaRef {
  return fileRefPrefix + hash;
}

/** The hash in a reference for which `isFileRef` holds. */
export function fileRefHash(ref: MediaRef): string {
  return ref.slice(fileRefPrefix.length);
}

/** A built-in cover; whether its id is known is for `findCoverArt` to say. */
export function isCoverArtRef(value: unknown): value is MediaRef {
  return typeof value === "string" && value.startsWith(coverArtPrefix);
}

export function coverArtRef(id: string): MediaRef {
  return coverArtPrefix + id;
}

/** The address of a built-in cover, or of its small picture of 360 × 120 pixels; nothing for what can be none. */
export function coverArtUrl(ref: MediaRef, thumb = false): string | undefined {
  const id = /^norvi-art:(met-[a-z0-9-]+)$/.exec(ref)?.[1];
  const base = import.meta.env?.BASE_URL ?? "/";
  return id && `${base}assets/covers/${id}${thumb ? "-thumb" : ""}.webp`;
}

export function isDataImageUrl(value: unknown): value is MediaRef {
  return typeof value === "string" && /^data:image\//i.test(value);
}

export function isUnsplashUrl(value: unknown): value is MediaRef {
  return typeof value === "string" && value.startsWith(unsplashPrefix);
}

/** Whether a value names a picture by itself; a picture's web address, a colour or an emoji does not. */
export function isPictureRef(value: unknown): value is MediaRef {
  return isDataImageUrl(value) || isFileRef(value) || isCoverArtRef(value) || isUnsplashUrl(value);
}
