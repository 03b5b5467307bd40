import { isUnsplashUrl } from "../../model/media/mediaRefs.ts";

export const coverGradients = [
  "linear-gradient(120deg, #cebfa7 0%, #f3e8d8 42%, #b5c6c0 100%)",
  "linear-gradient(120deg, #9db9aa 0%, #d6e3d6 45%, #f0d9b2 100%)",
  "linear-gradient(120deg, #a6b7d0 0%, #d8d7e8 50%, #edc6bb 100%)",
  "linear-gradient(120deg, #d49a80 0%, #efd3bb 45%, #a9bbb3 100%)",
  "linear-gradient(120deg, #252c3b 0%, #586477 50%, #c1aa8c 100%)",
] as const;

export interface CoverPosition {
  x: number;
  y: number;
}

export const centredCover: CoverPosition = { x: 50, y: 50 };

const clampPercent = (value: number) => Math.min(100, Math.max(0, value));

const referral = "?utm_source=ruvel&utm_medium=referral";
const photoHome = `https://unsplash.com/${referral}`;

export interface PhotoCredit {
  name: string;
  profile: string;
  home: string;
}

function decodePart(text = ""): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return "";
  }
}

/** Whether an address leads to the photo service's own site, and not to one that only begins like it. */
function isPhotoSite(address: string): boolean {
  if (!URL.canParse(address)) return false;
  const { protocol, hostname, username } = new URL(address);
  return protocol === "https:" && username === "" && /^(www\.)?unsplash\.com$/.test(hostname);
}

/** Who took a photo of the service; null for every other cover. */
export function unsplashCredit(cover: string | undefined): PhotoCredit | null {
  if (!isUnsplashUrl(cover)) return null;
  const [, credit = ""] = cover.split("#unsplash=");
  const [name, profile] = credit.split("|").map(decodePart);
  return {
    name: name || "Unsplash",
    profile: profile && isPhotoSite(profile) ? profile : photoHome,
    home: photoHome,
  };
}

/** A photo as a cover, with its maker behind the "#", which no server sees. */
export function photoCover(photo: { full: string; name: string; profile: string }): string {
  return `${photo.full}#unsplash=${encodeURIComponent(photo.name)}|${encodeURIComponent(photo.profile)}`;
}

export interface Size {
  width: number;
  height: number;
}

/** How much of a picture that fills the banner lies outside it. */
export function coverOverflow(picture: Size, banner: Size): Size {
  const scale = Math.max(banner.width / picture.width, banner.height / picture.height);
  return {
    width: Math.max(0, picture.width * scale - banner.width),
    height: Math.max(0, picture.height * scale - banner.height),
  };
}

/** The position after dragging the picture by a distance; it does not move along a side that fits. */
export function dragCover(from: CoverPosition, dx: number, dy: number, overflow: Size): CoverPosition {
  const moved = (start: number, distance: number, room: number) =>
    room > 0.5 ? clampPercent(start - (distance / room) * 100) : start;
  return { x: moved(from.x, dx, overflow.width), y: moved(from.y, dy, overflow.height) };
}

/** The position after an arrow key; null for other keys. */
export function nudgeCover(key: string, from: CoverPosition, isFast: boolean): CoverPosition | null {
  const step = isFast ? 10 : 2;
  const steps: Record<string, readonly [number, number]> = {
    ArrowLeft: [-step, 0],
    ArrowRight: [step, 0],
    ArrowUp: [0, -step],
    ArrowDown: [0, step],
  };
  const way = steps[key];
  return way ? { x: clampPercent(from.x + way[0]), y: clampPercent(from.y + way[1]) } : null;
}

const pictureTypes = ["image/png", "image/jpeg", "image/webp", "image/gif"];
const maxPictureBytes = 15 * 1024 * 1024;

/** Why a file cannot be a cover, or null when it can. */
export function coverFileError(file: Pick<File, "type" | "size">): string | null {
  if (!pictureTypes.includes(file.type)) return "Choose a PNG, JPEG, WebP, or GIF image.";
  return file.size > maxPictureBytes ? "Cover photos must be smaller than 15 MB." : null;
}
