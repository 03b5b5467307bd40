import { words } from "../../guide/words.ts";
import type { Language } from "../../src/i18n/language.ts";

const entities: Record<string, string> = { "&": "&amp;", "<": "&lt;", ">": "&gt;", '"': "&quot;" };
const escapeHtml = (text: string) => text.replace(/[&<>"]/g, (character) => entities[character] ?? character);

export interface GuidePage {
  language: Language;
  title: string;
  isIndex: boolean;
  lede: string;
  /** What stands below the title. */
  html: string;
  /** Where readers write to; empty where nobody answers. */
  supportAddress: string;
  /** The address of the font that it is set in: words drawn in another one would move when it comes. */
  font: string;
}

/** A page of the guide as a browser gets it: readable as it is, with the places that the script fills. */
export function guidePage(page: GuidePage): string {
  const { language, title, isIndex, lede, html, supportAddress, font } = page;
  const text = words[language];
  const index = language === "ar" ? "/guide/ar" : "/guide";
  const support = supportAddress && `<a href="mailto:${escapeHtml(supportAddress)}">${text.support}</a>`;
  return `<!doctype html>
<html lang="${language}"${language === "ar" ? ' dir="rtl"' : ""}>
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>${escapeHtml(isIndex ? title : `${title} · ${text.titleEnd}`)}</title>
<meta name="description" content="${escapeHtml(lede)}">
<meta name="color-scheme" content="light dark">
<link rel="icon" href="/icon.svg?v=2">
<link rel="stylesheet" href="/guide/guide.css">
<link rel="preload" href="${font}" as="font" type="font/woff2" crossorigin>
<script src="/guide/guide.js" defer></script>
</head>
<body>
<div class="layout">
<aside class="side">
<a class="brand" href="${index}"><picture><source srcset="/logo-dark.svg" media="(prefers-color-scheme: dark)"><img src="/logo.svg" alt="Ruvel" width="66" height="20" loading="lazy"></picture>${text.guide}</a>
</aside>
<div class="sheet">
<main>
<h1>${escapeHtml(title)}</h1>
${html}${isIndex ? '<div class="cards"></div>\n' : ""}</main>
<nav class="pager" aria-label="${text.pager}"></nav>
<footer class="foot"><a href="${index}">${text.all}</a><a href="/download">${text.download}</a>${support}</footer>
</div>
</div>
</body>
</html>
`;
}
