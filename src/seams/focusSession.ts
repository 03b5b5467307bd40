/** A stretch of focused writing that ended: what Zen tells the add-ons. */
export interface FocusSessionSummary {
  /** Whole minutes, at least one. */
  minutes: number;
  /** The timer ran out; otherwise the person ended it earlier. */
  completed: boolean;
  /** The blocks that were edited, by page. The page where it began is always there. */
  pages: Record<string, string[]>;
}
