/*
 * What the elements of a foreign page are. Browsers write the styles of what was copied into its elements;
 * nothing here needs a page on the screen.
 */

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
