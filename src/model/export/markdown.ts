import type { PageMap } from "../pageMap.ts";
import type { Block } from "../records.ts";
import { writtenKindOf } from "./writtenKinds.ts";

/*
 * Blocks as Markdown for other programs. It only goes out: what nobody outside the workspace can use,
 * such as colours and buttons, is left away.
 */

/** The entries of a list of blocks, to be joined with line feeds. */
export function renderBlocksMarkdown(blocks: readonly Block[], pages: PageMap): string[] {
  const inner = (list: readonly Block[] = []) => renderBlocksMarkdown(list, pages);
  let number = 0;
  return blocks.flatMap((block) => {
    number = block.type === "numbered" ? number + 1 : 0;
    return writtenKindOf(block).markdown(block, { pages, number, inner });
  });
}
