import type { Block, MediaRef } from "../../../model/records.ts";
import { inlineNodesText, parseInlineMarks, plainInlineText } from "../../../model/text/inlineMarks.ts";
import { withoutMentions } from "./noteText.ts";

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

type Place = Pick<StudyCard, "pageId" | "blockId">;

const isBlank = (text: string) => text.trim() === "";

const segment = (text: string, gap = false): TextSegment => (gap ? { text, gap } : { text });

/** A text in pieces, those that are highlighted marked. A highlight inside another mark is plain text. */
export function highlightSegments(content: string): TextSegment[] {
  const { text, withLabels } = withoutMentions(content);
  return parseInlineMarks(text).map((node) =>
    segment(withLabels(inlineNodesText([node])), node.kind === "mark" && node.mark === "highlight"),
  );
}

/** Two colons between spaces part a question from its answer, three ask both ways. */
const divider = /\s(:::?)\s/;

/** The cards of a text that is written as question and answer; undefined when it is not. */
function questionCards(content: string, place: Place): StudyCard[] | undefined {
  const { text, withLabels } = withoutMentions(content);
  const found = divider.exec(text);
  if (!found) return undefined;
  const read = (part: string) => withLabels(plainInlineText(part)).trim();
  const question = read(text.slice(0, found.index));
  const answer = read(text.slice(found.index + found[0].length));
  if (!question || !answer) return [];
  const card = (id: string, front: string, back: string): StudyCard => ({
    ...place,
    id,
    kind: "qa",
    front: [segment(front)],
    back: [segment(back)],
  });
  const { blockId } = place;
  const cards = [card(blockId, question, answer)];
  return found[1] === ":::" ? [...cards, card(`${blockId}#r`, answer, question)] : cards;
}

/** One card for each highlight: the others stand in it as plain text. */
function blankCards(segments: readonly TextSegment[], place: Place): StudyCard[] {
  const blanks = segments.filter(({ text, gap }) => gap && !isBlank(text));
  return blanks.map((blank, number) => {
    const side = (hidden: TextSegment) => segments.map((one) => (one === blank ? hidden : segment(one.text)));
    return {
      ...place,
      id: `${place.blockId}#c${number}`,
      kind: "cloze",
      front: side(segment("", true)),
      back: side(blank),
    };
  });
}

/** The cards that are written in one block. A toggle that asks a question is answered by what it holds. */
export function cardsFromBlock(
  block: Block,
  pageId: string,
  toggleAnswer = "",
  toggleImages: readonly MediaRef[] = [],
): StudyCard[] {
  if (!("content" in block) || block.type === "code") return [];
  const { id: blockId, content } = block;
  const place = { pageId, blockId };
  const questions = questionCards(content, place);
  if (questions) return questions;
  const segments = highlightSegments(content);
  if (block.type === "toggle" && (!isBlank(toggleAnswer) || toggleImages.length > 0)) {
    const question = segments
      .map(({ text }) => text)
      .join("")
      .trim();
    if (/[?؟]$/.test(question)) {
      return [
        {
          ...place,
          id: blockId,
          kind: "qa",
          front: [segment(question)],
          back: isBlank(toggleAnswer) ? [] : [segment(toggleAnswer.trim())],
          ...(toggleImages.length > 0 && { images: [...toggleImages] }),
        },
      ];
    }
  }
  return blankCards(segments, place);
}
