import type { PublishedPage, SiteLook } from "../../src/api/contract/sharing.ts";
import {
  buttonTextColor,
  siteButtonRadii,
  siteColors,
  siteFontStacks,
  siteTextSizes,
} from "../../src/exchange/publishing/siteLook.ts";
import { coverBackground } from "../../src/model/media/coverBackground.ts";
import { letterDirection, mixedDirection } from "../../src/model/text/textDirection.ts";
import { escapeHtml } from "../website/smallPages.ts";
import { fontFaces } from "./siteFonts.ts";

/** The words of a page must never run a script: this browser may hold a sign-in for the same address. */
export function siteHeaders(sitesUrl: string): Record<string, string> {
  return {
    "Content-Type": "text/html; charset=utf-8",
    "Cache-Control": "no-cache",
    "Referrer-Policy": "no-referrer",
    "Content-Security-Policy": [
      "default-src 'none'",
      "img-src http: https: data:",
      "style-src 'unsafe-inline'",
      `font-src ${sitesUrl}`,
      "base-uri 'none'",
      "form-action 'none'",
      "sandbox allow-popups allow-popups-to-escape-sandbox",
    ].join("; "),
  };
}

function colorsOf(theme: keyof typeof siteColors, { accent, buttonStyle }: SiteLook): string {
  const colors = siteColors[theme];
  const shown = accent || colors.accent;
  const onButton = buttonStyle === "filled" ? buttonTextColor(accent, theme) : shown;
  return `--background:${colors.background};--text:${colors.ink};--accent:${shown};--on-button:${onButton};color-scheme:${theme}`;
}

/** The values of a look; everything else of the style sheet is the same for all sites. */
function lookStyle(look: SiteLook): string {
  const theme =
    look.theme === "auto"
      ? `:root{${colorsOf("light", look)}}@media (prefers-color-scheme:dark){:root{${colorsOf("dark", look)}}}`
      : `:root{${colorsOf(look.theme, look)}}`;
  const button = look.buttonStyle === "filled" ? "var(--accent)" : "transparent";
  return `${theme}:root{--font:${siteFontStacks[look.font]};--size:${siteTextSizes[look.size]}px;--align:${look.align};--radius:${siteButtonRadii[look.buttonShape]};--button:${button}}`;
}

const style = `
*{box-sizing:border-box}
body{margin:0;background:var(--background);color:var(--text);font:var(--size)/1.65 var(--font);text-align:var(--align);
  overflow-wrap:anywhere;-webkit-text-size-adjust:100%}
.cover{display:block;inline-size:100%;block-size:clamp(150px,30vh,320px);object-fit:cover}
main{max-inline-size:calc(42em + 48px);margin-inline:auto;padding:0 24px 96px}
main.wide{max-inline-size:calc(72em + 48px)}
header{padding-block:56px 20px}
.cover+main header{padding-block-start:28px}
.page-icon{display:block;font-size:56px;line-height:1.15;margin-block-end:10px}
.page-icon img{inline-size:64px;block-size:64px;object-fit:cover;border-radius:12px}
h1,h2,h3{line-height:1.25;text-wrap:balance;margin:1.6em 0 .5em;font-weight:600}
h1{font-size:1.65em}h2{font-size:1.35em}h3{font-size:1.12em}
header h1{font-size:clamp(1.9em,5vw,2.5em);margin:0;font-weight:700;letter-spacing:-.015em}
header h1:dir(rtl){letter-spacing:0}
p{margin:.55em 0}
a{color:inherit;text-decoration-color:var(--accent);text-decoration-thickness:.08em;text-underline-offset:.2em}
a:hover{color:var(--accent)}
a:focus-visible,summary:focus-visible{outline:2px solid var(--accent);outline-offset:3px;border-radius:4px}
img{max-inline-size:100%}
figure{margin:1.4em 0;text-align:center}
figure img{display:block;inline-size:100%;border-radius:10px}
figcaption,.card-sub{font-size:.85em;opacity:.7}
figcaption{margin-block-start:.6em}
ul,ol{padding-inline-start:1.6em;margin:.55em 0;text-align:start}
li{margin:.25em 0}
li:has(>input){list-style:none;margin-inline-start:-1.5em}
input{accent-color:var(--accent);inline-size:1em;block-size:1em;margin:0 .35em 0 0;vertical-align:-.1em}
input:dir(rtl){margin:0 0 0 .35em}
blockquote{margin:1.2em 0;padding-inline-start:1em;border-inline-start:3px solid var(--accent)}
.callout{display:flex;gap:.7em;padding:.7em 1em;border:0;border-radius:12px;text-align:start;
  background:color-mix(in srgb,var(--accent) 9%,var(--background))}
.callout>div{flex:1;min-inline-size:0}
.callout p:first-child{margin-block-start:0}.callout p:last-child{margin-block-end:0}
details{margin:.55em 0;text-align:start}
summary{cursor:pointer;font-weight:500}
details>:not(summary){margin-inline-start:1.1em}
pre{overflow-x:auto;padding:14px 16px;border-radius:10px;text-align:start;direction:ltr;
  background:color-mix(in srgb,var(--text) 6%,var(--background))}
code{font:.88em/1.6 ${siteFontStacks.mono}}
:not(pre)>code{padding:.12em .35em;border-radius:5px;background:color-mix(in srgb,var(--text) 8%,var(--background))}
mark{color:inherit;background:color-mix(in srgb,#f5c518 38%,var(--background));border-radius:3px;padding-inline:.1em}
hr{border:0;border-block-start:1px solid color-mix(in srgb,var(--text) 16%,transparent);margin:2em 0}
.table-wrap{overflow-x:auto;margin:1.2em 0}
table{border-collapse:collapse;min-inline-size:100%;text-align:start;font-size:.94em}
th,td{padding:.5em .8em;border-block-end:1px solid color-mix(in srgb,var(--text) 13%,transparent);
  text-align:-webkit-match-parent;text-align:match-parent;vertical-align:top;min-inline-size:6em;overflow-wrap:normal}
th{font-weight:600}
.link-card,.page-card{display:flex;align-items:center;gap:.75em;margin:.7em 0;padding:.75em 1em;text-align:start;
  text-decoration:none;border-radius:12px;border:1px solid color-mix(in srgb,var(--text) 13%,transparent)}
.link-card:hover,.page-card:hover{color:inherit;border-color:var(--accent)}
.card-text{display:grid;flex:1;min-inline-size:0;font-weight:500}
.card-text>span{unicode-bidi:plaintext;text-align:-webkit-match-parent;text-align:match-parent}
.card-sub{font-weight:400}
.card-arrow{color:var(--accent)}.card-arrow:dir(rtl){scale:-1 1}
.columns{display:grid;grid-template-columns:var(--columns);gap:0 2em}
.columns>div{min-inline-size:0}
.columns>div>:first-child{margin-block-start:.55em}
:is(ul,ol):has(>li:first-child:dir(rtl)),blockquote:has(p:first-of-type:dir(rtl)),details:has(>summary:dir(rtl)),
  table:has(tr:first-child>:first-child:dir(rtl)){direction:rtl}
:is(ul,ol):has(>li:first-child:dir(ltr)),blockquote:has(p:first-of-type:dir(ltr)),details:has(>summary:dir(ltr)){direction:ltr}
.site-button{display:inline-block;padding:.5em 1.2em;border:2px solid var(--accent);border-radius:var(--radius);
  background:var(--button);color:var(--on-button);text-decoration:none;font-weight:600}
.site-button:hover{color:var(--on-button);opacity:.88}
@media (max-width:640px){.columns{grid-template-columns:minmax(0,1fr)}main{padding-inline:18px}header{padding-block-start:36px}}
@media print{:root{--background:#fff!important;--text:#000!important;color-scheme:light!important}
  main{max-inline-size:none;padding:0}.cover{block-size:160px;print-color-adjust:exact}details::details-content{content-visibility:visible;block-size:auto}
  figure,tr,.callout,.link-card,.page-card{break-inside:avoid}h1,h2,h3{break-after:avoid}}
`;

