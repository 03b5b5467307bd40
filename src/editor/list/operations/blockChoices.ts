/*
 * Builds the choices that a menu offers for one block: the kinds it can become, the columns it can
 * be put in, and its two colors. Each choice carries a function that edits the list when it is
 * picked, so building the choices changes nothing.
 */
import { Columns2, Columns3, Type } from "lucide-react";
import { nestedLists } from "../../../model/blocks/blockWalk.ts";
import { isTextBlock, mayStandIn } from "../../../model/kinds/blockKinds.ts";
import type { Block } from "../../../model/records.ts";
import type { BlockList, ColorGrid, KindButton } from "../../blockList.ts";
import { editorKindOf, findKinds } from "../../kinds/editorKinds.ts";
import { slashCommands } from "../../slash/slashCommands.ts";
import { setBlockColor } from "../listEdits.ts";
import { wrapInColumns } from "../turnInto.ts";

/**
 * Worked out once on loading, as it depends on no block.
 */
const kindChoices = findKinds((kind) => kind.turnInto !== null).map((type) => ({
  type,
  label: editorKindOf({ type }).turnInto ?? "",
  icon: slashCommands.find((entry) => entry.type === type)?.icon ?? Type,
}));

/** A block that holds something which stands in no column stands in none itself. */
const fitsColumn = (block: Block): boolean =>
  mayStandIn(block, ["columns"]) && nestedLists(block).every((inner) => inner.every(fitsColumn));

/** What a block can become. A block without text would lose its content, so it can only be put in columns. */
export function turnIntoButtons(list: BlockList, block: Block): KindButton[] {
  const { onCreatePage, nesting, inColumn } = list.props;
  const kinds = isTextBlock(block)
    ? kindChoices
        .filter((choice) => choice.type !== "page" || onCreatePage)
        .map((choice) => ({ ...choice, run: () => list.fx.changeType(block.id, choice.type) }))
    : [];
  // Columns are not offered anywhere inside a column, at whatever depth, nor for a block with
  // something in it that no column takes.
  if (nesting === "column" || inColumn || !fitsColumn(block)) return kinds;
  const wrap = (count: number) => () => {
    // Closes the menus before the block that they belong to is wrapped.
    list.set({ slash: null, menuFor: null });
    list.edit(wrapInColumns(list.blocks, block.id, count));
  };
  return [
    ...kinds,
    { type: "columns2", label: "2 columns", icon: Columns2, run: wrap(2) },
    { type: "columns3", label: "3 columns", icon: Columns3, run: wrap(3) },
  ];
}

export function colorGrids(list: BlockList, block: Block): ColorGrid[] {
  const grid = (label: ColorGrid["label"], field: ColorGrid["field"]): ColorGrid => ({
    label,
    field,
    current: block[field],
    // The list is read when a color is picked. Picking none removes the field from the block.
    choose: (color) => void list.edit(setBlockColor(list.blocks, block.id, field, color)),
  });
  return [grid("Text color", "textColor"), grid("Background color", "backgroundColor")];
}
