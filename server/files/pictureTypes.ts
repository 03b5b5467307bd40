/** How pictures of each type begin. */
const signatures: [type: string, offset: number, bytes: string][] = [
  ["image/png", 0, "\x89PNG\r\n\x1a\n"],
  ["image/jpeg", 0, "\xff\xd8\xff"],
  ["image/gif", 0, "GIF8"],
  ["image/webp", 8, "WEBP"],
  ["image/avif", 4, "ftypavif"],
  ["image/avif", 4, "ftypavis"],
];

/** The type of a picture: the one it was sent with, else what its first bytes say; null for other files. */
export function pictureType(sentType: string | undefined, head: Buffer): string | null {
  const named = sentType?.split(";")[0]?.trim().toLowerCase() ?? "";
  if (/^image\/[a-z0-9][a-z0-9.+-]{0,60}$/.test(named)) return named;
  const start = head.toString("latin1");
  return signatures.find(([, offset, bytes]) => start.startsWith(bytes, offset))?.[0] ?? null;
}
