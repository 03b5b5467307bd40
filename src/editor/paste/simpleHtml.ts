/*
 * Turns an HTML string into a flat list of pasted blocks. The string is parsed into a document of
 * its own, whose body is walked recursively: an element with block children hands over to them,
 * one without gives a block for each line of its text. The kind travels down as an argument, so a
 * P inside a BLOCKQUOTE comes out as a quote.
 */
import type { PastedBlock, PastedText } from "./pastedBlocks.ts";

const simpleBlockTags = new Set("BODY DIV P H1 H2 H3 H4 H5 H6 UL OL LI BLOCKQUOTE PRE HR".split(" "));

/** The text of an element without lists, boxes and anything that is not shown. */
function elementText(element: Element): string {
  let text = "";
  for (const node of element.childNodes) {
    if (node.nodeType === Node.TEXT_NODE) text += node.nodeValue ?? "";
    if (node.nodeType !== Node.ELEMENT_NODE) continue;
    const child = node as Element;
    // Inner lists are skipped here because the LI case reads them as items of their own; their
    // text would otherwise appear twice.
    if (child.tagName === "BR") text += "\n";
    else if (!child.matches("script,style,ul,ol,input[type=checkbox]")) text += elementText(child);
  }
  return text;
}

/**
 * Empty lines are kept: "a\n\nb" gives "a", "" and "b", and an empty P still gives one block with
 * empty content.
 */
function splitTextLines(text: string): string[] {
  return text
    .replace(/\u00a0/g, " ")
    .replace(/\r\n?/g, "\n")
    .split("\n")
    .map((line) => line.trim());
}

const linesAs = (element: Element, fields: Omit<PastedText, "content">): PastedBlock[] =>
  splitTextLines(elementText(element)).map((content) => ({ ...fields, content }));

function readElement(element: Element, kind: PastedText["type"]): PastedBlock[] {
  const blockChildren = (inner: PastedText["type"]) =>
    [...element.children]
      .filter((child) => simpleBlockTags.has(child.tagName))
      .flatMap((child) => readElement(child, inner));
  const childrenOrLines = (inner: PastedText["type"]) => {
    const blocks = blockChildren(inner);
    return blocks.length > 0 ? blocks : linesAs(element, { type: inner });
  };

  switch (element.tagName) {
    case "HR":
      return [{ type: "divider" }];
    case "PRE":
      return linesAs(element, { type: "code", language: "Plain text" });
    case "UL":
    case "OL":
      return [...element.children]
        .filter((child) => child.tagName === "LI")
        .flatMap((item) => readElement(item, element.tagName === "OL" ? "numbered" : "bulleted"));
    case "LI": {
      const box = element.querySelector('input[type="checkbox"]');
      const own = linesAs(
        element,
        box ? { type: "todo", checked: box.hasAttribute("checked") } : { type: kind },
      );
      // Lists inside an item follow its own lines in the same flat result, each with the kind of
      // its own tag.
      const lists = [...element.children].filter((child) => /^[OU]L$/.test(child.tagName));
      return [...own, ...lists.flatMap((list) => readElement(list, kind))];
    }
    case "BLOCKQUOTE":
      return childrenOrLines("quote");
    case "P":
      return linesAs(element, { type: kind });
  }
  const heading = /^H([1-6])$/.exec(element.tagName);
  // There are three heading kinds, so H5 becomes heading3: Math.min(5, 3) is 3.
  if (heading) return linesAs(element, { type: `heading${Math.min(Number(heading[1]), 3) as 1 | 2 | 3}` });
  return childrenOrLines(kind);
}

/** HTML without much structure: its blocks only lend their kinds to the lines of the plain text. */
export function parseSimpleHtmlBlocks(html: string): PastedBlock[] {
  if (!html.trim()) return [];
  return readElement(new DOMParser().parseFromString(html, "text/html").body, "paragraph");
}
