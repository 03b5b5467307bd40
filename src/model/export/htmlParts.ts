import { escapeHtmlQuoted, linkHtml } from "./inlineHtml.ts";

export const paragraphHtml = (html: string) => (html ? `<p>${html}</p>` : "");

export const isShownPicture = (address: string) => /^(https?:|data:image\/)/i.test(address);

/** A table on a published page scrolls by itself when it is wider than the page. */
export const scrollingTable = (table: string, isPublished: boolean) =>
  isPublished && table ? `<div class="table-wrap">${table}</div>` : table;

/** A link of a published page, drawn as a card. */
export function cardLink(className: string, href: string, icon: string, text: string, second = ""): string {
  const sub = second && `<span class="card-sub">${escapeHtmlQuoted(second)}</span>`;
  const words = `<span class="card-text"><span>${escapeHtmlQuoted(text)}</span>${sub}</span>`;
  const content = `<span class="card-icon">${escapeHtmlQuoted(icon)}</span>${words}<span class="card-arrow">→</span>`;
  return linkHtml(href, content, className);
}
