import type { Block, Page, Workspace } from "../../../model/records.ts";
import { isWorthReading, listsInside } from "../cards/noteBlocks.ts";
import { highlightSegments, type TextSegment } from "../cards/noteCards.ts";
import { readOnce } from "../cards/readOnce.ts";
import { type StudySpaceRef, spacePages, studySpaces } from "../cards/studySpaces.ts";

/** A piece of a note that may come back on some day. */
export interface Passage {
  /** The id of its block, as `blockId`. */
  id: string;
  blockId: string;
  pageId: string;
  kind: "highlight" | "quote" | "callout";
  /** What was highlighted is marked as `gap`. */
  segs: TextSegment[];
  text: string;
  space: StudySpaceRef;
  /** "Untitled" when the note has no title. */
  noteTitle: string;
}

/** A passage without its place. */
export type PassageText = Pick<Passage, "id" | "blockId" | "kind" | "segs" | "text">;

/** The passage that a block is: a quote, a callout, or any text with something highlighted in it. */
export function passageOf(block: Block): PassageText | undefined {
  if (!("content" in block) || block.type === "code") return undefined;
  const { id, type, content } = block;
  const segs = highlightSegments(content);
  const text = segs
    .map((segment) => segment.text)
    .join("")
    .trim();
  if (!text) return undefined;
  const place = { id, blockId: id, text };
  if (type === "quote" || type === "callout") return { ...place, kind: type, segs: [{ text }] };
  const isHighlighted = segs.some((segment) => segment.gap && segment.text.trim());
  return isHighlighted ? { ...place, kind: "highlight", segs } : undefined;
}

const noPassages: readonly PassageText[] = [];

const readPassages = readOnce((block: Block): readonly PassageText[] => {
  const own = passageOf(block);
  const inside = listsInside(block).flatMap((list) => list.flatMap(passagesIn));
  return own ? [own, ...inside] : inside;
});

const passagesIn = (block: Block): readonly PassageText[] =>
  isWorthReading(block) || block.type === "quote" || block.type === "callout"
    ? readPassages(block)
    : noPassages;

const readNote = readOnce(({ blocks }: Page) => blocks.flatMap(passagesIn));

const place = (page: Page, space: StudySpaceRef): Passage[] =>
  readNote(page).map((passage) => ({
    ...passage,
    pageId: page.id,
    noteTitle: page.title || "Untitled",
    space,
  }));

/** Every passage in the notes of all spaces. */
export const collectPassages = (workspace: Workspace, unlocked = false): Passage[] =>
  studySpaces(workspace).flatMap((space) =>
    spacePages(workspace, space.pageId, unlocked).flatMap((page) => place(page, space)),
  );
