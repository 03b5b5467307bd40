import type { ChangeProposal } from "../../agent/changeProposal.ts";

/** Whether a line of a summary names something that goes. */
export const isLoss = (line: string): boolean => /^(Delete |Remove |Moves “)/.test(line);

/** Whether rows, views or pages go with a change, and not only lines of text. */
export function deletesSomething({ summary, changes = [] }: ChangeProposal): boolean {
  return (
    summary.some((line) => /^(Delete \d+ |Moves “)/.test(line)) ||
    changes.some(
      ({ removedViews, databases }) =>
        removedViews.length > 0 ||
        databases.some(({ deleted, removedTabs }) => deleted.length + removedTabs.length > 0),
    )
  );
}
