import { isMarkedText } from "../../../model/kinds/blockKinds.ts";
import type { Block } from "../../../model/records.ts";
import { blocksClipboardType } from "../../../seams/blockMarks.ts";
import type { BlockList, ListEdit } from "../../blockList.ts";
import { wasCut } from "../../paste/cutBlocks.ts";
import { htmlReader } from "../../paste/htmlReader.ts";
import { insertPasted } from "../../paste/insertPasted.ts";
import { blockFromParsed, type PastedBlock } from "../../paste/pastedBlocks.ts";
import { readPastedRecords } from "../../paste/pastedRecords.ts";
import { parseTextAmongText, parseTextBlocks } from "../../paste/plainText.ts";
import type { PasteDetails } from "../../text/textBlockProps.ts";
import { surroundingsOf } from "../nesting.ts";

/** What a clipboard holds. */
interface Clipping extends PasteDetails {
  text: string;
  html: string;
}

export const readClipping = (data: DataTransfer): Clipping => ({
  text: data.getData("text/plain"),
  html: data.getData("text/html"),
  records: data.getData(blocksClipboardType) || undefined,
});

function parse({ text, html }: Clipping, isAmongText: boolean): PastedBlock[] {
  const reader = html ? htmlReader.part : undefined;
  if (!reader) return isAmongText ? parseTextAmongText(text) : parseTextBlocks(text);
  return isAmongText ? reader.parsePasteAmongText(text, html) : reader.parsePastedBlocks(text, html);
}

/** Where writing goes on: right behind what was pasted, or behind what was written there meanwhile. */
function focusAfter(focus: ListEdit["focus"], caret: PasteDetails["caret"] = 0): ListEdit["focus"] {
  if (!focus || caret === null) return undefined;
  return typeof focus.at === "number" ? { ...focus, at: focus.at + caret } : focus;
}

/**
 * Puts a clipping between the texts around a selection. `blocks` is the list to begin with, so that a
 * paste over other blocks is one change. False when it did not become blocks.
 */
export function pasteBlocks(
  list: BlockList,
  blocks: Block[],
  blockId: string,
  [before, after]: readonly [string, string],
  clipping: Clipping,
): boolean {
  const target = blocks.find((block) => block.id === blockId);
  if (!target || !isMarkedText(target)) return false;
  const around = surroundingsOf(list.props);
  const places = target.type === "toggle" ? ([...around, "children"] as const) : around;
  const carried = clipping.records ? readPastedRecords(clipping.records, places, list.workspace) : null;
  const pasted = carried ?? parse(clipping, before !== "" || after !== "").map(blockFromParsed);
  const edit = insertPasted(blocks, blockId, before, after, pasted, carried?.some(wasCut));
  if (!list.edit(edit && { ...edit, focus: focusAfter(edit.focus, clipping.caret) })) return false;
  list.set({ slash: null, selectedIds: [] });
  return true;
}
