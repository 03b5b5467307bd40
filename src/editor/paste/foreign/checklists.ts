import { isHiddenElement } from "../html/elements.ts";

/** On a list item: it is a to-do, ticked or not. */
export const tickMark = "data-checked";

const boxes = 'input[type="checkbox"],[role="checkbox"]';
/** More than a line: a form, or a whole page that begins with a box. */
const structure = "p,ul,ol,table,h1,h2,h3,h4,h5,h6,pre,hr";

function isTicked(box: Element): boolean {
  const told = box.getAttribute("aria-checked");
  return told === null ? box.hasAttribute("checked") : told === "true";
}

const hasText = (node: Node) => Boolean(node.textContent?.trim());

function hasTextBefore(line: Element, box: Element): boolean {
  for (let node: Node | null = box; node && node !== line; node = node.parentNode) {
    for (let before = node.previousSibling; before; before = before.previousSibling) {
      if (hasText(before)) return true;
    }
  }
  return false;
}

/** The lines that boxes outside of lists begin, each with its box. */
function boxedLines(outside: readonly Element[]): Map<Element, Element> {
  const lines = new Map<Element, Element | null>();
  for (const box of outside) {
    const line = hasText(box)
      ? box
      : box.parentElement?.closest("p,div,label,td,th,section,article,form,body");
    if (line) lines.set(line, lines.has(line) ? null : box);
  }
  const begun = new Map<Element, Element>();
  for (const [line, box] of lines) {
    const isLine = line === box || line.matches("p,div,label");
    if (!box || !isLine || !hasText(line) || line.querySelector(structure)) continue;
    if (!hasTextBefore(line, box)) begun.set(line, box);
  }
  return begun;
}

/** Text that begins with "[ ]" or "[x]", as lists look where nobody draws boxes. */
function readWrittenBox(item: Element): void {
  const walker = item.ownerDocument.createTreeWalker(item, NodeFilter.SHOW_TEXT);
  let text = walker.nextNode();
  while (text && !hasText(text)) text = walker.nextNode();
  if (!text || text.parentElement?.closest("li") !== item) return;
  const [marker, tick] = /^\s*\[([ xX])\]\s+/.exec(text.nodeValue ?? "") ?? [];
  if (!marker) return;
  item.setAttribute(tickMark, String(tick !== " "));
  text.nodeValue = text.nodeValue?.slice(marker.length) ?? "";
}

/** Checklists are written in many ways; here each of their items gets the one mark for it. */
export function markChecklists(body: Element): void {
  const found = [...body.querySelectorAll(boxes)].filter((box) => !isHiddenElement(box));
  for (const [line, box] of boxedLines(found.filter((candidate) => !candidate.closest("li")))) {
    const item = body.ownerDocument.createElement("li");
    item.setAttribute(tickMark, String(isTicked(box)));
    while (line.firstChild) item.append(line.firstChild);
    line.replaceWith(item);
  }
  for (const box of found) {
    const item = box.closest("li");
    // The first box of an item is its own; those of nested items stand in items of their own.
    if (item && !item.hasAttribute(tickMark)) item.setAttribute(tickMark, String(isTicked(box)));
    // The tick is drawn as a picture in front of the text.
    if (box === item) item.querySelector(":scope>img:first-child")?.remove();
    else if (!hasText(box)) box.remove();
  }
  for (const item of body.querySelectorAll(`li:not([${tickMark}])`)) readWrittenBox(item);
}
