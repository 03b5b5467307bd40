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
