import { open } from "node:fs/promises";
import { Readable } from "node:stream";
import type { Request } from "./context.ts";
import { contentType } from "./fileTypes.ts";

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
      "Content-Type": contentType(path),
      ETag: etag,
      ...headers,
    };
    if (request.req.header("if-none-match") === etag)
      return new Response(null, { status: 304, headers: all });
    const allWithLength = { ...all, "Content-Length": String(stat.size) };
    const { outgoing } = request.env;
    if (request.req.method === "HEAD" || stat.size === 0 || outgoing.destroyed)
      return new Response(null, { headers: allWithLength });
    isSending = true;
    const content = file.createReadStream();
    // Of somebody who hangs up before the first byte nobody reads it: the file would stay open.
    outgoing.once("close", () => content.destroy());
    return new Response(Readable.toWeb(content) as ReadableStream<Uint8Array>, { headers: allWithLength });
  } finally {
    // A stream closes the file itself.
    if (!isSending) await file.close();
  }
}
