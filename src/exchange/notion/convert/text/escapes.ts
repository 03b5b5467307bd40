import { type InlineNode, parseInlineMarks } from "../../../../model/text/inlineMarks.ts";

const escaped = /\\([\\`*{}[\]()#+.!_>~|=$-])/g;

export const dropEscapes = (text: string): string => text.replace(escaped, "$1");

/** Stands before a character that had a backslash until `settleEscapes`: the text must have none of its own. */
export const escapeNote = "\x01";
/** A blank without any width. Marks begin before words alone, and the address of a link right behind its label. */
const noWidth = "\uFEFF";

export const noteEscapes = (text: string): string => text.replace(escaped, `${escapeNote}$1`);

/** Where marks begin, and the labels of links end. */
const markerOffsets = (nodes: readonly InlineNode[]): number[] =>
  nodes.flatMap((node) => {
    if (node.kind === "text") return [];
    const offset = node.kind === "link" ? node.end - node.close.length : node.start;
    return [offset, ...markerOffsets(node.children)];
  });

/** Without the ends of some marks others may begin; more rounds are needed only by texts that mean harm. */
const mostRounds = 10;

/** The text as it reads: a character that had a backslash begins no mark and no link. */
export function settleEscapes(noted: string): string {
  const pieces = noted.split(escapeNote);
  for (let round = 0; round < mostRounds; round++) {
    const offsets = new Set(markerOffsets(parseInlineMarks(pieces.join(""))));
    let offset = 0;
    let isSettled = true;
    for (const [index, piece] of pieces.entries()) {
      if (index > 0 && offsets.has(offset)) {
        pieces[index] = piece.charAt(0) + noWidth + piece.slice(1);
        isSettled = false;
      }
      offset += piece.length;
    }
    if (isSettled) break;
  }
  return pieces.join("");
}
