import { RESPONSE_ALREADY_SENT } from "@hono/node-server/utils/response";
import type { ZodType } from "zod";
import { bodyLimits } from "../../src/api/contract/limits.ts";
import { ApiError } from "./apiError.ts";
import type { Request, ServerContext } from "./context.ts";
import { clientNetwork } from "./throttles.ts";

/**
 * Reads the whole body, of any content type. The node stream is read directly: that is several times
 * faster than the web stream around it, and stops at the limit whatever the headers say.
 */
export async function readBytes(request: Request, limit: number = bodyLimits.other): Promise<Buffer> {
  const { incoming } = request.env;
  if (Number(incoming.headers["content-length"] ?? 0) > limit) throw new ApiError("too_large");
  const chunks: Buffer[] = [];
  let length = 0;
  // Leaving the loop must not break the connection: the answer still has to go out.
  for await (const chunk of incoming.iterator({ destroyOnReturn: false }) as AsyncIterable<Buffer>) {
    length += chunk.length;
    if (length > limit) throw new ApiError("too_large");
    chunks.push(chunk);
  }
  checkAgain(request);
  return Buffer.concat(chunks);
}

/**
 * To be called once a body has arrived. It can take as long as its sender likes, and whoever was removed
 * or signed out meanwhile must not change anything any more.
 */
export function checkAgain(request: Request): void {
  request.get("checkAgain")?.();
}

/** Reads a JSON body of the given form; no body counts as an empty object. */
export async function readJson<Body>(request: Request, schema: ZodType<Body>, limit?: number): Promise<Body> {
  const text = (await readBytes(request, limit)).toString("utf8");
  let value: unknown;
  try {
    value = text.trim() ? JSON.parse(text) : {};
  } catch {
    throw new ApiError("bad_request");
  }
  const result = schema.safeParse(value);
  if (!result.success) throw new ApiError("bad_request");
  return result.data;
}

/** A part of the path, decoded once; "" when it is missing. */
export function pathPart(request: Request, name: string): string {
  return request.req.param(name) ?? "";
}

/** The address that a request comes from, for throttles. */
export function clientAddress(server: ServerContext, request: Request): string {
  if (server.settings.trustProxy) {
    // Only the last entry comes from the proxy itself; whatever stands before it can be made up.
    const forwarded = request.req.header("x-forwarded-for")?.split(",").at(-1)?.trim();
    if (forwarded) return clientNetwork(forwarded);
  }
  return clientNetwork(request.env.incoming.socket.remoteAddress ?? "");
}

/** For routes that write to `request.env.outgoing` themselves. */
export const answeredAlready = RESPONSE_ALREADY_SENT;
