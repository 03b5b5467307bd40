import { type IncomingMessage, request as requestPlain } from "node:http";
import { request as requestSecure } from "node:https";
import type { Readable } from "node:stream";
import { pipeline } from "node:stream/promises";
import { ApiError } from "../frame/apiError.ts";
import { longestSilence } from "../frame/relays.ts";

const longestAnswer = 32 * 1024 * 1024;

export interface UpstreamCall {
  url: string;
  key: string;
  headers: Record<string, string | number>;
  /** Pieces of the body, or a stream of it. */
  body: Buffer[] | Readable;
  signal: AbortSignal;
}

/**
 * Calls a service outside, and answers as soon as that begins to. `fetch` would give up on a quiet one after five
 * minutes. Nobody is followed elsewhere: the key is for this address alone.
 */
export function callUpstream({ url, key, headers, body, signal }: UpstreamCall): Promise<IncomingMessage> {
  return new Promise((resolve, reject) => {
    const call = (url.startsWith("https:") ? requestSecure : requestPlain)(url, {
      method: "POST",
      headers: { Authorization: `Bearer ${key}`, ...headers },
      timeout: longestSilence,
      signal,
    });
    call.on("timeout", () => call.destroy(new Error("The service was silent for too long")));
    call.on("error", reject);
    call.on("response", (answer) => {
      // Whoever reads the answer learns that it broke off; nobody may be reading yet.
      answer.on("error", () => {});
      resolve(answer);
    });
    if (!Array.isArray(body)) {
      pipeline(body, call).catch(reject);
      return;
    }
    for (const piece of body) call.write(piece);
    call.end();
  });
}

/** Reads an answer as text; throws when there is no end to it. */
export async function readUpstream(answer: IncomingMessage, limit = longestAnswer): Promise<string> {
  const pieces: Buffer[] = [];
  let length = 0;
  for await (const piece of answer as AsyncIterable<Buffer>) {
    length += piece.length;
    if (length > limit) throw new ApiError("ai_failed");
    pieces.push(piece);
  }
  return Buffer.concat(pieces).toString("utf8");
}
