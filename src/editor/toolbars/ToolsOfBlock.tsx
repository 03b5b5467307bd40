/*
 * Ties the tools bar to a list: the block's kind decides which tools apply, and each command goes
 * to `runBlockCommand` together with the focused text.
 */
import { isMarkedText } from "../../model/kinds/blockKinds.ts";
import type { Block } from "../../model/records.ts";
import type { BlockList, ListState } from "../blockList.ts";
import { editorKindOf } from "../kinds/editorKinds.ts";
import { BlockToolsBar } from "./BlockToolsBar.tsx";
import { runBlockCommand } from "./blockCommands.ts";

interface ToolsOfBlockProps {
  list: BlockList;
  focused: NonNullable<ListState["focused"]>;
  /**
   * Must be the block that `focused` names: commands find theirs by the focused id, while the
   * buttons and colors are made from this one.
   */
  block: Block;
}

/** The tools bar, working on the block with the caret. */
export function ToolsOfBlock({ list, focused, block }: ToolsOfBlockProps) {
  return (
    <BlockToolsBar
      element={focused.element}
      run={(command) => runBlockCommand(list, command, focused)}
      text={isMarkedText(block)}
      canOutdent={list.props.onOutdent !== undefined}
      turnInto={() => list.fx.turnIntoButtons(block)}
      colors={() => (editorKindOf(block).isColored ? list.fx.colorGrids(block) : [])}
    />
  );
}
