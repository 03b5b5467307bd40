import { useSyncExternalStore } from "react";
import type { ColorName } from "../../../model/colors.ts";
import { isMarkedText } from "../../../model/kinds/blockKinds.ts";
import { sendEvent } from "../../../platform/windowEvents.ts";
import { useIsOnlyRead } from "../../../seams/workspaceContexts.ts";
import { lazyPart } from "../../../ui/lazyPart.tsx";
import type { ListExtensionProps } from "../../blockList.ts";
import { isTouchFirst } from "../../shell/touchFirst.ts";
import { getSelectionOffsets } from "../caret.ts";
import { colorText, formatBlock, marksOf } from "./formatBlock.ts";
import { forgetSelectedText, getSelectedText, subscribeSelectedText } from "./selectedText.ts";

const SelectionToolbar = lazyPart(
  () => import("./SelectionToolbar.tsx").then((file) => file.SelectionToolbar),
  { isUrgent: true },
);

const noSubscription = () => () => {};

/** Shows the toolbar over text that is selected in this list. */
export function SelectionToolbarExtension({ list, state }: ListExtensionProps) {
  const selected = useSyncExternalStore(isTouchFirst() ? noSubscription : subscribeSelectedText, () => {
    const text = getSelectedText();
    return text && list.find(text.blockId) ? text : null;
  });
  const isOnlyRead = useIsOnlyRead();
  const block = selected && list.find(selected.blockId);
  if (state.popover || !selected || !block || !isMarkedText(block)) return null;
  const { blockId, element, rect } = selected;
  const range = () => ({ blockId, ...getSelectionOffsets(element) });
  const { start, end } = range();
  const marks = [...marksOf(block.content, start, end)];
  const colorOf = (family: string) =>
    marks.find((mark) => mark.startsWith(family))?.slice(family.length) as ColorName | undefined;

  return (
    <SelectionToolbar
      rect={rect}
      onLeave={() => element.focus()}
      isOnlyRead={isOnlyRead}
      colors={{ text: colorOf("text-"), bg: colorOf("bg-") }}
      onColor={(kind, color) => colorText(list, kind, color, range())}
      run={(command) => {
        if (command !== "ai" && command !== "comment") {
          formatBlock(list, command, range());
          return;
        }
        forgetSelectedText();
        if (command === "ai") sendEvent("norvi:open-ai", { blockId, element });
        else sendEvent("norvi:open-comments");
      }}
    />
  );
}
