/** What the first build of a workspace left, for the banner over its page. */
export interface FirstBuiltRecord {
  pageId: string;
  chatId: string;
  prompt: string;
  /** Rows that the build made, by the id of their database. */
  samples: Record<string, string[]>;
  /** When the build ended: a row that was edited later is no sample any more. */
  builtAt: number;
  /** At most three changes that the agent offered to make next. */
  suggestions: string[];
}