const isPicture = (value: string) => /^(?:data:image\/|https?:\/\/)/i.test(value);

function coverHtml({ cover, coverPosition }: PublishedPage): string {
  if (isPicture(cover)) {
    const { x, y } = coverPosition ?? { x: 50, y: 50 };
    return `<img class="cover" src="${escapeHtml(cover)}" alt="" style="object-position:${x}% ${y}%">`;
  }
  const background = cover && coverBackground(cover);
  return background ? `<div class="cover" style="background:${background}"></div>` : "";
}

function iconHtml(icon: string): string {
  if (!icon) return "";
  const shown = /^data:image\//i.test(icon) ? `<img src="${escapeHtml(icon)}" alt="">` : escapeHtml(icon);
  return `<span class="page-icon">${shown}</span>`;
}

/** The language and direction of a page, as far as the letters of its title tell them. */
function languageOf(title: string): string {
  if ((mixedDirection(title) ?? letterDirection(title)) !== "rtl") return ' dir="ltr"';
  return ` lang="${/\p{Script=Hebrew}/u.test(title) ? "he" : "ar"}" dir="rtl"`;
}

interface SitePlace {
  look: SiteLook;
  sitesUrl: string;
  /** The whole address of the picture for link previews. */
  previewUrl: string | null;
}

/** What stands before the text of a page for strangers, and what after it. */
export function sitePage(
  page: PublishedPage,
  { look, sitesUrl, previewUrl }: SitePlace,
): [head: string, foot: string] {
  const title = escapeHtml(page.title || "Untitled");
  const preview = previewUrl
    ? `<meta property="og:image" content="${escapeHtml(previewUrl)}"><meta name="twitter:card" content="summary_large_image">`
    : "";
  const head = `<!doctype html>
<html${languageOf(page.title)}>
<head><meta charset="utf-8"><title>${title}</title>
<meta name="viewport" content="width=device-width, initial-scale=1">
<meta property="og:title" content="${title}"><meta property="og:type" content="article">${preview}
<style>${fontFaces(sitesUrl, look.font)}${lookStyle(look)}${style}</style></head>
<body>${coverHtml(page)}<main${page.fullWidth ? ' class="wide"' : ""}>
<header>${iconHtml(page.icon)}<h1>${title}</h1></header>
`;
  return [head, "\n</main></body>\n</html>\n"];
}
