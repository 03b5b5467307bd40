/*
 * Turns DOM nodes into the inline text that blocks store. `inlineTextOf` joins plain nodes
 * directly; for others `readNodes` walks the tree with `addNode`, which appends characters to one
 * array while marks and link are handed down as `Surroundings`. `addLink` reads a label into an
 * array of its own first, because the label decides whether the target is kept. `tidySpaces` then
 * runs over the finished array, before the marks are serialized or, in `elementPlainText`, the
 * link signs are dropped.
 */
import { normalizeLink } from "../../api/links.ts";
import { escapeLinkTarget, type MarkId } from "../../model/text/inlineMarks.ts";
import { type MarkedChar, serializeInlineMarks } from "../../model/text/markedChars.ts";

const hiddenElementTags = new Set([
  "SCRIPT",
  "STYLE",
  "NOSCRIPT",
  "TEMPLATE",
  "SVG",
  "CANVAS",
  "IFRAME",
  "OBJECT",
  "SELECT",
  "META",
  "LINK",
  "TITLE",
]);

/**
 * Elements of an inline SVG report their names in lower case, so without this `svg` would miss the
 * upper-case entry in the set.
 */
const tagOf = (element: Element) => element.tagName.toUpperCase();
/**
 * With blanks gone and letters lowered, `Font-Weight: 700` becomes `font-weight:700`, the one form
 * that the patterns below have to match.
 */
const styleOf = (element: Element) => (element.getAttribute("style") ?? "").replace(/\s+/g, "").toLowerCase();

/** Whether a page would not show the element. */
export function isHiddenElement(element: Element): boolean {
  if (hiddenElementTags.has(tagOf(element))) return true;
  if (element.getAttribute("aria-hidden") === "true" || element.hasAttribute("hidden")) return true;
  // Only the element's own style is read. A hidden parent needs no check, because `addNode` does
  // not go into it.
  return /display:none|visibility:hidden/.test(styleOf(element));
}

const inlineMarkOfTag: Record<string, MarkId> = {
  STRONG: "bold",
  B: "bold",
  EM: "italic",
  I: "italic",
  U: "underline",
  S: "strike",
  DEL: "strike",
  STRIKE: "strike",
  CODE: "code",
  MARK: "highlight",
};

/** The emphasis that an element gives its text. Word processors write it as styles of plain spans. */
function marksOfElement(element: Element, isInLink: boolean): MarkId[] {
  const style = styleOf(element);
  const mark = inlineMarkOfTag[tagOf(element)];
  // A tag in the table settles the marks, and only bold can be taken back by style: `<b
  // style="font-weight: 400">` gives none.
  if (mark) return mark === "bold" && /font-weight:(?:normal|[1-5]00)(?:;|$)/.test(style) ? [] : [mark];
  if (tagOf(element) !== "SPAN" || !style) return [];
  const marks: MarkId[] = [];
  if (/font-weight:(?:bold|[6-9]00)/.test(style)) marks.push("bold");
  if (/font-style:italic/.test(style)) marks.push("italic");
  // `[^;]*` keeps the search within one declaration, so underline is found after other values of
  // it, too. Inside a link it is not taken over, but a strike is.
  if (!isInLink && /text-decoration(?:-line)?:[^;]*underline/.test(style)) marks.push("underline");
  if (/text-decoration(?:-line)?:[^;]*line-through/.test(style)) marks.push("strike");
  return marks;
}

/**
 * `addText` copies these fields into each character, so characters share one `marks` set. Replace
 * the set for a deeper element; never change it.
 */
type Surroundings = Pick<MarkedChar, "marks" | "link">;

/** The target of a link worth keeping: a web, mail or phone address that its label does not show. */
function linkTarget(element: Element, label: string): string | null {
  const target = normalizeLink(element.getAttribute("href") ?? "");
  const shown = label.trim();
  // The link is written as `[label](target)`, which brackets or a line break in the label would
  // upset. Such a link keeps its label only.
  if (!target || !shown || /[[\]\n]/.test(label)) return null;
  return shown === target || normalizeLink(shown) === target ? null : target;
}

function addText(chars: MarkedChar[], text: string, around: Surroundings, part?: "link"): void {
  // Splits into UTF-16 units, so an emoji takes two entries, which joining in order puts together
  // again.
  for (const unit of text.split("")) chars.push({ ch: unit, ...around, ...(part && { part }) });
}

