/*
 * Decides from the list's state whether the tools bar is shown and for which block, and sends its
 * commands to `runBlockCommand` with the focused text as their target.
 */
import { isTextBlock } from "../../model/kinds/blockKinds.ts";
import { lazyPart } from "../../ui/lazyPart.tsx";
import type { ListLayerProps } from "../blockList.ts";
import { runBlockCommand } from "./blockCommands.ts";

const BlockToolsBar = lazyPart(() => import("./BlockToolsBar.tsx").then((file) => file.BlockToolsBar));

/** Shows the tools bar while a text of this list has the focus, on devices used by finger. */
export function ToolsBarLayer({ list, state, blocks }: ListLayerProps) {
  const { focused, popover } = state;
  // The focus may still name a block that has just been deleted. Nothing is found then, and the
  // bar goes.
  const block = focused && blocks.find((candidate) => candidate.id === focused.id);
  // Only the recorder takes the bar's place; other popovers leave it standing.
  if (!focused || !block || popover?.kind === "recorder") return null;
  return (
    <BlockToolsBar
      run={(command) => runBlockCommand(list, command, focused)}
      text={isTextBlock(block) && block.type !== "code"}
      canOutdent={list.props.onOutdent !== undefined}
      turnInto={list.fx.turnIntoButtons(block)}
      colors={block.type === "columns" ? [] : list.fx.colorGrids(block)}
    />
  );
}
