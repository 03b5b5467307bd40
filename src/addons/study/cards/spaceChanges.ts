import { localize } from "../../../i18n/localize.ts";
import { newId } from "../../../model/ids.ts";
import type { AddonContext } from "../../api/addonApi.ts";
import {
  type CardHook,
  type CardState,
  type HighlightPreference,
  type MemoryPalace,
  readSpaceData,
  type StudyDay,
  type StudySpaceData,
} from "./spaceData.ts";
import type { StudySpaceRef } from "./studySpaces.ts";

/**
 * Changes what a space keeps, beginning with its newest data, and answers whether it could. What the space was shown
 * with only serves when its block has become unreadable.
 */
export const changeSpace = (
  { workspace }: Pick<AddonContext, "workspace">,
  { pageId, blockId, data }: StudySpaceRef,
  change: (data: StudySpaceData) => StudySpaceData,
): boolean =>
  workspace.patchBlock(pageId, blockId, (block) => ({ data: change(readSpaceData(block.data) ?? data) }));

/** A record with an entry replaced, or taken out when there is no value. */
function withEntry<Value>(record: Record<string, Value> = {}, key: string, value: Value | undefined) {
  const { [key]: _before, ...rest } = record;
  return value === undefined ? rest : { ...rest, [key]: value };
}

/** Counts what happened on a day, "YYYY-MM-DD". */
export function withDay(data: StudySpaceData, date: string, more: Partial<StudyDay>): StudySpaceData {
  const day = data.days[date];
  const min = (day?.min ?? 0) + (more.min ?? 0);
  const next: StudyDay = {
    ...day,
    n: (day?.n ?? 0) + (more.n ?? 0),
    fresh: (day?.fresh ?? 0) + (more.fresh ?? 0),
    ...(min > 0 && { min }),
  };
  return { ...data, days: { ...data.days, [date]: next } };
}

/** The state of a card in the place of its earlier one; the latest stands last. */
export const withCardState = (data: StudySpaceData, state: CardState): StudySpaceData => ({
  ...data,
  cards: [...data.cards.filter(({ id }) => id !== state.id), state],
});

export const withHook = (data: StudySpaceData, cardId: string, hook?: CardHook): StudySpaceData => ({
  ...data,
  hooks: withEntry(data.hooks, cardId, hook),
});

/** How often a passage comes back from now on; as usual when nothing is given. */
export const withHighlightPreference = (
  data: StudySpaceData,
  blockId: string,
  preference?: HighlightPreference,
): StudySpaceData => ({ ...data, hl: withEntry(data.hl, blockId, preference) });

/** The hook that somebody wrote. A place alone is none. */
export function readHook(text: string, place?: Required<Pick<CardHook, "palace" | "spot">>) {
  const written = text.trim();
  return written ? { text: written, ...place } : undefined;
}

/** The spots of a palace as they are written, one a line. */
export const readSpots = (text: string): string[] =>
  text
    .split("\n")
    .map((line) => line.trim())
    .filter(Boolean);

/** A palace as it was filled in: a new one, or the next version of an earlier. */
export const savedPalace = (
  name: string,
  spots: string[],
  earlier?: Pick<MemoryPalace, "id" | "version">,
): MemoryPalace => ({
  ...earlier,
  id: earlier?.id ?? newId("palace"),
  version: (earlier?.version ?? 0) + 1,
  name: name.trim() || localize("My palace"),
  spots,
});

/** The palace that was saved last stands last. */
export const withPalace = (data: StudySpaceData, palace: MemoryPalace): StudySpaceData => ({
  ...data,
  palaces: [...(data.palaces ?? []).filter(({ id }) => id !== palace.id), palace],
});

/** Hooks that hung in it keep their text. */
export const withoutPalace = (data: StudySpaceData, palaceId: string): StudySpaceData => ({
  ...data,
  palaces: (data.palaces ?? []).filter(({ id }) => id !== palaceId),
});
