import type { Block, MediaRef, Page, Workspace } from "../../../model/records.ts";
import { isWorthReading, listsInside } from "./noteBlocks.ts";
import { cardsFromBlock, type StudyCard } from "./noteCards.ts";
import { answerText } from "./noteText.ts";
import { readOnce } from "./readOnce.ts";
import { spacePages } from "./studySpaces.ts";

const picturesIn = (blocks: readonly Block[]): MediaRef[] =>
  blocks.flatMap((block) => [
    ...(block.type === "image" && block.dataUrl ? [block.dataUrl] : []),
    ...listsInside(block).flatMap(picturesIn),
  ]);

const noCards: readonly StudyCard[] = [];

/** Cards without the page on which they stand: a block knows nothing of it. */
const readCards = readOnce((block: Block): readonly StudyCard[] => {
  const inside = listsInside(block);
  const answer = block.type === "toggle" ? (block.children ?? []) : [];
  const own = cardsFromBlock(block, "", answerText(answer), picturesIn(answer));
  return inside.length === 0 ? own : [...own, ...inside.flatMap((list) => list.flatMap(cardsOf))];
});

const cardsOf = (block: Block): readonly StudyCard[] =>
  isWorthReading(block) || ("content" in block && block.content.includes("::")) ? readCards(block) : noCards;

const cardsOnPage = readOnce(({ id, blocks }: Page) =>
  blocks.flatMap((block) => cardsOf(block).map((card): StudyCard => ({ ...card, pageId: id }))),
);

/** Every card in the notes of a space, in their order. */
export const spaceCards = (workspace: Workspace, spacePageId: string, unlocked = false): StudyCard[] =>
  spacePages(workspace, spacePageId, unlocked).flatMap(cardsOnPage);
