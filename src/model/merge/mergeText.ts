import { diffRegion } from "./diffRegion.ts";
import { diffTokens, type Hunk } from "./diffTokens.ts";
import { isWord, runTogether, textTokens } from "./textTokens.ts";

/** What one side made of a stretch of the base, counted in tokens. */
interface Edit {
  start: number;
  end: number;
  text: string;
  /** How many tokens the text has. */
  size: number;
  isLocal: boolean;
}

/** Edits of both sides to the same stretch. */
interface Meeting {
  start: number;
  end: number;
  edits: Edit[];
}

const textOf = (tokens: readonly string[], start: number, end: number) => tokens.slice(start, end).join("");
const hasWord = (tokens: readonly string[], start: number, end: number) =>
  tokens.slice(start, end).some(isWord);

/**
 * Someone who writes a sentence anew leaves some of its blanks, but that does not make pairs of its words:
 * unless every word was replaced by just one, such edits are one.
 */
function joinRewritten(base: readonly string[], changed: readonly string[], hunks: readonly Hunk[]): Hunk[] {
  const isPair = ({ start, end, from, to }: Hunk) => end - start === 1 && to - from === 1;
  const isReplaced = ({ start, end, from, to }: Hunk) =>
    hasWord(base, start, end) && hasWord(changed, from, to);
  const joined: Hunk[] = [];
  for (let index = 0; index < hunks.length; ) {
    let next = index + 1;
    const first = hunks[index] as Hunk;
    let last = first;
    for (let hunk = hunks[next]; hunk && !hasWord(base, last.end, hunk.start); hunk = hunks[++next])
      last = hunk;
    const run = hunks.slice(index, next);
    const isRewritten = run.filter(isReplaced).length > 1 && !run.every(isPair);
    joined.push(...(isRewritten ? [{ ...first, end: last.end, to: last.to }] : run));
    index = next;
  }
  return joined;
}

function editsOf(base: readonly string[], changed: readonly string[], isLocal: boolean): Edit[] {
  return joinRewritten(base, changed, diffTokens(base, changed)).map(({ start, end, from, to }) => ({
    start,
    end,
    text: textOf(changed, from, to),
    size: to - from,
    isLocal,
  }));
}

const isInsertion = ({ start, end }: { start: number; end: number }) => start === end;

function findMeetings(edits: Edit[]): Meeting[] {
  const meetings: Meeting[] = [];
  for (const edit of edits.sort((a, b) => a.start - b.start || a.end - b.end)) {
    const last = meetings.at(-1);
    const meets =
      last &&
      (edit.start < last.end || (edit.start === last.start && isInsertion(last) && isInsertion(edit)));
    if (meets) {
      last.end = Math.max(last.end, edit.end);
      last.edits.push(edit);
    } else meetings.push({ start: edit.start, end: edit.end, edits: [edit] });
  }
  return meetings;
}

/**
 * What two people wrote at one place, one whole after the other. When one begins or ends with the other, it
 * holds it already.
 */
function joinWritten(local: string, remote: string, isApart = false): string {
  if (holdsWhole(local, remote)) return local;
  if (holdsWhole(remote, local)) return remote;
  const mustPart = isApart ? !/\s$/.test(local) && !/^\s/.test(remote) : runTogether(local, remote);
  return local + (mustPart ? " " : "") + remote;
}

function holdsWhole(text: string, other: string): boolean {
  if (text.startsWith(other)) return true;
  return text.endsWith(other) && !runTogether(text.slice(0, text.length - other.length), other);
}

/** Two versions of one word. Where both replaced letters the local one stays, but nothing added is lost. */
function mergeWord(base: string, local: string, remote: string): string | null {
  const [here, there] = [diffRegion(base, local), diffRegion(base, remote)];
  if (!isInsertion(here) && !isInsertion(there)) return null;
  if (isInsertion(here) && isInsertion(there) && here.start === there.start) {
    const isHeld = here.text.startsWith(there.text) || there.text.startsWith(here.text);
    const longer = here.text.length < there.text.length ? there.text : here.text;
    return base.slice(0, here.start) + (isHeld ? longer : here.text + there.text) + base.slice(here.end);
  }
  const [first, second] = here.start < there.start || here.end < there.end ? [here, there] : [there, here];
  if (first.end > second.start) return null;
  return (
    base.slice(0, first.start) +
    first.text +
    base.slice(first.end, second.start) +
    second.text +
    base.slice(second.end)
  );
}

function settleMeeting(base: readonly string[], { start, end, edits }: Meeting): string {
  const [here, there] = [edits.filter((edit) => edit.isLocal), edits.filter((edit) => !edit.isLocal)];
  const textsOf = (side: Edit[]) =>
    side.reduce(
      (text, edit) => (text && edit.text ? joinWritten(text, edit.text, true) : text + edit.text),
      "",
    );
  const [local, remote] = [textsOf(here), textsOf(there)];
  // What was written stays, also where the other side deleted what stood around it.
  if (!local || !remote || local === remote) return local || remote;
  if (start === end) return joinWritten(local, remote);
  const isOneToken = end - start === 1;
  const merged = isOneToken && isWord(base[start] ?? "") ? mergeWord(base[start] ?? "", local, remote) : null;
  if (merged !== null) return merged;
  const isPair = isOneToken && edits.every((edit) => edit.size === 1);
  return isPair ? local : joinWritten(local, remote, true);
}

/**
 * Joins two edits of one text against the text both began from, word by word. What two people write at the
 * same place stands there one after the other, the local words first: who writes on at the end of words that
 * others have already is thus never interrupted by those that come later. Where both replaced a word by
 * another one, the local one stays.
 */
export function mergeText(base: string, local: string, remote: string): string {
  if (local === remote || remote === base) return local;
  if (local === base) return remote;
  const tokens = textTokens(base);
  const edits = [...editsOf(tokens, textTokens(local), true), ...editsOf(tokens, textTokens(remote), false)];
  const pieces: string[] = [];
  const add = (text: string) => {
    if (text) pieces.push(runTogether(pieces.at(-1) ?? "", text) ? ` ${text}` : text);
  };
  let at = 0;
  for (const meeting of findMeetings(edits)) {
    add(textOf(tokens, at, meeting.start));
    const [edit] = meeting.edits;
    add(meeting.edits.length === 1 && edit ? edit.text : settleMeeting(tokens, meeting));
    at = meeting.end;
  }
  add(textOf(tokens, at, tokens.length));
  return pieces.join("");
}
