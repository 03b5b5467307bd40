import { parsePageLink, requestOpenPage, setPageQuery } from "../api/pageLinks.ts";
import { hasPendingGoogleSignIn } from "../cloud/account/googleSignIn.ts";
import { openShareLink } from "../exchange/sharing/shareLinks.ts";
import { serverBaseUrl, webOrigin } from "../platform/serverAddress.ts";
import { phone } from "../platform/shell.ts";
import { sendEvent } from "../platform/windowEvents.ts";
import { openTemplateLink } from "./templates/waitingShare.ts";

/** How long the first screen waits for the phone to tell which link opened the app. */
const launchLinkWait = 2000;

/**
 * The part of a return from Google that the interface may see, or null. Any app can open such a link, so
 * it counts only from the own server, while a sign-in that began on this device is waiting.
 */
function googleReturnQuery(link: string): URLSearchParams | null {
  if (!URL.canParse(link) || !hasPendingGoogleSignIn()) return null;
  const address = new URL(link);
  const server = serverBaseUrl() || webOrigin();
  if (address.protocol !== "https:" || !server || address.host !== new URL(server).host) return null;
  if (address.pathname !== "/auth/google/done" || !address.search) return null;
  const kept = new URLSearchParams();
  for (const key of ["google", "google_error"]) {
    const value = address.searchParams.get(key);
    if (value !== null) kept.set(key, value);
  }
  return kept.size > 0 ? kept : null;
}

/** Takes a link to a shared page or a template, which waits until its person can answer; false for all others. */
function takeOffer(link: string): boolean {
  const [, kind, name] = /^norvi:\/\/(shared|template)\/([\w-]{1,100})\/?$/i.exec(link.trim()) ?? [];
  const server = serverBaseUrl() || webOrigin();
  const address = URL.canParse(link) ? new URL(link) : null;
  const isOwn = address !== null && server !== "" && address.origin === new URL(server).origin;
  const named = (key: string) => {
    if (kind?.toLowerCase() === key) return name;
    const value = isOwn && address.pathname === "/" ? address.searchParams.get(key) : null;
    return value && /^[\w-]{1,100}$/.test(value) ? value : undefined;
  };
  const [shared, template] = [named("shared"), named("template")];
  if (shared) openShareLink(shared);
  else if (template) openTemplateLink(template);
  return shared !== undefined || template !== undefined;
}

/** A link that opens the app: the first screen then reads it from the address. */
function takeLaunchLink(link: string): void {
  const google = googleReturnQuery(link);
  if (google) {
    window.history.replaceState(window.history.state, "", `/?${google}`);
    return;
  }
  if (takeOffer(link)) return;
  const page = parsePageLink(link);
  if (page) setPageQuery(page);
}

/** A link that arrives while the interface runs. */
function takeLaterLink(link: string): void {
  const google = googleReturnQuery(link);
  if (google) {
    sendEvent("ruvel:google-return", `https://ruvel.invalid/auth/google/done?${google}`);
    return;
  }
  if (takeOffer(link)) return;
  const page = parsePageLink(link);
  if (page) requestOpenPage(page);
}

/** Follows the links of a phone; resolves when the first screen may be built. */
export async function followPhoneLinks(): Promise<void> {
  const links = phone()?.links;
  if (!links) return;
  links.onOpen(takeLaterLink);
  let isWaiting = true;
  const launch = links.launch().then(
    (link) => {
      if (link) (isWaiting ? takeLaunchLink : takeLaterLink)(link);
    },
    // Without an answer the app opens as usual.
    () => {},
  );
  await Promise.race([launch, new Promise((resolve) => setTimeout(resolve, launchLinkWait))]);
  isWaiting = false;
}
