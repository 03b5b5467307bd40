/*
 * Carries out a choice from "Turn into" or from the slash menu on one block. changeType first
 * settles which text stays and where in it the choice was made, closes the menus, and then takes
 * one of four routes: an entry of slashActions, a page, columns, or turnInto for the rest. The
 * actions that keep the block write the shortened text back before they do anything else, so later
 * steps read a list in which the query is gone. New blocks that bring no caret of their own are
 * passed to focusNewBlock.
 */
import { isTextBlock } from "../../../model/kinds/blockKinds.ts";
import type { TextBlock } from "../../../model/records.ts";
import { contentPlainText } from "../../../model/text/contentText.ts";
import { sendEvent } from "../../../platform/windowEvents.ts";
import type { BlockList, CaretWish, EditorPopover } from "../../blockList.ts";
import type { SlashType } from "../../slash/slashCommands.ts";
import { cutSlashQuery } from "../../slash/slashQuery.ts";
import { recordMeeting } from "../../toolbars/recordMeeting.ts";
import { changeBlockIn, duplicateBlock } from "../listEdits.ts";
import { linkSubpage, turnInto, turnIntoPageLink, wrapInColumns } from "../turnInto.ts";
import { focusNewBlock } from "./focusNewBlock.ts";
import { writeOnAt } from "./writeOn.ts";

function writeText(list: BlockList, blockId: string, content: string, caret?: CaretWish): void {
  const edit = changeBlockIn(list.blocks, blockId, (block) => ({ ...(block as TextBlock), content }));
  // A null edit stays null, which list.edit turns down. The caret is compared with undefined
  // because 0, the start of the text, is a valid place.
  list.edit(edit && { ...edit, ...(caret !== undefined && { focus: { id: blockId, at: caret } }) });
}

/** Where an entry was chosen: the text without the "/" and its query, and where these stood. */
interface Chosen {
  blockId: string;
  text: string;
  /**
   * Counts in the shortened text, not in the one that still held the query, so text can be cut at
   * it directly.
   */
  at: number;
}

function openPopover(list: BlockList, { blockId, text }: Chosen, popover: EditorPopover): void {
  // The text goes first: a list carries the offset of an open popover along when its text changes,
  // and this offset already fits the shortened text. Opened earlier, the popover would have it
  // shifted a second time.
  writeText(list, blockId, text);
  list.set({ popover });
}

const dictate =
  (polished: boolean) =>
  (list: BlockList, chosen: Chosen): void => {
    const { blockId, at } = chosen;
    openPopover(list, chosen, { kind: "recorder", blockId, at, polished });
  };

const openGallery =
  (tab: "layouts" | "modules") =>
  (list: BlockList, { blockId, text }: Chosen): void => {
    writeText(list, blockId, text);
    list.set({ gallery: { blockId, tab } });
  };

/** The entries of the slash menu that make no block of another kind. */
export const slashActions: { readonly [Entry in SlashType]?: (list: BlockList, chosen: Chosen) => void } = {
  delete: (list, { blockId }) => list.fx.removeBlock(blockId),
  duplicate(list, { blockId, text, at }) {
    writeText(list, blockId, text);
    // Reads list.blocks after the write, so the copy lacks the query as well. The caret stays in
    // the original.
    const edit = duplicateBlock(list.blocks, blockId);
    list.edit(edit && { ...edit, focus: { id: blockId, at } });
  },
  moveto: (list, chosen) =>
    openPopover(list, chosen, {
      kind: "move",
      blockId: chosen.blockId,
      title: contentPlainText(chosen.text),
    }),
  // With text "ab" and at 1 the result is "a$$x$$b" and the selection is 3 to 4: just the x, which
  // the next typing replaces.
  inlineEquation: (list, { blockId, text, at }) =>
    writeText(list, blockId, `${text.slice(0, at)}$$x$$${text.slice(at)}`, [at + 2, at + 3]),
  emoji: (list, chosen) =>
    openPopover(list, chosen, { kind: "emoji", blockId: chosen.blockId, at: chosen.at }),
  ai(list, { blockId, text }) {
    writeText(list, blockId, text);
    sendEvent("norvi:open-ai", { blockId });
  },
  dictate: dictate(false),
  dictatePolished: dictate(true),
  meeting(list, { blockId, text, at }) {
    writeText(list, blockId, text);
    recordMeeting(list, blockId, at);
  },
  "gallery:layouts": openGallery("layouts"),
  "gallery:modules": openGallery("modules"),
};

/** Makes a page of a block and a link to it in its place. */
function turnIntoPage(list: BlockList, blockId: string, title: string, open: boolean): void {
  const pageId = list.props.onCreatePage?.(title, open);
  // On the page of a row it does not open: writing goes on here.
  writeOnAt(list.element, blockId);
  // Without an id there is nothing to link to, and the block stays as it is.
  if (pageId) list.edit(turnIntoPageLink(list.blocks, blockId, pageId));
}

/** A new page named by typed text, linked from where it was typed. */
export function createSubpageFrom(list: BlockList, blockId: string, title: string, rest: string): void {
  const block = list.find(blockId);
  // Checked before the page is made, so that no page comes into being without a block to link it
  // from.
  if (!block || !isTextBlock(block)) return;
  const pageId = list.props.onCreatePage?.(title, false);
  if (!pageId) return;
  const edit = linkSubpage(list.blocks, blockId, pageId, rest);
  // The edit does not say which block is the link, so it is found by the page it points to.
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
  // The query is cut only if the open slash menu belongs to this block. Otherwise the whole text
  // stays and its end serves as the place.
  const { text, at } =
    fromMenu && slash?.blockId === blockId
      ? cutSlashQuery(content, slash, isInline)
      : { text: content, at: content.length };
  // Has to follow the cut above, which still needs the slash state, and to precede the actions,
  // some of which open a popover or the gallery.
  list.set({ slash: null, slashResults: [], menuFor: null });

  const action = slashActions[kind as SlashType];
  if (action) action(list, { blockId, text, at });
  else if (kind === "page") {
    // From the menu, "Buy milk /" leaves "Buy milk ", so an untitled page is linked and that text
    // is handed on as the rest. With no text left, the block itself becomes the link and the new
    // page is asked to open. Outside the menu the block's text becomes the title, and the page is
    // not opened.
    if (fromMenu && text.trim()) createSubpageFrom(list, blockId, "", text);
    else turnIntoPage(list, blockId, fromMenu ? "" : contentPlainText(content), fromMenu);
  } else if (kind === "columns2" || kind === "columns3") {
    const count = kind === "columns2" ? 2 : 3;
    list.edit(wrapInColumns(list.blocks, blockId, count, fromMenu ? text : undefined));
  } else {
    const edit = turnInto(list.blocks, blockId, kind, text);
    // A focus in the edit has already been applied by list.edit, so the search for a field is left
    // to edits without one.
    if (list.edit(edit) && edit && !edit.focus) focusNewBlock(list, blockId);
  }
}
