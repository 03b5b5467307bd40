import { innerLists, mapInnerLists } from "../blocks/blockWalk.ts";
import { mapShared } from "../mapShared.ts";
import type { Block, Time, Workspace } from "../records.ts";
import { changePageBlocks, type PageChange } from "./changePages.ts";

function holds(blocks: readonly Block[], id: string): boolean {
  return blocks.some((block) => block.id === id || innerLists(block).some((list) => holds(list, id)));
}

function changeIn(blocks: Block[], id: string, change: (block: Block) => Block): Block[] {
  return mapShared(blocks, (block) =>
    block.id === id ? change(block) : mapInnerLists(block, (list) => changeIn(list, id, change)),
  );
}

/** Changes one block wherever it stands by now, also on the page of a row; nothing when it is gone. */
export function changeBlock(
  workspace: Workspace,
  blockId: string,
  change: (block: Block) => Block,
  now?: Time,
): PageChange {
  const page = Object.values(workspace.pages).find(({ blocks }) => holds(blocks, blockId));
  return changePageBlocks(workspace, page?.id ?? "", (blocks) => changeIn(blocks, blockId, change), now);
}
