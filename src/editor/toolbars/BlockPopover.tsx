/*
 * Shows the one popover that the list's state names, chosen by its kind, and hands it the block it
 * belongs to. They close by setting the list's `popover` to null, which takes them off the screen.
 * The dialogs and the emoji picker load when first needed, while the recorder comes with this
 * code.
 */
import { useState } from "react";
import { findBlockElement, marks } from "../../seams/blockMarks.ts";
import { lazyPart } from "../../ui/lazyPart.tsx";
import type { BlockList, EditorPopover } from "../blockList.ts";
import { writeOnAt } from "../list/operations/writeOn.ts";
import { DictationAtBlock } from "./DictationAtBlock.tsx";
import { insertEmoji } from "./insertWords.ts";

const LinkDialog = lazyPart(() => import("../text/toolbar/LinkDialog.tsx").then((file) => file.LinkDialog));
const MoveDialog = lazyPart(() => import("../move/MoveDialog.tsx").then((file) => file.MoveDialog));
const IconPickerMenu = lazyPart(() =>
  import("../pickers/IconPickerMenu.tsx").then((file) => file.IconPickerMenu),
);

type EmojiPopover = Extract<EditorPopover, { kind: "emoji" }>;

function EmojiPicker({ list, popover, close }: { list: BlockList; popover: EmojiPopover; close(): void }) {
  const { blockId, at } = popover;
  // Looked up once, at the first render, so the anchor stays the same object while the picker is
  // open. The `key` with the block's id below makes a new picker, and so a new anchor, for another
  // block. Without an editable part the block's shell serves, and without that the whole list.
  const [anchor] = useState(() => {
    const shell = list.element && findBlockElement(list.element, blockId);
    return { current: shell?.querySelector<HTMLElement>(marks.editable) ?? shell ?? list.element };
  });
  return (
    <IconPickerMenu
      emojiOnly
      className="emoji-popover"
      label="Emoji"
      anchorRef={anchor}
      onPick={(emoji) => {
        close();
        insertEmoji(list, blockId, at, emoji);
      }}
      onClose={close}
    />
  );
}

/** The voice recorder, the emoji picker, the address of a link or the choice of a page. */
export function BlockPopover({ list, popover }: { list: BlockList; popover: EditorPopover }) {
  const { sourcePageId, pages, onMoveBlockToPage } = list.props;
  const close = () => list.set({ popover: null });

  if (popover.kind === "recorder") return <DictationAtBlock list={list} popover={popover} onClose={close} />;
  if (popover.kind === "emoji") return <EmojiPicker key={popover.blockId} {...{ list, popover, close }} />;
  if (popover.kind === "link") return <LinkDialog list={list} request={popover} onClose={close} />;
  // A move needs the pages, the page it starts from and a handler. If one of them is missing,
  // nothing is drawn.
  if (popover.kind !== "move" || !pages || !sourcePageId || !onMoveBlockToPage) return null;
  return (
    <MoveDialog
      noun="block"
      pages={pages}
      title={popover.title}
      fromPageId={sourcePageId}
      onPick={(pageId) => {
        // `popover` here is the value of this render, so its block id still holds after closing
        // has emptied the state.
        close();
        writeOnAt(list.element, popover.blockId);
        onMoveBlockToPage(popover.blockId, pageId);
      }}
      onConfirm={close}
      onClose={close}
    />
  );
}
