import { useIsOnlyRead } from "../../seams/workspaceContexts.ts";
import { lazyPart } from "../../ui/lazyPart.tsx";
import type { ListExtensionProps } from "../blockList.ts";
import { menuEntries } from "../slash/menuEntries.ts";

const ToolsOfBlock = lazyPart(
  async () => {
    const [{ ToolsOfBlock }] = await Promise.all([import("./ToolsOfBlock.tsx"), menuEntries.fetch()]);
    return ToolsOfBlock;
  },
  { isUrgent: true },
);

/** Shows the tools bar while a text of this list has the focus, on devices used by finger. */
export function ToolsBarExtension({ list, state, blocks }: ListExtensionProps) {
  const { focused, popover } = state;
  const isOnlyRead = useIsOnlyRead();
  const block = focused && blocks.find((candidate) => candidate.id === focused.id);
  if (isOnlyRead || !focused || !block || popover?.kind === "recorder") return null;
  return <ToolsOfBlock list={list} focused={focused} block={block} />;
}
