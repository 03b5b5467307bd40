import type { MarkId } from "../../../model/text/inlineMarks.ts";
import { normalizeLink } from "../../../model/text/links.ts";
import { isBlockElement, isMonoElement, keepsBreaks, styleOf, tagOf } from "./elements.ts";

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
