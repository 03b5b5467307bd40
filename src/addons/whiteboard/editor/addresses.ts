/** Videos from these hosts may play within a drawing. The server's rules for frames name the same. */
const videoHosts = new Set([
  "youtube.com",
  "www.youtube.com",
  "www.youtube-nocookie.com",
  "youtu.be",
  "vimeo.com",
  "player.vimeo.com",
]);

export function isEmbeddable(address: string): boolean {
  if (!URL.canParse(address)) return false;
  const { protocol, host } = new URL(address);
  return protocol === "https:" && videoHosts.has(host);
}

/** Links that lead out of the drawing; the others mean something within it. */
export const isOutsideLink = (address: string) => /^(https?:\/\/|mailto:)/i.test(address);
