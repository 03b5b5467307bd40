import { element } from "../element.ts";
import { fold } from "./folding.ts";

const ahead = 50;
const length = 170;

/** The next place where one of the terms stands; of two at one place, the one that was typed first. */
function nextTerm(text: string, terms: readonly string[], from: number): { at: number; term: string } | null {
  let next: { at: number; term: string } | null = null;
  for (const term of terms) {
    const at = text.indexOf(term, from);
    if (at !== -1 && (!next || at < next.at)) next = { at, term };
  }
  return next;
}

/** The words around the first term that was found, with all terms in them marked. */
export function snippet(text: string, terms: readonly string[]): HTMLElement {
  const folded = fold(text);
  let start = Math.max(0, folded.indexOf(terms[0] ?? "") - ahead);
  if (start > 0) start = text.indexOf(" ", start) + 1 || start;
  const end = Math.min(text.length, start + length);
  const piece = text.slice(start, end);
  const foldedPiece = folded.slice(start, end);

  const parts: (string | Node)[] = start > 0 ? ["…"] : [];
  let position = 0;
  for (let next = nextTerm(foldedPiece, terms, 0); next; next = nextTerm(foldedPiece, terms, position)) {
    const after = next.at + next.term.length;
    parts.push(piece.slice(position, next.at), element("mark", {}, piece.slice(next.at, after)));
    position = after;
  }
  parts.push(piece.slice(position), end < text.length ? "…" : "");
  return element("small", {}, ...parts);
}
