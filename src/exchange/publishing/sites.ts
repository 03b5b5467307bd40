import { apiPath } from "../../api/apiClient.ts";
import { ApiError } from "../../api/apiError.ts";
import type { PublishedSite, Site, SiteLook } from "../../api/contract/sharing.ts";
import type { PageMap } from "../../model/pageMap.ts";
import { requireCloudWorkspace } from "../cloudWorkspace.ts";
import { notePublished } from "../sharing/pageFates.ts";
import { type PictureFetcher, preparePublishedPages, publishablePages } from "./publishedPages.ts";
import { plainSiteLook } from "./siteLook.ts";

export async function listSites(): Promise<Site[]> {
  const { api, teamId } = requireCloudWorkspace();
  return ((await api.get(apiPath`/api/teams/${teamId}/sites`)) as { sites: Site[] }).sites;
}

interface Publication {
  pages: PageMap;
  rootPageId: string;
  fetchPicture?: PictureFetcher;
  /** Empty keeps the address, or has the server make one. */
  slug: string;
  look: SiteLook;
}

/** Publishes a page with all below it, or brings its site up to date. */
export async function publishSite({
  pages,
  rootPageId,
  fetchPicture,
  slug,
  look,
}: Publication): Promise<PublishedSite> {
  const { api, teamId } = requireCloudWorkspace();
  const chosen = publishablePages(pages, rootPageId);
  if (chosen.length === 0) throw new ApiError(403, "Password-locked pages cannot be published", "locked");
  const ids = new Set(chosen.map(({ id }) => id));
  const ready = await preparePublishedPages(chosen, {
    pages,
    addressOf: (id) => (ids.has(id) ? `./${encodeURIComponent(id)}` : undefined),
    wantsPreview: ({ id }) => id === rootPageId,
    fetchPicture,
  });
  const site = (await api.post(apiPath`/api/teams/${teamId}/sites`, {
    rootPageId,
    ...(slug && { slug }),
    look,
    pages: ready,
  })) as PublishedSite;
  notePublished([...ids]);
  return site;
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
