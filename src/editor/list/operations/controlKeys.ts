import type { KeyboardEvent } from "react";
import { isMarkedText } from "../../../model/kinds/blockKinds.ts";
import { createBlock } from "../../../model/kinds/textKinds.ts";
import type { Block } from "../../../model/records.ts";
import { findBlockElement } from "../../../seams/blockMarks.ts";
import { matchesShortcut } from "../../../ui/shortcuts/shortcutOverrides.ts";
import type { BlockList } from "../../blockList.ts";
import { editorKindOf } from "../../kinds/editorKinds.ts";
import { moveBlockBy } from "../listEdits.ts";

/** Whether a block shows fields and buttons of the editor's own in place of a text. */
export const hasControls = (block: Block): boolean => ["fields", "below"].includes(editorKindOf(block).focus);

const controls = "button, input, textarea, select, audio, video, a";

/** Moves a block by one; the control that has the focus keeps it, also when it is drawn anew. */
function moveWithFocus(list: BlockList, id: string, step: -1 | 1): void {
  const controlsNow = () => [
    ...((list.element && findBlockElement(list.element, id)) ?? document).querySelectorAll<HTMLElement>(
      controls,
    ),
  ];
  const { activeElement } = document;
  const place = controlsNow().indexOf(activeElement as HTMLElement);
  if (!list.edit(moveBlockBy(list.blocks, id, step))) return;
  setTimeout(() => {
    if (document.activeElement === document.body) controlsNow()[place]?.focus();
  });
}

/** A letter typed on a button means nothing to it: writing goes on below the block. */
function writeBelow(list: BlockList, id: string, typed: string): void {
  const at = list.blocks.findIndex((block) => block.id === id) + 1;
  const next = list.blocks[at];
  const isRoom = next && isMarkedText(next) && next.content === "";
  const written = isRoom ? { ...next, content: typed } : createBlock("paragraph", typed);
  const blocks = list.blocks.toSpliced(at, isRoom ? 1 : 0, written);
  if (list.edit({ blocks, focus: { id: written.id, at: "end" } }))
    list.fx.handleSlashInput(written.id, typed);
}

/** What a key on a control of a block does to the block; undefined when it is for the control. */
export function controlKeyAction(
  list: BlockList,
  event: KeyboardEvent,
  { id }: Block,
): (() => void) | undefined {
  const { key, ctrlKey, metaKey, altKey, nativeEvent, target } = event;
  if (matchesShortcut(nativeEvent, "moveBlockUp")) return () => moveWithFocus(list, id, -1);
  if (matchesShortcut(nativeEvent, "moveBlockDown")) return () => moveWithFocus(list, id, 1);
  if (matchesShortcut(nativeEvent, "duplicate")) return () => list.fx.duplicateBlock(id);
  if (matchesShortcut(nativeEvent, "blockMenu")) return () => list.fx.setBlockMenuFor(id);
  const isLetter = key.length === 1 && key !== " " && !ctrlKey && !metaKey && !altKey;
  const isButton = target instanceof HTMLButtonElement && !target.closest(".page-locked");
  return isLetter && isButton ? () => writeBelow(list, id, key) : undefined;
}
