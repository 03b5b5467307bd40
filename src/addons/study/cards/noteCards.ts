import type { MediaRef } from "../../../model/records.ts";

/** A stretch of a text. */
export interface TextSegment {
  text: string;
  /** It was highlighted: on a card it is the part that is asked for, and empty on the front. */
  gap?: true;
}

/** A card as it was read out of a note. */
export interface StudyCard {
  /**
   * The id of its block; of the second card of a pair with "#r" behind it, of a blank with "#c" and its number.
   * States and hooks are kept under it.
   */
  id: string;
  pageId: string;
  blockId: string;
  /** "cloze" asks for a blank in a sentence. */
  kind: "qa" | "cloze";
  front: TextSegment[];
  back: TextSegment[];
  /** The pictures of an answer. */
  images?: MediaRef[];
}
