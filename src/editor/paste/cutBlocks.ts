import { innerLists } from "../../model/blocks/blockWalk.ts";
import type { Block, Workspace } from "../../model/records.ts";

let cutIds: ReadonlySet<string> = new Set();

export function noteCut(blocks: readonly Block[]): void {
  cutIds = new Set(blocks.map(({ id }) => id));
}

/** Copies have new ids, so that only what was cut and goes on under its own answers to this. */
export const wasCut = ({ id }: Block): boolean => cutIds.has(id);

function collectIds(blocks: readonly Block[], ids = new Set<string>()): Set<string> {
  for (const block of blocks) {
    ids.add(block.id);
    for (const list of innerLists(block)) collectIds(list, ids);
  }
  return ids;
}

const standsIn = (blocks: readonly Block[], ids: ReadonlySet<string>): boolean =>
  blocks.some((block) => ids.has(block.id) || innerLists(block).some((list) => standsIn(list, ids)));

/**
 * The blocks that pasting moves, since they were cut: links, study cards, relations and linked views go on leading
 * to them. They are copied while any of them stands somewhere, such as after undo, or in the trash.
 */
export function movedBlocks(pasted: readonly Block[], workspace: Workspace | null): ReadonlySet<Block> {
  const moved = pasted.filter(wasCut);
  if (!workspace || moved.length === 0) return new Set();
  const trashed = (workspace.trash ?? []).flatMap(({ page, descendants }) => [page, ...descendants]);
  const ids = collectIds(moved);
  const isStanding = [...Object.values(workspace.pages), ...trashed].some(({ blocks }) =>
    standsIn(blocks, ids),
  );
  return new Set(isStanding ? [] : moved);
}
