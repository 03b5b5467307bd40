import { mapInnerLists } from "../blocks/blockWalk.ts";
import { mapShared } from "../mapShared.ts";
import type { Block, TextBlock } from "../records.ts";
import { flattenInlineMarks, type MarkedChar, noMarks } from "../text/markedChars.ts";
import { linesInOrder, orderLines } from "./lineOrder.ts";
import { mergeMarkedChars, plainText } from "./mergeMarkedChars.ts";
import { writeMerged } from "./mergeText.ts";
import { withLinesLeftAlone } from "./missingLines.ts";
import { replaceEach } from "./movedBlocks.ts";
import { type PageVersions, type Places, placesIn } from "./places.ts";
import { findTextFlows, tallyWords, textAt, textBlock } from "./textFlows.ts";
import { isWord, lineMark, runTogether, textTokens } from "./textTokens.ts";

/** Lines that text moved between, by their ids, with the merged text of each; from top to bottom. */
type MergedLines = Map<string, string>;

const plainChars = (text: string, part?: MarkedChar["part"]): MarkedChar[] =>
  text.split("").map((ch) => ({ ch, marks: noMarks, ...(part && { part }) }));

function lineChars({ id, type, content }: TextBlock): MarkedChar[] {
  const chars = type === "code" ? plainChars(content) : flattenInlineMarks(content).chars;
  return [...plainChars(lineMark(id), "chip"), ...chars];
}

/**
 * Lines that were joined without a blank made one word of two: a mark without an id between them lets each be
 * found again. `begins` are the words that such lines began with.
 */
function markSeams(chars: readonly MarkedChar[], begins: ReadonlySet<string>): MarkedChar[] {
  if (begins.size === 0) return [...chars];
  const marked: MarkedChar[] = [];
  let from = 0;
  for (const token of textTokens(plainText(chars))) {
    const to = from + token.length;
    let seam = isWord(token) && !begins.has(token) ? from + 1 : to;
    while (seam < to && !begins.has(token.slice(seam - from))) seam++;
    for (let at = from; at < to; at++) {
      if (at === seam) marked.push(...plainChars(lineMark(""), "chip"));
      marked.push(chars[at] as MarkedChar);
    }
    from = to;
  }
  return marked;
}

/** Words of two lines as one line. */
function joinChars(first: readonly MarkedChar[], second: readonly MarkedChar[]): MarkedChar[] {
  const isOneWord = runTogether(first.at(-1)?.ch ?? "", second[0]?.ch ?? "");
  return [...first, ...(isOneWord ? plainChars(" ") : []), ...second];
}

/** Cuts merged characters at the marks of their lines, of which `ids` are still there. */
function cutLines(chars: readonly MarkedChar[], ids: ReadonlySet<string>): Map<string, MarkedChar[]> {
  const lines = new Map<string, MarkedChar[]>();
  let id = "";
  for (let from = 0; from < chars.length; ) {
    let to = from;
    while (to < chars.length && chars[to]?.ch !== "\0") to++;
    const line = chars.slice(from, to);
    const above = lines.get(id) ?? [];
    // Without an id the mark stood in the middle of a word.
    lines.set(id, from > 0 && chars[from - 2]?.ch === "\0" ? [...above, ...line] : joinChars(above, line));
    if (to === chars.length) break;
    let end = to + 1;
    while (chars[end]?.ch !== "\0") end++;
    const next = plainText(chars.slice(to + 1, end));
    // Words of a line that is gone, or that both sides put elsewhere, go on in the one above.
    if (ids.has(next) && !lines.has(next)) {
      id = next;
      lines.set(id, []);
    }
    from = end + 1;
  }
  const leading = lines.get("") ?? [];
  lines.delete("");
  const [first] = [...lines.keys(), ...ids];
  if (first === undefined) return lines;
  if (leading.length > 0 || lines.size === 0) lines.set(first, joinChars(leading, lines.get(first) ?? []));
  return lines;
}

/**
 * Each side may have carried the same words to another line, or one of them to where the other side no longer
 * has them: there they stand more often than what both sides did to them leaves.
 */
