import { lookup } from "node:dns/promises";
import { once } from "node:events";
import { type IncomingMessage, request as requestHttp } from "node:http";
import { request as requestHttps } from "node:https";
import { BlockList, isIP, type LookupFunction } from "node:net";
import { ApiError } from "./apiError.ts";
import { second } from "./clock.ts";
import type { ServerContext } from "./context.ts";

/*
 * Requests to addresses that people typed. The server stands where much answers that is open to nobody else, so it
 * goes to public addresses only, and to the very ones that were checked.
 */

const longestRequest = 10 * second;
/** Whoever answers with more hears no more of it. */
const longestAnswer = 64 * 1024;

const publicIPv6 = new BlockList();
publicIPv6.addSubnet("2000::", 3, "ipv6");

/** Private, local and reserved networks, and those of IPv6 that lead on to addresses of the old kind. */
const closedNetworks = new BlockList();
for (const network of [
  "0.0.0.0/8",
  "10.0.0.0/8",
  "100.64.0.0/10",
  "127.0.0.0/8",
  "169.254.0.0/16",
  "172.16.0.0/12",
  "192.0.0.0/24",
  "192.0.2.0/24",
  "192.88.99.0/24",
  "192.168.0.0/16",
  "198.18.0.0/15",
  "198.51.100.0/24",
  "203.0.113.0/24",
  "224.0.0.0/3",
  "2001::/23",
  "2001:db8::/32",
  "2002::/16",
  "3fff::/20",
]) {
  const [start = "", length] = network.split("/");
  closedNetworks.addSubnet(start, Number(length), isIP(start) === 6 ? "ipv6" : "ipv4");
}

export function isPublicAddress(address: string): boolean {
  const version = isIP(address);
  if (version === 6 && !publicIPv6.check(address, "ipv6")) return false;
  return version !== 0 && !closedNetworks.check(address, version === 6 ? "ipv6" : "ipv4");
}

interface PublicPlace {
  url: URL;
  /** What stands behind its name. */
  addresses: { address: string; family: number }[];
}

const isLoopback = (address: string) => address === "::1" || address.startsWith("127.");

/** Looks up an address that somebody typed; refuses one that requests may not go to. Tests also reach this machine. */
async function findPlace({ settings }: ServerContext, text: string): Promise<PublicPlace> {
  const url = URL.canParse(text) ? new URL(text) : null;
  const isSecure = url?.protocol === "https:" || (settings.test && url?.protocol === "http:");
  if (!url || !isSecure || url.username || url.password) throw new ApiError("bad_webhook");
  url.hash = "";
  const name = url.hostname.replace(/^\[(.*)\]$/, "$1");
  const addresses = await lookup(name, { all: true }).catch(() => []);
  const isOpen = ({ address }: { address: string }) =>
    isPublicAddress(address) || (settings.test && isLoopback(address));
  if (addresses.length === 0 || !addresses.every(isOpen)) throw new ApiError("bad_webhook");
  return { url, addresses };
}

/** The address that somebody typed, when requests may go there. */
export const readPublicUrl = async (server: ServerContext, text: string): Promise<string> =>
  (await findPlace(server, text)).url.href;

/** Posts a text, follows no redirect, and answers the status. Fails when nobody answers in time. */
export async function postToPublic(
  server: ServerContext,
  address: string,
  body: string,
  headers: Record<string, string>,
): Promise<number> {
  const signal = AbortSignal.timeout(longestRequest);
  const isLate = once(signal, "abort").then(() => signal.throwIfAborted());
  isLate.catch(() => {});
  const { url, addresses } = (await Promise.race([findPlace(server, address), isLate])) as PublicPlace;
  const answerChecked: LookupFunction = (_name, { all }, callback) => {
    const [first] = addresses as [PublicPlace["addresses"][number]];
    if (all) callback(null, addresses);
    else callback(null, first.address, first.family);
  };
  const send = url.protocol === "https:" ? requestHttps : requestHttp;
  const request = send(url, {
    method: "POST",
    headers: { ...headers, "Content-Length": Buffer.byteLength(body) },
    lookup: answerChecked,
    agent: false,
    signal,
  });
  const answered = once(request, "response");
  request.on("error", () => {});
  request.end(body);
  const [answer] = (await answered) as [IncomingMessage];
  let length = 0;
  try {
    for await (const piece of answer) {
      length += (piece as Buffer).length;
      if (length > longestAnswer) break;
    }
  } catch {
    // The status had come before it broke off.
  }
  return answer.statusCode ?? 0;
}
