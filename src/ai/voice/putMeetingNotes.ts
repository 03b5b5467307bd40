import { offsetOutsideChips } from "../../editor/toolbars/insertWords.ts";
import { localize } from "../../i18n/localize.ts";
import { takeBlock } from "../../model/blocks/moveBlocks.ts";
import { isMarkedText } from "../../model/kinds/blockKinds.ts";
import { createBlock } from "../../model/kinds/textKinds.ts";
import { carryOffset } from "../../model/merge/carryOffset.ts";
import { changePageBlocks } from "../../model/operations/changePages.ts";
import { addPages, newPage } from "../../model/operations/pages.ts";
import { findPage } from "../../model/pageMap.ts";
import { isBlankLine } from "../../model/pageRules.ts";
import type { Block, Workspace } from "../../model/records.ts";
import { markers } from "../../model/text/inlineMarks.ts";
import { splitMarkedText } from "../../model/text/markedText.ts";
import type { MeetingPlace } from "../../seams/slots.ts";

/** What somebody said in a meeting. */
export interface SpeakerTurn {
  speaker: string;
  text: string;
}

const turnBlock = ({ speaker, text }: SpeakerTurn): Block =>
  createBlock("paragraph", `${markers.bold}${speaker}:${markers.bold} ${text}`);

/** The block with the notes where the cursor was, or right behind what is no text. */
function withNotes(block: Block, { content, at }: MeetingPlace, notes: readonly Block[]): Block[] {
  if (isBlankLine(block)) return notes.map((note, index) => (index === 0 ? { ...note, id: block.id } : note));
  if (!isMarkedText(block)) return [block, ...notes];
  const place = offsetOutsideChips(block.content, carryOffset(content, block.content, at));
  const [before, after] = splitMarkedText(block.content, place);
  if (!after.trim()) return [block, ...notes];
  return [{ ...block, content: before }, ...notes, createBlock("paragraph", after.trimStart())];
}

/**
 * Puts what was said where the recording began, wherever that has gone since; when it is gone, at the end of its
 * page, and without that on a new one. Answers which page has it.
 */
export function putMeetingNotes(
  workspace: Workspace,
  place: MeetingPlace,
  turns: readonly SpeakerTurn[],
): readonly [Workspace, pageId: string] {
  const notes = turns.map(turnBlock);
  const holds = (id: string) => takeBlock(findPage(workspace.pages, id)?.blocks ?? [], place.blockId);
  const holder = holds(place.pageId) ? place.pageId : Object.keys(workspace.pages).find(holds);
  if (holder !== undefined) {
    const change = (blocks: Block[]) => {
      const block = takeBlock(blocks, place.blockId)?.taken;
      return (block && takeBlock(blocks, place.blockId, withNotes(block, place, notes))?.blocks) ?? blocks;
    };
    return [changePageBlocks(workspace, holder, change)[0], holder];
  }
  if (findPage(workspace.pages, place.pageId)) {
    const [changed] = changePageBlocks(workspace, place.pageId, (blocks) => [...blocks, ...notes]);
    return [changed, place.pageId];
  }
  const page = { ...newPage(null, localize("Meeting notes")), blocks: notes };
  return [addPages(workspace, [page]), page.id];
}
