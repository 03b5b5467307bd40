import { isHiddenElement, isMonoElement } from "../html/elements.ts";
import { type Look, plainLook } from "../html/looks.ts";
import { markChecklists } from "./checklists.ts";
import { restoreCode } from "./codeBoxes.ts";
import { restoreLists } from "./flatLists.ts";
import { restoreFormulas } from "./formulas.ts";
import { writeSmallPictures } from "./smallPictures.ts";

/** HTML of another program, with its habits put into plain elements. */
export interface ForeignHtml {
  body: HTMLElement;
  /** How text looks that nothing marks. */
  look: Look;
}

/** Names and commands that people copy out of a sentence are shorter. */
const longestName = 100;

/** On a page that is written in letters of one width throughout they do not mean code. */
function isMonoPage(body: Element): boolean {
  const shown = [...body.children].filter(
    (element) => element.textContent?.trim() && !isHiddenElement(element),
  );
  const isMoreThanAName = shown.length > 1 || (body.textContent?.length ?? 0) > longestName;
  return isMoreThanAName && shown.every(isMonoElement);
}

/** Deeper than any page; parsers take minutes for thousands of elements that nobody closes. */
const deepestElement = 1000;
const elementMark = /<(\/?)([a-z][^\s/<>]*)([^<>]*)>/gi;
/** Elements without an end, or whose end is seldom written. */
const endless =
  /^(?:p|li|dt|dd|t[rdh]|tbody|thead|tfoot|option|area|base|br|col|embed|hr|img|input|link|meta|param|source|wbr)$/i;

function isTooDeep(html: string): boolean {
  let depth = 0;
  for (const [, isEnd, name = "", rest] of html.matchAll(elementMark)) {
    if (rest?.endsWith("/") || endless.test(name)) continue;
    depth = isEnd ? Math.max(depth - 1, 0) : depth + 1;
    if (depth > deepestElement) return true;
  }
  return false;
}

/** Null when there is no HTML, or only some that means harm: then the plain text has to do. */
export function readForeignHtml(html: string): ForeignHtml | null {
  if (!html.trim() || isTooDeep(html)) return null;
  // A document made by the parser runs no script and loads nothing.
  const { body } = new DOMParser().parseFromString(html, "text/html");
  restoreFormulas(body);
  writeSmallPictures(body);
  markChecklists(body);
  restoreLists(body);
  restoreCode(body);
  return { body, look: isMonoPage(body) ? { ...plainLook, isMono: true } : plainLook };
}
