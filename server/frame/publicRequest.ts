import { Resolver } from "node:dns/promises";
import { once } from "node:events";
import { type IncomingMessage, request as requestHttp } from "node:http";
import { request as requestHttps } from "node:https";
import { isIP, type LookupFunction } from "node:net";
import { ApiError } from "./apiError.ts";
import { second } from "./clock.ts";
import type { ServerContext } from "./context.ts";
import { isPublicAddress } from "./publicAddress.ts";

/*
 * Requests to addresses that people typed. The server stands where much answers that is open to nobody else, so it
 * goes to public addresses only, and to the very ones that were checked.
 */

const longestRequest = 10 * second;
/** Whoever answers with more hears no more of it. */
const longestAnswer = 64 * 1024;

interface PublicPlace {
  url: URL;
  /** What stands behind its name. */
  addresses: { address: string; family: number }[];
}

/**
 * Asks name servers itself. The system's own look-ups go two at a time: a name whose server never answers would hold
 * up those of the mail server and the model.
 */
const resolver = new Resolver({ timeout: 3 * second, tries: 2 });

async function addressesOf(name: string): Promise<PublicPlace["addresses"]> {
  if (isIP(name)) return [{ address: name, family: isIP(name) }];
  const find = async (family: 4 | 6) => {
    const answer = family === 4 ? resolver.resolve4(name) : resolver.resolve6(name);
    return (await answer.catch(() => [])).map((address) => ({ address, family }));
  };
  return (await Promise.all([find(4), find(6)])).flat();
}

const isLoopback = (address: string) => address === "::1" || address.startsWith("127.");

/** Looks up an address that somebody typed; refuses one that requests may not go to. Tests also reach this machine. */
async function findPlace({ settings }: ServerContext, text: string): Promise<PublicPlace> {
  const url = URL.canParse(text) ? new URL(text) : null;
  const isSecure = url?.protocol === "https:" || (settings.test && url?.protocol === "http:");
  if (!url || !isSecure || url.username || url.password) throw new ApiError("bad_webhook");
  url.hash = "";
  const name = url.hostname.replace(/^\[(.*)\]$/, "$1");
  const addresses = await addressesOf(name);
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
