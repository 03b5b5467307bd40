import type { PublishedPage, SiteLook } from "../../src/api/contract/sharing.ts";
import {
  buttonTextColor,
  siteButtonRadii,
  siteColors,
  siteFontStacks,
  siteTextSizes,
} from "../../src/exchange/publishing/siteLook.ts";
import type { ColorName } from "../../src/model/colors.ts";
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

/**
 * How light and how strong the named colours are as grounds and as letters, and how drawings are shown: as in the
 * interface.
 */
const shades = {
  light: "--tint-l:.945;--tint-c:.32;--ink-l:.43;--ink-c:.85;--shade:1;--drawing:none",
  dark: "--tint-l:.32;--tint-c:.4;--ink-l:.86;--ink-c:.55;--shade:.88;--drawing:invert(.93) hue-rotate(180deg)",
};

function colorsOf(theme: keyof typeof siteColors, { accent, buttonStyle }: SiteLook): string {
  const colors = siteColors[theme];
  const shown = accent || colors.accent;
  const onAccent = buttonTextColor(accent, theme);
  const onButton = buttonStyle === "filled" ? onAccent : shown;
  return `--background:${colors.background};--text:${colors.ink};--accent:${shown};--on-accent:${onAccent};--on-button:${onButton};${shades[theme]};color-scheme:${theme}`;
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

/** Drawn in the colour of the text around it. */
const sign = (paths: string) =>
  `url("data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 24" fill="none" stroke="black" stroke-width="2" stroke-linecap="round" stroke-linejoin="round">${paths}</svg>`)}") center/contain no-repeat`;
const signs = {
  link: sign(
    '<path d="m11 6 1.5-1.5a5 5 0 0 1 8.415 3.51A5 5 0 0 1 19.5 11.5L18 13"/><path d="m13 18-1.5 1.5a5 5 0 0 1-8.415-3.51A5 5 0 0 1 4.5 12.5L6 11"/><path d="m9 15 6-6"/>',
  ),
  outside: sign(
    '<path d="M15 3h6v6"/><path d="M10 14 21 3"/><path d="M18 13v6a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2V8a2 2 0 0 1 2-2h6"/>',
  ),
  chevron: sign('<path d="m9 18 6-6-6-6"/>'),
};

/** The classes of painted callouts, in the hues and strengths of the interface's tokens. */
const namedColors: Record<ColorName, [hue: number, strength: number]> = {
  gray: [95, 0.012],
  brown: [50, 0.065],
  orange: [58, 0.13],
  yellow: [88, 0.125],
  green: [157, 0.11],
  blue: [245, 0.12],
  purple: [305, 0.12],
  pink: [350, 0.13],
  red: [25, 0.14],
};
const callouts = Object.entries(namedColors)
  .map(([name, [hue, strength]]) => `.callout.${name}{--h:${hue};--c:${strength}}`)
  .join("");

