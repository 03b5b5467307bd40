import { isTextBlock } from "../../model/kinds/blockKinds.ts";
import { carryOffset } from "../../model/merge/carryOffset.ts";
import { diffWords, isBlank, placesAfter } from "../../model/merge/diffTokens.ts";
import { textTokens } from "../../model/merge/textTokens.ts";
import type { Block } from "../../model/records.ts";
import { marks } from "../../seams/blockMarks.ts";
import type { ListEdit } from "../blockList.ts";
import { rememberedSelection } from "../text/caretMemory.ts";

/** Where each token of a text begins, and the text ends. */
function offsetsOf(tokens: readonly string[]): number[] {
  const offsets = [0];
  for (const token of tokens) offsets.push((offsets.at(-1) ?? 0) + token.length);
  return offsets;
}

/**
 * Where the place of somebody who writes has got to, when others divided their line and perhaps changed both
 * parts: it goes with the nearest word that is still there. Null when none is.
 */
export function placeInParts(
  line: string,
  parts: readonly string[],
  caret: number,
): { part: number; at: number } | null {
  const joined = parts.join("\n");
  const [old, now] = [textTokens(line), textTokens(joined)];
  const [starts, ends] = [offsetsOf(old), offsetsOf(now)];
  const places = placesAfter(old.length, diffWords(old, now));
  const distance = (index: number) =>
    Math.max((starts[index] ?? 0) - caret, caret - (starts[index + 1] ?? 0), 0);
  let nearest = -1;
  old.forEach((token, index) => {
    if (places[index] === -1 || isBlank(token)) return;
    if (nearest === -1 || distance(index) < distance(nearest)) nearest = index;
  });
  if (nearest === -1) return null;

  const wordAt = ends[places[nearest] as number] ?? 0;
  let begin = 0;
  for (const [part, text] of parts.entries()) {
    const end = begin + text.length;
    if (wordAt <= end) {
      const at = carryOffset(line, joined, caret) - begin;
      return { part, at: Math.min(Math.max(at, 0), text.length) };
    }
    begin = end + 1;
  }
  return null;
}

/**
 * Somebody else pressed Enter in the line with the caret: the caret goes with its words when these stand in
 * a new line. Null when it stays.
 */
export function followSplit(before: readonly Block[], after: readonly Block[]): ListEdit["focus"] | null {
  const id = document.activeElement?.closest<HTMLElement>(`.${marks.shell}`)?.dataset.blockId;
  const old = before.find((block) => block.id === id);
  const index = after.findIndex((block) => block.id === id);
  const now = after[index];
  if (!old || !now || old === now || !isTextBlock(old) || !isTextBlock(now)) return null;

  const parts = [now];
  for (const next of after.slice(index + 1)) {
    if (!isTextBlock(next) || before.some((block) => block.id === next.id)) break;
    parts.push(next);
  }
  if (parts.length === 1) return null;
  const caret = rememberedSelection([old])?.at[1] ?? 0;
  const place = placeInParts(
    old.content,
    parts.map(({ content }) => content),
    caret,
  );
  const part = place && parts[place.part];
  return part && part !== now ? { id: part.id, at: place.at } : null;
}