function addLink(chars: MarkedChar[], element: Element, around: Surroundings): void {
  const label: MarkedChar[] = [];
  for (const child of element.childNodes) addNode(label, child, around, true);
  const target = linkTarget(element, label.map((char) => char.ch).join(""));
  if (!target) {
    chars.push(...label);
    return;
  }
  const link = { open: "[", close: `](${escapeLinkTarget(target)})` };
  // Blanks at the ends of a label go outside the brackets: ` site ` becomes a blank, `[site](…)`
  // and a blank. `linkTarget` has refused blank labels, so both searches find something.
  const from = label.findIndex((char) => char.ch.trim());
  const to = label.findLastIndex((char) => char.ch.trim()) + 1;
  chars.push(...label.slice(0, from));
  addText(chars, link.open, { marks: around.marks, link }, "link");
  chars.push(...label.slice(from, to).map((char) => ({ ...char, link })));
  addText(chars, link.close, { marks: around.marks, link }, "link");
  chars.push(...label.slice(to));
}

function addNode(chars: MarkedChar[], node: Node, around: Surroundings, isInLink: boolean): void {
  if (node.nodeType === Node.TEXT_NODE) {
    // Line breaks of the source become spaces here, so a `\n` among the characters stands for a
    // `br` and nothing else.
    addText(chars, (node.nodeValue ?? "").replace(/\s+/g, " "), around);
    return;
  }
  if (node.nodeType !== Node.ELEMENT_NODE) return;
  const element = node as Element;
  if (isHiddenElement(element)) return;
  const tag = tagOf(element);
  if (tag === "BR") {
    addText(chars, "\n", around);
    return;
  }
  // An `a` inside code or another link falls through and is read like any other element, so its
  // text stays.
  if (tag === "A" && !isInLink && !around.marks.has("code")) {
    addLink(chars, element, around);
    return;
  }
  // An element with a `br` anywhere below it adds no marks: `<b>a<br>b</b>` gives two unmarked
  // lines.
  const added = marksOfElement(element, isInLink).filter((mark) => !around.marks.has(mark));
  // A mark stays within its line.
  const marks =
    added.length > 0 && !element.querySelector("br") ? new Set([...around.marks, ...added]) : around.marks;
  for (const child of element.childNodes) addNode(chars, child, { ...around, marks }, isInLink);
}

/** Single spaces, none at the ends of lines, no blank lines at the ends of the text. */
function tidySpaces(chars: readonly MarkedChar[]): MarkedChar[] {
  const tidy: MarkedChar[] = [];
  const dropSpace = () => {
    if (tidy.at(-1)?.ch === " ") tidy.pop();
  };
  for (const char of chars) {
    const last = tidy.at(-1)?.ch;
    // Of several spaces the first stays, with its marks, even when they come from different nodes.
    // So `tidy` never ends in two spaces, and `dropSpace` need only remove one.
    if (char.ch === " " && (last === undefined || last === " " || last === "\n")) continue;
    if (char.ch === "\n") {
      dropSpace();
      if (tidy.length === 0) continue;
    }
    tidy.push(char);
  }
  dropSpace();
  while (tidy.at(-1)?.ch === "\n") tidy.pop();
  return tidy;
}

const tidyText = (text: string) => text.replace(/\s+/g, " ").trim();

/**
 * Has to name every tag of `inlineMarkOfTag`. One missing here would take the plain path and lose
 * its mark.
 */
const markedElements = "a,b,strong,i,em,u,s,del,strike,code,mark,br,span[style]";
/**
 * Any style attribute counts, since it may hide the element; `isHiddenElement` decides later.
 */
const mayHideText = `${[...hiddenElementTags].join(",")},[aria-hidden],[hidden],[style]`;

function readNodes(nodes: readonly Node[]): MarkedChar[] {
  const chars: MarkedChar[] = [];
  for (const node of nodes) addNode(chars, node, { marks: new Set() }, false);
  return tidySpaces(chars);
}

const isPlain = (node: Node) =>
  node.nodeType !== Node.ELEMENT_NODE ||
  !(
    (node as Element).matches(`${markedElements},${mayHideText}`) ||
    (node as Element).querySelector(`${markedElements},${mayHideText}`)
  );

/** The text of some neighbouring nodes with its marks and links, as blocks store it. */
export function inlineTextOf(nodes: readonly Node[]): string {
  // Most pasted paragraphs are plain; only the others are worth going through character by character.
  if (nodes.every(isPlain)) {
    // The `textContent` of a comment node is the comment itself, while that of an element leaves
    // comments out. Hence the check on the outer nodes alone.
    return tidyText(
      nodes.map((node) => (node.nodeType === Node.COMMENT_NODE ? "" : (node.textContent ?? ""))).join(""),
    );
  }
  return serializeInlineMarks(readNodes(nodes)).text;
}

/**
 * Passes the children, so marks of the element itself are not read: a `<b>` given here yields
 * unmarked text.
 */
export const elementInlineText = (element: Element): string => inlineTextOf([...element.childNodes]);

/** The text of an element as a person reads it, without marks and link targets. */
export function elementPlainText(element: Element): string {
  return readNodes([...element.childNodes])
    .filter((char) => char.part !== "link")
    .map((char) => char.ch)
    .join("");
}
