/*
 * Connects the toolbar's buttons to the block whose text is selected. Formats and colours go to
 * `formatBlock` and `colorText`, which edit the list, while AI and comments leave as window events
 * for others to answer.
 */
import type { ColorName } from "../../../model/colors.ts";
import type { TextBlock } from "../../../model/records.ts";
import { sendEvent } from "../../../platform/windowEvents.ts";
import type { BlockList } from "../../blockList.ts";
import { getSelectionOffsets } from "../caret.ts";
import { colorText, formatBlock, marksOf } from "./formatBlock.ts";
import { SelectionToolbar } from "./SelectionToolbar.tsx";
import { forgetSelectedText, type SelectedText } from "./selectedText.ts";

interface SelectedTextToolsProps {
  list: BlockList;
  selected: SelectedText;
  block: TextBlock;
  isOnlyRead: boolean;
}

/** The toolbar over selected text, working on the block that holds it. */
export function SelectedTextTools({ list, selected, block, isOnlyRead }: SelectedTextToolsProps) {
  const { blockId, element, rect } = selected;
  // Measured anew at each call, so that a command works on the selection as it is at the click,
  // not as it was at the last render.
  const range = () => ({ blockId, ...getSelectionOffsets(element) });
  const { start, end } = range();
  // Only marks shared by the whole selection count: a "text-red" on all of it yields "red", on
  // half of it no colour.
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