function dropDoubles(lines: Map<string, MarkedChar[]>, versions: readonly (readonly MarkedChar[])[]): void {
  const [before, here, there] = versions.map((chars) => tallyWords(plainText(chars)));
  const left = new Map<string, number>();
  const countLeft = (word: string) => {
    const [old, own, other] = [before?.get(word) ?? 0, here?.get(word) ?? 0, there?.get(word) ?? 0];
    return old === 0 ? Number.POSITIVE_INFINITY : Math.max(own + other - old, Math.min(own, other));
  };
  for (const [id, chars] of lines) {
    const kept: MarkedChar[] = [];
    let from = 0;
    for (const token of textTokens(plainText(chars))) {
      const count = isWord(token) ? (left.get(token) ?? countLeft(token)) : Number.POSITIVE_INFINITY;
      left.set(token, count - 1);
      if (count > 0) kept.push(...chars.slice(from, from + token.length));
      from += token.length;
    }
    lines.set(id, kept);
  }
}

function mergeFlow(
  flow: readonly string[],
  { base, local, remote }: PageVersions,
  merged: Places,
): MergedLines | null {
  const ids = new Set(flow);
  const versions = [base, local, remote];
  const isText = (id: string) =>
    versions.every((version) => !version.has(id) || textAt(version, id) !== undefined);
  const holdsMark = (id: string) => versions.some((version) => textAt(version, id)?.includes("\0"));
  if (!flow.every(isText) || flow.some(holdsMark)) return null;

  const order = orderLines(ids, base, [local, remote]);
  const ordered = versions.map((version) => linesInOrder(version, base, order, ids));
  const [before = [], here = [], there = []] = ordered.map((lines, side) => {
    const joined = flow.filter((id) => base.has(id) && !versions[side]?.has(id));
    const begins = joined.map((id) => textTokens(textAt(base, id) ?? "")[0] ?? "").filter(isWord);
    return lines.flatMap((line) => markSeams(lineChars(line), new Set(begins)));
  });
  const standing = new Set(flow.filter((id) => merged.has(id)));
  const lines = cutLines(mergeMarkedChars(before, here, there), standing);
  dropDoubles(lines, [before, here, there]);
  // A line that both have, or that one of them made, cannot be gone.
  const mustStay = (id: string) => (local.has(id) && remote.has(id)) || !base.has(id);
  if (flow.some((id) => mustStay(id) && !lines.has(id))) return null;
  const isCode = (id: string) =>
    [local, remote].some((version) => textBlock(version.get(id)?.[0]?.block)?.type === "code");
  return new Map(
    Array.from(lines, ([id, chars]) => [id, isCode(id) ? plainText(chars) : writeMerged(chars)]),
  );
}

/**
 * A line that one side split or joined has lost words which the other side may have written on in the
 * meantime. Such lines are merged as one text: what was written follows the words that it was written to.
 */
export function joinMovedWords(merged: Block[], pageVersions: PageVersions): Block[] {
  let places: Places | undefined;
  const placesNow = () => {
    places ??= placesIn(merged);
    return places;
  };
  const versions = withLinesLeftAlone(pageVersions, placesNow);
  const flows = findTextFlows(versions, (id) => placesNow().has(id));
  if (flows.length === 0) return merged;
  const texts = new Map<string, string | null>();
  /** The order of lines that were split from one by both sides: their lists know it only of each side. */
  const ranks = new Map<string, number>();
  for (const flow of flows) {
    const lines = mergeFlow(flow, versions, placesNow());
    if (!lines) continue;
    for (const id of flow) texts.set(id, lines.get(id) ?? null);
    const added = Array.from(lines.keys()).filter((id) => !versions.base.has(id));
    const isByBoth = [versions.local, versions.remote].every((side) => added.some((id) => !side.has(id)));
    if (isByBoth) for (const id of added) ranks.set(id, ranks.size);
  }
  const write = (blocks: Block[]): Block[] =>
    inOrder(
      replaceEach(blocks, (block) => {
        const text = texts.get(block.id);
        const next = mapInnerLists(block, write);
        if (text === undefined) return [next];
        // Its text stands in another line now; what is nested in it stays.
        if (text === null) return next.children ?? [];
        return [(next as TextBlock).content === text ? next : ({ ...next, content: text } as Block)];
      }),
      ranks,
    );
  return write(merged);
}

/** Puts the ranked blocks of a list in their order, into the places that they have together. */
function inOrder(blocks: Block[], ranks: ReadonlyMap<string, number>): Block[] {
  const rankOf = ({ id }: Block) => ranks.get(id) ?? -1;
  const ranked = blocks.filter((block) => ranks.has(block.id)).sort((a, b) => rankOf(a) - rankOf(b));
  return mapShared(blocks, (block) => (ranks.has(block.id) ? (ranked.shift() ?? block) : block));
}
