import { unreachable } from "../../api/apiError.ts";
import type { PublishedPage } from "../../api/contract/sharing.ts";
import { pageToHtml } from "../../model/export/html.ts";
import type { PageAddress } from "../../model/export/writtenKind.ts";
import { lockedIds, withoutLockedNames } from "../../model/lockedNames.ts";
import {
  coverArtUrl,
  fileRef,
  fileRefHash,
  isCoverArtRef,
  isFileRef,
  isUnsplashUrl,
} from "../../model/media/mediaRefs.ts";
import { mapPageMedia } from "../../model/media/mediaWalk.ts";
import type { PageMap } from "../../model/pageMap.ts";
import { isFullWidth, isPasswordLocked } from "../../model/pageRules.ts";
import { isWithin } from "../../model/pageTree.ts";
import type { MediaRef, Page, TrashEntry } from "../../model/records.ts";
import { readAsDataUrl } from "../../store/files/teamFileStore.ts";
import { drawSocialPreview } from "./socialPreview.ts";

/** Fetches a stored picture; missing where the workspace has no store. */
export type PictureFetcher = (ref: MediaRef) => Promise<Blob>;

/** The pages of a site: its first one, and all below it but those behind a password. */
export function publishablePages(pages: PageMap, rootPageId: string): Page[] {
  return Object.values(pages).filter(
    (page) => isWithin(pages, page.id, rootPageId) && !isPasswordLocked(pages, page),
  );
}

/** Stands in the HTML for a stored picture, until it is known which of them readers get to see. */
const placeOf = (ref: MediaRef) => `data:image/stored,${fileRefHash(ref)}`;
const placePattern = /data:image\/stored,([0-9a-f]{64})/g;

async function fetchCover(url: string): Promise<Blob> {
  const answer = await fetch(url).catch(() => null);
  const picture = answer?.ok ? await answer.blob() : null;
  // Something on the way may answer with a page of its own.
  if (!picture?.type.startsWith("image/")) throw unreachable();
  return picture;
}

/** Pictures as addresses that a reader's browser can show, each fetched once. */
class InlinePictures {
  readonly #known = new Map<string, Promise<string>>();

  constructor(readonly fetchPicture: PictureFetcher | undefined) {}

  #once(key: string, load: () => Promise<Blob>): Promise<string> {
    const known = this.#known.get(key) ?? load().then(readAsDataUrl);
    this.#known.set(key, known);
    return known;
  }

  /** What readers get for the icon or cover of a page. */
  async value(value: string | undefined): Promise<string> {
    if (!value) return "";
    if (isFileRef(value)) return this.fetchPicture ? this.#stored(value, this.fetchPicture) : "";
    if (isCoverArtRef(value)) {
      const url = coverArtUrl(value);
      return url ? this.#once(value, () => fetchCover(url)) : "";
    }
    // A photo's credit stands behind its address.
    return isUnsplashUrl(value) ? String(value).replace(/#.*/s, "") : value;
  }

  #stored = (ref: MediaRef, fetchPicture: PictureFetcher) => this.#once(ref, () => fetchPicture(ref));

  async html(page: Page, pages: PageMap, addressOf: PageAddress): Promise<string> {
    const { fetchPicture } = this;
    if (!fetchPicture) return pageToHtml(page, pages, addressOf);
    const placed = mapPageMedia(page, (value) => (isFileRef(value) ? placeOf(value) : undefined));
    const html = pageToHtml(placed, pages, addressOf);
    const shown = new Map<string, string>();
    for (const [, hash = ""] of html.matchAll(placePattern)) {
      if (!shown.has(hash)) shown.set(hash, await this.#stored(fileRef(hash), fetchPicture));
    }
    return html.replace(placePattern, (_place, hash: string) => shown.get(hash) ?? "");
  }
}

export interface PublishOptions {
  pages: PageMap;
  trash?: TrashEntry[];
  addressOf: PageAddress;
  /** Whether a page gets a picture for link previews even without a cover. */
  wantsPreview(page: Page): boolean;
  fetchPicture?: PictureFetcher;
}

/** Makes pages ready for readers without an account. It fails when one of their pictures cannot be had. */
export async function preparePublishedPages(
  chosen: readonly Page[],
  { pages, trash = [], addressOf, wantsPreview, fetchPicture }: PublishOptions,
): Promise<PublishedPage[]> {
  const pictures = new InlinePictures(fetchPicture);
  const locked = lockedIds({ pages, trash });
  const publicAddressOf: PageAddress = (id) => (locked.has(id) ? null : addressOf(id));
  const ready: PublishedPage[] = [];
  // Tiles are called after what they show.
  for (const page of withoutLockedNames(chosen, locked)) {
    const { id, title, coverPosition } = page;
    const [icon, cover] = [await pictures.value(page.icon), await pictures.value(page.cover)];
    ready.push({
      id,
      title,
      icon,
      cover,
      ...(coverPosition && { coverPosition }),
      fullWidth: isFullWidth(page),
      preview: cover || wantsPreview(page) ? await drawSocialPreview(title, icon, cover) : "",
      html: await pictures.html(page, pages, publicAddressOf),
    });
  }
  return ready;
}
