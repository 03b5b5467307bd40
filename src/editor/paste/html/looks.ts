import { normalizeLink } from "../../../api/links.ts";
import type { MarkId } from "../../../model/text/inlineMarks.ts";

/*
 * What the elements of a foreign page look like. Browsers write the styles of what was copied into its
 * elements; nothing here needs a page on the screen.
 */

interface PageLink {
  target: string;
  /** What covers the link as a whole. */
  marks: ReadonlySet<MarkId>;
}

/** How text looks at some place. Elements hand it on to what stands in them. */
export interface Look {
  marks: ReadonlySet<MarkId>;
  link?: PageLink;
  /** Line breaks of the source are seen, not only those of elements. */
  keepsBreaks?: boolean;
  isMono?: boolean;
}

export const plainLook: Look = { marks: new Set() };

type Style = Readonly<Record<string, string | undefined>>;

const readProperties =
  "display|visibility|position|clip|clip-path|width|height|white-space|white-space-collapse|mso-hide|" +
  "font-weight|font-style|font-family|text-decoration|text-decoration-line|background|background-color";
const declaration = new RegExp(`(?:^|;)\\s*(${readProperties})\\s*:([^;]*)`, "gi");

const noStyle: Style = {};
/** Pages repeat a few long styles thousands of times. */
const knownStyles = new Map<string, Style>();

/** What an element's own style says, by lower-case names; of several values the last one holds. */
export function styleOf(element: Element): Style {
  const text = element.getAttribute("style");
  if (!text) return noStyle;
  const known = knownStyles.get(text);
  if (known) return known;
  const style: Record<string, string> = {};
  for (const [, name = "", value = ""] of text.matchAll(declaration)) {
    style[name.toLowerCase()] = value
      .replace(/!\s*important/i, "")
      .trim()
      .toLowerCase();
  }
  if (knownStyles.size >= 200) knownStyles.clear();
  if (text.length < 2000) knownStyles.set(text, style);
  return style;
}

export const isElement = (node: Node): node is Element => node.nodeType === Node.ELEMENT_NODE;
/** Formulas and drawings write their names in small letters. */
export const tagOf = (element: Element) => element.tagName.toUpperCase();

const hiddenElementTags = new Set(
  (
    "SCRIPT STYLE NOSCRIPT TEMPLATE SVG CANVAS IFRAME OBJECT SELECT META LINK TITLE " +
    "VIDEO AUDIO TEXTAREA DATALIST"
  ).split(" "),
);
/** Names that many sites give to what they say to screen readers only. */
const spokenOnly = /(?:^|\s)(?:sr-only|visually-?hidden|screen-reader-text)(?:\s|$)/i;

