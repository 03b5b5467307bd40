/** The only addresses that ever leave the interface. */
export const linkProtocols = ["http:", "https:", "mailto:", "tel:"];

const webAddress = String.raw`\b(?:https?:\/\/|www\.)[^\s<>"']+`;
// Names have the lengths that the net allows: without a limit, a long text of dots takes minutes to read.
const mailAddress = String.raw`\b[A-Za-z0-9._%+-]{1,64}@[A-Za-z0-9.-]{1,253}\.[A-Za-z]{2,63}\b`;
const bareDomain = String.raw`\b(?:[A-Za-z0-9-]{1,63}\.){1,10}(?:com|net|org|io|dev|app|ai|co|me|edu|gov|info|so|xyz|gg|tv|ly)\b(?:\/[^\s<>"']*)?`;
const bareLinkPattern = new RegExp([webAddress, mailAddress, bareDomain].join("|"), "g");

/** Drops punctuation that ends a sentence rather than an address. */
export function trimLinkEnd(text: string): string {
  let link = text.replace(/[.,;:!?]+$/, "");
  const count = (bracket: string) => link.split(bracket).length;
  while (link.endsWith(")") && count("(") < count(")")) link = link.slice(0, -1);
  return link;
}

/** The address that a text stands for, or null when it is none that may be opened. */
export function normalizeLink(text: string): string | null {
  const link = trimLinkEnd(text.trim());
  if (!link) return null;
  const hasScheme = /^[a-z][a-z\d+.-]*:/i.test(link);
  const prefix = hasScheme ? "" : link.includes("@") && !link.includes("/") ? "mailto:" : "https://";
  if (!URL.canParse(prefix + link)) return null;
  const address = new URL(prefix + link);
  // Chromium escapes a space in a host name instead of refusing it.
  if (address.hostname.includes("%")) return null;
  return linkProtocols.includes(address.protocol) ? address.href : null;
}

/** The host of a link for display, without "www."; the text itself when it is no link. */
export function linkHost(text: string): string {
  const address = normalizeLink(text);
  return address ? new URL(address).hostname.replace(/^www\./, "") : text;
}

export interface LinkRun {
  text: string;
  href: string | null;
}

/** Cuts a plain text into runs with and without a link; joined, they give the text again. */
export function splitLinks(text: string): LinkRun[] {
  const runs: LinkRun[] = [];
  let end = 0;
  for (const match of text.matchAll(bareLinkPattern)) {
    const href = normalizeLink(match[0]);
    if (!href) continue;
    const linkText = trimLinkEnd(match[0]);
    if (match.index > end) runs.push({ text: text.slice(end, match.index), href: null });
    runs.push({ text: linkText, href });
    end = match.index + linkText.length;
  }
  if (end < text.length) runs.push({ text: text.slice(end), href: null });
  return runs;
}
