import { apiPath } from "../../api/apiClient.ts";
import { ApiError } from "../../api/apiError.ts";
import type { BegunSite, PublishedPage, PublishedSite, Site, SiteLook } from "../../api/contract/sharing.ts";
import { requireCloudWorkspace } from "../cloudWorkspace.ts";
import { notePublished } from "../sharing/pageFates.ts";
import { type PublishOptions, preparePublishedPages, publishablePages } from "./publishedPages.ts";
import { plainSiteLook } from "./siteLook.ts";

export async function listSites(): Promise<Site[]> {
  const { api, teamId } = requireCloudWorkspace();
  return ((await api.get(apiPath`/api/teams/${teamId}/sites`)) as { sites: Site[] }).sites;
}

interface Publication extends Pick<PublishOptions, "pages" | "trash" | "fetchPicture"> {
  rootPageId: string;
  /** Empty keeps the address, or has the server make one. */
  slug: string;
  look: SiteLook;
}

/** Publishes a page with all below it, or brings its site up to date. */
export async function publishSite({
  pages,
  trash,
  rootPageId,
  fetchPicture,
  slug,
  look,
}: Publication): Promise<PublishedSite> {
  const { api, teamId } = requireCloudWorkspace();
  // The first page names the site, so that it goes out with the first ones.
  const chosen = publishablePages(pages, rootPageId).sort(
    (one, other) => Number(other.id === rootPageId) - Number(one.id === rootPageId),
  );
  if (chosen.length === 0) throw new ApiError(403, "Password-locked pages cannot be published", "locked");
  const ids = new Set(chosen.map(({ id }) => id));
  const ready = await preparePublishedPages(chosen, {
    pages,
    trash,
    addressOf: (id) => (ids.has(id) ? `./${encodeURIComponent(id)}` : undefined),
    wantsPreview: ({ id }) => id === rootPageId,
    fetchPicture,
  });
  const send = (part: readonly PublishedPage[] | undefined, rest: object) =>
    api.post(apiPath`/api/teams/${teamId}/sites`, {
      rootPageId,
      ...(slug && { slug }),
      look,
      pages: part,
      ...rest,
    });
  const parts = splitPages(ready);
  let begun: BegunSite | undefined;
  for (const part of parts.slice(0, -1)) begun = (await send(part, { ...begun, hasMore: true })) as BegunSite;
  const site = (await send(parts.at(-1), { ...begun })) as PublishedSite;
  notePublished([...ids]);
  return site;
}

/** Letters of the pages that travel together. One page alone may be more. */
const longestPart = 24 * 1024 * 1024;

/** Each page brings a cover and a preview of its own: one request could not hold those of a large site. */
export function splitPages(pages: readonly PublishedPage[], longest = longestPart): PublishedPage[][] {
  const parts: PublishedPage[][] = [[]];
  let length = 0;
  for (const page of pages) {
    const own = page.html.length + page.cover.length + page.icon.length + page.preview.length;
    length += own;
    if (length > longest && parts.at(-1)?.length) {
      parts.push([]);
      length = own;
    }
    parts.at(-1)?.push(page);
  }
  return parts;
}

export async function unpublishSite(slug: string): Promise<void> {
  const { api, teamId } = requireCloudWorkspace();
  await api.request("DELETE", apiPath`/api/teams/${teamId}/sites/${slug}`);
}

/** A new site looks like the pages it is made of. */
export function defaultSiteLook(): SiteLook {
  const font = document.documentElement.dataset.pageFont;
  return font === "serif" || font === "mono" ? { ...plainSiteLook, font } : plainSiteLook;
}
