import { normalizeLink } from "../model/text/links.ts";
import { parsePageLink, requestOpenPage } from "./pageLinks.ts";

/**
 * Opens a link that a person follows: pages inside the interface, everything else outside it.
 * Answers false for a text that is not a link.
 */
export async function openLink(text: string): Promise<boolean> {
  const page = parsePageLink(text);
  if (page) {
    requestOpenPage(page);
    return true;
  }
  const address = normalizeLink(text);
  if (!address) return false;
  if (window.norvi?.openExternal) return (await window.norvi.openExternal(address)).ok;
  window.open(address, "_blank", "noopener,noreferrer");
  return true;
}
