import { normalizeLink } from "../../../model/text/links.ts";

export interface EmbedTarget {
  kind: "video" | "image" | "audio" | "link";
  /** What to play or show; nothing for links. */
  src?: string;
  href: string;
  /** Without "www."; empty for mail addresses and the like. */
  host: string;
}

const mediaEndings: readonly (readonly [ending: RegExp, kind: "video" | "image" | "audio"])[] = [
  [/\.(mp4|webm|ogv)$/i, "video"],
  [/\.(png|jpe?g|gif|webp|avif|svg)$/i, "image"],
  [/\.(mp3|wav|ogg|m4a)$/i, "audio"],
];

function youTubeId({ pathname, searchParams }: URL, host: string): string {
  if (host === "youtu.be") return pathname.slice(1);
  if (host !== "youtube.com" && host !== "m.youtube.com") return "";
  return searchParams.get("v") ?? (pathname.startsWith("/embed/") ? pathname.slice("/embed/".length) : "");
}

/** The address of a player for a video page, when the page is one. */
function playerAddress(address: URL, host: string): string | undefined {
  const id = youTubeId(address, host);
  if (/^[\w-]{6,}$/.test(id)) return `https://www.youtube-nocookie.com/embed/${id}`;
  if (host !== "vimeo.com" && host !== "player.vimeo.com") return undefined;
  const last = address.pathname.split("/").findLast((segment) => segment !== "") ?? "";
  return /^\d+$/.test(last) ? `https://player.vimeo.com/video/${last}` : undefined;
}

/** How a web address is shown in a page; null for a text that is none. */
export function recognizeEmbed(text: string): EmbedTarget | null {
  const href = normalizeLink(text);
  if (!href) return null;
  const address = new URL(href);
  const host = address.hostname.replace(/^www\./, "");
  const player = playerAddress(address, host);
  if (player) return { kind: "video", src: player, href, host };
  // A mail address may end like a picture.
  const ending = host && mediaEndings.find(([pattern]) => pattern.test(address.pathname));
  return ending ? { kind: ending[1], src: href, href, host } : { kind: "link", href, host };
}

/** Whether a video plays in the interface itself, not in the frame of another site. */
export function isVideoFile(src: string): boolean {
  return /\.(mp4|webm|ogv)$/i.test(new URL(src).pathname);
}
