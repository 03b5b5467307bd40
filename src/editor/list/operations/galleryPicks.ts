/*
 * Applies what was picked in the gallery. A layout of several columns replaces or follows the
 * block the gallery was opened for, and the gallery then stays open with a fill record that walks
 * through the columns, one module for each pick. Without such a record, a module goes straight
 * onto the page and the gallery closes. The state of the gallery is thus what links one pick to
 * the next.
 */
import { replaceBlock } from "../../../model/blocks/nesting.ts";
import { newId } from "../../../model/ids.ts";
import { isTextBlock } from "../../../model/kinds/blockKinds.ts";
import type { AddonBlock, ColumnsBlock, LayoutColumn } from "../../../model/records.ts";
import type { GalleryPick } from "../../../seams/blockProps.ts";
import { slots } from "../../../seams/slots.ts";
import type { BlockList } from "../../blockList.ts";
import { columnsBlockFromLayout } from "../columnLayouts.ts";
import { changeBlockIn, replaceOrInsertBlock } from "../listEdits.ts";
import { writeOnAt } from "./writeOn.ts";

/** Closes the gallery without a pick: a "///" that opened it returns to the text. */
export function closeGallery(list: BlockList): void {
  const { gallery } = list.state;
  if (!gallery) return;
  list.set({ gallery: null });
  const { blockId, restore } = gallery;
  const edit = changeBlockIn(list.blocks, blockId, (block) =>
    restore !== undefined && isTextBlock(block) ? { ...block, content: restore } : block,
  );
  list.edit(edit && { ...edit, focus: { id: blockId, at: "end" } });
}

/** Puts a chosen column layout on the page and goes on to the modules for its columns, where there are any. */
export function placeLayout(list: BlockList, blockId: string, widths: number[]): void {
  // A single column needs no columns block: the block stays and the gallery shows the modules,
  // without fill, so the pick lands on the page.
  if (widths.length === 1) {
    list.set({ gallery: { blockId, tab: "modules" } });
    return;
  }
  const set = columnsBlockFromLayout(widths);
  const edit = replaceOrInsertBlock(list.blocks, blockId, set);
  // With no modules to offer, the gallery closes and the caret goes to the new set.
  if (!slots.hasModules.value?.()) {
    list.set({ menuFor: null, gallery: null });
    list.edit(edit && { ...edit, focus: { id: set.id, at: 0 } });
    return;
  }
  // The gallery moves on to the new set only once that set is in the list.
  if (!list.edit(edit)) return;
  const fill = { column: 0, total: set.columns.length };
  list.set({ menuFor: null, gallery: { blockId: set.id, tab: "modules", fill } });
}

function galleryModuleBlock(item: GalleryPick): AddonBlock {
  return {
    id: newId("addon"),
    type: "addon",
    addon: item.addon,
    kind: item.kind,
    schemaVersion: 1,
    data: { v: 1, module: item.id },
    text: item.label,
  };
}

function fillColumn(set: ColumnsBlock, index: number, module: AddonBlock): ColumnsBlock {
  const columns = set.columns.map((column, at): LayoutColumn => {
    if (at !== index) return column;
    const [only, ...others] = column.blocks;
    // A column holding one text of blanks counts as empty and the module takes that text's place.
    // Otherwise the module is added below what is there.
    const isBlank = only && others.length === 0 && isTextBlock(only) && !only.content.trim();
    return {
      ...column,
      blocks: isBlank ? replaceBlock(column.blocks, 0, [module]) : [...column.blocks, module],
    };
  });
  return { ...set, columns };
}

/** Puts a chosen module on the page, or into the column of a new layout whose turn it is. */
export function placeModule(list: BlockList, blockId: string, item: GalleryPick): void {
  const { gallery } = list.state;
  const module = galleryModuleBlock(item);
  // The fill counts only for the set it was made for; a pick for another block is placed on the
  // page.
  const fill = gallery?.blockId === blockId ? gallery.fill : undefined;
  const block = list.find(blockId);
  if (!gallery || !fill || block?.type !== "columns") {
    list.set({ gallery: null });
    writeOnAt(list.element, blockId);
    list.edit(replaceOrInsertBlock(list.blocks, blockId, module));
    return;
  }
  list.edit(changeBlockIn(list.blocks, blockId, () => fillColumn(block, fill.column, module)));
  // With a total of 3, picks fill columns 0, 1 and 2; after the last, next is 3 and the gallery
  // closes.
  const next = fill.column + 1;
  if (next === fill.total) writeOnAt(list.element, blockId);
  list.set({ gallery: next < fill.total ? { ...gallery, fill: { ...fill, column: next } } : null });
}
