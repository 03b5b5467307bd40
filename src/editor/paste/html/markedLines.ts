import { addWords, type Words } from "./inlineRun.ts";
import { writeWords } from "./inlineText.ts";
import { type Look, plainLook } from "./looks.ts";

/** Raised digits are plain ones in the plain text. */
const isSameText = (one: string, other: string) =>
  one === other || one.normalize("NFKC") === other.normalize("NFKC");

/** How a blank between two characters looks. */
function lookBetween(one: Look, other: Look): Look {
  if (one === other) return other;
  return one.link && one.link === other.link ? { ...plainLook, link: one.link } : plainLook;
}

/**
 * Gives a plain text the marks and links that HTML shows for the same characters. White space is the
 * text's own: it alone tells of line breaks that a page keeps by its style. Null when the two differ.
 */
export function layMarks(text: string, shown: readonly Words[]): string | null {
  const marked: Words[] = [];
  const chars = shown.map((words) => words.text.replace(/\s+/g, ""));
  let index = 0;
  let at = 0;
  let last = plainLook;
  const skipRead = () => {
    for (; index < chars.length && at === chars[index]?.length; at = 0) index++;
  };
  for (const [, blanks = "", word = ""] of text.matchAll(/(\s*)(\S*)/g)) {
    for (let read = 0; read < word.length; ) {
      skipRead();
      const piece = chars[index]?.slice(at, at + word.length - read) ?? "";
      const look = shown[index]?.look ?? plainLook;
      if (!piece || !isSameText(piece, word.slice(read, read + piece.length))) return null;
      if (read === 0 && blanks) addWords(marked, blanks, lookBetween(last, look));
      addWords(marked, piece, look);
      last = look;
      at += piece.length;
      read += piece.length;
    }
    if (!word && blanks) addWords(marked, blanks, plainLook);
  }
  skipRead();
  return index === chars.length ? writeWords(marked) : null;
}
