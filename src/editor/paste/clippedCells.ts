import { isColumnOfCells, readTabbedCells } from "../../model/text/tabbedCells.ts";
import { isElement, isHiddenElement } from "./html/elements.ts";
import { parseHtmlTable } from "./html/htmlTables.ts";

/** Whether nothing that is seen stands beside an element. */
function standsAlone(element: Element, body: Element): boolean {
  for (let inner = element; inner !== body && inner.parentElement; inner = inner.parentElement) {
    for (const node of inner.parentElement.childNodes) {
      const isSeen = isElement(node) ? !isHiddenElement(node) : node.nodeType === Node.TEXT_NODE;
      if (node !== inner && isSeen && node.textContent?.trim()) return false;
    }
  }
  return true;
}

/** The cells on a clipboard, a single one among them; null when it holds anything but cells. */
export function readClippedCells(text: string, html: string): string[][] | null {
  if (/<table\b/i.test(html)) {
    const { body } = new DOMParser().parseFromString(html, "text/html");
    const table = body.querySelector("table");
    return table && standsAlone(table, body) ? (parseHtmlTable(table)?.rows ?? null) : null;
  }
  // In lists and paragraphs a tab only moves the text.
  const isTabbed = text.includes("\t") && !/<(?:p|li)\b/i.test(html);
  return isTabbed || (!html && isColumnOfCells(text)) ? readTabbedCells(text) : null;
}
