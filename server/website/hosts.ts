import type { MiddlewareHandler } from "hono";
import type { AppEnv, ServerContext } from "../frame/context.ts";
import { notFoundPage, wrongHostPage } from "./smallPages.ts";

/**
 * What members publish is kept apart from the interface, where people are signed in: with a host of its own,
 * each answers at its own alone. A proxy that does not pass the host on would undo that in silence.
 */
export function keepHostsApart({ settings }: ServerContext): MiddlewareHandler<AppEnv> {
  const { publicUrl, sitesUrl } = settings;
  const interfaceHost = new URL(publicUrl).host;
  const sitesHost = new URL(sitesUrl).host;
  if (sitesHost === interfaceHost) return (_, next) => next();
  return async (request, next) => {
    const { path, url } = request.req;
    const host = (request.req.header("host") ?? "").toLowerCase();
    const isPublished = /^\/(s|share)\//.test(path);
    if (host === sitesHost) {
      if (isPublished) return next();
      return path === "/" ? request.redirect(`${publicUrl}/`) : notFoundPage();
    }
    if (host === interfaceHost) {
      return isPublished ? request.redirect(sitesUrl + path + new URL(url).search) : next();
    }
    // Watchers ask the machine itself whether the server works.
    return path === "/api/config" ? next() : wrongHostPage(host, publicUrl);
  };
}
