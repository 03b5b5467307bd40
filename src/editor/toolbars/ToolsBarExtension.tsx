import { isMarkedText } from "../../model/kinds/blockKinds.ts";
import { useIsOnlyRead } from "../../seams/workspaceContexts.ts";
import { lazyPart } from "../../ui/lazyPart.tsx";
import type { ListExtensionProps } from "../blockList.ts";
import { editorKindOf } from "../kinds/editorKinds.ts";
import { menuEntries } from "../slash/menuEntries.ts";
import { runBlockCommand } from "./blockCommands.ts";

const BlockToolsBar = lazyPart(
  async () => {
    const [{ BlockToolsBar }] = await Promise.all([import("./BlockToolsBar.tsx"), menuEntries.fetch()]);
    return BlockToolsBar;
  },
  { isUrgent: true },
);

/** Shows the tools bar while a text of this list has the focus, on devices used by finger. */
export function ToolsBarExtension({ list, state, blocks }: ListExtensionProps) {
  const { focused, popover } = state;
  const isOnlyRead = useIsOnlyRead();
  const block = focused && blocks.find((candidate) => candidate.id === focused.id);
  if (isOnlyRead || !focused || !block || popover?.kind === "recorder") return null;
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
