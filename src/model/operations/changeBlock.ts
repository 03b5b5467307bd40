import { innerLists, mapInnerLists } from "../blocks/blockWalk.ts";
import { mapShared } from "../mapShared.ts";
import { withPage } from "../pageMap.ts";
import type { Block, Workspace } from "../records.ts";

function holds(blocks: readonly Block[], id: string): boolean {
  return blocks.some((block) => block.id === id || innerLists(block).some((list) => holds(list, id)));
}

function changeIn(blocks: Block[], id: string, change: (block: Block) => Block): Block[] {
  return mapShared(blocks, (block) =>
    block.id === id ? change(block) : mapInnerLists(block, (list) => changeIn(list, id, change)),
  );
}

/** Changes one block wherever it stands by now, also on the page of a row; undefined when it is gone. */
export function changeBlock(
  workspace: Workspace,
  blockId: string,
  change: (block: Block) => Block,
  now = Date.now(),
): Workspace | undefined {
  const page = Object.values(workspace.pages).find(({ blocks }) => holds(blocks, blockId));
  if (!page) return undefined;
  return withPage(workspace, { ...page, blocks: changeIn(page.blocks, blockId, change), updatedAt: now });
}
