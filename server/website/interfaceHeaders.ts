import { createHash } from "node:crypto";

/* How the interface is sent; the desktop program does it in the same way. */

const videoHosts = "https://www.youtube-nocookie.com https://player.vimeo.com";

export const interfaceHeaders = {
  "Cache-Control": "no-store",
  "Referrer-Policy": "strict-origin-when-cross-origin",
  "Permissions-Policy": "camera=(), geolocation=(), microphone=(self), display-capture=(self)",
  "Content-Security-Policy": [
    "default-src 'self'",
    "script-src 'self' 'wasm-unsafe-eval'",
    "worker-src 'self' blob:",
    "style-src 'self' 'unsafe-inline'",
    "img-src * data: blob:",
    "media-src * data: blob:",
    "font-src 'self' data:",
    // People type the address of their own AI provider.
    "connect-src * data: blob:",
    `frame-src ${videoHosts} https://www.youtube.com https://youtube.com https://youtu.be https://vimeo.com`,
    "object-src 'none'",
    "base-uri 'self'",
    "form-action 'self'",
    "frame-ancestors 'none'",
  ].join("; "),
};

export const guideHeaders = {
  "Cache-Control": "no-cache",
  "Content-Security-Policy":
    "default-src 'self'; img-src 'self' data:; style-src 'self' 'unsafe-inline'; object-src 'none'; base-uri 'self'; form-action 'none'; frame-ancestors 'none'",
};

/** Lets the start page name the hashes of scripts that add-ons fetch later: it does so in a script of its own. */
export function startHeaders(page: string): Record<string, string> {
  const [, hashes] = /<script type="importmap">([^<]*)</.exec(page) ?? [];
  if (!hashes) return interfaceHeaders;
  const hash = createHash("sha256").update(hashes).digest("base64");
  const policy = interfaceHeaders["Content-Security-Policy"];
  return {
    ...interfaceHeaders,
    "Content-Security-Policy": policy.replace("script-src 'self'", `script-src 'self' 'sha256-${hash}'`),
  };
}

/** Files with a hash in their name never change. */
export function cacheHeaders(path: string): Record<string, string> {
  const isHashed = /^\/(assets|bundled-addons)\/.*-[A-Za-z0-9_-]{8}\.\w+$/.test(path);
  if (!isHashed && !path.startsWith("/assets/")) return { "Cache-Control": "no-cache" };
  return { "Cache-Control": isHashed ? "public, max-age=31536000, immutable" : "public, max-age=3600" };
}
