/*
 * Keeps the voice recorder placed at the block it writes to, and passes the spoken text on to
 * `insertSpoken`. The position is worked out anew whenever the page scrolls or something changes
 * size, while the place in the text is read from the list's state when words arrive.
 */
import { useLayoutEffect, useRef } from "react";
import { createPortal } from "react-dom";
import { findBlockElement } from "../../seams/blockMarks.ts";
import { slots } from "../../seams/slots.ts";
import { placeMenu } from "../../ui/menu/placeMenu.ts";
import type { BlockList, EditorPopover } from "../blockList.ts";
import { insertSpoken } from "./insertWords.ts";
import "./dictationAtBlock.css";

interface DictationAtBlockProps {
  list: BlockList;
  popover: Extract<EditorPopover, { kind: "recorder" }>;
  onClose(): void;
}

/** The recorder under the text that the words will go to. People may write on in it meanwhile. */
export function DictationAtBlock({ list, popover, onClose }: DictationAtBlockProps) {
  const { blockId, polished } = popover;
  const frame = useRef<HTMLDivElement>(null);
  // A layout effect, so the recorder stands in its place before the browser paints it for the
  // first time.
  useLayoutEffect(() => {
    const element = frame.current;
    const place = () => {
      // Looked up at each call, because the block's element may have been replaced or be gone. In
      // the latter case the recorder stays where it was.
      const block = list.element && findBlockElement(list.element, blockId);
      if (element && block) placeMenu(element, block.getBoundingClientRect(), "left");
    };
    place();
    const sizes = new ResizeObserver(place);
    // Either the recorder or the list can grow while people speak and write, and both shift the
    // right place.
    for (const sized of [element, list.element]) if (sized) sizes.observe(sized);
    // Scroll events of inner elements do not bubble, so only a capturing listener on the window
    // hears them.
    window.addEventListener("scroll", place, { capture: true, passive: true });
    window.addEventListener("resize", place);
    window.visualViewport?.addEventListener("resize", place);
    return () => {
      sizes.disconnect();
      window.removeEventListener("scroll", place, { capture: true });
      window.removeEventListener("resize", place);
      window.visualViewport?.removeEventListener("resize", place);
    };
  }, [list, blockId]);

  const VoiceRecorder = slots.voice.value?.Recorder;
  if (!VoiceRecorder) return null;
  const isInDialog = list.element?.closest("[aria-modal]") != null;
  return createPortal(
    <div ref={frame} className={isInDialog ? "dictation-at-block over-dialog" : "dictation-at-block"}>
      <VoiceRecorder
        polished={polished}
        onText={(text) => {
          // The place has moved along with changes of the text since.
          const now = list.state.popover;
          // If the recorder's popover has been closed or replaced by another, the words are
          // dropped.
          if (now?.kind === "recorder") insertSpoken(list, now.blockId, now.at, text);
        }}
        onClose={onClose}
      />
    </div>,
    document.body,
  );
}
