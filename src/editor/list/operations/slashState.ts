import { findBlockElement } from "../../../seams/blockMarks.ts";
import type { BlockList, SlashState } from "../../blockList.ts";
import { menuEntries } from "../../slash/menuEntries.ts";
import { readSlashQuery } from "../../slash/slashQuery.ts";

/** What was typed after a "/" before the entries were here. */
let awaited: SlashState | null = null;

/** Opens the menu when its entries have come, if its text is still the one that somebody writes in. */
function openLater(list: BlockList, slash: SlashState): void {
  awaited = slash;
  const open = () => {
    const block = list.element && findBlockElement(list.element, slash.blockId);
    if (awaited === slash && block?.contains(document.activeElement)) openSlash(list, slash);
  };
  // Without a connection the "/" stays what it is: a letter.
  menuEntries.fetch().then(open, () => {});
}

/** Opens the slash menu with its entries, or closes it; a query without entries closes it too. */
export function openSlash(list: BlockList, slash: SlashState | null): void {
  awaited = null;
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
  const entries = menuEntries.part;
  if (!entries) {
    openLater(list, slash);
    return;
  }
  const slashResults = entries.slashItems(slash.query, {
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
  else if ((list.state.slash ?? awaited)?.blockId === blockId) openSlash(list, null);
}
