import { readFile } from "node:fs/promises";
import { contentType, pathInside } from "../../server/frame/fileTypes.ts";
import { cacheHeaders, startHeaders } from "../../server/website/interfaceHeaders.ts";
import type { DiskFile } from "../operations/hostOperations.ts";

/** The address of the interface in its windows. No port belongs to it, and nobody answers there but this program. */
export const origin = "http://ruvel.localhost";

export interface WebAnswer {
  status: number;
  headers: Record<string, string>;
  body: Buffer;
}

const nothing: WebAnswer = {
  status: 404,
  headers: { "Content-Type": "text/plain" },
  body: Buffer.from("Not found"),
};

/**
 * Answers for the interface's own origin: with the built interface, and with the files that rooms of this program
 * offer.
 */
export function interfaceFiles(webFolder: string, offered: (path: string) => Promise<DiskFile | null>) {
  return async (address: string): Promise<WebAnswer> => {
    const { pathname } = new URL(address);
    if (pathname === "/" || /^\/page\/[^/]+\/?$/.test(pathname)) {
      const page = await readFile(`${webFolder}/index.html`);
      const headers = { ...startHeaders(page.toString()), "Content-Type": "text/html; charset=utf-8" };
      return { status: 200, headers, body: page };
    }
    // The worker keeps the interface for browsers; here it would show the old one after an update.
    if (pathname === "/worker.js") return nothing;
    const path = (await offered(pathname))?.path ?? pathInside(webFolder, pathname);
    const body = path && (await readFile(path).catch(() => null));
    if (!body) return nothing;
    const headers = { "X-Content-Type-Options": "nosniff", "Content-Type": contentType(path) };
    return { status: 200, headers: { ...cacheHeaders(pathname), ...headers }, body };
  };
}
