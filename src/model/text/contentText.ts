import { plainInlineText } from "./inlineMarks.ts";
import { mentionChipLabel, splitMentionChips } from "./mentionChips.ts";

/** The readable text of a block's content: mentions by their labels, no markers. */
export function contentPlainText(text: string): string {
  // Each stretch between mentions is read by itself: a marker in a page's title is no marker here.
  return splitMentionChips(text)
    .map((run) => (run.chip ? mentionChipLabel(run.chip) : plainInlineText(run.text)))
    .join("")
    .trim();
}
