import { innerLists } from "../../model/blocks/blockWalk.ts";
import { isTextBlock } from "../../model/kinds/blockKinds.ts";
import { diffRegion } from "../../model/merge/diffRegion.ts";
import type { Block, TextBlock } from "../../model/records.ts";
import type { ListEdit } from "../blockList.ts";

function collectTexts(
  blocks: readonly Block[],
  texts = new Map<string, TextBlock>(),
): Map<string, TextBlock> {
  for (const block of blocks) {
    if (isTextBlock(block)) texts.set(block.id, block);
    for (const list of innerLists(block)) collectTexts(list, texts);
  }
  return texts;
}

/** The texts of a page that another state of it does not have, or not like that. */
export function differingTexts(before: readonly Block[], after: readonly Block[]): TextBlock[] {
  const old = collectTexts(before);
  return [...collectTexts(after).values()].filter((block) => old.get(block.id) !== block);
}

/**
 * Where two states of a page differ: there the caret belongs after undo and redo. Null when no text
 * differs, as after a move.
 */
export function changedPlace(before: readonly Block[], after: readonly Block[]): ListEdit["focus"] | null {
  if (before === after) return null;
  const [old, now] = [collectTexts(before), collectTexts(after)];
  const fresh = [...now.values()].filter(({ id }) => !old.has(id));
  const gone = [...old.values()].filter(({ id }) => !now.has(id));
  const changed = [...now.values()].find(
    ({ id, content }) => old.has(id) && old.get(id)?.content !== content,
  );
  const was = changed && old.get(changed.id)?.content;
  const region = changed && was !== undefined ? diffRegion(was, changed.content) : null;

  const [first] = fresh;
  const last = fresh.at(-1);
  if (first && last) {
    // One text became two: the caret stands at the beginning of the second.
    const cut = region?.text === "" && was?.slice(region.start, region.end);
    const isSecondHalf = cut && first.content.startsWith(cut);
    if (isSecondHalf) return { id: first.id, at: 0 };
    // An empty line was put above words that were written anew with it: the caret stands at their beginning.
    const texts = [...now.values()];
    const below = last.content === "" ? texts[texts.indexOf(last) + 1] : undefined;
    const isWrittenAnew = below && old.has(below.id) && old.get(below.id) !== below;
    return isWrittenAnew ? { id: below.id, at: 0 } : { id: last.id, at: "end" };
  }
  if (changed && region) {
    // Two texts became one: the caret stands at the seam.
    const isJoined = gone.some(({ content }) => content !== "" && region.text.endsWith(content));
    return { id: changed.id, at: region.start + (isJoined ? 0 : region.text.length) };
  }
  const order = [...old.keys()];
  const hole = order.indexOf(gone[0]?.id ?? "");
  if (hole === -1) return null;
  const above = order.slice(0, hole).findLast((id) => now.has(id));
  if (above) return { id: above, at: "end" };
  const below = order.slice(hole).find((id) => now.has(id));
  return below ? { id: below, at: 0 } : null;
}