/* Blocks have the shapes, distances and colours that they have in the editor, where their writers saw them. */
const style = `
:root{--line:color-mix(in srgb,var(--text) 20%,transparent);--soft:color-mix(in srgb,var(--text) 5.5%,var(--background));
  --muted:color-mix(in srgb,var(--text) 68%,var(--background))}
*{box-sizing:border-box}
body{margin:0;background:var(--background);color:var(--text);font:var(--size)/1.6 var(--font);text-align:var(--align);
  overflow-wrap:anywhere;-webkit-text-size-adjust:100%}
.cover{display:block;inline-size:100%;block-size:clamp(120px,24vh,280px);object-fit:cover;filter:brightness(var(--shade))}
main{max-inline-size:calc(42em + 48px);margin-inline:auto;padding:0 24px 96px}
main.wide{max-inline-size:calc(72em + 48px)}
header{padding-block:56px 14px}
.cover+main header{padding-block-start:28px}
.page-icon{position:relative;display:block;block-size:116px;font-size:93px;line-height:116px;margin-block-end:4px}
.page-icon img{display:inline-block;inline-size:116px;block-size:116px;object-fit:cover;border-radius:20%;vertical-align:top}
/* It stands half on the cover. */
.cover+main .page-icon{margin-block-start:-86px}
h1,h2,h3{text-wrap:pretty;font-weight:600;letter-spacing:-.012em}
h1{font-size:1.75em;line-height:1.3;margin:.96em 0 .1em}
h2{font-size:1.4em;line-height:1.35;margin:.94em 0 .13em}
h3{font-size:1.12em;line-height:1.45;margin:.84em 0 .17em}
:is(h1,h2,h3):dir(rtl){letter-spacing:0}
header h1{font-size:clamp(30px,4.2vw,40px);line-height:1.2;margin:0;letter-spacing:-.015em}
header h1:dir(rtl){line-height:1.4}
header+:is(h1,h2,h3){margin-block-start:0}
p{margin:.375em 0}
a{color:inherit;text-decoration-color:color-mix(in srgb,var(--accent) 55%,transparent);text-decoration-thickness:1.5px;
  text-underline-offset:3px}
a:hover{text-decoration-color:var(--accent)}
a:focus-visible,summary:focus-visible{outline:2px solid var(--accent);outline-offset:3px;border-radius:4px}
img{max-inline-size:100%}
.drawing{filter:var(--drawing)}
figure{margin:.65em 0}
figure img{display:block;inline-size:100%;border-radius:8px}
figcaption,.card-sub{color:var(--muted);font-size:.85em}
figcaption{margin-block-start:.45em}
ul,ol{padding-inline-start:1.75em;margin:.375em 0;text-align:start}
li{margin:.375em 0}
li:has(>input){position:relative;list-style:none}
input{position:absolute;inset-block-start:calc((1lh - 1.06em)/2);inset-inline-start:-1.75em;display:grid;place-items:center;
  inline-size:1.06em;block-size:1.06em;margin:0;border:1.5px solid var(--muted);border-radius:.28em;appearance:none;font:inherit}
input:checked{border-color:var(--accent);background:var(--accent)}
input:checked::before{inline-size:.56em;block-size:.31em;border:solid var(--on-accent);border-width:0 0 2px 2px;content:"";
  rotate:-45deg;translate:0 -1px}
li:has(>input:checked){color:var(--muted)}
li:has(>input:checked)>:is(ul,ol,p,details,blockquote){color:var(--text)}
/* The line would go through what stands below the words, too. */
li:has(>input:checked):not(:has(>:is(ul,ol,p,details,blockquote,div,figure,pre))){text-decoration:line-through var(--line)}
blockquote{margin:.375em 0;padding-inline-start:14px;border-inline-start:3px solid var(--text)}
blockquote p{margin:0}
.callout{--h:88;--c:.125;display:flex;gap:10px;margin:.65em 0;padding:12px 16px;border:0;border-radius:8px;text-align:start;
  background:oklch(var(--tint-l) calc(var(--c)*var(--tint-c)) var(--h))}
${callouts}
.callout>div{flex:1;min-inline-size:0}
.callout p+p{margin-block-start:.375em}
.callout-icon{flex:none;min-inline-size:26px;text-align:center}
details{margin:.375em 0;text-align:start}
summary{position:relative;padding-inline-start:1.75em;list-style:none;cursor:pointer}
summary::-webkit-details-marker{display:none}
summary::before{position:absolute;inset-block-start:calc((1lh - 1em)/2);inset-inline-start:.25em;inline-size:1em;block-size:1em;
  background:var(--muted);mask:${signs.chevron};content:""}
summary:dir(rtl)::before{scale:-1 1}
details[open]>summary::before{rotate:90deg}
details[open]>summary:dir(rtl)::before{rotate:-90deg}
details>:not(summary){margin-inline-start:1.75em}
pre{overflow-x:auto;margin:.375em 0;padding:14px 16px;border-radius:8px;text-align:start;direction:ltr;background:var(--soft)}
code{font:.84em/1.6 ${siteFontStacks.mono}}
:not(pre)>code{padding:.13em .34em;border-radius:4px;background:var(--soft);box-decoration-break:clone;
  color:oklch(var(--ink-l) calc(.154*var(--ink-c)) 25)}
mark{color:inherit;background:oklch(var(--tint-l) .094 88);border-radius:3px}
hr{border:0;border-block-start:1px solid var(--line);margin:.8em 0}
.table-wrap{overflow-x:auto;margin:.65em 0}
table{border-collapse:collapse;min-inline-size:100%;text-align:start;font-size:.94em;line-height:1.5}
th,td{padding:7px 10px;border:1px solid var(--line);
  text-align:-webkit-match-parent;text-align:match-parent;vertical-align:top;min-inline-size:6em;overflow-wrap:normal}
th{font-weight:600;background:var(--soft)}
.link-card,.page-card{display:flex;align-items:center;text-align:start}
.link-card{gap:12px;margin:.65em 0;padding:12px 14px;border-radius:8px;border:1px solid var(--line);text-decoration:none}
.link-card:hover{background:var(--soft)}
.card-text{display:grid;min-inline-size:0;font-weight:600;line-height:1.45}
.card-text>span{unicode-bidi:plaintext;text-align:-webkit-match-parent;text-align:match-parent}
.card-sub{font-weight:400}
.link-card .card-text{flex:1}
.link-card :is(.card-icon,.card-arrow){flex:none;inline-size:18px;block-size:18px;overflow:hidden;color:transparent;
  background:var(--muted);mask:${signs.link}}
.link-card .card-arrow{inline-size:15px;block-size:15px;mask:${signs.outside}}
/* A link to a page is a line of the text. */
.page-card{inline-size:fit-content;max-inline-size:100%;gap:8px;margin:.375em 0;text-decoration:none}
.page-card .card-text{line-height:inherit;text-decoration:underline 1.5px var(--line);text-underline-offset:4px}
.page-card .card-arrow{color:var(--muted);opacity:0}
.page-card:is(:hover,:focus-visible) .card-arrow{opacity:1}
.card-arrow:dir(rtl){scale:-1 1}
.columns{display:grid;grid-template-columns:var(--columns);gap:0 28px}
.columns>div{min-inline-size:0}
.columns>div>:first-child{margin-block-start:.375em}
:is(ul,ol):has(>li:first-child:dir(rtl)),blockquote:has(p:first-of-type:dir(rtl)),details:has(>summary:dir(rtl)),
  table:has(tr:first-child>:first-child:dir(rtl)){direction:rtl}
:is(ul,ol):has(>li:first-child:dir(ltr)),blockquote:has(p:first-of-type:dir(ltr)),details:has(>summary:dir(ltr)){direction:ltr}
.site-button{display:inline-block;padding:.5em 1.2em;border:2px solid var(--accent);border-radius:var(--radius);
  background:var(--button);color:var(--on-button);text-decoration:none;font-weight:600}
.site-button:hover{opacity:.88}
@media (max-width:640px){.columns{grid-template-columns:minmax(0,1fr)}main{padding-inline:20px}}
@media print{:root{--background:#fff!important;--text:#000!important;${shades.light};color-scheme:light!important;print-color-adjust:exact}
  main{max-inline-size:none;padding:0}pre{white-space:pre-wrap}th,td{min-inline-size:0;padding-inline:6px}td a{word-break:break-all}
  table:has(>*>tr>:nth-child(9)){zoom:.75}table:has(>*>tr>:nth-child(13)){zoom:.5}table:has(>*>tr>:nth-child(21)){zoom:.35}
  .cover{block-size:160px}details::details-content{content-visibility:visible;block-size:auto}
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
