import { serverBaseUrl, webOrigin } from "../platform/serverAddress.ts";
import { sendEvent } from "../platform/windowEvents.ts";

/** A page as links name it; `ws` is its workspace, or empty when the link names none. */
export interface PageTarget {
  pageId: string;
  ws: string;
}

const pagePathPattern = /^\/page\/([\w-]{1,100})\/?$/i;
const appLinkPattern = /^norvi:\/\/page\/([\w-]{1,100})\/?(?:\?ws=([\w-]{0,100}))?$/i;

/** The origin of links that people share: the server's, else the page's own; empty without either. */
export function linkOrigin(): string {
  return serverBaseUrl() || webOrigin();
}

/** A link that opens the page in the desktop app. */
export function appPageLink(pageId: string, ws: string): string {
  return `norvi://page/${encodeURIComponent(pageId)}?ws=${encodeURIComponent(ws)}`;
}

export function pageLink(pageId: string, ws: string): string {
  const origin = linkOrigin();
  if (!origin) return appPageLink(pageId, ws);
  return `${origin}/page/${encodeURIComponent(pageId)}?ws=${encodeURIComponent(ws)}`;
}

/** The page that a link names, or null for every other text. */
export function parsePageLink(text: string): PageTarget | null {
  const appLink = appLinkPattern.exec(text.trim());
  if (appLink?.[1]) return { pageId: appLink[1], ws: appLink[2] ?? "" };

  const origin = linkOrigin();
  if (!origin || !URL.canParse(text.trim())) return null;
  const address = new URL(text.trim());
  const pageId = pagePathPattern.exec(address.pathname)?.[1];
  if (!pageId || address.origin !== new URL(origin).origin) return null;
  return { pageId, ws: address.searchParams.get("ws") ?? "" };
}

/** Writes a page into the address, in the form in which start-up reads it, without a new history entry. */
export function setPageQuery({ pageId, ws }: PageTarget): void {
  const query = new URLSearchParams({ page: pageId, ...(ws && { ws }) });
  const path = pagePathPattern.test(window.location.pathname) ? "/" : window.location.pathname;
  window.history.replaceState(window.history.state, "", `${path}?${query}`);
}

/** At start-up: turns an address like /page/<id>?ws=<id> into the query keys `page` and `ws`. */
export function consumePagePath(): void {
  const pageId = pagePathPattern.exec(window.location.pathname)?.[1];
  if (!pageId) return;
  setPageQuery({ pageId, ws: new URLSearchParams(window.location.search).get("ws") ?? "" });
}

/** Asks the workspace screen to open a page, from anywhere in the interface. */
export function requestOpenPage(target: PageTarget): void {
  sendEvent("ruvel:open-page", target);
}
