import { z } from "zod";
import type { PhotoAnswer } from "../../src/api/contract/sharing.ts";
import { isUnsplashUrl } from "../../src/model/media/mediaRefs.ts";
import { ApiError } from "../frame/apiError.ts";
import { second } from "../frame/clock.ts";
import type { Room, ServerContext } from "../frame/context.ts";
import { clientAddress, readJson } from "../frame/requests.ts";

/** The parts of the service's answers that are used. */
const photo = z.object({
  id: z.string(),
  urls: z.object({ raw: z.url(), small: z.url() }),
  user: z.object({ name: z.string(), links: z.object({ html: z.url() }) }),
  links: z.object({ download_location: z.string() }),
});
const searchAnswer = z.object({ results: z.array(photo), total_pages: z.number() });
const photosInPage = 30;
/** Wide enough for a cover on a large screen. */
const coverWidth = 2400;

async function ask({ settings }: ServerContext, path: string): Promise<unknown> {
  if (!settings.photos) throw new ApiError("photos_off");
  const { url, key } = settings.photos;
  try {
    const answer = await fetch(url + path, {
      headers: { Authorization: `Client-ID ${key}`, "Accept-Version": "v1" },
      redirect: "error",
      signal: AbortSignal.timeout(10 * second),
    });
    if (answer.ok) return await answer.json();
    await answer.body?.cancel();
  } catch {
    // Unreachable, too slow, or no JSON.
  }
  throw new ApiError("photos_failed");
}

function coverAddress(raw: string): string {
  const address = new URL(raw);
  address.hash = "";
  for (const [name, value] of Object.entries({ w: coverWidth, fit: "max", q: 80, auto: "format" })) {
    address.searchParams.set(name, String(value));
  }
  return address.href;
}

async function findPhotos(server: ServerContext, query: string, page: number): Promise<PhotoAnswer> {
  const part = `page=${page}&per_page=${photosInPage}`;
  const answer = query
    ? await ask(server, `/search/photos?query=${encodeURIComponent(query)}&${part}`)
    : await ask(server, `/photos?${part}`);
  // Without words the service answers a selection, which has no end.
  const found = searchAnswer.safeParse(query ? answer : { results: answer, total_pages: page + 1 });
  if (!found.success) throw new ApiError("photos_failed");
  return {
    photos: found.data.results
      // Some of the service's photos lie elsewhere, where covers may not come from.
      .filter(({ urls }) => isUnsplashUrl(urls.raw))
      .map(({ id, urls, user, links }) => ({
        id,
        full: coverAddress(urls.raw),
        thumb: urls.small,
        name: user.name,
        profile: user.links.html,
        download: links.download_location,
      })),
    more: page < found.data.total_pages,
  };
}

/** The path of a report, when the address is one of the service's own for that; anybody can ask for any. */
function reportPath({ settings }: ServerContext, location: string): string | null {
  if (!settings.photos || !URL.canParse(location)) return null;
  const service = new URL(settings.photos.url);
  const { origin, pathname, search } = new URL(location);
  const root = service.pathname.replace(/\/$/, "");
  if (origin !== service.origin || !pathname.startsWith(`${root}/`)) return null;
  const path = pathname.slice(root.length);
  return /^\/photos\/[A-Za-z0-9_-]+\/download$/.test(path) ? path + search : null;
}

/** Photos for covers, from a service that wants a key. The requests come without a sign-in. */
export const photosRoom: Room = {
  addRoutes(app, server) {
    app.get("/api/unsplash/search", async (request) => {
      if (!server.settings.photos) throw new ApiError("photos_off");
      server.throttles.take("lookupsFromAddress", clientAddress(server, request));
      const page = Number(request.req.query("page") ?? 1);
      if (!Number.isSafeInteger(page) || page < 1) throw new ApiError("bad_request");
      return request.json(
        await findPhotos(server, (request.req.query("query") ?? "").trim().slice(0, 200), page),
      );
    });

    app.post("/api/unsplash/download", async (request) => {
      server.throttles.take("lookupsFromAddress", clientAddress(server, request));
      const { location } = await readJson(request, z.object({ location: z.string() }));
      const path = reportPath(server, location);
      // A report that fails is the service's matter, not the person's.
      if (path) await ask(server, path).catch(() => {});
      return request.json({});
    });
  },
};
