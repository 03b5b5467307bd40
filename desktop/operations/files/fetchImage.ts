import { get as getPlain, type IncomingMessage } from "node:http";
import { get as getSecure } from "node:https";
import { isIP, type LookupFunction } from "node:net";
import { isPublicAddress } from "../../../server/frame/publicAddress.ts";
import { lookupPublic } from "./lookupPublic.ts";

const mostRedirects = 5;
const longestWait = 15_000;
const largestPicture = 10_000_000;
const longestPage = 1_000_000;

interface Fetched {
  address: URL;
  type: string;
  body: Buffer;
}

/** What completes the sentence "No cover from <address>: …". */
class NoImage extends Error {}

function request(address: URL, lookup: LookupFunction, signal: AbortSignal): Promise<IncomingMessage> {
  if (!/^https?:$/.test(address.protocol)) throw new NoImage("only web addresses can be used");
  // Numbers are connected to without a look-up.
  const host = address.hostname.replace(/^\[|\]$/g, "");
  if (lookup === lookupPublic && isIP(host) && !isPublicAddress(host))
    throw new NoImage("that address is not open to everybody");
  const get = address.protocol === "https:" ? getSecure : getPlain;
  const headers = {
    accept: "image/png,image/jpeg,image/webp,image/gif,text/html;q=0.5",
    "user-agent": "Ruvel",
  };
  return new Promise((resolve, reject) => {
    get(address, { lookup, signal, headers, agent: false }, resolve).on("error", reject);
  });
}

async function read(
  address: URL,
  lookup: LookupFunction,
  signal: AbortSignal,
  redirects = 0,
): Promise<Fetched> {
  const answer = await request(address, lookup, signal);
  const { statusCode = 0, headers } = answer;
  if (statusCode >= 300 && statusCode < 400 && headers.location) {
    answer.destroy();
    if (redirects === mostRedirects) throw new NoImage("the address leads in circles");
    return read(new URL(headers.location, address), lookup, signal, redirects + 1);
  }
  if (statusCode !== 200) {
    answer.destroy();
    throw new NoImage(`the server answered ${statusCode}`);
  }
  const type = (headers["content-type"] ?? "").split(";")[0]?.trim().toLowerCase() ?? "";
  const isPage = type === "text/html" || type === "application/xhtml+xml";
  const parts: Buffer[] = [];
  let size = 0;
  for await (const part of answer as AsyncIterable<Buffer>) {
    parts.push(part);
    size += part.length;
    if (isPage && size >= longestPage) break;
    if (size > largestPicture) throw new NoImage("the picture is larger than 10 MB");
  }
  return { address, type: isPage ? "page" : type, body: Buffer.concat(parts) };
}

/** The type by the first bytes: what a server says counts for nothing. */
function pictureType(bytes: Buffer): string | null {
  const start = bytes.toString("latin1", 0, 12);
  if (start.startsWith("\x89PNG\r\n\x1a\n")) return "image/png";
  if (start.startsWith("\xff\xd8\xff")) return "image/jpeg";
  if (/^GIF8[79]a/.test(start)) return "image/gif";
  return start.startsWith("RIFF") && start.endsWith("WEBP") ? "image/webp" : null;
}

/** The picture by which a web page wants to be shown. */
export function previewPicture(page: string): string | null {
  for (const [tag] of page.matchAll(/<meta\s[^>]*>/gi)) {
    if (!/\s(?:property|name)\s*=\s*["']?og:image(?::secure_url|:url)?["'\s/>]/i.test(tag)) continue;
    const [, , quoted, bare] = /\scontent\s*=\s*(?:(["'])(.*?)\1|([^\s"'>]+))/i.exec(tag) ?? [];
    const address = quoted ?? bare;
    if (address) return address.replace(/&amp;|&#0?38;|&#x26;/gi, "&");
  }
  return null;
}

/** Downloads a picture, or the preview picture of a page. Addresses may come from anybody. */
export async function fetchImage(
  given: string,
  closed: AbortSignal,
  lookup = lookupPublic,
): Promise<{ dataUrl?: string; error?: string }> {
  const signal = AbortSignal.any([closed, AbortSignal.timeout(longestWait)]);
  try {
    if (!URL.canParse(given)) throw new NoImage("that is no web address");
    let found = await read(new URL(given), lookup, signal);
    if (found.type === "page") {
      const preview = previewPicture(found.body.toString("utf8"));
      if (!preview || !URL.canParse(preview, found.address))
        throw new NoImage("the page has no preview picture");
      found = await read(new URL(preview, found.address), lookup, signal);
    }
    const type = pictureType(found.body);
    if (!type) throw new NoImage("it is no PNG, JPEG, WebP, or GIF image");
    return { dataUrl: `data:${type};base64,${found.body.toString("base64")}` };
  } catch (error) {
    if (error instanceof NoImage) return { error: error.message };
    return { error: signal.aborted ? "the server took too long" : "the address could not be reached" };
  }
}
