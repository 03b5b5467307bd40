/** A link "[label](target)", or a picture with "!" before it. */
export interface MarkdownLink {
  isPicture: boolean;
  label: string;
  /** Without the title that may stand behind it in quotes. */
  target: string;
  /** Where the text goes on. */
  end: number;
}

/** Names of files may hold parentheses, with blanks in them. */
const targetPattern = /[^\s()]*(?:\([^()\n]*\)[^\s()]*)*/y;
const titlePattern = /\s+"[^"\n]*"/y;

function endOf(pattern: RegExp, text: string, from: number): number {
  pattern.lastIndex = from;
  return pattern.test(text) ? pattern.lastIndex : from;
}

/**
 * Where the label that opens before `from` closes, or -1. Titles such as "[Draft] Plan" have brackets of
 * their own; a link within the label is the link that is meant.
 */
function labelEnd(text: string, from: number): number {
  let isInside = false;
  for (let at = from; at < text.length; at++) {
    const char = text.charAt(at);
    if (char === "\\") at++;
    else if (char === "[") {
      if (isInside) return -1;
      isInside = true;
    } else if (char === "]") {
      if (!isInside) return at;
      if (text.charAt(at + 1) === "(") return -1;
      isInside = false;
    }
  }
  return -1;
}

/** The link that begins at an offset. Each character is looked at a few times at most, whatever the text. */
function readLink(text: string, at: number): MarkdownLink | null {
  const isPicture = text.charAt(at) === "!";
  const labelStart = at + (isPicture ? 2 : 1);
  if (text.charAt(labelStart - 1) !== "[") return null;
  const close = labelEnd(text, labelStart);
  if (close === -1 || text.charAt(close + 1) !== "(") return null;
  const targetEnd = endOf(targetPattern, text, close + 2);
  const end = endOf(titlePattern, text, targetEnd);
  if (targetEnd === close + 2 || text.charAt(end) !== ")") return null;
  return {
    isPicture,
    label: text.slice(labelStart, close),
    target: text.slice(close + 2, targetEnd),
    end: end + 1,
  };
}

/** The link that a line consists of. */
export function wholeLineLink(line: string): MarkdownLink | null {
  const text = line.trim();
  const link = readLink(text, 0);
  return link?.end === text.length ? link : null;
}

/** The text with something else in the place of every link. */
export function replaceLinks(text: string, change: (link: MarkdownLink, written: string) => string): string {
  let result = "";
  let end = 0;
  for (const { index } of text.matchAll(/!?\[/g)) {
    if (index < end || text.charAt(index - 1) === "\\") continue;
    const link = readLink(text, index);
    if (!link) continue;
    result += text.slice(end, index) + change(link, text.slice(index, link.end));
    end = link.end;
  }
  return result + text.slice(end);
}
