import { isBlockElement, isElement, isHiddenElement, tagOf } from "./elements.ts";
import { type Look, lookIn, plainLook } from "./looks.ts";

/** Neighbouring characters of a foreign page that look alike. */
export interface Words {
  text: string;
  look: Look;
}

/** Adds text to what stands already; characters that look alike stay together. */
export function addWords(words: Words[], text: string, look: Look): void {
  const last = words.at(-1);
  if (last?.look === look) last.text += text;
  else words.push({ text, look });
}

/** Stands where a block begins or ends, as opposed to a break within a text. No source holds it. */
const edge = "\u2028";

const superscripts: Record<string, string> = Object.fromEntries(
  Array.from("0123456789+-−=()n", (char, index) => [char, "⁰¹²³⁴⁵⁶⁷⁸⁹⁺⁻⁻⁼⁽⁾ⁿ".charAt(index)]),
);
const subscripts: Record<string, string> = Object.fromEntries(
  Array.from("0123456789+-−=()", (char, index) => [char, "₀₁₂₃₄₅₆₇₈₉₊₋₋₌₍₎".charAt(index)]),
);

/** Raised and lowered digits as characters of their own: 10 to the 6th is not 106. */
function inScript(element: Element, letters: Record<string, string>): string | null {
  const text = element.textContent?.trim() ?? "";
  const isKnown = text !== "" && text.length <= 12 && Array.from(text).every((char) => char in letters);
  return isKnown ? Array.from(text, (char) => letters[char]).join("") : null;
}

function readNode(pieces: Words[], node: Node, around: Look): void {
  if (node.nodeType === Node.TEXT_NODE) {
    const text = node.nodeValue ?? "";
    const shown = around.keepsBreaks ? text.replace(/\r\n?/g, "\n") : text.replace(/\s+/g, " ");
    pieces.push({ text: shown.replaceAll(edge, "\n"), look: around });
    return;
  }
  if (!isElement(node) || isHiddenElement(node)) return;
  const tag = tagOf(node);
  if (tag === "BR") {
    // Browsers end a copied paragraph with a break that nobody saw.
    const isSeen = node.getAttribute("class") !== "Apple-interchange-newline";
    if (isSeen) pieces.push({ text: "\n", look: around });
    return;
  }
  const look = lookIn(node, around);
  const script = tag === "SUP" ? inScript(node, superscripts) : tag === "SUB" && inScript(node, subscripts);
  if (script) {
    pieces.push({ text: script, look });
    return;
  }
  const isApart = isBlockElement(node);
  if (isApart) pieces.push({ text: edge, look: around });
  for (const child of node.childNodes) readNode(pieces, child, look);
  if (isApart) pieces.push({ text: edge, look: around });
}

const token = new RegExp(`[\\n${edge}]|[^\\S\\n${edge}]+|\\S+`, "g");

/**
 * Puts white space in order: single blanks, none at the ends of lines, no blank lines at the ends of the
 * text. `keep` is told where each piece of the result comes from.
 */
function tidyText(source: string, keep: (text: string, at: number) => void): void {
  let hasText = false;
  let breaks = 0;
  let blankAt = -1;
  let isLineBegun = false;
  for (const { 0: text, index: at } of source.matchAll(token)) {
    if (text === "\n" || text === edge) {
      // A break at the end of a block is the end of its last line, not another line.
      if (text === "\n" || isLineBegun) breaks++;
      isLineBegun = false;
      blankAt = -1;
    } else if (!text.trim()) {
      blankAt = at;
    } else {
      if (hasText && breaks > 0) keep("\n".repeat(breaks), at);
      if (blankAt !== -1 && isLineBegun) keep(" ", blankAt);
      keep(text, at);
      hasText = true;
      isLineBegun = true;
      breaks = 0;
      blankAt = -1;
    }
  }
}

export const isPlain = ({ look: { marks, link } }: Words) => marks.size === 0 && !link;
export const textOf = (words: readonly Words[]) => words.map(({ text }) => text).join("");

/** What some neighbouring nodes show, read once and written as it is needed. */
export class InlineRun {
  private readonly pieces: Words[] = [];
  /** Nothing in it is marked or part of a link. */
  readonly isPlain: boolean;

  constructor(nodes: Iterable<Node>, around: Look) {
    for (const node of nodes) readNode(this.pieces, node, around);
    this.isPlain = this.pieces.every(isPlain);
  }

  /** The text as a person reads it. */
  get text(): string {
    let text = "";
    tidyText(textOf(this.pieces), (piece) => {
      text += piece;
    });
    return text;
  }

  get words(): Words[] {
    const words: Words[] = [];
    let index = 0;
    let end = this.pieces[0]?.text.length ?? 0;
    tidyText(textOf(this.pieces), (text, at) => {
      const isBreak = text.startsWith("\n");
      for (let read = 0; read < text.length; ) {
        while (at + read >= end) end += this.pieces[++index]?.text.length ?? Number.POSITIVE_INFINITY;
        const next = isBreak ? text.length : Math.min(end - at, text.length);
        addWords(words, text.slice(read, next), this.pieces[index]?.look ?? plainLook);
        read = next;
      }
    });
    return words;
  }
}
