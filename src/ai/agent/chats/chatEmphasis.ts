/** A stretch of an answer that looks the same throughout. */
interface EmphasisRun {
  text: string;
  bold?: true;
  italic?: true;
  code?: true;
}

/*
 * Names_with_underscores and 2*3*4 stay as they are: a single mark counts only where a word begins or ends.
 */
const forms = [
  /\*\*(?<starred>.+?)\*\*/,
  /__(?<underlined>.+?)__/,
  /`(?<code>[^`]+)`/,
  /(?<![\w*])\*(?!\s)(?<leaning>.+?)(?<!\s)\*(?![\w*])/,
  /(?<!\w)_(?!\s)(?<slanted>.+?)(?<!\s)_(?!\w)/,
];
const anyForm = new RegExp(forms.map(({ source }) => source).join("|"), "g");

function runOf({ groups = {} }: RegExpExecArray): EmphasisRun {
  const { starred, underlined, code, leaning, slanted } = groups;
  if (code !== undefined) return { text: code, code: true };
  const bold = starred ?? underlined;
  return bold === undefined ? { text: leaning ?? slanted ?? "", italic: true } : { text: bold, bold: true };
}

/** Finds what an answer emphasises. Marks within a run stay text. */
export function parseChatEmphasis(text: string): EmphasisRun[] {
  const runs: EmphasisRun[] = [];
  let end = 0;
  for (const match of text.matchAll(anyForm)) {
    if (match.index > end) runs.push({ text: text.slice(end, match.index) });
    runs.push(runOf(match));
    end = match.index + match[0].length;
  }
  if (end < text.length) runs.push({ text: text.slice(end) });
  return runs;
}
