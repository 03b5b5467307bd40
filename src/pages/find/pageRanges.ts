import { findFoldedMatches } from "../../model/searchFolding.ts";
import { zenDocumentRoot } from "../zen/zenDocument.ts";

interface FlatText {
  text: string;
  nodes: Text[];
  /** Where each node begins in the text. */
  starts: number[];
}

/** What people wrote, in whatever shows it; the words around it belong to the interface. */
const ownText = '[contenteditable], [dir="auto"], [translate="no"], textarea, pre';
const notContent = "[data-not-content], [hidden], select";

/** All that is written on the page as one text; between blocks stands a line break, which no query has. */
function flattenPage(root: Element): FlatText {
  const walker = document.createTreeWalker(root, NodeFilter.SHOW_ELEMENT | NodeFilter.SHOW_TEXT, (node) => {
    if (node instanceof Element && node.matches(notContent)) return NodeFilter.FILTER_REJECT;
    const isOwnText = node instanceof Text && node.parentElement?.closest(ownText);
    return isOwnText ? NodeFilter.FILTER_ACCEPT : NodeFilter.FILTER_SKIP;
  });
  const flat: FlatText = { text: "", nodes: [], starts: [] };
  const pieces: string[] = [];
  let length = 0;
  let lastBlock: Element | null | undefined;
  for (let node = walker.nextNode() as Text | null; node; node = walker.nextNode() as Text | null) {
    const block = node.parentElement?.closest("[data-block-id]") ?? null;
    if (lastBlock !== undefined && block !== lastBlock) {
      pieces.push("\n");
      length++;
    }
    lastBlock = block;
    flat.nodes.push(node);
    flat.starts.push(length);
    pieces.push(node.data);
    length += node.length;
  }
  flat.text = pieces.join("");
  return flat;
}

/** The last node that begins at or before a position. */
function nodeAt(starts: readonly number[], position: number): number {
  let low = 0;
  let high = starts.length - 1;
  while (low < high) {
    const middle = Math.ceil((low + high) / 2);
    if ((starts[middle] ?? 0) <= position) low = middle;
    else high = middle - 1;
  }
  return low;
}

/** The page that is searched: a row that lies over it comes first, else what Zen would write in. */
export const searchedPage = (): Element | null =>
  document.querySelector(".row-peek[aria-modal]:not([inert]) .page-document") ?? zenDocumentRoot();

/** The places of a query on the page that is shown. */
export function findPageRanges(query: string): Range[] {
  const root = searchedPage();
  if (!root || !query.trim()) return [];
  const { text, nodes, starts } = flattenPage(root);
  return findFoldedMatches(text, query).flatMap(([start, end]) => {
    const first = nodeAt(starts, start);
    // An end right between two nodes stays in the earlier one.
    const last = nodeAt(starts, end - 1);
    const [startNode, endNode] = [nodes[first], nodes[last]];
    if (!startNode || !endNode) return [];
    const range = document.createRange();
    range.setStart(startNode, start - (starts[first] ?? 0));
    range.setEnd(endNode, end - (starts[last] ?? 0));
    return [range];
  });
}

const names = { all: "find-all", current: "find-current" } as const;

/** Lights up places in the text without touching its elements; nothing where browsers cannot. */
export function highlight(name: keyof typeof names, ranges: readonly Range[]): void {
  if (!("highlights" in CSS)) return;
  if (ranges.length === 0) CSS.highlights.delete(names[name]);
  else CSS.highlights.set(names[name], new Highlight(...ranges));
}

export function clearFindHighlights(): void {
  highlight("all", []);
  highlight("current", []);
}
