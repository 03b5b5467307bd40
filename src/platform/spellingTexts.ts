/** What the desktop program's menu over a misspelled word says. */
export const spellingTexts = {
  add: { label: "Add to dictionary" },
  none: { label: "No suggestions" },
} as const;
