import { useEffect, useEffectEvent } from "react";
import { takeMeetingStart } from "../../cloud/voice/meetingStart.ts";
import { isMarkedText } from "../../model/kinds/blockKinds.ts";
import { createBlock } from "../../model/kinds/textKinds.ts";
import { followEvent } from "../../platform/windowEvents.ts";
import { slots } from "../../seams/slots.ts";
import { lazyPart } from "../../ui/lazyPart.tsx";
import type { BlockList, ListExtensionProps } from "../blockList.ts";
import { recordMeeting } from "./recordMeeting.ts";

const BlockPopover = lazyPart(() => import("./BlockPopover.tsx").then((file) => file.BlockPopover));

/** At the end of the first text of a page, or in a new one. */
function recordMeetingOnPage(list: BlockList): void {
  const written = list.blocks.find(isMarkedText);
  const block = written ?? createBlock();
  if (!written) list.edit({ blocks: [...list.blocks, block] });
  recordMeeting(list, block.id, block.content.length);
}

/** Shows what opens at a block of this list for a moment, and begins the recordings that its page waits for. */
export function PopoverExtension({ list, state }: ListExtensionProps) {
  const { sourcePageId, nesting } = list.props;
  const begin = useEffectEvent(() => {
    if (slots.voice.value && sourcePageId && takeMeetingStart(sourcePageId)) recordMeetingOnPage(list);
  });
  useEffect(() => {
    if (nesting) return;
    begin();
    return followEvent("norvi:start-meeting", () => begin());
  }, [nesting]);

  return state.popover && <BlockPopover list={list} popover={state.popover} />;
}
