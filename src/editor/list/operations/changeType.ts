import { isTextBlock } from "../../../model/kinds/blockKinds.ts";
import type { TextBlock } from "../../../model/records.ts";
import { contentPlainText } from "../../../model/text/contentText.ts";
import type { BlockList, CaretWish, EditorPopover } from "../../blockList.ts";
import { blockActionKinds } from "../../slash/slashItems.ts";
import { cutSlashQuery } from "../../slash/slashQuery.ts";
import { changeBlockIn, duplicateBlock } from "../listEdits.ts";
import { linkSubpage, turnInto, turnIntoPageLink, wrapInColumns } from "../turnInto.ts";
import { focusNewBlock } from "./focusNewBlock.ts";
import { writeOnAt } from "./writeOn.ts";

function writeText(list: BlockList, blockId: string, content: string, caret?: CaretWish): void {
  const edit = changeBlockIn(list.blocks, blockId, (block) => ({ ...(block as TextBlock), content }));
  list.edit(edit && { ...edit, ...(caret !== undefined && { focus: { id: blockId, at: caret } }) });
}

/** An entry of the slash menu that acts on the block; `at` is where the "/" stood. */
function runSlashAction(list: BlockList, blockId: string, kind: string, text: string, at: number): void {
  const openPopover = (popover: EditorPopover) => {
    writeText(list, blockId, text);
    list.set({ popover });
  };
  switch (kind) {
    case "delete":
      list.fx.removeBlock(blockId);
      return;
    case "duplicate": {
      writeText(list, blockId, text);
      const edit = duplicateBlock(list.blocks, blockId);
      list.edit(edit && { ...edit, focus: { id: blockId, at } });
      return;
    }
    case "inlineEquation":
      writeText(list, blockId, `${text.slice(0, at)}$$x$$${text.slice(at)}`, [at + 2, at + 3]);
      return;
    case "ai":
      writeText(list, blockId, text);
      window.dispatchEvent(new CustomEvent("norvi:open-ai", { detail: { blockId } }));
      return;
    case "moveto":
      openPopover({ kind: "move", blockId, title: contentPlainText(text) });
      return;
    case "emoji":
      openPopover({ kind: "emoji", blockId, at });
      return;
    default:
      openPopover({
        kind: "recorder",
        blockId,
        at,
        polished: kind === "dictatePolished",
        meeting: kind === "meeting",
      });
  }
}

/** Makes a page of a block and a link to it in its place. */
function turnIntoPage(list: BlockList, blockId: string, title: string, open: boolean): void {
  const pageId = list.props.onCreatePage?.(title, open);
  if (!open) writeOnAt(list.element, blockId);
  if (pageId) list.edit(turnIntoPageLink(list.blocks, blockId, pageId));
}

/** A new page named by typed text, linked from where it was typed. */
export function createSubpageFrom(list: BlockList, blockId: string, title: string, rest: string): void {
  const block = list.find(blockId);
  if (!block || !isTextBlock(block)) return;
  const pageId = list.props.onCreatePage?.(title, false);
  if (!pageId) return;
  const edit = linkSubpage(list.blocks, blockId, pageId, rest);
  const link = edit?.blocks.find((other) => other.type === "page" && other.pageId === pageId);
  if (list.edit(edit) && link) focusNewBlock(list, link.id);
}

/** "Turn into", and every entry of the slash menu. From the menu, the "/" and its query leave the text. */
export function changeType(list: BlockList, blockId: string, kind: string, fromMenu = false): void {
  const block = list.find(blockId);
  if (!block) return;
  const { slash } = list.state;
  const content = isTextBlock(block) ? block.content : "";
  const isInline = kind === "emoji" || kind === "inlineEquation";
  const { text, at } =
    fromMenu && slash?.blockId === blockId
      ? cutSlashQuery(content, slash, isInline)
      : { text: content, at: content.length };
  list.set({ slash: null, slashResults: [], menuFor: null });

  if (kind === "gallery:layouts" || kind === "gallery:modules") {
    writeText(list, blockId, text);
    list.set({ gallery: { blockId, tab: kind === "gallery:layouts" ? "layouts" : "modules" } });
  } else if (blockActionKinds.includes(kind)) {
    runSlashAction(list, blockId, kind, text, at);
  } else if (kind === "page") {
    if (fromMenu && text.trim()) createSubpageFrom(list, blockId, "", text);
    else turnIntoPage(list, blockId, fromMenu ? "" : contentPlainText(content), fromMenu);
  } else if (kind === "columns2" || kind === "columns3") {
    const count = kind === "columns2" ? 2 : 3;
    list.edit(wrapInColumns(list.blocks, blockId, count, fromMenu ? text : undefined));
  } else {
    const edit = turnInto(list.blocks, blockId, kind, text);
    if (list.edit(edit) && edit && !edit.focus) focusNewBlock(list, blockId);
  }
}