/** Whether a page would not show the element. */
export function isHiddenElement(element: Element): boolean {
  if (hiddenElementTags.has(tagOf(element))) return true;
  if (element.getAttribute("aria-hidden") === "true" || element.hasAttribute("hidden")) return true;
  if (spokenOnly.test(element.getAttribute("class") ?? "")) return true;
  const style = styleOf(element);
  if (style.display === "none" || style.visibility === "hidden" || style["mso-hide"] === "all") return true;
  const isTiny = style.width === "1px" && style.height === "1px";
  const isClipped = /^rect/.test(style.clip ?? "") || /^inset\(\d{2}/.test(style["clip-path"] ?? "");
  return style.position === "absolute" && (isTiny || isClipped);
}

const blockElementTags = new Set(
  (
    "BLOCKQUOTE DETAILS FIGURE H1 H2 H3 H4 H5 H6 HR IMG LI OL PRE SUMMARY TABLE TBODY TD TFOOT TH THEAD TR " +
    "UL"
  ).split(" "),
);
/** Boxes that stand on lines of their own unless their style says otherwise. */
const boxElementTags = new Set(
  (
    "ADDRESS ARTICLE ASIDE BODY CAPTION CENTER DD DIV DL DT FIELDSET FIGCAPTION FOOTER FORM HEADER MAIN NAV " +
    "P SECTION"
  ).split(" "),
);

/** Whether an element begins a line of its own. */
export function isBlockElement(element: Element): boolean {
  const tag = tagOf(element);
  if (blockElementTags.has(tag)) return true;
  const { display } = styleOf(element);
  if (!display || /^(?:initial|inherit|unset|revert)/.test(display)) return boxElementTags.has(tag);
  return !/^(?:inline|contents|ruby)/.test(display);
}

const knownHolders = new WeakMap<Element, boolean>();

/** Whether anything that is seen within an element begins a line of its own. */
export function holdsBlocks(element: Element): boolean {
  if (!element.firstElementChild) return false;
  const known = knownHolders.get(element);
  if (known !== undefined) return known;
  let holds = false;
  for (const child of element.children) {
    if (!isHiddenElement(child) && (isBlockElement(child) || holdsBlocks(child))) {
      holds = true;
      break;
    }
  }
  knownHolders.set(element, holds);
  return holds;
}

const monoFont = /monospace|\bmono\b|consolas|courier|menlo|monaco/;

/** Whether an element is written in letters of one width; undefined when its style names no font. */
export function isMonoElement(element: Element): boolean | undefined {
  const font = styleOf(element)["font-family"];
  return font === undefined ? undefined : monoFont.test(font);
}

/** Whether line breaks and blanks of the source are shown; undefined when the style does not tell. */
export function keepsBreaks(element: Element): boolean | undefined {
  const style = styleOf(element);
  const space = style["white-space-collapse"] ?? style["white-space"];
  return space === undefined ? undefined : /^(?:pre|break-spaces)/.test(space);
}

const inlineMarkOfTag: Record<string, MarkId> = {
  STRONG: "bold",
  B: "bold",
  EM: "italic",
  I: "italic",
  U: "underline",
  INS: "underline",
  S: "strike",
  DEL: "strike",
  STRIKE: "strike",
  CODE: "code",
  KBD: "code",
  SAMP: "code",
  TT: "code",
  MARK: "highlight",
  MATH: "equation",
};

/** Whether a background is that of a felt-tip pen: bright and far from white. */
function isHighlighter(color: string): boolean {
  if (/^(?:yellow|lime|aqua|cyan|fuchsia|magenta)\b/.test(color)) return true;
  const [hex] = /^#[\da-f]{6}/.exec(color) ?? [];
  const parts = hex
    ? [1, 3, 5].map((at) => Number.parseInt(hex.slice(at, at + 2), 16))
    : (/^rgb\((\d+),\s*(\d+),\s*(\d+)\)/.exec(color)?.slice(1).map(Number) ?? [0]);
  return Math.max(...parts) > 220 && Math.min(...parts) < 170;
}

/** The marks within an element. Word processors write them as styles of plain spans. */
function marksIn(element: Element, tag: string, around: Look): ReadonlySet<MarkId> {
  const style = styleOf(element);
  const marks = new Set(around.marks);
  const own = inlineMarkOfTag[tag];
  if (own) marks.add(own);

  const weight = style["font-weight"] ?? "";
  if (/^H[1-6]$/.test(tag)) marks.delete("bold");
  else if (/^(?:bold|[6-9]\d\d)/.test(weight)) marks.add("bold");
  else if (/^(?:normal|lighter|[1-5]\d\d$)/.test(weight)) marks.delete("bold");

  const slope = style["font-style"];
  if (slope && /^(?:italic|oblique)/.test(slope)) marks.add("italic");
  else if (slope === "normal") marks.delete("italic");

  const lines = style["text-decoration-line"] ?? style["text-decoration"] ?? "";
  if (lines.includes("underline")) marks.add("underline");
  if (lines.includes("line-through")) marks.add("strike");
  if (lines.startsWith("none") && own && !around.marks.has(own)) {
    if (own === "underline" || own === "strike") marks.delete(own);
  }
  // Links are underlined by themselves.
  if ((tag === "A" || around.link) && !around.marks.has("underline")) marks.delete("underline");

  if (isBlockElement(element)) return marks;
  if (!around.isMono && isMonoElement(element)) marks.add("code");
  const background = style["background-color"] ?? style.background;
  if (background && tag !== "A" && isHighlighter(background)) marks.add("highlight");
  return marks;
}

/** Longer ones carry whole files, and would have to be read again at every keystroke. */
const longestAddress = 4000;

/** The target of a link worth keeping: a web, mail or phone address. */
function linkTarget(element: Element): string | null {
  const address = element.getAttribute("href")?.trim() ?? "";
  // An address within the page that was left says nothing here.
  return address.length > longestAddress || /^[./?#]/.test(address) ? null : normalizeLink(address);
}

const looksAlike = new Set("DIV P SPAN LI TD SECTION ARTICLE".split(" "));

/** How text looks within an element that itself stands where text looks like `around`. */
export function lookIn(element: Element, around: Look): Look {
  const tag = tagOf(element);
  if (looksAlike.has(tag) && !element.hasAttribute("style")) return around;
  const marks = marksIn(element, tag, around);
  const target = tag === "A" && !around.link && !marks.has("code") ? linkTarget(element) : null;
  return {
    marks,
    link: target ? { target, marks: around.marks } : around.link,
    keepsBreaks: keepsBreaks(element) ?? around.keepsBreaks,
    isMono: isMonoElement(element) ?? around.isMono,
  };
}
