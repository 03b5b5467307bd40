import type { Block, MediaRef, Workspace } from "../../../model/records.ts";
import { listsInside } from "./noteBlocks.ts";
import { cardsFromBlock, type StudyCard } from "./noteCards.ts";
import { answerText } from "./noteText.ts";
import { readOnce } from "./readOnce.ts";
import { spacePages } from "./studySpaces.ts";

const picturesIn = (blocks: readonly Block[]): MediaRef[] =>
  blocks.flatMap((block) => [
    ...(block.type === "image" && block.dataUrl ? [block.dataUrl] : []),
    ...listsInside(block).flatMap(picturesIn),
  ]);

/** Cards without the page on which they stand: a block knows nothing of it. */
const cardsOf = readOnce((block: Block): readonly StudyCard[] => {
  const inside = listsInside(block);
  const answer = block.type === "toggle" ? (block.children ?? []) : [];
  const own = cardsFromBlock(block, "", answerText(answer), picturesIn(answer));
  return inside.length === 0 ? own : [...own, ...inside.flatMap((list) => cardsIn(list))];
});

const cardsIn = readOnce((blocks: readonly Block[]): readonly StudyCard[] => blocks.flatMap(cardsOf));

const cardsOnPage = readOnce(({ id, blocks }: { id: string; blocks: readonly Block[] }) =>
  cardsIn(blocks).map((card): StudyCard => ({ ...card, pageId: id })),
);

/** Every card in the notes of a space, in their order. */
export const spaceCards = (workspace: Workspace, spacePageId: string, unlocked = false): StudyCard[] =>
  spacePages(workspace, spacePageId, unlocked).flatMap(cardsOnPage);
