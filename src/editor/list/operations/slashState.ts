import type { BlockList, SlashState } from "../../blockList.ts";
import { slashItems } from "../../slash/slashItems.ts";
import { readSlashQuery } from "../../slash/slashQuery.ts";

/** Opens the slash menu with its entries, or closes it; a query without entries closes it too. */
export function openSlash(list: BlockList, slash: SlashState | null): void {
  const { slash: open } = list.state;
  if (!slash) {
    if (open) list.set({ slash: null, slashResults: [] });
    return;
  }
  if (open?.blockId === slash.blockId && open.query === slash.query) {
    list.set({ slash });
    return;
  }
  const { onCreatePage, onMoveBlockToPage, sourcePageId, pages, nesting, inColumn } = list.props;
  const slashResults = slashItems(slash.query, {
    canCreatePages: onCreatePage !== undefined,
    canMoveBlocks: !!(onMoveBlockToPage && sourcePageId && pages),
    nesting,
    inColumn,
  });
  list.set(slashResults.length > 0 ? { slash, slashResults } : { slash: null, slashResults: [] });
}

/** Follows what is typed: the menu opens at a "/" that begins a word and goes when nothing matches. */
export function handleSlashInput(list: BlockList, blockId: string, text: string): void {
  const found = readSlashQuery(text);
  if (found) openSlash(list, { blockId, index: 0, ...found });
  else if (list.state.slash?.blockId === blockId) openSlash(list, null);
}
