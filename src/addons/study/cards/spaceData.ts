import { isPlainObject } from "../../../model/merge/deepEqual.ts";
import { readOnce } from "./readOnce.ts";

/** What a space is for. It decides its icon and its first note. */
export type SpaceKind = "course" | "book" | "skill" | "collection";

/** How well a card is known; one entry for each card that was ever graded. */
export interface CardState {
  /** The card's id; see `StudyCard`. */
  id: string;
  /** How often this entry was written. */
  version: number;
  /** In milliseconds since 1970, as all times here. */
  due: number;
  /** Stability: after so many days, nine of ten such cards are still remembered. */
  s: number;
  /** Difficulty, from 1 to 10. */
  d: number;
  /** Grades given so far. At 0 the card counts as new. */
  reps: number;
  /** Grades of "Again" after the first one. */
  lapses: number;
  /** When it was last graded. */
  last: number;
  /** Left out of reviews. */
  suspended?: true;
}

/** What happened in a space on one day. */
export interface StudyDay {
  /** Grades given. */
  n: number;
  /** Cards that were graded for the first time. */
  fresh: number;
  /** Minutes of focus in its notes. */
  min?: number;
}

/** A memory aid for a card, which may hang at a spot of a palace. */
export interface CardHook {
  text: string;
  /** The id of a palace in the same space; it comes with `spot` or not at all. */
  palace?: string;
  /** The place of the spot in the palace's list, from 0. */
  spot?: number;
}

/** A way that the person knows by heart. */
export interface MemoryPalace {
  id: string;
  /** Raised with every save. */
  version: number;
  name: string;
  /** In the order in which they are walked. */
  spots: string[];
}

/** How often a passage comes back; as usual when nothing is said. */
export type HighlightPreference = "less" | "hide";

/**
 * What the block of a study space keeps. Who writes it begins with the block's newest data and carries over whatever
 * it does not change, unknown fields too; `spaceChanges.ts` has the changes.
 */
export interface StudySpaceData {
  v: 1;
  kind: SpaceKind;
  /** The share of cards to be remembered when they come back; 0.9 when missing. */
  retention?: number;
  newPerDay: number;
  /** The card that was graded last stands last. */
  cards: CardState[];
  /** By local date, "YYYY-MM-DD". */
  days: Record<string, StudyDay>;
  /** "YYYY-MM-DD" */
  exam?: string;
  /** False: new cards are tested at once. Otherwise they are learned first. */
  encode?: boolean;
  /** By card id. */
  hooks?: Record<string, CardHook>;
  palaces?: MemoryPalace[];
  /** How often passages come back, by the id of their block. */
  hl?: Record<string, HighlightPreference>;
}

/** What a block keeps when it is a study space that was set up; undefined for anything else. */
export function readSpaceData(value: unknown): StudySpaceData | undefined {
  if (!isPlainObject(value) || value.v !== 1) return undefined;
  const data = value as unknown as StudySpaceData;
  if (Array.isArray(data.cards) && isPlainObject(data.days)) return data;
  return {
    ...data,
    cards: Array.isArray(data.cards) ? data.cards : [],
    days: isPlainObject(data.days) ? data.days : {},
  };
}

export const newSpaceData = (kind: SpaceKind): StudySpaceData => ({
  v: 1,
  kind,
  retention: 0.9,
  newPerDay: 20,
  cards: [],
  days: {},
});

export const retentionOf = ({ retention }: StudySpaceData): number =>
  typeof retention === "number" && retention > 0 && retention < 1 ? retention : 0.9;

export const newPerDayOf = ({ newPerDay }: StudySpaceData): number =>
  Number.isFinite(newPerDay) ? newPerDay : 20;

const numbersOfState = ["version", "due", "s", "d", "reps", "lapses", "last"] as const;

/** An entry that lacks a number, or has one that no card can have, says nothing: its card counts as new. */
const isSound = (state: unknown): state is CardState =>
  isPlainObject(state) && numbersOfState.every((name) => Number.isFinite(state[name])) && Number(state.s) > 0;

/** The state of one card, without a look at all others. */
export const stateOf = (cards: readonly CardState[], cardId: string): CardState | undefined =>
  cards.findLast((state) => state?.id === cardId && isSound(state));

/** The states of a space by card id; of two with one id the later counts. */
export const statesById = readOnce(
  (cards: readonly CardState[]): ReadonlyMap<string, CardState> =>
    new Map(cards.filter(isSound).map((state) => [state.id, state])),
);
