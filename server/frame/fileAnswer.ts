import { open } from "node:fs/promises";
import { extname, join } from "node:path";
import { Readable } from "node:stream";
import type { Request } from "./context.ts";

const types: Record<string, string> = {
  ".html": "text/html; charset=utf-8",
  ".js": "text/javascript; charset=utf-8",
  ".mjs": "text/javascript; charset=utf-8",
  ".css": "text/css; charset=utf-8",
  ".json": "application/json",
  ".webmanifest": "application/manifest+json",
  ".wasm": "application/wasm",
  ".svg": "image/svg+xml",
  ".png": "image/png",
  ".jpg": "image/jpeg",
  ".jpeg": "image/jpeg",
  ".webp": "image/webp",
  ".avif": "image/avif",
  ".gif": "image/gif",
  ".ico": "image/x-icon",
  ".woff2": "font/woff2",
  ".txt": "text/plain; charset=utf-8",
};

/** The path of a file in a folder, or null for one that leads out of it or to a hidden file. */
export function pathInside(folder: string, encodedPath: string): string | null {
  let path: string;
  try {
    path = decodeURIComponent(encodedPath);
  } catch {
    return null;
  }
  // A part that begins with a dot is hidden, or one of "." and "..".
  return /[\0\\:]|(^|\/)\./.test(path) ? null : join(folder, path);
}

/** Sends a file from the disk; null when there is none. */
export async function fileAnswer(
  request: Request,
  path: string | null,
  headers: Record<string, string> = {},
): Promise<Response | null> {
  const file = path === null ? null : await open(path).catch(() => null);
  if (!path || !file) return null;
  let isSending = false;
  try {
    const stat = await file.stat();
    if (!stat.isFile()) return null;
    const etag = `W/"${stat.size.toString(36)}-${Math.round(stat.mtimeMs).toString(36)}"`;
    const all = {
      "Content-Type": types[extname(path).toLowerCase()] ?? "application/octet-stream",
      ETag: etag,
      ...headers,
    };
    if (request.req.header("if-none-match") === etag)
      return new Response(null, { status: 304, headers: all });
    const allWithLength = { ...all, "Content-Length": String(stat.size) };
    if (request.req.method === "HEAD" || stat.size === 0)
      return new Response(null, { headers: allWithLength });
    isSending = true;
    const body = Readable.toWeb(file.createReadStream()) as ReadableStream<Uint8Array>;
    return new Response(body, { headers: allWithLength });
  } finally {
    // A stream closes the file itself.
    if (!isSending) await file.close();
  }
}
