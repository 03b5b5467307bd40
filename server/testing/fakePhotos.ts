import type { FakeService } from "./fakeService.ts";

/** A photo service under /photo-service: it finds two pages of one photo each for whatever is asked. */
export function fakePhotos(): FakeService {
  return {
    answer(_request, url) {
      const root = `${url.origin}/photo-service`;
      if (!url.href.startsWith(root)) return undefined;
      const query = url.searchParams.get("query") ?? "chosen";
      if (query === "broken") return new Response("Out of order", { status: 500 });
      const page = url.searchParams.get("page");
      const id = `${query}-${page}`;
      const photo = {
        id,
        urls: {
          raw: `https://images.unsplash.com/${id}?ixid=1`,
          small: `https://images.unsplash.com/${id}?w=400`,
        },
        user: { name: "Ada", links: { html: "https://photos.test/@ada" } },
        links: { download_location: `${root}/photos/${id}/download?ixid=1` },
      };
      const elsewhere = { ...photo, urls: { ...photo.urls, raw: "https://plus.photos.test/premium" } };
      if (url.pathname.endsWith("/search/photos"))
        return Response.json({ results: [photo, elsewhere], total_pages: 2 });
      if (url.pathname.endsWith("/photos")) return Response.json([photo]);
      return Response.json({ url: photo.urls.raw });
    },
  };
}
