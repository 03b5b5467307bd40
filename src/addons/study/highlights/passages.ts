import type { TextSegment } from "../cards/noteCards.ts";
import type { StudySpaceRef } from "../cards/studySpaces.ts";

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
