import { realChildren, withChildren } from "../../model/blocks/nesting.ts";
import type { Surroundings } from "../../model/kinds/blockKind.ts";
import { mapShared } from "../../model/mapShared.ts";
import { isNestingBlock } from "../../model/pageRules.ts";
import type { Block, ToggleBlock } from "../../model/records.ts";
import type { BlockEditorProps } from "../../seams/blockProps.ts";
import type { ListEdit } from "../blockList.ts";

/** What stands around the blocks of an editor. */
export function surroundingsOf({ nesting, inColumn }: Pick<BlockEditorProps, "nesting" | "inColumn">) {
  const places: Surroundings[] = nesting === "toggle" ? ["children"] : [];
  return nesting === "column" || inColumn ? [...places, "columns" as const] : places;
}

/** Moves a block to the end of what is nested in the one above it, when that kind nests. */
export function indentBlock(blocks: Block[], id: string): ListEdit | null {
  const index = blocks.findIndex((block) => block.id === id);
  const block = blocks[index];
  const parent = blocks[index - 1];
  if (!block || !parent || !isNestingBlock(parent)) return null;
  const children = [...realChildren(parent), block];
  return { blocks: blocks.toSpliced(index - 1, 2, withChildren(parent, children, true)) };
}

/** Takes nested blocks out and puts them right after their parent; their later siblings stay nested. */
export function outdentChildren(
  blocks: Block[],
  parentId: string,
  leaving: readonly Block[],
): ListEdit | null {
  const index = blocks.findIndex((block) => block.id === parentId);
  const parent = blocks[index];
  if (!parent || !isNestingBlock(parent)) return null;
  const children = (parent.children ?? []).filter(({ id }) => !leaving.some((block) => block.id === id));
  return { blocks: blocks.toSpliced(index, 1, withChildren(parent, children), ...leaving) };
}

/** The toggles that "open or close every toggle" reaches: not those nested in list items. */
function mapToggles(blocks: Block[], change: (toggle: ToggleBlock) => Block): Block[] {
  return mapShared<Block>(blocks, (block) => {
    if (block.type === "columns") {
      const columns = mapShared(block.columns, (column) => {
        const inner = mapToggles(column.blocks, change);
        return inner === column.blocks ? column : { ...column, blocks: inner };
      });
      return columns === block.columns ? block : { ...block, columns };
    }
    if (block.type !== "toggle") return block;
    const children = block.children && mapToggles(block.children, change);
    return change(children === block.children ? block : { ...block, children });
  });
}

export function setAllToggles(blocks: Block[], open: boolean): Block[] {
  return mapToggles(blocks, (toggle) => ((toggle.open !== false) === open ? toggle : { ...toggle, open }));
}

export function hasClosedToggle(blocks: Block[]): boolean {
  return setAllToggles(blocks, true) !== blocks;
}
