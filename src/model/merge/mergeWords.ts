import { diffRegion } from "./diffRegion.ts";
import { diffTokens, diffWords } from "./diffTokens.ts";
import { hasLineMark, isWord, runTogether, textTokens } from "./textTokens.ts";
import { TextVersion } from "./textVersion.ts";

type Tokens = readonly string[];

/** What one side made of a stretch of the base, counted in tokens. */
interface Edit {
  start: number;
  end: number;
  text: string;
  /** One token that the other side does not have. */
  isSingle: boolean;
  isLocal: boolean;
}

/** Edits of both sides to the same stretch. */
interface Meeting {
  start: number;
  end: number;
  edits: Edit[];
}

const textOf = (tokens: Tokens, start: number, end: number) => tokens.slice(start, end).join("");
const isInsertion = ({ start, end }: { start: number; end: number }) => start === end;

function findMeetings(edits: Edit[]): Meeting[] {
  const meetings: Meeting[] = [];
  for (const edit of edits.sort((a, b) => a.start - b.start || a.end - b.end)) {
    const last = meetings.at(-1);
    const isAtSamePlace = last?.start === edit.start && isInsertion(last) && isInsertion(edit);
    if (last && (edit.start < last.end || isAtSamePlace)) {
      last.end = Math.max(last.end, edit.end);
      last.edits.push(edit);
    } else meetings.push({ start: edit.start, end: edit.end, edits: [edit] });
  }
  return meetings;
}

/** Whether a text begins or ends with all of another one, and so holds it already. */
function holdsWhole(text: string, other: string): boolean {
  if (text.startsWith(other)) return true;
  return text.endsWith(other) && !runTogether(text.slice(0, text.length - other.length), other);
}

/** What two people wrote at one place: one whole after the other. */
function joinWritten(local: string, remote: string, areWords: boolean, isApart: boolean): string {
  if (holdsWhole(local, remote)) return local;
  if (holdsWhole(remote, local)) return remote;
  const mustPart = isApart ? !/[\s\0]$/.test(local) && !/^[\s\0]/.test(remote) : runTogether(local, remote);
  return local + (areWords && mustPart ? " " : "") + remote;
}

/** Two versions of one word, when at least one side only added letters that the other did not replace. */
function mergeWord(base: string, local: string, remote: string): string | null {
  if (holdsWhole(local, remote)) return local;
  if (holdsWhole(remote, local)) return remote;
  const [here, there] = [diffRegion(base, local), diffRegion(base, remote)];
  if (!isInsertion(here) && !isInsertion(there)) return null;
  if (isInsertion(here) && isInsertion(there) && here.start === there.start) {
    // Both typed on: each word stays whole.
    if (here.start === base.length) return `${local} ${remote}`;
    const written = joinWritten(here.text, there.text, here.start === 0, false);
    return base.slice(0, here.start) + written + base.slice(here.start);
  }
  const isLocalFirst = here.start === there.start ? isInsertion(here) : here.start < there.start;
  const [first, second] = isLocalFirst ? [here, there] : [there, here];
  if (first.end > second.start) return null;
  // Letters may have been merged into what the other side replaced beside them.
  const areBeside = first.end === second.start;
  const isFirstKnown = areBeside && isInsertion(first) && second.text.startsWith(first.text);
  const isSecondKnown = areBeside && isInsertion(second) && first.text.endsWith(second.text);
  return (
    base.slice(0, first.start) +
    (isFirstKnown ? "" : first.text) +
    base.slice(first.end, second.start) +
    (isSecondKnown ? "" : second.text) +
    base.slice(second.end)
  );
}

/** Longer runs of letters are no words, but what stands there without blanks. */
const longestWord = 60;

function settleMeeting(base: Tokens, { start, end, edits }: Meeting, areWords: boolean): string {
  const textFrom = (isLocal: boolean) =>
    edits.reduce((text, edit) => {
      if (edit.isLocal !== isLocal || !edit.text) return text;
      return text ? joinWritten(text, edit.text, areWords, true) : edit.text;
    }, "");
  const [local, remote] = [textFrom(true), textFrom(false)];
  // What was written stays, also where the other side deleted what stood around it.
  if (!local || !remote || local === remote) return local || remote;
  if (start === end) return joinWritten(local, remote, areWords, false);
  const [word = ""] = end - start === 1 ? base.slice(start, end) : [];
  if (!areWords || !isWord(word)) {
    return word && edits.every((edit) => edit.isSingle) ? local : joinWritten(local, remote, areWords, true);
  }
  if (word.length > longestWord) return mergeTokens([word, local, remote].map(characters), false);
  const merged = mergeWord(word, local, remote);
  if (merged !== null) return merged;
  return edits.every((edit) => edit.isSingle) ? local : joinWritten(local, remote, areWords, true);
}

const characters = (text: string): Tokens => Array.from(text);

function mergeTokens([base = [], local = [], remote = []]: Tokens[], areWords: boolean): string {
  const [here, there] = TextVersion.pair(base, local, remote, areWords ? diffWords : diffTokens);
  if (here.hasAll(there)) return local.join("");
  if (there.hasAll(here)) return remote.join("");
  there.forgetKnown(here);
  here.forgetKnown(there);
  const edits = [here, there].flatMap(({ tokens, hunks, isShared }) =>
    hunks.map(({ start, end, from, to }) => ({
      start,
      end,
      text: textOf(tokens, from, to),
      isSingle: to - from === 1 && !isShared[from] && !hasLineMark(tokens[from] ?? ""),
      isLocal: tokens === local,
    })),
  );

  const pieces: string[] = [];
  const add = (text: string) => {
    if (!text) return;
    pieces.push(areWords && runTogether(pieces.at(-1) ?? "", text) ? ` ${text}` : text);
  };
  let at = 0;
  for (const meeting of findMeetings(edits)) {
    add(textOf(base, at, meeting.start));
    const [edit] = meeting.edits;
    add(meeting.edits.length === 1 && edit ? edit.text : settleMeeting(base, meeting, areWords));
    at = meeting.end;
  }
  add(textOf(base, at, base.length));
  return pieces.join("");
}

/**
 * Joins two edits of one plain text against the text both began from, word by word. What two people write at
 * the same place stands there one after the other, the local words first: whoever writes on at the end of
 * words that others have already is thus never interrupted by those that come later. Where both replaced a
 * word by another one, the local one stays. What was merged before is found again, not added once more.
 */
export function mergeWords(base: string, local: string, remote: string): string {
  if (local === remote || remote === base) return local;
  if (local === base) return remote;
  return mergeTokens([base, local, remote].map(textTokens), true);
}
