import type { Workspace } from "../../../model/records.ts";
import { spaceCards } from "../cards/spaceCards.ts";
import { type CardHook, type MemoryPalace, statesById } from "../cards/spaceData.ts";
import type { StudySpaceRef } from "../cards/studySpaces.ts";
import type { ReviewItem } from "./reviewQueue.ts";

/** The spot at which a hook hangs. It has none when the palace is gone, or no longer goes so far. */
function spotOf(hook: CardHook | undefined, palaces: readonly MemoryPalace[] = []) {
  const palace = hook?.palace === undefined ? undefined : palaces.find(({ id }) => id === hook.palace);
  const text = palace?.spots[hook?.spot ?? -1];
  return palace && text !== undefined ? { palace, text, index: hook?.spot ?? 0 } : undefined;
}

/** Where a hook hangs, such as "My home › Front door". */
export function hookPlace(hook: CardHook, palaces?: readonly MemoryPalace[]): string | undefined {
  const spot = spotOf(hook, palaces);
  return spot && `${spot.palace.name} › ${spot.text}`;
}

/** The cards along a palace's way, whether they are due or not. */
export function palaceWalk(
  workspace: Workspace,
  space: StudySpaceRef,
  palaceId: string,
  unlocked = false,
): ReviewItem[] {
  const { cards, hooks = {}, palaces } = space.data;
  const states = statesById(cards);
  return spaceCards(workspace, space.pageId, unlocked)
    .flatMap((card) => {
      const hook = Object.hasOwn(hooks, card.id) ? hooks[card.id] : undefined;
      const spot = spotOf(hook, palaces);
      return spot?.palace.id === palaceId ? [{ card, spot }] : [];
    })
    .sort((a, b) => a.spot.index - b.spot.index)
    .map(({ card, spot: { palace, text, index } }) => {
      const state = states.get(card.id);
      return { card, space, spot: `${text} · ${index + 1}/${palace.spots.length}`, ...(state && { state }) };
    });
}
