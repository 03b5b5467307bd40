import { RESPONSE_ALREADY_SENT } from "@hono/node-server/utils/response";
import type { ContentfulStatusCode } from "hono/utils/http-status";
import type { ZodType } from "zod";
import { bodyLimits } from "../../src/api/contract/limits.ts";
import { ApiError } from "./apiError.ts";
import { bodyPieces, joinPieces, packedBody } from "./bodies.ts";
import type { Request, ServerContext } from "./context.ts";
import { readOuterJson } from "./json/outerJson.ts";
import { clientNetwork } from "./throttles.ts";
import { inTurns } from "./turns.ts";

/** Reads the whole body, whatever its content type; it stops at the limit whatever the headers say. */
async function readBytes(request: Request, limit: number = bodyLimits.other): Promise<Buffer> {
  const { incoming } = request.env;
  if (Number(incoming.headers["content-length"] ?? 0) > limit) throw new ApiError("too_large");
  const pieces: Buffer[] = [];
  let length = 0;
  try {
    for await (const piece of bodyPieces(incoming)) {
      length += piece.length;
      if (length > limit) throw new ApiError("too_large");
      holdMemory(request, piece.length);
      pieces.push(piece);
    }
  } catch (error) {
    // Somebody who left in the middle is no fault of the server.
    throw incoming.aborted ? new ApiError("bad_request") : error;
  }
  return inTurns(joinPieces(pieces));
}

/**
 * To be told of what a request keeps in memory until its answer has gone out, as soon as it is read: hundreds of
 * requests can be under way at once.
 */
export function holdMemory(request: Request, size: number): void {
  request.get("memory").take(size);
}

/** Bytes that each value of JSON takes at most, beside its text. */
const valueSize = 100;

/** Counts the values that are read for a request towards what it keeps in memory. */
export const holdValues = (request: Request) => (values: number) => holdMemory(request, valueSize * values);

/**
 * To be called once a body has arrived. It can take as long as its sender likes, and whoever was removed
 * or signed out meanwhile must not change anything any more.
 */
export function checkAgain(request: Request): void {
  request.get("checkAgain")?.();
}

/** Whether whoever sent the request has hung up. Long work for an answer asks now and then, since nobody would read it. */
export const isGone = (request: Request) => () => request.env.outgoing.destroyed;

/**
 * Reads a JSON body of the given form; no body counts as an empty object. However large it is, others have
 * their turns meanwhile. Where a body carries documents, lists and objects below some `levels` stay text.
 */
export async function readJson<Body>(
  request: Request,
  schema: ZodType<Body>,
  limit?: number,
  levels = Number.POSITIVE_INFINITY,
): Promise<Body> {
  const bytes = await readBytes(request, limit);
  const value =
    bytes.length > 0 ? await inTurns(readOuterJson(bytes, levels, { hold: holdValues(request) })) : {};
  checkAgain(request);
  const result = schema.safeParse(value);
  if (!result.success) throw new ApiError("bad_request");
  return result.data;
}

export async function readText(request: Request): Promise<string> {
  return (await readBytes(request)).toString("utf8");
}

/** Reads a body in the way that forms are sent. */
export async function readForm(request: Request): Promise<URLSearchParams> {
  return new URLSearchParams(await readText(request));
}

export interface LongAnswer {
  /** Sealed texts hardly get smaller. */
  isSealed?: boolean;
  /** Its pieces count already towards what the request keeps in memory. */
  isHeld?: boolean;
  status?: ContentfulStatusCode;
  /** Also names the type of what is no JSON. */
  headers?: Record<string, string>;
}

/** Answers text that may be megabytes long, in the pieces that it consists of. */
export function answerText(
  request: Request,
  pieces: Buffer[],
  { isSealed, isHeld, status = 200, headers }: LongAnswer = {},
): Response {
  if (!isHeld) for (const piece of pieces) holdMemory(request, piece.length);
  const packed = packedBody(pieces, request.req.header("accept-encoding"), isSealed);
  return request.body(packed.body, status, {
    "Content-Type": "application/json",
    ...headers,
    ...packed.headers,
  });
}

/** Lets everything that a route answers as JSON count towards what its request keeps in memory. */
export function countAnswers(request: Request): void {
  const answer = (value: unknown, status: ContentfulStatusCode = 200) => {
    const text = Buffer.from(JSON.stringify(value));
    return answerText(request, [text], { status });
  };
  request.json = answer as typeof request.json;
}

export function bearerToken(request: Request): string | null {
  return request.req.header("authorization")?.match(/^Bearer +(\S+)$/i)?.[1] ?? null;
}

/** A part of the path, decoded once; "" when it is missing. */
export function pathPart(request: Request, name: string): string {
  return request.req.param(name) ?? "";
}

/** The address that a request comes from, as it stands. */
export function senderAddress({ settings }: ServerContext, request: Request): string {
  // Only the last entry comes from the proxy itself; whatever stands before it can be made up.
  const forwarded = settings.trustProxy && request.req.header("x-forwarded-for")?.split(",").at(-1)?.trim();
  return forwarded || (request.env.incoming.socket.remoteAddress ?? "");
}

/** What counts as one sender, for throttles. */
export const clientAddress = (server: ServerContext, request: Request): string =>
  clientNetwork(senderAddress(server, request));

/** For routes that write to `request.env.outgoing` themselves. */
export const answeredAlready = RESPONSE_ALREADY_SENT;
