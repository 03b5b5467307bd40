import type { MiddlewareHandler } from "hono";
import { routePath } from "hono/route";
import { second } from "./clock.ts";
import type { AppEnv, ServerContext } from "./context.ts";
import { senderAddress } from "./requests.ts";

/**
 * What every open device asks all the time. Where it went well, a line for each would fill the disk and say
 * nothing.
 */
const steady = new Set([
  "GET /api/teams/:teamId/sync",
  "POST /api/teams/:teamId/cursor",
  "POST /api/teams/:teamId/presence",
  "GET /api/shared/:teamId/:pageId",
  "GET /*",
]);
const slow = 2 * second;

/** Writes requests down, by the patterns of their routes: paths hold secrets. */
export function requestLog(server: ServerContext): MiddlewareHandler<AppEnv> {
  return async (request, next) => {
    const start = performance.now();
    await next();
    const took = Math.round(performance.now() - start);
    const route = `${request.req.method} ${routePath(request)}`;
    const { status } = request.res;
    if (status < 400 && took < slow && steady.has(route)) return;
    const person = request.get("userId");
    // Whoever guesses passwords is known by nothing else.
    const sender = person ?? (status < 400 ? "-" : `- from ${senderAddress(server, request)}`);
    server.log.write(`${route} ${status} ${took}ms ${sender}`);
  };
}
