import { isTextBlock } from "../../model/kinds/blockKinds.ts";
import { slots } from "../../seams/slots.ts";
import type { BlockList } from "../blockList.ts";

/** Begins to record a meeting whose words shall come to this place. */
export function recordMeeting(list: BlockList, blockId: string, at: number): void {
  const block = list.find(blockId);
  const content = block && isTextBlock(block) ? block.content : "";
  slots.voice.value?.recordMeeting({ pageId: list.props.sourcePageId ?? "", blockId, content, at });
}
